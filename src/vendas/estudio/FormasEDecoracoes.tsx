/*
 * Shows a button that opens a floating panel with two choices: shapes and decorations for the
 * current slide. It keeps just the open state; a choice closes the panel and goes up by id through
 * one of the two callbacks, and the parent changes the deck.
 */
import { Shapes } from 'lucide-react'
import { useRef, useState } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'
import { svgDaForma } from '../apresentacao/formas'
import type { ContextoDoDeck, FormaDoElemento, SlideDoDeck } from '../apresentacao/tipos'
import { PainelFlutuante } from './escolhas/PainelFlutuante'
import { GaleriaDeDecoracoes } from './escolhas/painelDaMoldura'
import { formasDoEstudio } from './formas'

interface Props {
  contexto: ContextoDoDeck
  slide: SlideDoDeck
  /**
   * Receives the id of the shape, not its drawing; the drawing on the button is just a preview.
   */
  aoPorForma: (forma: FormaDoElemento) => void
  aoPorDecoracao: (decoracaoId: string) => void
}

export function FormasEDecoracoes({ contexto, slide, aoPorForma, aoPorDecoracao }: Props) {
  // Shared with the panel as its anchor, which is why the button has to pass the ref on to its
  // element.
  const botao = useRef<HTMLButtonElement>(null)
  const [aberto, setAberto] = useState(false)
  // The previews use the colours of the deck's theme, so they follow a change of theme on the next
  // render.
  const { prim, acento } = contexto.tema
  return (
    <>
      <Botao
        ref={botao}
        variante="secundario"
        icone={<Shapes aria-hidden size={16} />}
        aria-expanded={aberto}
        onClick={() => setAberto(!aberto)}
      >
        Formas e decorações
      </Botao>
      <PainelFlutuante
        ancora={botao}
        aberto={aberto}
        aoFechar={() => setAberto(false)}
        titulo="Formas e decorações"
        largura={356}
      >
        <div className="mb-4 grid grid-cols-5 gap-1">
          {formasDoEstudio.map(({ id, nome }) => (
            <button
              key={id}
              type="button"
              title={nome}
              aria-label={nome}
              onClick={() => {
                // Both updates happen in the same click, so React renders the closed panel and the
                // new shape together.
                setAberto(false)
                aoPorForma(id)
              }}
              className="grid aspect-square place-items-center rounded-md border border-slate-200 p-2.5 hover:border-marca-600"
            >
              <span
                aria-hidden
                className="block size-9"
                // biome-ignore lint/security/noDangerouslySetInnerHtml: o desenho é do próprio sistema.
                dangerouslySetInnerHTML={{ __html: svgDaForma(id, prim, acento) }}
              />
            </button>
          ))}
        </div>
        <h5 className="mb-2 text-sm font-medium text-slate-700">Decorações, só neste slide</h5>
        <GaleriaDeDecoracoes
          contexto={contexto}
          slide={slide}
          aoInserir={id => {
            // Same order as for the shapes: one choice ends the visit, and another decoration
            // means opening the panel again.
            setAberto(false)
            aoPorDecoracao(id)
          }}
        />
      </PainelFlutuante>
    </>
  )
}
