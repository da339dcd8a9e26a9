/*
 * Draws a list card for a stored presentation model: a one-slide thumbnail above the title,
 * subtitle and actions. The stored deck arrives as unknown and goes through lerDeck; when that
 * yields no deck or no slide, a message takes the thumbnail's place. Otherwise the chosen slide
 * and a deck cut down to it go to Miniatura, which prepares the drawing context.
 */
import { type ReactNode, useMemo } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { lerDeck } from '../../apresentacao/deck'
import { MiniaturaDoSlide } from '../../apresentacao/estudio'
import type { DadosDaProposta, DeckDaApresentacao, SlideDoDeck } from '../../apresentacao/tipos'
import { useDesenhoDoDeck } from '../../estudio/useDesenhoDoDeck'

interface Props {
  titulo: string
  subtitulo?: string
  /** Como está guardado. */
  deck: unknown
  dados: DadosDaProposta
  emUso?: boolean
  acoes?: ReactNode
}

/**
 * The 298px card less its 1px border on each side: 298 - 2 = 296.
 */
const LARGURA = 296

export function CartaoDoModeloDeApresentacao({ titulo, subtitulo, deck: guardado, dados, emUso, acoes }: Props) {
  const lido = useMemo(() => {
    const deck = lerDeck(guardado)
    // The first slide that is not hidden stands for the model; when all are hidden, the first one
    // does.
    const slide = deck?.slides.find(({ oculto }) => !oculto) ?? deck?.slides[0]
    // Null covers both an unreadable deck and one without slides, so the JSX has a single case to
    // test.
    return deck && slide ? { deck: { ...deck, slides: [slide] }, slide } : null
  }, [guardado])
  return (
    <li
      className={juntarClasses(
        'flex w-full flex-col overflow-hidden rounded-lg border bg-white sm:w-[298px]',
        emUso ? 'border-marca-600 ring-2 ring-marca-200' : 'border-slate-200',
      )}
    >
      {/* De uma folha em pé, vê-se a parte de baixo: é onde as capas têm o texto. */}
      <div className="flex h-[168px] items-end justify-center overflow-hidden border-b border-slate-200 bg-slate-100">
        {lido ? (
          <Miniatura {...lido} dados={dados} />
        ) : (
          <p className="m-auto px-4 text-center text-sm text-slate-700">
            Este modelo não pôde ser lido — abra e salve de novo, ou apague.
          </p>
        )}
      </div>
      <div className="flex flex-1 flex-col gap-2 p-3">
        <div className="flex-1">
          <h3 className="font-semibold break-words text-slate-900">{titulo}</h3>
          {subtitulo && <p className="text-sm break-words text-slate-600">{subtitulo}</p>}
        </div>
        {acoes && <div className="flex flex-wrap gap-1.5">{acoes}</div>}
      </div>
    </li>
  )
}

interface PropsDaMiniatura {
  deck: DeckDaApresentacao
  slide: SlideDoDeck
  dados: DadosDaProposta
}

/**
 * Kept as its own component because a hook cannot run conditionally: it is mounted only once there
 * is a deck to pass to useDesenhoDoDeck.
 */
const Miniatura = ({ deck, slide, dados }: PropsDaMiniatura) => (
  <MiniaturaDoSlide contexto={useDesenhoDoDeck(deck, dados)} slide={slide} largura={LARGURA} />
)
