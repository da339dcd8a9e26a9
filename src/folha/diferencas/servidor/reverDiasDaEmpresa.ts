import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { afastamentoPeloInss, normalizarPeriodo } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada } from '@/escalas/tipos'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO as DIAS_DA_EMPRESA } from '../../salario/diasDaEmpresa'
import { pedirRevisao } from './pedirRevisao'

interface AfastamentoQueMudou {
  funcionarioId: string
  primeiroDia: Dia
  em: Date
}

/**
 * Os afastamentos da mesma doença dividem os dias da empresa: o atestado que se corrige, ou se apaga, muda quem paga o começo do que já
 * passou ao INSS, nele e depois dele, em meses em que ninguém mexeu.
 */
export async function reverDiasDaEmpresa(
  banco: Banco,
  ambiente: string,
  { funcionarioId, primeiroDia, em }: AfastamentoQueMudou,
): Promise<void> {
  const periodos = await banco.buscar<EscalaZerada>(caminhoDaColecao(ambiente, 'escalas_zeradas'), {
    filtros: [['funcionarioId', '==', funcionarioId]],
  })
  const meses = periodos.flatMap(periodo => {
    const inicio = afastamentoPeloInss(periodo.motivo) && normalizarPeriodo(periodo)?.inicio
    const ultimoDaEmpresa = inicio && somarDias(inicio, DIAS_DA_EMPRESA - 1)
    return ultimoDaEmpresa && ultimoDaEmpresa >= primeiroDia
      ? [inicio, ultimoDaEmpresa].map(dia => dia.slice(0, 7))
      : []
  })
  await pedirRevisao(banco, ambiente, [...new Set(meses)], { em, pessoas: [funcionarioId] })
}
