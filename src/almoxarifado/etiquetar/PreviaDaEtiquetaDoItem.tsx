/*
 * Shows one item label in HTML, with the QR as an image and the name, size, code and warehouse
 * beside it. Measures come in millimetres, and letters in points, and all go through a single
 * scale to pixels, which keeps the proportions of the chosen model. Letters have a minimum size
 * and may then be larger than true proportion.
 */
import { useMemo } from 'react'
import { imagemDoQr } from '@/data/qr/desenhoDoQr'
import type { EtiquetaDoItem } from './etiquetasDeItem'
import { MM_POR_PONTO } from './letras'
import type { ModeloDeEtiqueta } from './modelosDeEtiqueta'

const MAIOR_LARGURA_PX = 300
/**
 * In pixels per millimetre. It keeps a small label from being stretched to the full width.
 */
const MAIOR_ESCALA = 4.2
const MENOR_LETRA_PX = 8

/**
 * On failure returns null, and the component puts a notice in a box of the same size, so the text
 * beside it does not move.
 */
function qrOuNada(texto: string): string | null {
  try {
    return imagemDoQr(texto, 0)
  } catch (erro) {
    console.warn('[etiquetas] prévia do QR', erro)
    return null
  }
}

const emMm = (mm: number): string => mm.toLocaleString('pt-BR')

export function PreviaDaEtiquetaDoItem({ etiqueta, modelo }: { etiqueta: EtiquetaDoItem; modelo: ModeloDeEtiqueta }) {
  const { largura, altura, respiro } = modelo
  // The smaller of the two limits wins: a label 50 mm wide gets 4.2, not 6, and shows at 210 px;
  // one of 100 mm gets 3 and shows at 300 px.
  const escala = Math.min(MAIOR_LARGURA_PX / largura, MAIOR_ESCALA)
  const px = (mm: number) => Math.round(mm * escala)
  // Points become millimetres, then pixels. Results under 8 px are raised to 8.
  const letra = (pt: number) => ({ fontSize: Math.max(MENOR_LETRA_PX, px(pt * MM_POR_PONTO)) })
  // The QR cannot be taller than the space between the margins: 30 mm asked for on a label 30 mm
  // high with margins of 2 falls to 26.
  const lado = px(Math.min(modelo.qr, altura - 2 * respiro))
  // Depends on the text alone, so a change of model resizes the image without generating it again.
  const qr = useMemo(() => qrOuNada(etiqueta.qr), [etiqueta.qr])
  // Missing parts are dropped before the join, so no separator is left hanging: 'Tam. G  ·  L1',
  // or just 'L1'. The double spaces survive because the span uses `whitespace-pre`.
  const codigo = [etiqueta.tamanho && `Tam. ${etiqueta.tamanho}`, etiqueta.codigo].filter(Boolean).join('  ·  ')
  return (
    <figure className="flex flex-col items-start gap-2">
      <div
        className="flex max-w-full items-center overflow-hidden rounded-sm border border-slate-300 bg-white leading-tight"
        style={{ width: px(largura), height: px(altura), padding: px(respiro), gap: px(respiro) }}
      >
        {qr ? (
          <img src={qr} alt="" width={lado} height={lado} className="shrink-0" />
        ) : (
          <span
            className="flex shrink-0 items-center bg-slate-100 text-center text-[10px] text-slate-600"
            style={{ width: lado, height: lado }}
          >
            QR indisponível na prévia
          </span>
        )}
        <span className="min-w-0 flex-1">
          <span className="line-clamp-2 font-bold text-slate-900" style={letra(modelo.fonteNome)}>
            {etiqueta.nome || 'Item'}
          </span>
          {codigo && (
            <span className="block truncate whitespace-pre text-slate-700" style={letra(modelo.fonteCodigo)}>
              {codigo}
            </span>
          )}
          {etiqueta.local && (
            <span className="block truncate text-slate-500" style={letra(modelo.fonteLocal)}>
              {etiqueta.local}
            </span>
          )}
        </span>
      </div>
      <figcaption className="text-xs text-slate-600">
        Prévia da primeira etiqueta ({emMm(largura)} × {emMm(altura)} mm), na proporção certa — não em tamanho real.
      </figcaption>
    </figure>
  )
}
