/*
 * Draws an asset label as SVG from a layout already computed in millimetres. The `viewBox` uses
 * the label's own measures, so positions go in unchanged and no scale has to be worked out for
 * bars or text. The QR path comes in its own units and is the one part that is scaled.
 */
import { useMemo } from 'react'
import { desenhoDoQr } from '@/data/qr/desenhoDoQr'
import type { DesenhoDaEtiqueta } from './desenharEtiqueta'
import { MM_POR_PONTO } from './letras'
import type { FormatoDeEtiqueta } from './modelosDeEtiqueta'
import { COR_FRACA } from './pdfDasEtiquetas'

/**
 * Catches the error so that a QR which cannot be generated does not break the render. The rest of
 * the label still shows.
 */
function qrOuNada(texto: string) {
  try {
    return desenhoDoQr(texto, 0)
  } catch (erro) {
    console.warn('[etiquetas] prévia do QR', erro)
    return null
  }
}

interface Props {
  desenho: DesenhoDaEtiqueta
  folha: Pick<FormatoDeEtiqueta, 'largura' | 'altura'>
  /**
   * Sets the size on screen alone: a 50 × 30 label at 320 px is about 192 px high.
   */
  larguraPx: number
}

/** A etiqueta como sai no papel. */
export function PreviaDaEtiqueta({ desenho: { qr, barras, textos }, folha, larguraPx }: Props) {
  // Null both when the label has no QR and when generating it failed; the path is skipped either
  // way.
  const codigo = useMemo(() => (qr ? qrOuNada(qr.texto) : null), [qr])
  return (
    <svg
      role="img"
      aria-label={`Prévia da etiqueta ${textos[0]?.texto ?? ''}`}
      viewBox={`0 0 ${folha.largura} ${folha.altura}`}
      width={larguraPx}
      className="h-auto max-w-full rounded-sm border border-slate-300 bg-white"
    >
      {qr && codigo && (
        <path
          d={codigo.tracado}
          shapeRendering="crispEdges"
          transform={`translate(${qr.x} ${qr.y}) scale(${qr.lado / codigo.lado})`}
        />
      )}
      {barras?.lista.map(({ x, largura }) => (
        <rect
          key={x}
          x={barras.x + x * barras.modulo}
          y={barras.y}
          width={largura * barras.modulo}
          height={barras.altura}
        />
      ))}
      {textos.map(({ x, y, pt, texto, negrito, fraco }) => (
        <text
          key={y}
          x={x}
          y={y}
          fontSize={pt * MM_POR_PONTO}
          fontFamily="Helvetica, Arial, sans-serif"
          fontWeight={negrito ? 700 : 400}
          fill={fraco ? COR_FRACA : '#000'}
        >
          {texto}
        </text>
      ))}
    </svg>
  )
}
