import { type Dia, somarDias } from '@/data/calendario/dias'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { PeriodoZerado } from '@/escalas/tipos'
import { codigoDeAfastamentoDaEscalaZerada } from '@/esocial/afastamentos/codigosDeAfastamento'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO as DIAS_DA_EMPRESA } from '@/folha/contrato/diasDaEmpresa'
import { diasContadosAte, fatosDeAfastamento } from '@/folha/contrato/fatosDeAfastamento'
import { porPessoa } from '@/ponto/frequencia/registrosDoPonto'
import type { Ferias } from './tipos'

interface Pedido {
  ausencias: readonly Ausencia[]
  periodos: readonly (PeriodoZerado & { funcionarioId: string })[]
  ferias?: readonly Ferias[]
  /** Só os que ainda duram neste dia ou depois. */
  desde?: Dia
}

const DO_ACIDENTE = codigoDeAfastamentoDaEscalaZerada('inss-acidente')

/** Os atestados que passaram dos dias da empresa e ainda não viraram escala zerada. */
export function afastamentosParaOInss({ ausencias, periodos, ferias = [], desde = '' }: Pedido) {
  const zerados = porPessoa(periodos)
  const deFerias = porPessoa(ferias)
  return [...porPessoa(ausencias)]
    .flatMap(([funcionarioId, dela]) =>
      fatosDeAfastamento({
        ausencias: dela,
        periodos: zerados.get(funcionarioId) ?? [],
        ferias: deFerias.get(funcionarioId),
      }).flatMap(fato => {
        const { chave, origem, codMotAfast, inicio, fim, consumidoAntes } = fato
        if (origem !== 'ausencia' || !fim || fim < desde) return []
        const total = diasContadosAte(fato, fim)
        if (total <= DIAS_DA_EMPRESA) return []
        return {
          funcionarioId,
          chave,
          codMotAfast,
          inicio,
          fim,
          total,
          consumidoAntes,
          motivo: codMotAfast === DO_ACIDENTE ? 'inss-acidente' : 'inss-doenca',
          primeiroDoInss: somarDias(inicio, DIAS_DA_EMPRESA - consumidoAntes),
        }
      }),
    )
    .sort((a, b) => a.primeiroDoInss.localeCompare(b.primeiroDoInss) || a.funcionarioId.localeCompare(b.funcionarioId))
}
