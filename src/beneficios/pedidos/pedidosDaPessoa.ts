/*
 * Turns a list of benefit orders into one person's history: what each order bought for them, how
 * that changed from the month before, and how the last paid month compares with the previous one.
 * pedidosDaPessoa works in two passes, because the variation text of a row needs the other
 * finished rows. compararUltimoMes expects rows as pedidosDaPessoa returns them and relies on
 * their newest-first order. No state is kept, and the orders received are not changed.
 */
import { mesAnoDaAgenda } from '@/data/base/agenda'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import type { Beneficio } from '../compraDeBeneficio'
import { BENEFICIOS, pedidoEmPreparo, pedidoPaga } from './estados'
import type { EstadoDoPedidoBeneficio, PedidoBeneficio } from './tipos'

export interface PedidoDaPessoa {
  pedidoId: string
  competencia: Mes
  beneficio: Beneficio
  operadoraNome: string
  avulso: boolean
  dias: number | null
  ajustado: boolean
  acertoCentavos: number
  empresaNome: string
  estado: EstadoDoPedidoBeneficio
  emAprovacao: boolean
  valorCentavos: number
  /** Soma na conta da pessoa. */
  conta: boolean
  /** "cabecalho": o pedido não guarda o valor de cada um, e este é a parte dela no total. */
  fonte: 'linhas' | 'cabecalho'
  variacao: string | null
  emAndamento: boolean
}

/**
 * The bought amount comes from direito when the order has one for this id, otherwise from
 * calculados, and the acerto is added to it. With calculado 50000, direito 45000 and acerto -2000,
 * the value is 43000 and ajustado is true.
 */
function valorDaPessoa({ calculados, direito, acertos, totais }: PedidoBeneficio, id: string) {
  const calculado = calculados[id]
  const comprado = direito?.[id]?.centavos ?? calculado
  const acertoCentavos = acertos.find(({ funcionarioId }) => funcionarioId === id)?.centavos ?? 0
  const comum = { dias: direito?.[id]?.dias ?? null, ajustado: comprado !== calculado, acertoCentavos }
  // With neither figure, the person gets an even share of the order total: 100000 over 3 people
  // gives 33333. The acerto is reported but not added to that share, and Math.max prevents a
  // division by zero people.
  return comprado === undefined
    ? {
        ...comum,
        valorCentavos: Math.round(totais.totalCentavos / Math.max(1, totais.pessoas)),
        fonte: 'cabecalho' as const,
      }
    : { ...comum, valorCentavos: comprado + acertoCentavos, fonte: 'linhas' as const }
}

/** Os pedidos em que a pessoa está, do mês mais novo para o mais antigo. */
export function pedidosDaPessoa(pedidos: readonly PedidoBeneficio[], funcionarioId: string): PedidoDaPessoa[] {
  const linhas = pedidos
    .filter(({ pessoasIds }) => pessoasIds.includes(funcionarioId))
    .map(
      (pedido): PedidoDaPessoa => ({
        pedidoId: pedido.id,
        competencia: pedido.competencia,
        beneficio: pedido.beneficio,
        operadoraNome: pedido.operadoraNome || 'sem fornecedora',
        avulso: pedido.avulso !== undefined,
        empresaNome: pedido.empresaNome,
        estado: pedido.estado,
        emAprovacao: pedido.emAprovacao,
        conta: pedidoPaga(pedido),
        emAndamento: pedidoEmPreparo(pedido),
        variacao: null,
        ...valorDaPessoa(pedido, funcionarioId),
      }),
    )
    .sort(
      (a, b) =>
        b.competencia.localeCompare(a.competencia) || BENEFICIOS.indexOf(a.beneficio) - BENEFICIOS.indexOf(b.beneficio),
    )
  return linhas.map(linha => ({ ...linha, variacao: textoDaVariacao(linha, linhas) }))
}

function textoDaVariacao(linha: PedidoDaPessoa, todas: readonly PedidoDaPessoa[]): string | null {
  if (linha.avulso) return null
  // The match must be paid and come from the calendar month right before. After a month without
  // orders there is no text, even if an older order exists.
  const anterior = todas.find(
    outra =>
      !outra.avulso &&
      outra.conta &&
      outra.beneficio === linha.beneficio &&
      outra.operadoraNome === linha.operadoraNome &&
      outra.competencia === mesAnterior(linha.competencia),
  )
  if (!anterior) return null
  const diferenca = linha.valorCentavos - anterior.valorCentavos
  const mes = mesAnoDaAgenda(anterior.competencia)
  return diferenca ? `${comSinal(diferenca)} sobre ${mes}` : `igual a ${mes}`
}

export interface ComparacaoComOMes {
  /** Nulo sem mês anterior. */
  texto: string | null
  dif: number | null
  rotulo: string
}

/** O total do último mês pago da pessoa contra o do mês anterior. */
export function compararUltimoMes(linhas: readonly PedidoDaPessoa[]): ComparacaoComOMes | null {
  const contam = linhas.filter(({ conta }) => conta)
  // Works because the rows arrive newest first; in another order this would pick the wrong month.
  const ultimo = contam[0]?.competencia
  if (!ultimo) return null
  const total = (mes: Mes) =>
    contam.filter(({ competencia }) => competencia === mes).reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  const anterior = mesAnterior(ultimo)
  // Separates a month without paid rows from one that adds up to zero. Without such rows texto and
  // dif are null, but rotulo still names both months.
  const temAnterior = contam.some(({ competencia }) => competencia === anterior)
  return {
    texto: temAnterior ? formatarCentavos(total(ultimo)) : null,
    dif: temAnterior ? total(ultimo) - total(anterior) : null,
    rotulo: `em ${mesAnoDaAgenda(ultimo)}, contra ${mesAnoDaAgenda(anterior)}`,
  }
}
