/*
 * Computes IRPJ and CSLL under lucro presumido, both for one quarter and as a percentage of an
 * extra real of revenue. Rates and limits come from parametrosDosTributos, in hundredths of a
 * point, and money stays in whole centavos. irpjCsllNaMargem works out the marginal rate itself,
 * then feeds a quarter of the annual revenue to irpjCsllPresumidoDoTrimestre to get the yearly
 * average. Both return their figures with a Portuguese explanation of the calculation.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo, percentualEmTexto, taxaEmTexto } from '@/data/texto/numeros'
import { comCasas, parametrosDosTributos, referenciaLegalDoPresumido } from './parametrosDosTributos'

/**
 * 100% in hundredths of a point; a product of amount and rate is divided by it once, a product of
 * two rates by its square.
 */
const INTEIRO = 10_000
/**
 * Stands in when irpjCsllNaMargem gets no readable date; it decides whether the LC 224 increase is
 * in force.
 */
const DIA_SUPOSTO = '2026-07-01'

/**
 * taxaEmTexto takes parts per million, so 3_200 (32%) is passed as 320_000.
 */
const taxa = (centesimos: number) => taxaEmTexto(centesimos * 100)
/**
 * ISO dates compare correctly as text. An empty start or a missing day counts as not yet in force.
 */
const jaVale = (inicio: Dia, dia: Dia | undefined) => !!inicio && !!dia && dia >= inicio

/**
 * Accepts a month or a longer date, since the first seven characters are enough. '2026-05-10'
 * gives month 5, quarter 2 and a start of '2026-04-01'; an unreadable month gives null.
 */
export function trimestreDaData(data: unknown): { ano: number; trimestre: number; inicio: Dia } | null {
  const mes = String(data).slice(0, 7)
  if (!ehMes(mes)) return null
  const trimestre = Math.ceil(Number(mes.slice(5)) / 3)
  const primeiroMes = String(trimestre * 3 - 2).padStart(2, '0')
  return { ano: Number(mes.slice(0, 4)), trimestre, inicio: `${mes.slice(0, 4)}-${primeiroMes}-01` }
}

interface ReceitaDoTrimestre {
  receitaCentavos: number
  /** Qualquer data dele. */
  trimestre: string
  /** O que os trimestres anteriores deixaram livre do limite da LC 224. */
  folgaAnteriorCentavos?: number
}

export function irpjCsllPresumidoDoTrimestre(dados: ReceitaDoTrimestre, baseLegal?: BaseParaCalculo) {
  const lei = parametrosDosTributos(baseLegal)
  const receitaCentavos = inteiroPositivo(dados.receitaCentavos)
  // The increase is judged by the first day of the quarter, so it covers a whole quarter or none
  // of it. An unreadable date leaves it off.
  const inicio = trimestreDaData(dados.trimestre)?.inicio
  const lc224Irpj = jaVale(lei.inicioLc224Irpj, inicio)
  const lc224Csll = jaVale(lei.inicioLc224Csll, inicio)
  // Room left over from earlier quarters raises this quarter's limit: 125_000_000 plus 75_000_000
  // lets 200_000_000 through at the normal presumption.
  const limite = lei.limiteTrimestralLc224 + inteiroPositivo(dados.folgaAnteriorCentavos)
  const dentro = Math.min(receitaCentavos, limite)
  const acima = receitaCentavos - dentro
  // With 200_000_000 centavos and a limit of 125_000_000, the first part at 32% gives 40_000_000
  // and the remaining 75_000_000 at 35.2% gives 26_400_000, a base of 66_400_000.
  const base = (presuncao: number, acrescida: number, comAcrescimo: boolean) =>
    Math.round((dentro * presuncao + acima * (comAcrescimo ? acrescida : presuncao)) / INTEIRO)
  const baseIrpjCentavos = base(lei.presuncaoIrpjServicos, lei.presuncaoIrpjAcrescida, lc224Irpj)
  const baseCsllCentavos = base(lei.presuncaoCsllServicos, lei.presuncaoCsllAcrescida, lc224Csll)
  // The additional is charged on the part of the IRPJ base above the quarterly limit, not on
  // revenue, and is zero at or below it.
  const excedente = Math.max(0, baseIrpjCentavos - lei.limiteTrimestralAdicionalIrpj)
  const irpjCentavos = Math.round((baseIrpjCentavos * lei.aliquotaIrpj) / INTEIRO)
  const adicionalCentavos = Math.round((excedente * lei.aliquotaAdicionalIrpj) / INTEIRO)
  const csllCentavos = Math.round((baseCsllCentavos * lei.aliquotaCsll) / INTEIRO)

  const reais = formatarCentavos
  const presuncao = taxa(lei.presuncaoIrpjServicos)
  const memoria = [
    acima > 0 && (lc224Irpj || lc224Csll)
      ? `Base presumida: ${reais(dentro)} × ${presuncao} + ${reais(acima)} × ${taxa(lei.presuncaoIrpjAcrescida)} (acima do limite trimestral de ${reais(limite)} — LC 224)`
      : `Base presumida: ${reais(receitaCentavos)} × ${presuncao}`,
    `IRPJ ${taxa(lei.aliquotaIrpj)} sobre ${reais(baseIrpjCentavos)} = ${reais(irpjCentavos)}`,
    `Adicional ${taxa(lei.aliquotaAdicionalIrpj)} sobre o que passa de ${reais(lei.limiteTrimestralAdicionalIrpj)} = ${reais(adicionalCentavos)}`,
    `CSLL ${taxa(lei.aliquotaCsll)} sobre ${reais(baseCsllCentavos)} = ${reais(csllCentavos)}`,
  ]
  const impostos = { irpjCentavos, adicionalCentavos, csllCentavos }
  const totalCentavos = irpjCentavos + adicionalCentavos + csllCentavos
  return {
    receitaCentavos,
    baseIrpjCentavos,
    baseCsllCentavos,
    ...impostos,
    totalCentavos,
    lc224Irpj,
    lc224Csll,
    memoria,
  }
}

