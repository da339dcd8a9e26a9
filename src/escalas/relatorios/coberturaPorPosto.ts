/*
 * Condenses coverage rows into one line per post, and those lines into overall totals. Rows are
 * grouped by postoId, each group is reduced by doPosto, and the result can then be fed to
 * somarCoberturas. Rows of category remanejo have counters of their own and stay out of the turn,
 * minute and cost totals. A null cost means unknown, which is kept apart from zero through to the
 * grand total.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { CategoriaDaCobertura, CoberturaFeita } from './coberturasDoPeriodo'

/**
 * Contagens is derived from this list, so a key added here must also be filled in doPosto, and
 * somarCoberturas then totals it without further change.
 */
const CONTAGENS = [
  'turnos',
  'minTitular',
  'minDeFora',
  'minFreelancer',
  'minTotal',
  'minDobra',
  'turnosDobra',
  'turnosRemanejo',
  'minRemanejo',
  'semHorario',
  'aConfirmar',
] as const

type Contagens = Record<(typeof CONTAGENS)[number], number>
export type TotaisDasCoberturas = Contagens & { custoCentavos: number | null; custoIncompleto: boolean }
export type CoberturaDoPosto = TotaisDasCoberturas & Pick<CoberturaFeita, 'postoId' | 'postoNome' | 'clienteId'>

/**
 * Missing, NaN or negative minutes count as zero: 60, -15 and NaN add up to 60.
 */
export const somarMinutos = (linhas: readonly CoberturaFeita[]): number =>
  linhas.reduce((soma, { minutos }) => soma + Math.max(0, minutos || 0), 0)

/** Nulo enquanto não se conhece o custo de nenhum. */
export const somarCustos = (itens: readonly { custoCentavos: number | null }[]): number | null =>
  itens.reduce<number | null>(
    (soma, { custoCentavos }) => (custoCentavos === null ? soma : (soma ?? 0) + custoCentavos),
    null,
  )

/** O remanejo troca o lugar de um dia que já se ia trabalhar: não é hora a mais. */
export const foraDaEscala = ({ categoria }: CoberturaFeita): boolean => categoria !== 'remanejo'

function doPosto(linhas: readonly CoberturaFeita[]): CoberturaDoPosto {
  // Needs a non-empty group. Name and client are those of the first row, even if later rows of the
  // same post carry another client.
  const { postoId, postoNome, clienteId } = linhas[0]!
  const de = (procurada: CategoriaDaCobertura) => linhas.filter(({ categoria }) => categoria === procurada)
  const coberturas = linhas.filter(foraDaEscala)
  const dobras = coberturas.filter(({ dobra }) => dobra)
  // Freelancer rows and rows without minutes are left out, as their null cost would otherwise flag
  // the total as incomplete. With costs 1500 and null among the rest, the sum is 1500 and
  // custoIncompleto is true.
  const custam = coberturas.filter(({ categoria, minutos }) => categoria !== 'freelancer' && minutos > 0)
  return {
    postoId,
    postoNome,
    clienteId,
    turnos: coberturas.length,
    minTitular: somarMinutos(de('titular')),
    minDeFora: somarMinutos(de('de-fora')),
    minFreelancer: somarMinutos(de('freelancer')),
    minTotal: somarMinutos(coberturas),
    minDobra: somarMinutos(dobras),
    turnosDobra: dobras.length,
    turnosRemanejo: de('remanejo').length,
    minRemanejo: somarMinutos(de('remanejo')),
    custoCentavos: somarCustos(custam),
    custoIncompleto: custam.some(({ custoCentavos }) => custoCentavos === null),
    semHorario: linhas.filter(({ semHorario }) => semHorario).length,
    aConfirmar: linhas.filter(({ aConfirmar }) => aConfirmar).length,
  }
}

export const coberturaPorPosto = (linhas: readonly CoberturaFeita[]): CoberturaDoPosto[] =>
  [...agruparPor(linhas, ({ postoId }) => postoId).values()]
    .map(doPosto)
    .sort((a, b) => b.minTotal - a.minTotal || compararTexto(a.postoNome, b.postoNome))

export const somarCoberturas = (postos: readonly CoberturaDoPosto[]): TotaisDasCoberturas => ({
  ...(Object.fromEntries(CONTAGENS.map(c => [c, postos.reduce((soma, posto) => soma + posto[c], 0)])) as Contagens),
  custoCentavos: somarCustos(postos),
  custoIncompleto: postos.some(({ custoIncompleto }) => custoIncompleto),
})
