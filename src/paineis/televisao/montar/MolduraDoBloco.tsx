/*
 * Draws what the editor lays over a block: an outline, a label, a notice when there is nothing to
 * show and, on the selected block, eight resize handles. Its measures are divided by the CSS
 * variable --s, which an ancestor must set to the scale of the wall, so lines and handles keep
 * their size on screen. It holds no state: pressing a handle only reports which edges it pulls.
 */
import { Lock } from 'lucide-react'
import type { CSSProperties, PointerEvent } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import type { BordasDaPeca } from '../../quadro/grade/gradeDaTv'

/** A parede é desenhada menor do que é: dividido pela escala, um tamanho fica o mesmo na tela. */
const px = (valor: number): string => `calc(${valor}px / var(--s))`

/**
 * Half the 10 px thickness of a handle, so that it straddles the edge. At a scale of 0.5 this
 * becomes -10 px on the wall, seen as -5.
 */
const FORA = px(-5)
const emCima: CSSProperties = { top: FORA }
const embaixo: CSSProperties = { bottom: FORA }
const aEsquerda: CSSProperties = { left: FORA }
const aDireita: CSSProperties = { right: FORA }
/**
 * The 50% and the translate follow the sizes of block and handle, so they need no division by the
 * scale.
 */
const DEITADA: CSSProperties = { width: px(24), height: px(10), left: '50%', transform: 'translateX(-50%)' }
const EM_PE: CSSProperties = { width: px(10), height: px(24), top: '50%', transform: 'translateY(-50%)' }
const CANTO: CSSProperties = { width: px(10), height: px(10) }

/**
 * The keys also serve as data-alca and build the cursor name, such as nw-resize, so they have to
 * stay valid CSS resize directions. A corner joins one vertical and one horizontal offset.
 */
const ALCAS: Readonly<Record<BordasDaPeca, CSSProperties>> = {
  n: { ...DEITADA, ...emCima },
  s: { ...DEITADA, ...embaixo },
  w: { ...EM_PE, ...aEsquerda },
  e: { ...EM_PE, ...aDireita },
  nw: { ...CANTO, ...emCima, ...aEsquerda },
  ne: { ...CANTO, ...emCima, ...aDireita },
  sw: { ...CANTO, ...embaixo, ...aEsquerda },
  se: { ...CANTO, ...embaixo, ...aDireita },
}

interface Props {
  selecionado: boolean
  titulo: string
  tamanho: string
  vazio: boolean
  /** O cartão é só de alguns papéis. */
  restrito: boolean
  /**
   * Called only when a handle is pressed; following the pointer from there is up to the receiver.
   */
  aoEsticar: (bordas: BordasDaPeca, evento: PointerEvent<HTMLElement>) => void
}

/**
 * Outline and label let pointer events through, so they never take a press meant for the block.
 * Object.entries widens the keys to string, hence the cast back.
 */
export const MolduraDoBloco = ({ selecionado, titulo, tamanho, vazio, restrito, aoEsticar }: Props) => (
  <div
    className="group absolute inset-0 rounded-xl"
    style={{ boxShadow: selecionado ? `0 0 0 ${px(2.5)} var(--tv-destaque)` : undefined }}
  >
    <span
      aria-hidden
      className="pointer-events-none absolute inset-0 rounded-xl opacity-0 group-hover:opacity-40"
      style={{ boxShadow: `0 0 0 ${px(1)} var(--tv-texto)` }}
    />
    <span
      className={juntarClasses(
        'pointer-events-none absolute bottom-full left-0 z-10 flex items-center whitespace-nowrap rounded-t-md bg-(--tv-texto) text-(--tv-fundo)',
        !selecionado && 'opacity-0 group-hover:opacity-100',
      )}
      style={{ fontSize: px(12), padding: `${px(2)} ${px(8)}`, gap: px(6) }}
    >
      {restrito && <Lock aria-label="Só para alguns papéis" style={{ width: px(12), height: px(12) }} />}
      <span className="max-w-[40ch] truncate">{titulo}</span>
      <span className="opacity-70">{tamanho}</span>
    </span>
    {vazio && (
      <span
        className="absolute inset-0 flex flex-col items-center justify-center rounded-xl border-dashed border-(--tv-texto3) p-2 text-center text-(--tv-texto2)"
        style={{ borderWidth: px(1.5), fontSize: px(13) }}
      >
        <b className="max-w-full truncate">{titulo}</b>
        nada a mostrar agora
      </span>
    )}
    {selecionado &&
      Object.entries(ALCAS).map(([bordas, estilo]) => (
        <span
          key={bordas}
          aria-hidden
          data-alca={bordas}
          onPointerDown={evento => aoEsticar(bordas as BordasDaPeca, evento)}
          className="absolute z-10 rounded-full border border-(--tv-fundo) bg-(--tv-destaque)"
          style={{ ...estilo, cursor: `${bordas}-resize` }}
        />
      ))}
  </div>
)
