/*
 * Turns the deck being edited into a finished page and either shows it in a window or exports it
 * as a PDF. Both routes share one generator, which first closes any text still being typed, and
 * both report warnings and failures as toasts.
 */
import { useState } from 'react'
import { papelNaPropriaTela } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { motivoDoErro } from '@/sessao/erros/frases'
import { abrirApresentacao } from '../apresentacao/abrirApresentacao'
import { gerarHtmlDaApresentacao } from '../apresentacao/gerarApresentacao'
import type { ContextoDoDeck, DadosDaProposta } from '../apresentacao/tipos'
import { nomeDoPdf } from './arquivoDaApresentacao'
import type { Estudio } from './useEstudio'

interface Props {
  estudio: Estudio
  contexto: ContextoDoDeck
  dados: DadosDaProposta
  /** O nome da apresentação. */
  nome: string
}

/** A apresentação como está, salva ou não: em tela cheia, ou em PDF. */
export function useSaidasDoEstudio({ estudio, contexto, dados, nome }: Props) {
  const notificar = useToast()
  const [gerandoPdf, setGerandoPdf] = useState(false)

  function gerar() {
    // Goes first because it stores the text being typed; deckDeAgora then already includes it.
    estudio.terminarEdicao()
    const { T } = contexto
    return gerarHtmlDaApresentacao({ deck: estudio.deckDeAgora(), dados, T, marca: dados.marca, titulo: nome })
  }

  async function ver() {
    // Opened before any await: browsers tend to block a window that is no longer tied to the
    // click. When the page is shown on this very screen, no window is needed.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    try {
      const { pagina, aviso } = await gerar()
      // A problem in opening takes precedence over a warning from generating.
      const problema = abrirApresentacao(pagina, janela) ?? aviso
      if (problema) notificar(problema, 'error')
    } catch (erro) {
      janela?.close()
      notificar(`Não consegui abrir a apresentação: ${motivoDoErro(erro)}.`, 'error')
    }
  }

  async function baixarPdf() {
    setGerandoPdf(true)
    try {
      // The export module is loaded on demand, alongside the generation of the page.
      const [{ exportarPdf }, { pagina, aviso }] = await Promise.all([import('@/data/pdf/pdfDoDocumento'), gerar()])
      await exportarPdf(pagina, nomeDoPdf(nome))
      if (aviso) notificar(aviso, 'error')
    } catch (erro) {
      notificar(`Não consegui gerar o PDF: ${motivoDoErro(erro)}.`, 'error')
    } finally {
      setGerandoPdf(false)
    }
  }

  return { ver, baixarPdf, gerandoPdf }
}
