/*
 * Issues a forecast invoice from a button, passing it through checks that can each stop it. First
 * come its situation and the month lock, then the questions asked before issuing, and only then
 * the request goes to useEmissaoComTriagem. The caller gets that hook's busy flag and triage
 * window through `resto`, and must render the window.
 */
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '../fatura/faturaNoTempo'
import { faltaEmitir } from '../fatura/situacaoDaFatura'
import { podeMexerNoFaturamento } from '../fechamento/travaFaturamento'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import type { Fatura } from '../tipos'
import { lerAntesDeEmitir, type NomeDoCliente, perguntarAntesDeEmitir } from './perguntarAntesDeEmitir'
import { useEmissaoComTriagem } from './useEmissaoComTriagem'

export function useEmitirPrevista() {
  const notificar = useToast()
  const controles = useControlesDoFaturamento()
  const { emitir, ...resto } = useEmissaoComTriagem(controles)

  async function emitirPrevista(fatura: Fatura, nomeDoCliente: NomeDoCliente): Promise<void> {
    // The lock is consulted only if the invoice is still to be issued; an empty reason lets it
    // through.
    const recusa = faltaEmitir(fatura)
      ? podeMexerNoFaturamento({ acao: 'emitir', fatura, cfgFat: controles.cfgFat, cfgDp: null }).motivo
      : 'Só a fatura prevista (a emitir) pode ser emitida.'
    if (recusa) return notificar(recusa, 'error')
    // Covers both the reading and the question: an error in either is shown here, and without due
    // dates nothing is sent.
    const vencimentos = await lerAntesDeEmitir([fatura])
      .then(antes => perguntarAntesDeEmitir([fatura], antes, nomeDoCliente))
      .catch(erro => notificar(mensagemDeErroDaFatura(erro, 'emitir a fatura'), 'error'))
    if (!vencimentos) return
    // If the map has no entry for this invoice, `dataVencimento` is undefined and the agreed date
    // stands.
    await emitir(
      { tipo: 'prevista', faturaId: fatura.id, dataVencimento: vencimentos.get(fatura.id) },
      {
        valorCentavos: brutoDaFatura(fatura),
        competencia: competenciaDaFatura(fatura),
        clienteId: fatura.clienteId,
        empresaId: fatura.empresaId,
        descricao: `${nomeDoCliente(fatura.clienteId) || 'Cliente'} — ${fatura.descricao || 'fatura'}`,
      },
    )
  }
  return { emitirPrevista, ...resto }
}
