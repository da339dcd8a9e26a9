/*
 * Condenses order headers into one summary per month and turns each summary into a CSV row.
 * Headers are grouped by competencia once; then every month of the requested range, including a
 * month with no orders, gets its paid totals split by benefit and by monthly versus one-off, while
 * orders in preparation are counted apart. Amounts stay in centavos until the CSV step writes them
 * as decimals.
 */
import { type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import type { LinhaDeCsv } from '@/data/csv/csv'
import { agruparPor } from '@/data/empresa/agruparPor'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import type { Beneficio } from '../../compraDeBeneficio'
import { BENEFICIOS, pedidoEmPreparo, pedidoPaga, ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'

export interface MesDosPedidos {
  competencia: Mes
  porBeneficio: Record<Beneficio, { totalCentavos: number }>
  mensalCentavos: number
  avulsoCentavos: number
  totalCentavos: number
  pedidos: number
  pessoas: number
  emAndamento: number
  emAndamentoCentavos: number
  variacao: { texto: string; diferencaCentavos: number } | null
}

const soma = (pedidos: readonly CabecalhoDoPedido[]) =>
  pedidos.reduce((total, { totais }) => total + totais.totalCentavos, 0)

function variacaoEntre(antes: number, depois: number): MesDosPedidos['variacao'] {
  // A zero base has no percentage, so the result is null and the CSV prints 'sem base'. From 30000
  // to 25000 the difference is -5000 and the text is "16,7% a menos".
  if (!antes) return null
  const diferencaCentavos = depois - antes
  const pct = ((Math.abs(diferencaCentavos) / antes) * 100).toLocaleString('pt-BR', { maximumFractionDigits: 1 })
  return { diferencaCentavos, texto: diferencaCentavos ? `${pct}% a ${depois > antes ? 'mais' : 'menos'}` : 'igual' }
}

/** Do mês mais novo para o mais antigo. Só soma o que foi aprovado. */
export function mesesDosPedidos(pedidos: readonly CabecalhoDoPedido[], primeiro: Mes, ultimo: Mes): MesDosPedidos[] {
  // Orders outside the range are grouped too: the oldest month is compared with the one before
  // primeiro, which needs those orders in the input.
  const porMes = agruparPor(pedidos, ({ competencia }) => competencia)
  const pagosEm = (mes: Mes) => (porMes.get(mes) ?? []).filter(pedidoPaga)
  const meses: MesDosPedidos[] = []
  // Months compare as year-first text, so <= follows the calendar. A primeiro later than ultimo
  // gives an empty array.
  for (let competencia = primeiro; competencia <= ultimo; competencia = proximaCompetencia(competencia)) {
    const pagos = pagosEm(competencia)
    const emPreparo = (porMes.get(competencia) ?? []).filter(pedidoEmPreparo)
    const de = (qual: Beneficio) => ({ totalCentavos: soma(pagos.filter(({ beneficio }) => beneficio === qual)) })
    // The loop runs oldest to newest, so unshift leaves the newest first. The Set counts someone
    // present in two paid orders once.
    meses.unshift({
      competencia,
      porBeneficio: { VT: de('VT'), VR: de('VR'), VA: de('VA') },
      mensalCentavos: soma(pagos.filter(({ avulso }) => !avulso)),
      avulsoCentavos: soma(pagos.filter(({ avulso }) => avulso)),
      totalCentavos: soma(pagos),
      pedidos: pagos.length,
      pessoas: new Set(pagos.flatMap(({ pessoasIds }) => pessoasIds)).size,
      emAndamento: emPreparo.length,
      emAndamentoCentavos: soma(emPreparo),
      variacao: variacaoEntre(soma(pagosEm(mesAnterior(competencia))), soma(pagos)),
    })
  }
  return meses
}

const reais = (centavos: number) => decimalDosCentavos(centavos).replace('.', ',')

export const mesNoCsv = (mes: MesDosPedidos): LinhaDeCsv => ({
  Competência: mesBr(mes.competencia),
  ...Object.fromEntries(
    BENEFICIOS.map(um => [`${ROTULOS_DOS_BENEFICIOS[um]} (R$)`, reais(mes.porBeneficio[um].totalCentavos)]),
  ),
  'Pedido do mês (R$)': reais(mes.mensalCentavos),
  'Avulsos (R$)': reais(mes.avulsoCentavos),
  'Total (R$)': reais(mes.totalCentavos),
  Pedidos: mes.pedidos,
  Pessoas: mes.pessoas,
  'Variação sobre o mês anterior': mes.variacao?.texto ?? 'sem base',
})
