import { EyeOff, TriangleAlert } from 'lucide-react'
import { memo, useEffect, useRef } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { MiniaturaDoSlide } from '../../apresentacao/estudio'
import type { ContextoDoDeck, SlideDoDeck } from '../../apresentacao/tipos'
import { layoutsPorId } from '../../layouts/catalogo'

interface PropsDoSlide {
  slide: SlideDoDeck
  n: number
  total: number
  contexto: ContextoDoDeck
  atual: boolean
  /** Por que não sai, ou o que não coube nele. */
  aviso: string
  irPara: (slideId: string) => void
}

/** Escrever num slide não pode redesenhar os outros: cada um só muda com o que recebe. */
const SlideNaLista = memo(function SlideNaLista({ slide, n, total, contexto, atual, aviso, irPara }: PropsDoSlide) {
  const botao = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (atual) botao.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [atual])
  const nome = layoutsPorId.get(slide.layout)?.nome ?? 'Slide'
  return (
    <li className="shrink-0 [contain-intrinsic-size:auto_8rem] [content-visibility:auto] max-lg:[contain-intrinsic-size:9.5rem_6rem]">
      <button
        ref={botao}
        type="button"
        aria-current={atual || undefined}
        aria-label={`Slide ${n}: ${nome}${aviso && ` (${aviso})`}`}
        onClick={() => irPara(slide.id)}
        className="relative block scroll-m-2 p-1 text-left"
      >
        <span
          className={juntarClasses(
            'block overflow-hidden rounded-md border',
            atual ? 'border-marca-600 ring-2 ring-marca-300' : 'border-slate-300',
            slide.oculto && 'opacity-40',
          )}
        >
          <MiniaturaDoSlide contexto={contexto} slide={slide} largura={144} n={n} total={total} />
        </span>
        <span className="absolute bottom-2 left-2 flex items-center gap-1 rounded-sm bg-slate-900/75 px-1.5 text-xs text-white tabular-nums">
          {n}
          {slide.oculto && <EyeOff aria-hidden size={12} />}
          {aviso && !slide.oculto && (
            <span title={aviso}>
              <TriangleAlert aria-hidden size={12} className="text-amber-300" />
            </span>
          )}
        </span>
      </button>
    </li>
  )
})

interface Props {
  slides: readonly SlideDoDeck[]
  atualId: string
  contexto: ContextoDoDeck
  avisos: ReadonlyMap<string, string>
  irPara: (slideId: string) => void
}

export const ListaDeSlides = ({ slides, atualId, contexto, avisos, irPara }: Props) => (
  <ol aria-label="Slides" className="flex min-h-0 gap-1 overflow-auto p-1 lg:flex-1 lg:flex-col">
    {slides.map((slide, i) => (
      <SlideNaLista
        key={slide.id}
        slide={slide}
        n={i + 1}
        total={slides.length}
        contexto={contexto}
        atual={slide.id === atualId}
        aviso={avisos.get(slide.id) ?? ''}
        irPara={irPara}
      />
    ))}
  </ol>
)
