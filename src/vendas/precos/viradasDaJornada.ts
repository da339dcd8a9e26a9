/*
 * Finds how changes in the legal working week fall inside a contract and what they do to its
 * monthly price. The contract's last month comes from mesesDoPrazo and ultimoMesDoPrazo, and the
 * entries of JORNADAS_LEGAIS are then compared with it as ISO text, which sorts in date order.
 * Both searches give null for an invalid start.
 */
import { type Dia, ehDiaIso, ehMes, type Mes, somarMeses } from '@/data/calendario/dias'
import { divisorLegalDoMes, horasSemanaisLegais, JORNADAS_LEGAIS } from '@/escalas/jornada/jornadaLegal'
import { PRAZO_PADRAO } from './estrutura'

const PRAZO_MAXIMO = 600
/**
 * The first table entry is the baseline against which a later one counts as a reduction.
 */
const JORNADA_CHEIA = JORNADAS_LEGAIS[0].horasSemanais

/**
 * Accepts raw input. Text that is no number, zero, negatives and 0.4, which rounds to 0, give
 * PRAZO_PADRAO; 700 is cut to 600.
 */
export function mesesDoPrazo(meses: unknown): number {
  const prazo = Math.round(Number(meses))
  return prazo > 0 ? Math.min(PRAZO_MAXIMO, prazo) : PRAZO_PADRAO
}

/**
 * The starting month counts as the first, hence the minus one: 12 months from 2025-03-15 end in
 * 2026-02.
 */
export const ultimoMesDoPrazo = (inicio: Dia, meses: unknown): Mes =>
  somarMeses(`${inicio.slice(0, 7)}-01`, mesesDoPrazo(meses) - 1).slice(0, 7)

/** A última redução da jornada que o contrato pega. */
export function primeiraViradaNoContrato(inicio: unknown, meses?: number): { dia: Dia; horasSemanais: number } | null {
  if (!ehDiaIso(inicio)) return null
  const horizonte = `${ultimoMesDoPrazo(inicio, meses)}-28`
  const reducao = JORNADAS_LEGAIS.findLast(
    ({ vigenteDe, horasSemanais }) => vigenteDe <= horizonte && horasSemanais < JORNADA_CHEIA,
  )
  if (!reducao) return null
  // A reduction already in force when the contract starts is reported on the starting day, so dia
  // never precedes inicio.
  const dia = reducao.vigenteDe < inicio ? inicio : reducao.vigenteDe
  return { dia, horasSemanais: horasSemanaisLegais(dia) }
}

export interface PrecoNaVirada {
  de: Dia | null
  divisorLegal: number
  horasSemanais: number
  mensalCentavos: number
}

export interface PrecosNasViradas {
  semAVirada: PrecoNaVirada
  pontos: PrecoNaVirada[]
  /** A jornada muda durante o contrato. */
  atravessa: boolean
  dataAConfirmar: boolean
}

/** O preço do mês em cada mudança da jornada legal; nulo quando nenhuma o muda. */
export function precoNasViradasDaJornada({
  inicio,
  meses,
  precificarNoDia,
}: {
  inicio: unknown
  meses?: number
  precificarNoDia: (dia: Dia | null) => number
}): PrecosNasViradas | null {
  // Takes a month such as "2025-03", not a full day as primeiraViradaNoContrato does.
  if (!ehMes(inicio)) return null
  const comeco = `${inicio}-01`
  // Day 31 is just an upper bound for text comparison, so it works for shorter months too.
  const horizonte = `${ultimoMesDoPrazo(comeco, meses)}-31`
  const noHorizonte = JORNADAS_LEGAIS.filter(({ vigenteDe }) => vigenteDe <= horizonte)
  const preco = (de: Dia | null): PrecoNaVirada => ({
    de,
    divisorLegal: divisorLegalDoMes(de),
    horasSemanais: horasSemanaisLegais(de),
    mensalCentavos: precificarNoDia(de),
  })
  const semAVirada = preco(null)
  // Changes on or before the first day add no point, since the price at comeco already reflects
  // them.
  const depois = noHorizonte.flatMap(({ vigenteDe }) => (vigenteDe > comeco ? vigenteDe : []))
  const pontos = [comeco, ...depois].map(preco)
  // Only the monthly price decides: if hours change but every point costs the same as the undated
  // price, the result is null.
  if (pontos.every(({ mensalCentavos }) => mensalCentavos === semAVirada.mensalCentavos)) return null
  return {
    semAVirada,
    pontos,
    atravessa: pontos.length > 1,
    dataAConfirmar: noHorizonte.some(({ dataAConfirmar }) => dataAConfirmar),
  }
}
