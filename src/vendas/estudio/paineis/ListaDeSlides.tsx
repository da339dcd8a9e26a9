/*
 * Draws the slides as a strip of thumbnails that can be clicked to navigate and dragged to
 * reorder. Drag events are handled once, on the list, which finds the slide under the pointer
 * through its data-do-slide attribute. A ref remembers the dragged slide while state holds the
 * drop target, which reaches the item as its cai mark; on drop the two are combined into one
 * aoLevar call. The items are memoised, so contexto, irPara and the slide objects must keep their
 * identity between renders for untouched items to be skipped.
 */
import { EyeOff, TriangleAlert } from 'lucide-react'
import { type DragEvent, memo, useEffect, useRef, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { MiniaturaDoSlide } from '../../apresentacao/estudio'
import type { ContextoDoDeck, SlideDoDeck } from '../../apresentacao/tipos'
import { layoutsPorId } from '../../layouts/catalogo'

/**
 * The memo compares these props shallowly. That is why the drop position arrives as a string or
 * null and not as a fresh object.
 */
interface PropsDoSlide {
  slide: SlideDoDeck
  n: number
  total: number
  contexto: ContextoDoDeck
  atual: boolean
  /** Por que não sai, ou o que não coube nele. */
  aviso: string
  /**
   * Takes the id so that one function can serve all items; a closure made per item would defeat
   * the memo.
   */
  irPara: (slideId: string) => void
  seArrasta: boolean
  /** De que lado dele cai o slide que se arrasta. */
  cai: 'antes' | 'depois' | null
}

/** Dentro do item: o que passa da borda dele não se desenha. A lista é deitada nas telas estreitas. */
const ONDE_CAI = {
  antes: 'shadow-[inset_4px_0_0_var(--color-marca-600)] lg:shadow-[inset_0_4px_0_var(--color-marca-600)]',
  depois: 'shadow-[inset_-4px_0_0_var(--color-marca-600)] lg:shadow-[inset_0_-4px_0_var(--color-marca-600)]',
}

/** Escrever num slide não pode redesenhar os outros: cada um só muda com o que recebe. */
const SlideNaLista = memo(function SlideNaLista(props: PropsDoSlide) {
  // aviso must be '' when there is nothing to say, since it is joined into the accessible label:
  // an undefined would be read out as text.
  const { slide, n, total, contexto, atual, aviso, irPara, seArrasta, cai } = props
  const botao = useRef<HTMLButtonElement>(null)
  // Follows the current slide when it changes by other means than a click here. With 'nearest', an
  // item already in view does not scroll.
  useEffect(() => {
    if (atual) botao.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [atual])
  // A layout id missing from the catalogue still gets a readable label.
  const nome = layoutsPorId.get(slide.layout)?.nome ?? 'Slide'
  return (
    <li
      data-do-slide={slide.id}
      draggable={seArrasta}
      className={juntarClasses(
        'shrink-0 [contain-intrinsic-size:auto_8rem] [content-visibility:auto] max-lg:[contain-intrinsic-size:9.5rem_6rem]',
        cai && ONDE_CAI[cai],
      )}
    >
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
  /**
   * Keyed by slide id; a slide without an entry receives ''.
   */
  avisos: ReadonlyMap<string, string>
  irPara: (slideId: string) => void
  /** Leva um slide para antes ou depois de outro; sem isto, nenhum se arrasta. */
  aoLevar?: (slideId: string, alvoId: string, depois: boolean) => void
}

interface Queda {
  slideId: string
  depois: boolean
}

/**
 * The event starts on whatever lies under the pointer, often something inside the thumbnail, so
 * the search climbs to the list item. Gaps between items give null.
 */
const slideSob = ({ target }: DragEvent) => (target as Element).closest<HTMLElement>('[data-do-slide]')

function ondeCai(evento: DragEvent): Queda | null {
  const item = slideSob(evento)
  if (!item) return null
  const { left, top, width, height } = item.getBoundingClientRect()
  // currentTarget is the list, and it is a row on narrow screens and a column on wide ones.
  // Reading the computed style keeps this in step with the CSS without repeating the breakpoint.
  const emPe = getComputedStyle(evento.currentTarget).flexDirection === 'column'
  // The item's midpoint splits before from after. In a column, an item with top 200 and height 100
  // splits at 250: 260 falls after it, 250 itself still before.
  const depois = emPe ? evento.clientY > top + height / 2 : evento.clientX > left + width / 2
  return { slideId: item.dataset.doSlide!, depois }
}

export function ListaDeSlides({ slides, atualId, contexto, avisos, irPara, aoLevar }: Props) {
  // A ref is enough because nothing drawn depends on it. An empty string means that no slide from
  // this list is being dragged.
  const levado = useRef('')
  const [queda, setQueda] = useState<Queda | null>(null)
  // Runs after a drop and also on dragend, so a cancelled drag leaves no mark behind.
  function largar() {
    levado.current = ''
    setQueda(null)
  }
  return (
    <ol
      aria-label="Slides"
      className="flex min-h-0 gap-1 overflow-auto p-1 lg:flex-1 lg:flex-col"
      onDragStart={evento => {
        levado.current = slideSob(evento)?.dataset.doSlide ?? ''
        evento.dataTransfer.effectAllowed = 'move'
      }}
      onDragOver={evento => {
        const nova = levado.current ? ondeCai(evento) : null
        // Leaving without preventDefault tells the browser that a drop is not accepted here, as
        // with something dragged in from outside the list. Over a gap, the last mark stays.
        if (!nova) return
        evento.preventDefault()
        // dragover fires continuously and ondeCai builds a new object each time, so state is set
        // only when the slide or the side really changes.
        if (nova.slideId !== queda?.slideId || nova.depois !== queda.depois) setQueda(nova)
      }}
      onDrop={evento => {
        evento.preventDefault()
        // Uses the position last marked on screen, so the slide lands where the user saw it would.
        // Dropping a slide on itself is passed on too.
        if (levado.current && queda) aoLevar?.(levado.current, queda.slideId, queda.depois)
        largar()
      }}
      onDragEnd={largar}
    >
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
          seArrasta={!!aoLevar}
          cai={queda?.slideId === slide.id ? (queda.depois ? 'depois' : 'antes') : null}
        />
      ))}
    </ol>
  )
}
