/*
 * Runs printing in two steps: emitir registers and opens the sheets, then responder records
 * whether they came out. Between them, pendente holds the lot ids awaiting confirmation, and it
 * exists only when the print opened and something was registered. A positive answer confirms the
 * lots one by one and keeps its progress if one fails, so a retry resumes there. A negative answer
 * drops the pending state without calling the server.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { motivoDoErro } from '@/sessao/erros/frases'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { confirmarImpressao } from '../crachaVerificacao'
import type { CrachasConfig } from '../tipos'
import { montarImpressao } from './montarImpressao'
import type { ForaDaEmissao, LoteDeEmissao } from './separarEmLotes'

interface ImpressaoPendente {
  /** Os que falta confirmar. */
  loteIds: string[]
  /**
   * People in all printed lots, fixed when printing; it does not shrink as lots are confirmed.
   */
  total: number
  /** Os crachás antigos que os já confirmados derrubaram. */
  revogados: number
}

const NADA_MUDOU =
  'Combinado: nada mudou. Os crachás que as pessoas já têm continuam valendo; imprima de novo quando der.'

/**
 * Returns null when the browser blocks the window. The text fills it while the badges are being
 * prepared.
 */
function abrirJanelaVazia(): Window | null {
  const janela = window.open('', '_blank')
  try {
    janela?.document.write('Montando os crachás…')
  } catch {
    // A janela serve mesmo sem o aviso.
  }
  return janela
}

export function fraseDaConfirmacao(total: number, revogados: number): string {
  // With zero revoked, as when nobody had an earlier badge, the second half is left out.
  const antigos = revogados > 0 ? ` e ${revogados} crachá(s) antigo(s) deixaram de valer` : ''
  return `Pronto: os ${total} crachá(s) novos valem${antigos}.`
}

/** Imprimir, e depois dizer se saiu: só então os crachás antigos deixam de valer. */
export function useEmissao(config: CrachasConfig | null) {
  const notify = useToast()
  const layout = useIdentidadeVisual()
  const [emitindo, setEmitindo] = useState(false)
  const [respondendo, setRespondendo] = useState(false)
  const [falha, setFalha] = useState('')
  const [pendente, setPendente] = useState<ImpressaoPendente | null>(null)

  async function emitir(lotes: readonly LoteDeEmissao[], fora: readonly ForaDaEmissao[], porSalvar: readonly string[]) {
    if (emitindo) return
    // An empty print has two causes: everyone selected was left out, or nobody was selected. Each
    // gets its own message.
    if (!lotes.length)
      return notify(
        fora.length
          ? 'Ninguém da seleção pode sair agora — veja a lista "fica de fora".'
          : 'Marque quem vai receber o crachá.',
        'error',
      )
    // Registration sends the model's id, while the sheet is drawn from the model in memory, so
    // models with unsaved changes are stopped here.
    const mudados = lotes.flatMap(({ modelo: { id, nome } }) => (porSalvar.includes(id) ? [`"${nome}"`] : []))
    if (mudados.length) return notify(`Salve o modelo ${mudados.join(', ')} antes de emitir (aba Estúdio).`, 'error')
    setFalha('')
    // No clique, antes de esperar por qualquer coisa: depois, o navegador a bloquearia.
    const janela = papelNaPropriaTela() ? null : abrirJanelaVazia()
    // A null window is an error only when the paper needs one; printing in the same screen also
    // leaves it null.
    if (!janela && !papelNaPropriaTela()) return notify('Libere os pop-ups para gerar os crachás.', 'error')
    setEmitindo(true)
    try {
      const { html, loteIds } = await montarImpressao({ lotes, config, layout, emissaoISO: hoje() })
      // A returned text means the sheets did not open, so no answer is awaited. Without a QR there
      // are no ids and nothing to confirm either.
      const problema = abrirPapel(html, 'os crachás', janela)
      if (problema) notify(problema, 'error')
      else if (loteIds.length)
        setPendente({ loteIds, total: lotes.reduce((soma, { pessoas }) => soma + pessoas.length, 0), revogados: 0 })
    } catch (erro) {
      // Closes the window opened beforehand, which would otherwise stay on its waiting text.
      janela?.close()
      setFalha(motivoDoErro(erro))
      notify(`Nenhum crachá foi impresso: ${motivoDoErro(erro)}`, 'error')
    } finally {
      setEmitindo(false)
    }
  }

  async function responder(saiuBem: boolean) {
    if (!pendente || respondendo) return
    if (!saiuBem) {
      // Lots confirmed before an interruption stay confirmed, so the message says nothing changed
      // only when the revoked count is zero.
      setPendente(null)
      return notify(
        pendente.revogados
          ? `${pendente.revogados} crachá(s) antigo(s) já tinham deixado de valer quando a confirmação parou. Os outros continuam valendo.`
          : NADA_MUDOU,
      )
    }
    setRespondendo(true)
    // Local copies carry the progress, because the state seen by this call does not change during
    // the loop.
    let { loteIds, revogados } = pendente
    try {
      for (const loteId of pendente.loteIds) {
        revogados += (await confirmarImpressao(loteId)).revogados
        // Removed only after the server answered. From ['a', 'b'], if 'a' revokes 2 and 'b' fails,
        // what is saved is ['b'] with 2; a retry revoking 1 ends at 3.
        loteIds = loteIds.slice(1)
      }
      setPendente(null)
      notify(fraseDaConfirmacao(pendente.total, revogados))
    } catch (erro) {
      // Keeps the remaining ids and the running count, so the next positive answer starts at the
      // lot that failed.
      setPendente({ ...pendente, loteIds, revogados })
      notify(`Não consegui confirmar a impressão: ${motivoDoErro(erro)}. Tente de novo.`, 'error')
    } finally {
      setRespondendo(false)
    }
  }
  return { emitir, emitindo, falha, pendente, responder, respondendo }
}
