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