function faturamentoEmTexto(centavos: number): string {
  const milhoes = centavos / 100_000_000
  // 75_000_000 centavos is 0.75 million, so it is written as R$ 750 mil; 500_000_000 becomes R$ 5
  // milhões.
  if (!Number.isInteger(milhoes)) return `R$ ${(centavos / 100_000).toLocaleString('pt-BR')} mil`
  return `R$ ${milhoes} ${milhoes === 1 ? 'milhão' : 'milhões'}`
}

export interface IrpjCsllNaMargem {
  margemPct: number
  mediaPct: number | null
  /** A receita do ano não foi informada. */
  supos: boolean
  explicacao: string
}

interface ReceitaDoAno {
  dia?: string
  receitaAnualCentavos?: number | null
}

export function irpjCsllNaMargem(dados: ReceitaDoAno, baseLegal?: BaseParaCalculo): IrpjCsllNaMargem {
  const lei = parametrosDosTributos(baseLegal)
  // The pattern has no end anchor, so a full timestamp is cut down to its date.
  const dia = /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])/.exec(dados.dia ?? '')?.[0] ?? DIA_SUPOSTO
  const receita = inteiroPositivo(dados.receitaAnualCentavos)
  // Annual revenue at which the presumed base reaches four quarterly limits: 6_000_000 × 4 ÷ 32% =
  // 75_000_000 centavos.
  const comecaOAdicional = Math.round((lei.limiteTrimestralAdicionalIrpj * 4 * INTEIRO) / lei.presuncaoIrpjServicos)
  const acrescida = (inicio: Dia) => receita > lei.limiteAnualLc224 && jaVale(inicio, dia)
  const presuncaoIrpj = acrescida(lei.inicioLc224Irpj) ? lei.presuncaoIrpjAcrescida : lei.presuncaoIrpjServicos
  const presuncaoCsll = acrescida(lei.inicioLc224Csll) ? lei.presuncaoCsllAcrescida : lei.presuncaoCsllServicos
  // Unknown revenue is treated as high enough to pay the additional, but not high enough for the
  // LC 224 increase. Revenue exactly at the threshold does not pay it.
  const irpj = lei.aliquotaIrpj + (!receita || receita > comecaOAdicional ? lei.aliquotaAdicionalIrpj : 0)
  // With the normal presumption and the additional: 3_200 × 2_500 + 3_200 × 900 = 10_880_000,
  // which over 10_000² is 10.88%.
  const margemPct = comCasas(((presuncaoIrpj * irpj + presuncaoCsll * lei.aliquotaCsll) / INTEIRO ** 2) * 100, 4)
  const emTexto = (pct: number) => percentualEmTexto(comCasas(pct, 2))
  // Returning here also keeps the average below from dividing by zero.
  if (!receita) {
    const explicacao = `Na margem, cada real a mais faturado paga ${emTexto(margemPct)} de IRPJ+CSLL (presunção de ${taxa(lei.presuncaoIrpjServicos)}, adicional de ${taxa(lei.aliquotaAdicionalIrpj)} e CSLL de ${taxa(lei.aliquotaCsll)} — supondo faturamento entre ${faturamentoEmTexto(comecaOAdicional)} e ${faturamentoEmTexto(lei.limiteAnualLc224)} no ano; acima disso a LC 224 sobe a presunção para ${taxa(lei.presuncaoIrpjAcrescida)}). Antes o sistema usava 7,68%, sem o adicional. ${referenciaLegalDoPresumido}.`
    return { margemPct, mediaPct: null, supos: true, explicacao }
  }
  // Assumes revenue spread evenly over four quarters under the same rules. For 800_000_000 a year,
  // one quarter owes 21_976_000, and four of them make 10.988%.
  const { totalCentavos } = irpjCsllPresumidoDoTrimestre({ receitaCentavos: receita / 4, trimestre: dia }, baseLegal)
  const mediaPct = comCasas(((totalCentavos * 4) / receita) * 100, 4)
  const explicacao = `Na margem, ${emTexto(margemPct)}; na média do ano, ${emTexto(mediaPct)} da receita. ${referenciaLegalDoPresumido}.`
  return { margemPct, mediaPct, supos: false, explicacao }
}

/**
 * Today's date fills in for a missing day; one that is present but unreadable still falls back to
 * DIA_SUPOSTO.
 */
export const irpjCsllNaMargemHoje = (dados: ReceitaDoAno = {}, baseLegal?: BaseParaCalculo): IrpjCsllNaMargem =>
  irpjCsllNaMargem({ ...dados, dia: dados.dia ?? hoje() }, baseLegal)
