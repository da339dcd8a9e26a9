/*
 * Decides whether an expense or invoice may go to the trash, come back from it or be erased for
 * good. Each function answers with the Portuguese sentence that explains the refusal, or null when
 * nothing stands in the way. The checks run in order and the first refusal wins, so reordering
 * them changes which reason is given. Nothing is read from the database here: the closing limit
 * arrives as a parameter.
 */
import { podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import { competenciaDaDespesa, type Despesa, estaEmRemessa, jaSaiuDinheiro } from '@/data/lancamentos/despesa'
import type { LancamentoComTrilhas } from '@/data/lancamentos/trilhas'
import { lancamentoNaLixeira, podeApagarDeVez, podeRestaurar } from './exclusaoDoLancamento'

type FechadoAte = string | null | undefined

export function recusaDaExclusao(despesa: Despesa, fechadoAte: FechadoAte): string | null {
  if (lancamentoNaLixeira(despesa)) return 'Este lançamento já está excluído.'
  if (jaSaiuDinheiro(despesa)) return 'Já saiu dinheiro por este lançamento — estorne o pagamento antes de excluir.'
  if (estaEmRemessa(despesa)) return 'Este lançamento está num arquivo do banco — tire-o da remessa antes de excluir.'
  return podeMexerNaCompetencia({ competencia: competenciaDaDespesa(despesa), fechadoAte, acao: 'cancelar' }).motivo
}

export const recusaDaRestauracao = (
  lancamento: LancamentoComTrilhas,
  competencia: string | undefined,
  fechadoAte: FechadoAte,
): string | null =>
  podeRestaurar(lancamento).motivo ?? podeMexerNaCompetencia({ competencia, fechadoAte, acao: 'editar' }).motivo

export function recusaDoApagamento(
  lancamento: LancamentoComTrilhas & { id: string; agrupamento?: { id?: string; numero?: string } | null },
): string | null {
  const { id, agrupamento } = lancamento
  if (!lancamentoNaLixeira(lancamento)) return 'Só se apaga de vez o que está em Lançamentos excluídos.'
  // A grouping without an id counts as no grouping. An empty numero falls back to the id, so { id:
  // 'g1', numero: '' } is named as g1.
  return (
    podeApagarDeVez(id).motivo ??
    (agrupamento?.id
      ? `Esta fatura está na cobrança agrupada ${agrupamento.numero || agrupamento.id} — desfaça a cobrança (Faturamento → Cobranças agrupadas) antes de apagar.`
      : null)
  )
}
