import { type Dia, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import type { NaturezaDoLancamento } from '../lancamentos/naturezas'

export const devolveImposto = ({ natureza }: { natureza: NaturezaDoLancamento }): boolean =>
  natureza === 'estornoIrrfAnterior'

/** O imposto devolve-se a quem o pagou até o fim do ano em que se reteve; depois, só na declaração anual. */
export const passouDoAno = ({ r }: Pick<LinhaDaFolhaFechada, 'r'>, pagaEm: Dia | Mes): boolean =>
  pagaEm.slice(0, 4) > r.competenciaIrrf.slice(0, 4)

/** A complementar só se paga depois do mês da folha. */
export const aindaCabeNumaComplementar = (
  linha: Pick<LinhaDaFolhaFechada, 'r'>,
  competencia: Mes,
  hoje: Dia,
): boolean => ![hoje, proximaCompetencia(competencia)].some(pagaEm => passouDoAno(linha, pagaEm))

export const IMPOSTO_DE_OUTRO_ANO =
  'O imposto retido a mais só se devolve num pagamento do mesmo ano: depois dele, a pessoa recupera-o na declaração anual.'

export const NO_AJUSTE_ANUAL = 'a pessoa acerta-o na declaração anual'
export const NA_DECLARACAO = 'a folha que o devolveria já é paga noutro ano: a pessoa recupera-o na declaração anual'

export const REABRA_SO_ESTA_PESSOA = 'para o acertar, reabra só esta pessoa'

/** Quem já recebeu o imposto de volta só se reabre depois de cancelada a devolução; se ela já se pagou, nunca. */
export function comoReabrir(
  lancados: readonly { natureza: NaturezaDoLancamento; cancelaSe?: string }[],
  semReabrir: string,
): string {
  const devolucoes = lancados.filter(devolveImposto)
  if (!devolucoes.length) return REABRA_SO_ESTA_PESSOA
  if (devolucoes.some(({ cancelaSe }) => !cancelaSe))
    return `o imposto deste mês já se devolveu, e ele não se reabre para esta pessoa: ${semReabrir}`
  const quais = [...new Set(devolucoes.map(({ cancelaSe }) => cancelaSe))].join(' e ')
  return `para o acertar, cancele ${quais}, que devolve o imposto, e reabra só esta pessoa`
}
