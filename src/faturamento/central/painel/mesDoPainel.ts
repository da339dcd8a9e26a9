/*
 * Does the month's arithmetic for the panel. One reading gathers forecast, pending items, billed
 * invoices, credits and retentions for the chosen month, and both the cards and the bridge start
 * from it. The series repeats the forecast lookup for each of its months, and the rankings group
 * billed invoices by client or company. Amounts are in cents throughout. Everything here is
 * computed from its arguments, without reading the clock: today's date comes in with the panel.
 */
import { type Dia, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { diaBr, MESES_CURTOS, mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import type { PassoDaCascata } from '@/data/ui/graficos/cascata'
import type { ResultadoDoAFaturar } from '../../emitir/tipos'
import { somaDoCampo } from '../../emitir/totais'
import { brutoDaFatura, resumoDoDinheiroDaFatura } from '../../fatura/dinheiroDaFatura'
import { competenciaDaFatura, recebimentosNoPeriodo, totaisPorCompetencia } from '../../fatura/faturaNoTempo'
import { faltaEmitir, foiFaturada } from '../../fatura/situacaoDaFatura'
import type { Fatura } from '../../tipos'
import { tipoDeOrigem } from '../origemDaFatura'
import { mesJaAcabou, periodoDosMeses, ultimosMeses } from '../periodoDaCentral'

export interface Painel {
  competencia: Mes
  hoje: Dia
  faturas: readonly Fatura[]
  resultado: Pick<ResultadoDoAFaturar, 'itens' | 'porCompetencia'>
}

/**
 * Stands in for a month absent from the forecast, so the sums that follow work with zeros instead
 * of undefined.
 */
const SEM_PREVISTO = { previstoCentavos: 0, fontes: 0, faturadoEventosCentavos: 0, glosaCentavos: 0 }

const previstoDaCompetencia = ({ porCompetencia }: Painel['resultado'], mes: Mes) =>
  porCompetencia.find(({ competencia }) => competencia === mes) ?? SEM_PREVISTO

/** O que os cartões e a ponte leem da competência escolhida. */
export function lerMesDoPainel({ competencia, hoje, faturas, resultado }: Painel) {
  const totais = totaisPorCompetencia(faturas).get(competencia)
  // An invoice counts here only if it was billed and belongs to the month; the retentions below
  // are taken from this same list.
  const faturadas = faturas.filter(fatura => foiFaturada(fatura) && competenciaDaFatura(fatura) === competencia)
  return {
    acabou: mesJaAcabou(competencia, hoje),
    previsto: previstoDaCompetencia(resultado, competencia),
    aFaturar: resultado.itens.filter(item => item.competencia === competencia),
    faturadas,
    brutoCentavos: totais?.brutoCentavos ?? 0,
    creditosCentavos: totais?.creditosCentavos ?? 0,
    comRetencao: faturadas.map(resumoDoDinheiroDaFatura).filter(({ retidoCentavos }) => retidoCentavos > 0),
  }
}

/**
 * The flag is tested first because an additional invoice tied to a measurement has origin
 * 'medicao' and would otherwise pass as part of the forecast.
 */
const ehExtra = (fatura: Fatura) => fatura.adicional || !['contrato', 'medicao'].includes(tipoDeOrigem(fatura))

/**
 * Callers pass outflows as positive numbers and the sign is set here. Subtracting from zero keeps
 * an empty outflow at 0 rather than -0.
 */
const passo = (rotulo: string, curto: string, tipo: 'entrada' | 'saida' | 'total', valor: number): PassoDaCascata => ({
  rotulo,
  curto,
  tipo,
  valorCentavos: tipo === 'saida' ? 0 - valor : valor,
})

/**
 * Explains, step by step, how the forecast becomes gross and then net. Items not yet billed count
 * as if they had been, so the gross here can be higher than the billed card's.
 */
export function pontePrevistoFaturado(painel: Painel) {
  const { previsto, creditosCentavos, ...mes } = lerMesDoPainel(painel)
  // Pending items of a month still in progress are left out, since they only become billable after
  // it ends.
  const pendentes = mes.acabou ? mes.aFaturar : []
  const extrasAEmitir = pendentes.filter(({ origem }) => origem === 'avulsa')
  const extras = mes.faturadas
    .filter(ehExtra)
    .reduce((soma, fatura) => soma + brutoDaFatura(fatura), somaDoCampo(extrasAEmitir, 'brutoCentavos'))
  const brutoCentavos = mes.brutoCentavos + previsto.faturadoEventosCentavos + somaDoCampo(pendentes, 'brutoCentavos')
  // Whatever the other steps don't explain, so that the bars always reach the gross. Forecast
  // 100000, disallowed 5000, extras 10000 and gross 98000 give 98000 - 105000 = -7000: an outflow
  // of 7000, and 100000 - 5000 - 7000 + 10000 is 98000 again.
  const diferenca = brutoCentavos - (previsto.previstoCentavos - previsto.glosaCentavos + extras)
  const retido = somaDoCampo([...mes.comRetencao, ...pendentes], 'retidoCentavos')
  const liquidoCentavos = brutoCentavos - creditosCentavos - retido
  // At most one of the two difference steps appears, and neither when the difference is zero;
  // conditions that fail leave false in the list, which the final filter removes.
  const passos = [
    passo('Previsto', 'Previsto', 'entrada', previsto.previstoCentavos),
    passo('Glosas', 'Glosas', 'saida', previsto.glosaCentavos),
    diferenca < 0 && passo('Pró-rata e diferenças', 'Dif.', 'saida', -diferenca),
    diferenca > 0 && passo('Diferenças', 'Dif.', 'entrada', diferenca),
    passo('Adicionais e avulsas', 'Adic.', 'entrada', extras),
    passo('Bruto', 'Bruto', 'total', brutoCentavos),
    creditosCentavos > 0 && passo('Notas de crédito', 'Créd.', 'saida', creditosCentavos),
    passo('Retenções', 'Ret.', 'saida', retido),
    passo('Líquido', 'Líquido', 'total', liquidoCentavos),
  ].filter(um => um !== false)
  return { passos, brutoCentavos, liquidoCentavos }
}

export function serieDeDozeMeses({ competencia, faturas, resultado }: Painel, quantos = 12) {
  const meses = ultimosMeses(competencia, quantos)
  // One range spans all the months, so payments are collected once and then split by month. The
  // fallback covers an empty list of months.
  const { de, ate } = periodoDosMeses(meses[0] ?? competencia, competencia)
  const totais = totaisPorCompetencia(faturas)
  const recebidos = agruparPor(
    faturas.flatMap(fatura => recebimentosNoPeriodo(fatura, de, ate)),
    ({ em }) => em.slice(0, 7),
  )
  return meses.map(mes => {
    const { previstoCentavos, faturadoEventosCentavos } = previstoDaCompetencia(resultado, mes)
    return {
      competencia: mes,
      rotulo: `${MESES_CURTOS[Number(mes.slice(5)) - 1]}/${mes.slice(2, 4)}`,
      previstoCentavos,
      faturadoCentavos: (totais.get(mes)?.liquidoDeCreditosCentavos ?? 0) + faturadoEventosCentavos,
      recebidoCentavos: somaDoCampo(recebidos.get(mes) ?? [], 'totalCentavos'),
    }
  })
}

/**
 * Groups by gross value, without deducting credit notes. Invoices with zero gross are left out,
 * and those lacking the field are gathered under an empty id instead of being dropped, so the
 * total still includes them.
 */
function faturadoPor(campo: 'clienteId' | 'empresaId', faturas: readonly Fatura[], meses: readonly Mes[]) {
  const doPeriodo = faturas.filter(
    fatura => foiFaturada(fatura) && brutoDaFatura(fatura) && meses.includes(competenciaDaFatura(fatura)),
  )
  const somas = [...agruparPor(doPeriodo, fatura => fatura[campo] ?? '')].map(([id, delas]) => ({
    id,
    faturas: delas.length,
    centavos: delas.reduce((soma, fatura) => soma + brutoDaFatura(fatura), 0),
  }))
  const total = somaDoCampo(somas, 'centavos')
  return somas
    .map(soma => ({ ...soma, pct: total ? Math.round((soma.centavos * 1000) / total) / 10 : 0 }))
    .sort((a, b) => b.centavos - a.centavos)
}

/**
 * The cut comes after the percentages, so each share is of the whole twelve months' billing and
 * the ten shown may add up to less than 100%.
 */
export const maioresClientes = (faturas: readonly Fatura[], competencia: Mes, limite = 10) =>
  faturadoPor('clienteId', faturas, ultimosMeses(competencia, 12)).slice(0, limite)

export const faturadoPorEmpresa = (faturas: readonly Fatura[], competencia: Mes) =>
  faturadoPor('empresaId', faturas, [competencia])

/**
 * Words the empty state of the pending list. It never looks at the pending items, as its type
 * shows, so the caller must already know there are none. A month in progress gets its own message
 * with the first day it can be billed; after that, the text mentions issued and forecast invoices
 * only when they exist.
 */
export function textoDeNadaAFaturar({ competencia, hoje, faturas }: Omit<Painel, 'resultado'>): string {
  if (!mesJaAcabou(competencia, hoje))
    return `${mesBr(competencia)} ainda não acabou — o serviço deste mês se fatura a partir de ${diaBr(`${proximaCompetencia(competencia)}-01`)}.`
  const doMes = faturas.filter(fatura => competenciaDaFatura(fatura) === competencia)
  const emitidas = doMes.filter(foiFaturada).length
  const previstas = doMes.filter(faltaEmitir).length
  const jaEmitidas = emitidas
    ? ` — ${pluralizar(emitidas, 'fatura já emitida', 'faturas já emitidas')} nesta competência`
    : ''
  const aEmitir = previstas ? ` ${pluralizar(previstas, 'prevista', 'previstas')} ainda a emitir.` : ''
  return `Nada a faturar em ${mesBr(competencia)}${jaEmitidas}.${aEmitir}`
}
