/*
 * Shows each sample document in a preview frame with buttons to print it or export it as PDF. The
 * document is turned into HTML once, and preview, printing and PDF all use that same string, so
 * they start from the same content. Failures end up as error notices.
 */
import { FileDown, Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { montarPapel } from '@/data/papel/documentoLayout'
import { QuadroDoPapel } from '@/data/papel/QuadroDoPapel'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { PAPEIS_DE_EXEMPLO } from './papeisDeExemplo'

function PapelDeExemplo({ nome, oQue, papel }: (typeof PAPEIS_DE_EXEMPLO)[number]) {
  const notify = useToast()
  const [gerando, setGerando] = useState(false)
  // Rebuilt only if the document object changes, not when the PDF button switches state.
  const html = useMemo(() => montarPapel(papel), [papel])

  const imprimir = () => {
    // The tab is opened directly in the click, because browsers tend to block windows opened
    // later. No tab is opened when the paper goes on the current screen.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    const problema = abrirPapel(html, oQue, janela)
    // A returned value is the message to show; a falsy one means there is nothing to report.
    if (problema) notify(problema, 'error')
  }
  const baixar = async () => {
    setGerando(true)
    try {
      // Loaded on demand, so the PDF code is not fetched until someone asks for it. Being inside
      // the try, a failed load is reported like a failed export.
      const { exportarPdf } = await import('@/data/pdf/pdfDoDocumento')
      await exportarPdf(html, 'exemplo.pdf')
    } catch (erro) {
      notify(`Não consegui gerar o PDF: ${erro instanceof Error ? erro.message : 'erro desconhecido'}`, 'error')
    } finally {
      // Runs after success and failure alike, otherwise the button would stay disabled.
      setGerando(false)
    }
  }

  return (
    <Cartao className="flex flex-col gap-3">
      <CartaoTitulo>{nome}</CartaoTitulo>
      <QuadroDoPapel titulo={nome} html={html} className="h-72 w-full rounded-md border border-slate-200" />
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={imprimir}>
          Imprimir
        </Botao>
        <Botao variante="secundario" icone={<FileDown aria-hidden size={16} />} onClick={baixar} disabled={gerando}>
          {gerando ? 'Gerando…' : 'PDF'}
        </Botao>
      </div>
    </Cartao>
  )
}

export const SecaoDePapeis = () => (
  <div className="grid items-start gap-4 lg:grid-cols-3">
    {PAPEIS_DE_EXEMPLO.map(exemplo => (
      <PapelDeExemplo key={exemplo.nome} {...exemplo} />
    ))}
  </div>
)
