/*
 * Draws the example proposal beside the editor and redraws it shortly after the texts stop
 * changing. The document is built as a string and handed to a frame, while the reading position
 * lives outside the frame so that it outlasts each redraw. The button opens the same document
 * whole, built anew at the click.
 */
import { ExternalLink } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { abrirPapel } from '@/data/papel/abrir'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { QuadroDoPapel } from '@/data/papel/QuadroDoPapel'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import type { DadosDaProposta } from '../apresentacao/tipos'
import { montarDocumentoDaProposta } from '../propostas/documentoDaProposta'

const PAUSA_MS = 450

interface Props {
  /** Com os textos que se editam. */
  dados: DadosDaProposta
  marca: MarcaDoPapel
}

/** Como a proposta sai, enquanto se escreve. */
export function PreviaDaProposta({ dados: { d, r }, marca }: Props) {
  const notificar = useToast()
  // A ref and not state: it changes at every scroll event, and state would render the component
  // each time.
  const rolagem = useRef(0)
  // The first document is built at once, so the frame does not start empty; the function form
  // keeps later renders from building it again.
  const [html, setHtml] = useState(() => montarDocumentoDaProposta(d, r, marca))

  useEffect(() => {
    // Each change cancels the pending redraw and starts the wait again. Changes at 0, 200 and 400
    // ms give a single redraw, at about 850 ms. The cleanup also stops the timer when the preview
    // leaves the screen.
    const relogio = setTimeout(() => setHtml(montarDocumentoDaProposta(d, r, marca)), PAUSA_MS)
    return () => clearTimeout(relogio)
  }, [d, r, marca])

  /** Um texto mudado refaz a folha inteira, e quem a lê continua onde estava. */
  function aoCarregar(janela: Window) {
    // The old position is restored before the listener is added, so it is read before the new page
    // can write its own over it.
    janela.scrollTo(0, rolagem.current)
    janela.addEventListener('scroll', () => {
      rolagem.current = janela.scrollY
    })
  }

  function abrirInteira() {
    // Builds from the current data instead of using html, which can be one pause behind what was
    // just typed. A message in return is shown as an error.
    const recado = abrirPapel(montarDocumentoDaProposta(d, r, marca), 'a proposta de exemplo')
    if (recado) notificar(recado, 'error')
  }

  return (
    <section aria-label="Proposta de exemplo" className="flex min-w-0 flex-col gap-2">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <p className="min-w-0 flex-1 basis-64 text-xs text-slate-600">
          Proposta de exemplo (cliente, postos e valores fictícios) com os SEUS textos, montada pela mesma função que
          imprime as propostas de verdade.
        </p>
        <Botao variante="escritorio" icone={<ExternalLink aria-hidden size={14} />} onClick={abrirInteira}>
          Abrir inteira
        </Botao>
      </div>
      <QuadroDoPapel
        titulo="Proposta de exemplo"
        html={html}
        aoCarregar={aoCarregar}
        className="h-[75dvh] w-full rounded-lg border border-slate-200 bg-white"
      />
    </section>
  )
}
