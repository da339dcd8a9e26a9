/*
 * Holds the geometry of the crop and draws it. A corte has no pixels, only a format, a turn, a
 * zoom and a centre in fractions, so the same one serves the preview, the photo and the thumbnail.
 * retanguloDoCorte turns it into pixels of the turned photo, and both dragging and drawing go
 * through it.
 */
import { tamanhoReduzido } from '@/data/aparelho/fotos'
import { noIntervalo } from '@/data/texto/numeros'

export const PROPORCOES = { quadrada: 'Quadrada', deitada: 'Deitada', inteira: 'Inteira' } as const

export interface Corte {
  proporcao: keyof typeof PROPORCOES
  /** 0, 90, 180 ou 270 graus. */
  giro: number
  zoom: number
  /** O centro, em frações da foto já girada. */
  cx: number
  cy: number
}

export const CORTE_INTEIRO: Corte = { proporcao: 'inteira', giro: 0, zoom: 1, cx: 0.5, cy: 0.5 }
export const MAIOR_ZOOM = 4

interface Tamanho {
  largura: number
  altura: number
}

/**
 * At 90 and 270 the remainder is 90 and the sides swap; at 0 and 180 they stay.
 */
const girado = ({ largura, altura }: Tamanho, giro: number): Tamanho =>
  giro % 180 ? { largura: altura, altura: largura } : { largura, altura }

/** O pedaço da foto girada que fica, sempre dentro dela. */
export function retanguloDoCorte(foto: Tamanho, { proporcao, giro, zoom, cx, cy }: Corte) {
  const inteira = girado(foto, giro)
  const razao = { quadrada: 1, deitada: 4 / 3, inteira: inteira.largura / inteira.altura }[proporcao]
  // The largest rectangle of that ratio that fits, shrunk by the zoom. For 400 x 200 in 'deitada',
  // min(400, 266.7) gives 266.7 x 200; zoom 2 halves both sides. A zoom under 1 would no longer
  // fit.
  const largura = Math.min(inteira.largura, inteira.altura * razao) / zoom
  const altura = largura / razao
  return {
    largura,
    altura,
    x: noIntervalo(cx * inteira.largura - largura / 2, 0, inteira.largura - largura),
    y: noIntervalo(cy * inteira.altura - altura / 2, 0, inteira.altura - altura),
  }
}

/** Leva a foto com o dedo, em frações do que se vê: o pedaço anda para o outro lado. */
export function arrastarCorte(foto: Tamanho, corte: Corte, paraOLado: number, paraBaixo: number): Corte {
  const inteira = girado(foto, corte.giro)
  // Starts from the clamped position and not from corte.cx, which may point beyond what the piece
  // can reach.
  const { x, y, largura, altura } = retanguloDoCorte(foto, corte)
  const movido = {
    ...corte,
    cx: (x + largura / 2 - paraOLado * largura) / inteira.largura,
    cy: (y + altura / 2 - paraBaixo * altura) / inteira.altura,
  }
  // Clamps again, so the centre that is kept is the one seen; a later zoom then closes in around
  // it and not on the border.
  const novo = retanguloDoCorte(foto, movido)
  return {
    ...corte,
    cx: (novo.x + largura / 2) / inteira.largura,
    cy: (novo.y + altura / 2) / inteira.altura,
  }
}

export function desenharRecorte(imagem: HTMLImageElement, corte: Corte, ladoMaximo: number): HTMLCanvasElement {
  const foto = { largura: imagem.naturalWidth, altura: imagem.naturalHeight }
  const { x, y, largura, altura } = retanguloDoCorte(foto, corte)
  const tela = document.createElement('canvas')
  ;[tela.width, tela.height] = tamanhoReduzido(largura, altura, ladoMaximo)
  const pincel = tela.getContext('2d')
  if (!pincel) throw new Error('Este aparelho não consegue preparar a foto.')
  // JPEG has no transparency, and the see-through parts of a photo would come out black.
  pincel.fillStyle = '#fff'
  pincel.fillRect(0, 0, tela.width, tela.height)
  const inteira = girado(foto, corte.giro)
  // Transforms act on the drawing from last to first: turn around the centre, move, scale. A 400 x
  // 200 photo turned by 90 covers -100..100 by -200..200, and a shift of (100, 200) brings it to
  // 0..200 by 0..400.
  pincel.scale(tela.width / largura, tela.height / altura)
  pincel.translate(inteira.largura / 2 - x, inteira.altura / 2 - y)
  pincel.rotate((corte.giro * Math.PI) / 180)
  pincel.drawImage(imagem, -foto.largura / 2, -foto.altura / 2)
  return tela
}
