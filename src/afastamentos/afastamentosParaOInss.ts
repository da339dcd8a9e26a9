import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { normalizarPeriodo } from '@/escalas/jornada/escalaZerada'
import type { MotivoDeZerar, PeriodoZerado } from '@/escalas/tipos'
import { fimPelaVolta } from '@/escalas/zerar/planoDeZerar'
import { codigoDeAfastamentoDaEscalaZerada } from '@/esocial/afastamentos/codigosDeAfastamento'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO as DIAS_DA_EMPRESA } from '@/folha/contrato/diasDaEmpresa'
import { diasContadosAte, fatosDeAfastamento } from '@/folha/contrato/fatosDeAfastamento'
import { porPessoa } from '@/ponto/frequencia/registrosDoPonto'
import type { AcaoDaEscalaZerada } from './inss/lancarEscalaZerada'
import type { Ferias } from './tipos'

interface Pedido {
  ausencias: readonly Ausencia[]
  periodos: readonly (PeriodoZerado & { funcionarioId: string })[]
  ferias?: readonly Ferias[]
  /** Só os que ainda duram neste dia ou depois. */
  desde?: Dia
}

const DO_ACIDENTE = codigoDeAfastamentoDaEscalaZerada('inss-acidente')

/**
 * O afastamento que acaba na véspera: os dias novos são a prorrogação dele. O atestado que só fala de doença também prolonga o que o
 * INSS concedeu como acidente.
 */
const periodoQueProlongam = (periodos: readonly PeriodoZerado[], primeiro: Dia, motivo: MotivoDeZerar) =>
  periodos.find(
    periodo =>
      normalizarPeriodo(periodo)?.fim === somarDias(primeiro, -1) &&
      (periodo.motivo === motivo || periodo.motivo === 'inss-acidente'),
  )

/** Os afastamentos de cada pessoa, com os atestados e os períodos da escala zerada dela. */
function* deCadaPessoa({ ausencias, periodos, ferias = [], desde = '' }: Pedido) {
  const zerados = porPessoa(periodos)
  const deFerias = porPessoa(ferias)
  for (const [funcionarioId, atestados] of porPessoa(ausencias)) {
    const daPessoa = zerados.get(funcionarioId) ?? []
    const registros = { ausencias: atestados, periodos: daPessoa, ferias: deFerias.get(funcionarioId) }
    for (const fato of fatosDeAfastamento(registros))
      if (!fato.fim || fato.fim >= desde) yield { ...fato, funcionarioId, atestados, daPessoa }
  }
}

/** Os atestados que passaram dos dias da empresa e ainda não viraram escala zerada. */
export function afastamentosParaOInss(pedido: Pedido) {
  return [...deCadaPessoa(pedido)]
    .flatMap(fato => {
      const { funcionarioId, daPessoa, chave, codMotAfast, inicio, fim, consumidoAntes, somaCom, origem } = fato
      if (origem !== 'ausencia' || !fim) return []
      const total = diasContadosAte(fato, fim)
      if (total <= DIAS_DA_EMPRESA) return []
      const primeiroDoInss = somarDias(inicio, DIAS_DA_EMPRESA - consumidoAntes)
      const doAtestado = codMotAfast === DO_ACIDENTE ? 'inss-acidente' : 'inss-doenca'
      const prolonga = periodoQueProlongam(daPessoa, primeiroDoInss, doAtestado)
      return {
        funcionarioId,
        chave,
        inicio,
        fim,
        total,
        consumidoAntes,
        mesmaDoenca: !!somaCom,
        motivo: prolonga?.motivo ?? doAtestado,
        primeiroDoInss,
        prolonga: prolonga?.id,
      }
    })
    .sort((a, b) => a.primeiroDoInss.localeCompare(b.primeiroDoInss) || a.funcionarioId.localeCompare(b.funcionarioId))
}

/**
 * Os atestados de que ninguém disse se são a doença do anterior, quando a resposta muda o dia em que o INSS passa a pagar; também os
 * que já passaram a ele.
 */
export const afastamentosPorResponder = (pedido: Pedido) =>
  [...deCadaPessoa(pedido)].flatMap(fato => {
    const { funcionarioId, atestados, origem, inicio, inicioLancado, consumidoAntes, semResposta } = fato
    const passou = origem === 'escala_zerada'
    const chave = passou ? atestados.find(({ data }) => data === inicio)?.grupoId?.trim() : fato.chave
    const fim = passou ? somarDias(inicioLancado, -1) : fato.fim
    if (!semResposta || !chave || !fim) return []
    const { consumiria, ...anterior } = semResposta
    const seriaDoInss = somarDias(inicio, DIAS_DA_EMPRESA - consumidoAntes - consumiria)
    return { funcionarioId, chave, inicio, fim, anterior, seriaDoInss }
  })

type Passagem = ReturnType<typeof afastamentosParaOInss>[number]

/** O que se lança, e a frase de quando entra. Um afastamento que se prolonga é um só: para o governo, e no acompanhamento do INSS. */
export function lancamentoDaPassagem(
  { funcionarioId, motivo, mesmaDoenca, primeiroDoInss, prolonga }: Passagem,
  volta: string,
  loteId: string,
): [acao: AcaoDaEscalaZerada, aviso: string] {
  const fim = fimPelaVolta(volta)
  // Sem dia de volta, é um segundo período: ao governo não se desdiz o término do primeiro.
  if (prolonga && fim)
    return [{ acao: 'encerrar', periodoId: prolonga, fim }, `O afastamento pelo INSS vai agora até ${diaBr(fim)}.`]
  const pedido = { inicio: primeiroDoInss, fim, motivo, mesmaDoenca: mesmaDoenca || null }
  return [
    { acao: 'zerar', loteId, funcionarioIds: [funcionarioId], pedido },
    `Afastamento pelo INSS lançado na Escala zerada a partir de ${diaBr(primeiroDoInss)}.`,
  ]
}
