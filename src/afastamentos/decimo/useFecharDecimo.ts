/*
 * Closes and reopens an instalment for one company, telling the user the outcome through
 * notifications. Closing is done by a server function: the browser assembles the record to
 * validate it and obtain the totals the user saw, then sends the request with those totals rather
 * than the lines. Reopening is a direct update of the stored record. `gravando` names the
 * instalment being written and is released at the end of either path.
 */
import { atualizarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import {
  COLECAO_DECIMOS_FECHADOS,
  idDoDecimoFechado,
  montarDecimoFechado,
  type ParcelaDoDecimo,
  parcelasFechadas,
  ROTULOS_DAS_PARCELAS_DO_DECIMO,
} from '@/folha/decimo/decimoFechado'
import { aceitandoOTotal } from '@/folha/fechamento/fechar/aceitandoOTotal'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { PassoDaParcela } from './passoDaParcela'
import type { ContaDoDecimo } from './useDecimo'

/** O servidor relê um ano de batidas de cada pessoa. */
const PRAZO_DO_FECHAMENTO_MS = 280_000
/**
 * The limit of 280,000 ms is 4 minutes and 40 seconds.
 */
const fecharDecimo = noServidor<typeof import('./servidor/fecharDecimo.funcao')>('fecharDecimo', {
  prazoMs: PRAZO_DO_FECHAMENTO_MS,
})

/**
 * Resolves to the user's answer; the company row is left out when it has no name.
 */
const fecharSemAPrimeira = (ano: number, empresa: string, pagamentoEm: Dia) =>
  pedirConfirmacao({
    titulo: `Fechar o 13º completo de ${ano} sem a 1ª parcela?`,
    tom: 'atencao',
    mensagem:
      'A 1ª parcela deste ano não foi fechada aqui. O 13º completo vai considerar adiantado só o que foi pago nas férias.',
    detalhes: [
      ...(empresa ? [{ rotulo: 'Empresa', valor: empresa }] : []),
      { rotulo: '1ª parcela', valor: 'Não fechada nesta tela' },
      { rotulo: 'Pagamento do 13º completo', valor: diaBr(pagamentoEm) || '—' },
    ],
    confirmar: 'Fechar o 13º completo',
    cancelar: 'Voltar',
  })

/**
 * `conta` supplies the year and the closings already made, and `recalcular` is called only when
 * the server refuses a closing.
 */
export function useFecharDecimo(conta: ContaDoDecimo, empresa: { id: string; nome: string }, recalcular: () => void) {
  const { ano, fechamentos } = conta
  const notify = useToast()
  const quem = useAuth().profile?.nome || 'DP'
  const [gravando, setGravando] = useState<ParcelaDoDecimo | null>(null)

  async function fechar(
    parcela: ParcelaDoDecimo,
    pagamentoEm: Dia,
    { linhas, escolhidos }: Pick<PassoDaParcela, 'linhas' | 'escolhidos'>,
  ) {
    // Looks for a closed first instalment of this company only. It matters for the complete 13º,
    // which would otherwise deduct just the advances paid with holidays, so the user must agree
    // before anything is sent.
    const semAPrimeira = !parcelasFechadas(fechamentos, ano, 'primeira').some(f => f.empresaId === empresa.id)
    if (parcela === 'anual' && semAPrimeira && !(await fecharSemAPrimeira(ano, empresa.nome, pagamentoEm))) return
    const pedido = { ano, parcela, empresaId: empresa.id, pagamentoEm }
    const montado = montarDecimoFechado({ ...pedido, linhas, quem, agoraIso: agoraEmISO() })
    // A record that can't be assembled stops here with its reason, before the server is called.
    if (!montado.ok) return notify(montado.motivo, 'error')
    setGravando(parcela)
    try {
      // The totals on screen go along with the request, through `aceitandoOTotal`, which may call
      // the function with the totals it passes in.
      const feito = await aceitandoOTotal(montado.doc.totais, totaisVistos =>
        fecharDecimo({ ...pedido, escolhidos, totaisVistos }),
      )
      // No result means nothing was closed, so no success message is shown; `finally` still
      // unlocks the buttons.
      if (!feito) return
      const { pessoas } = feito
      notify(`${ROTULOS_DAS_PARCELAS_DO_DECIMO[parcela]} de ${ano} fechada: ${pessoas} pessoa(s).`)
    } catch (erro) {
      // For 'failed-precondition' the server's own message is shown, as it explains the refusal,
      // and the account is calculated again because the screen may be out of date. Other errors
      // get a general message and leave the figures alone.
      const recusou = classeDoErro(erro) === 'failed-precondition'
      notify(recusou ? (erro as Error).message : mensagemDeErro(erro, 'fechar o 13º'), 'error')
      if (recusou) recalcular()
    } finally {
      setGravando(null)
    }
  }

  /** Verdadeiro quando reabriu. */
  async function reabrir(parcela: ParcelaDoDecimo, motivo: string): Promise<boolean> {
    setGravando(parcela)
    try {
      // Only these four fields are updated. The payment day stays in the record, and
      // `PassoDoDecimo` needs it to tell what was already paid from what is still due.
      await atualizarDocumento(docDoAmbiente(COLECAO_DECIMOS_FECHADOS, idDoDecimoFechado(ano, parcela, empresa.id)), {
        situacao: 'reaberta',
        reabertaEm: agoraEmISO(),
        reabertaPor: quem,
        motivoReabertura: motivo.trim(),
      })
      notify('Reaberto. Corrija e feche de novo.')
      return true
    } catch (erro) {
      notify(mensagemDeErro(erro, 'reabrir o 13º'), 'error')
      // The error has already been reported, so the caller receives false rather than an exception
      // and only has to keep its window open.
      return false
    } finally {
      setGravando(null)
    }
  }

  return { gravando, fechar, reabrir }
}
