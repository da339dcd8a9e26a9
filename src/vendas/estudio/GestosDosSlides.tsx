/*
 * Draws the row of buttons that act on a whole slide, and the small icon button that the studio's
 * toolbar uses as well. Moving, duplicating and deleting go through acoes, hiding goes straight to
 * estudio.mudar, and inserting is left to the parent, which opens the layout gallery.
 */
import { ChevronDown, ChevronUp, Copy, Eye, EyeOff, type LucideIcon, Plus, Trash2 } from 'lucide-react'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { mudarSlide } from './operacoes'
import type { AcoesDoEstudio } from './useAcoesDoEstudio'
import type { Estudio } from './useEstudio'

interface PropsDoBotao {
  titulo: string
  icone: LucideIcon
  desligado?: boolean
  aoApertar: () => void
}

/**
 * The icon is renamed with a capital because JSX reads a lowercase tag as a plain HTML element,
 * not as a component.
 */
export const BotaoDoEstudio = ({ titulo, icone: Icone, desligado = false, aoApertar }: PropsDoBotao) => (
  <BotaoIcone title={titulo} disabled={desligado} onClick={aoApertar}>
    <Icone aria-hidden size={16} />
  </BotaoIcone>
)

interface Props {
  estudio: Estudio
  acoes: AcoesDoEstudio
  aoInserir: () => void
}

/** O que se faz ao slide inteiro. */
export function GestosDosSlides({ estudio, acoes, aoInserir }: Props) {
  // lugar counts from zero and sets the limits of the arrows: among 5 slides, 0 turns off the one
  // going up and 4 the one going down. With a single slide both are off.
  const { deck, slide, lugar } = estudio
  return (
    <div className="flex flex-wrap items-center">
      <Botao
        variante="escritorio"
        className="lg:mb-1 lg:w-full"
        icone={<Plus aria-hidden size={14} />}
        onClick={aoInserir}
      >
        Novo slide
      </Botao>
      <BotaoDoEstudio
        titulo="Subir o slide"
        icone={ChevronUp}
        desligado={lugar === 0}
        aoApertar={() => acoes.moverSlide(-1)}
      />
      <BotaoDoEstudio
        titulo="Descer o slide"
        icone={ChevronDown}
        desligado={lugar === deck.slides.length - 1}
        aoApertar={() => acoes.moverSlide(1)}
      />
      <BotaoDoEstudio titulo="Duplicar o slide" icone={Copy} aoApertar={acoes.duplicarSlide} />
      <BotaoDoEstudio
        titulo={slide.oculto ? 'Mostrar o slide' : 'Esconder o slide'}
        icone={slide.oculto ? Eye : EyeOff}
        aoApertar={() => estudio.mudar(atual => mudarSlide(atual, slide.id, { oculto: !slide.oculto }))}
      />
      <BotaoDoEstudio titulo="Apagar o slide" icone={Trash2} aoApertar={() => void acoes.apagarSlide()} />
    </div>
  )
}
