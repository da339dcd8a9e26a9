/*
 * Draws a round as a horizontal strip of numbered points, with passed points first and pending
 * ones after. The points and passages are merged by pontosDaFita into one list, and the component
 * renders that list and keeps the latest passed point in view. Both the green connectors and the
 * scrolling count on the passed items forming an unbroken block at the start, so a change to that
 * order must be matched in them. Tooltips come from dicaDoPonto unless the caller hands in its own
 * function.
 */
import { Camera, Nfc, QrCode } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { juntarClasses } from '@/data/texto/basico'
import type { PassagemRonda, PontoDeRonda } from '../tipos'
import { confirmacaoDoPonto } from './confirmacaoDoPonto'

type Ponto = Pick<PontoDeRonda, 'id' | 'nome' | 'ordem'>
type Passagem = Pick<PassagemRonda, 'checkpointId' | 'nome' | 'em' | 'via' | 'fotoId' | 'semEtiqueta'>

/** Os pontos por onde se passou, pela hora; depois os que faltam, na ordem da ronda. */
export function pontosDaFita<P extends Passagem>(
  pontos: readonly Ponto[],
  passagens: readonly P[],
): { ponto: Ponto; passagem?: P }[] {
  // Passages are ordered by comparing their instants as they stand, and one whose checkpoint is
  // not among the points is dropped by the flatMap. With points A, B, C (ordem 1, 2, 3) and
  // passages C at 22:05 and A at 22:10, the result is C, A, then B without a passage.
  const feitos = passagens
    .toSorted((a, b) => (a.em < b.em ? -1 : Number(a.em > b.em)))
    .flatMap(passagem => {
      const ponto = pontos.find(({ id }) => id === passagem.checkpointId)
      return ponto ? { ponto, passagem } : []
    })
  const faltam = pontos.filter(({ id }) => !feitos.some(({ ponto }) => ponto.id === id))
  return [...feitos, ...faltam.toSorted((a, b) => a.ordem - b.ordem).map(ponto => ({ ponto }))]
}

/**
 * Without via nothing is said about how the point was confirmed; calling confirmacaoDoPonto anyway
 * would answer "pelo GPS" for a passage that never stated it.
 */
function dicaDoPonto({ nome }: Ponto, passagem?: Passagem): string {
  if (!passagem) return `${nome} — ainda não passou`
  const como = passagem.via ? ` (${confirmacaoDoPonto(passagem)})` : ''
  return `${nome} — passou às ${horaDoInstante(passagem.em)}${como}${passagem.fotoId ? ' · com foto' : ''}`
}

/**
 * Smallest difference, in pixels, worth a scroll; a smaller one leaves the strip where it is.
 */
const FOLGA_PX = 2

/**
 * An empty result from horaDoInstante becomes a dash whose tooltip tells it apart from the plain
 * dash of a point not yet passed.
 */
const HoraDaPassagem = ({ em }: Pick<PassagemRonda, 'em'>) =>
  horaDoInstante(em) || <span title="Passou por aqui, mas a hora não veio legível.">—</span>

interface Props {
  pontos: readonly Ponto[]
  passagens: readonly Passagem[]
  dica?: (ponto: Ponto, passagem?: Passagem) => string
  /** Num ponto base, quanto se ficou em cada um, pelo id. */
  tempos?: ReadonlyMap<string, string>
}

export function FitaDePontos({ pontos, passagens, dica = dicaDoPonto, tempos }: Props) {
  const fita = useRef<HTMLOListElement>(null)
  const itens = pontosDaFita(pontos, passagens)
  // Since passed items come first, this count is also a boundary: index feitos - 1 is the last
  // passed item, and i < feitos picks the green connectors.
  const feitos = itens.filter(({ passagem }) => passagem).length

  useEffect(() => {
    // With no passage yet the index is -1, which yields undefined, and the effect stops on the
    // next line.
    const ultimo = fita.current?.children[feitos - 1] as HTMLElement | undefined
    if (!fita.current || !ultimo) return
    // Centres the item: at offsetLeft 480 and 96 px wide in a 300 px strip, left is 480 - (300 -
    // 96) / 2 = 378. The list is positioned ("relative"), so offsetLeft is measured from it. A
    // negative result near the start is clamped to 0 by the browser.
    const left = ultimo.offsetLeft - (fita.current.clientWidth - ultimo.offsetWidth) / 2
    if (Math.abs(left - fita.current.scrollLeft) >= FOLGA_PX) fita.current.scrollTo({ left, behavior: 'smooth' })
  }, [feitos])

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: rola para o lado, também com o teclado.
    <ol ref={fita} tabIndex={0} aria-label="Pontos da ronda" className="relative isolate flex overflow-x-auto pb-1">
      {itens.map(({ ponto, passagem }, i) => (
        <li
          key={ponto.id}
          title={dica(ponto, passagem)}
          className="relative flex w-24 shrink-0 flex-col items-center gap-1 text-center text-xs"
        >
          {i > 0 && (
            <span
              aria-hidden
              className={juntarClasses(
                'absolute top-3.5 right-1/2 h-0.5 w-full',
                i < feitos ? 'bg-emerald-500' : 'bg-slate-200',
              )}
            />
          )}
          <span
            className={juntarClasses(
              'relative z-10 flex size-7 items-center justify-center rounded-full border-2 font-semibold tabular-nums',
              passagem ? 'border-emerald-600 bg-emerald-600 text-white' : 'border-slate-300 bg-white text-slate-600',
            )}
          >
            {ponto.ordem}
          </span>
          <span className="line-clamp-2 text-slate-800">{ponto.nome}</span>
          <span className="flex items-center gap-1 text-slate-600 tabular-nums">
            {passagem ? <HoraDaPassagem em={passagem.em} /> : '—'}
            {passagem?.via === 'qr' && <QrCode aria-label="pelo QR" size={12} />}
            {passagem?.via === 'nfc' && <Nfc aria-label="pela etiqueta NFC" size={12} />}
            {passagem?.fotoId && <Camera aria-label="com foto" size={12} />}
          </span>
          {tempos?.has(ponto.id) && (
            <span className="font-medium text-emerald-700 tabular-nums">{tempos.get(ponto.id)}</span>
          )}
        </li>
      ))}
    </ol>
  )
}
