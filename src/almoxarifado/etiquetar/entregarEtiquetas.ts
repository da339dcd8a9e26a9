/*
 * Generates a PDF and hands it over in a new tab or, when `papelNaPropriaTela` says so, through
 * `entregarArquivo`. The tab opens with a notice before the PDF exists and is sent to it once
 * ready; if generation fails, the tab is closed.
 */
import { papelNaPropriaTela } from '@/data/papel/abrir'
import { entregarArquivo } from '@/data/pdf/entrega'
import { motivoDoErro } from '@/sessao/erros/frases'

export const MAIS_ETIQUETAS = 1_500

/**
 * The address must outlive the tab's loading; released at once, it could leave the tab with
 * nothing to open.
 */
const TEMPO_DE_ABRIR_MS = 60_000

function abrirAba(): Window {
  const aba = window.open('', '_blank')
  if (!aba) throw new Error('O navegador bloqueou a nova aba. Libere os pop-ups deste site e tente de novo.')
  // The notice is optional, so failing to write it is logged and the tab is still used.
  try {
    aba.document.body.textContent = 'Montando as etiquetas…'
  } catch (erro) {
    console.warn('[etiquetas] aba sem documento ainda', erro)
  }
  return aba
}

/**
 * Must not throw, or it would hide the error that led to closing.
 */
function fecharAba(aba: Window | null): void {
  try {
    aba?.close()
  } catch (erro) {
    console.warn('[etiquetas] aba já fechada', erro)
  }
}

/** Chame no próprio clique: depois de qualquer espera, o navegador não deixa abrir a aba do PDF. */
export async function entregarEtiquetas(nome: string, gerar: () => Promise<ArrayBuffer>): Promise<void> {
  const aba = papelNaPropriaTela() ? null : abrirAba()
  try {
    const pdf = new Blob([await gerar()], { type: 'application/pdf' })
    if (!aba) {
      await entregarArquivo(pdf, nome, pdf.type)
      return
    }
    const endereco = URL.createObjectURL(pdf)
    aba.location.href = endereco
    setTimeout(() => URL.revokeObjectURL(endereco), TEMPO_DE_ABRIR_MS)
  } catch (erro) {
    fecharAba(aba)
    throw new Error(`Não consegui gerar as etiquetas: ${motivoDoErro(erro)}`)
  }
}
