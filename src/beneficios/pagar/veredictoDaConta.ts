/*
 * Decides whether a payable account may be deleted and which situation to show for it. Money
 * already paid, or a payment file already at the bank, forbids deletion; otherwise the closing of
 * the account's month decides. `motivoParaNaoApagar` asks the same question again about a freshly
 * read account, just before the deletion.
 */
import { podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import type { Dia } from '@/data/calendario/dias'
import { type Despesa, estaEmRemessa, jaSaiuDinheiro } from '@/data/lancamentos/despesa'
import type { Tom } from '@/data/ui/avisos/Selo'

export const rotulosDaSituacaoDaConta = {
  paga: 'Paga',
  parcial: 'Paga em parte',
  remessa: 'No banco (remessa)',
  cancelada: 'Cancelada',
  vencida: 'Vencida',
  aberto: 'Em aberto',
}

export const TONS_DA_SITUACAO_DA_CONTA: Record<keyof typeof rotulosDaSituacaoDaConta, Tom> = {
  paga: 'ok',
  parcial: 'atencao',
  remessa: 'info',
  cancelada: 'neutro',
  vencida: 'grave',
  aberto: 'neutro',
}

export interface VeredictoDaConta {
  situacao: keyof typeof rotulosDaSituacaoDaConta
  podeApagar: boolean
  motivo: string | null
}

const presa = (situacao: VeredictoDaConta['situacao'], motivo: string) => ({ situacao, podeApagar: false, motivo })

export function veredictoDaContaEmDobro(despesa: Despesa, hoje: Dia, fechadoAte?: string | null): VeredictoDaConta {
  const { status, dataVencimento, dataCompetencia } = despesa
  if (status === 'Pago') return presa('paga', 'Já saiu dinheiro: não apague. Fale com o financeiro para o acerto.')
  // A fully paid account has already returned above, so money out at this point means a partial
  // payment.
  if (jaSaiuDinheiro(despesa))
    return presa('parcial', 'Já saiu dinheiro (pagamento parcial): não apague. Fale com o financeiro para o acerto.')
  if (estaEmRemessa(despesa))
    return presa(
      'remessa',
      'Já foi para o banco num arquivo de pagamento. Cancele a remessa no Contas a Pagar antes — ou o banco pode pagar uma conta que não existe mais.',
    )
  // Without a due date the accounting date is used. The comparison is strict: due on 2026-05-20,
  // an account is still open that day and overdue on the 21st.
  const vence = dataVencimento || dataCompetencia
  const emAberto = vence && vence < hoje ? 'vencida' : 'aberto'
  const { ok, motivo } = podeMexerNaCompetencia({ competencia: dataCompetencia, fechadoAte, acao: 'cancelar' })
  // Being cancelled changes only the label; a cancelled account in a closed month is still judged
  // by the closing rule.
  return { situacao: status === 'Cancelada' ? 'cancelada' : emAberto, podeApagar: ok, motivo }
}

/** A última conferência, com a conta lida de novo: `eh` diz se ela ainda é a que se decidiu apagar. */
export function motivoParaNaoApagar(
  despesa: Despesa | null,
  hoje: Dia,
  fechadoAte: string | null | undefined,
  { eh, mudou }: { eh: (despesa: Despesa) => boolean; mudou: string },
): string | null {
  if (!despesa) return 'já não existe (alguém apagou antes)'
  // If the account no longer matches what the user decided on, the verdict is not even consulted.
  return eh(despesa) ? veredictoDaContaEmDobro(despesa, hoje, fechadoAte).motivo : mudou
}
