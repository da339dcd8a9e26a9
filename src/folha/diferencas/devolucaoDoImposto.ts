import type { Dia, Mes } from '@/data/calendario/dias'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import type { NaturezaDoLancamento } from '../lancamentos/naturezas'

export const devolveImposto = ({ natureza }: { natureza: NaturezaDoLancamento }): boolean =>
  natureza === 'estornoIrrfAnterior'

/** O imposto devolve-se a quem o pagou até o fim do ano em que se reteve; depois, só na declaração anual. */
export const passouDoAno = ({ r }: Pick<LinhaDaFolhaFechada, 'r'>, pagaEm: Dia | Mes): boolean =>
  pagaEm.slice(0, 4) > r.competenciaIrrf.slice(0, 4)

export const IMPOSTO_DE_OUTRO_ANO =
  'O imposto retido a mais só se devolve num pagamento do mesmo ano: depois dele, a pessoa recupera-o na declaração anual.'
