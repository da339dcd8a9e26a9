/*
 * Turns a video, image or canvas into a new canvas of a chosen size, and from there into a JPEG.
 * The drawing goes through desenhar, which creates the canvas and lends its context to a callback.
 * Reading a frozen copy keeps later measurements tied to one picture while the video moves on.
 */
import { tamanhoReduzido } from '../aparelho/fotos'

export type Quadro = HTMLVideoElement | HTMLImageElement | HTMLCanvasElement

export function tamanhoDoQuadro(quadro: Quadro): [largura: number, altura: number] {
  // On video and img, width is the layout size; the pixels of the picture are in videoWidth and
  // naturalWidth.
  if ('videoWidth' in quadro) return [quadro.videoWidth, quadro.videoHeight]
  return 'naturalWidth' in quadro ? [quadro.naturalWidth, quadro.naturalHeight] : [quadro.width, quadro.height]
}

export function desenhar(
  largura: number,
  altura: number,
  pintar: (pincel: CanvasRenderingContext2D) => void,
): HTMLCanvasElement {
  const tela = Object.assign(document.createElement('canvas'), { width: largura, height: altura })
  const pincel = tela.getContext('2d', { willReadFrequently: true })
  if (!pincel) throw new Error('Sem suporte a canvas neste aparelho.')
  pintar(pincel)
  return tela
}

export const redesenhar = (quadro: Quadro, largura: number, altura: number): HTMLCanvasElement =>
  desenhar(largura, altura, pincel => pincel.drawImage(quadro, 0, 0, largura, altura))

/** O vídeo anda enquanto o motor lê: os pontos achados só valem para a imagem parada de que saíram. */
export const congelar = (video: HTMLVideoElement): HTMLCanvasElement =>
  redesenhar(video, video.videoWidth || 640, video.videoHeight || 480)

/** Como a pessoa se viu na tela. */
export function fotoEspelhada(quadro: HTMLCanvasElement): Promise<Blob | null> {
  // The flip sends x to -x, so drawing from -width brings the picture back into view: a point at
  // 10 of 640 lands at 630.
  const tela = desenhar(quadro.width, quadro.height, pincel => {
    pincel.scale(-1, 1)
    pincel.drawImage(quadro, -quadro.width, 0)
  })
  return new Promise(pronto => tela.toBlob(pronto, 'image/jpeg', 0.85))
}

const RETRATO = { largura: 420, altura: 560 }

export function retratoDaSelfie(quadro: Quadro): string | null {
  const [largura, altura] = tamanhoDoQuadro(quadro)
  if (!largura) return null
  // The larger ratio fills the portrait and crops what is left over. For 640×480 it is 560/480,
  // about 1.17: the picture becomes 747×560 and loses some 163 pixels on each side.
  const escala = Math.max(RETRATO.largura / largura, RETRATO.altura / altura)
  const l = largura * escala
  const a = altura * escala
  try {
    return desenhar(RETRATO.largura, RETRATO.altura, pincel =>
      pincel.drawImage(quadro, (RETRATO.largura - l) / 2, (RETRATO.altura - a) / 2, l, a),
    ).toDataURL('image/jpeg', 0.82)
  } catch {
    // toDataURL throws when the canvas holds an image from another origin without permission; the
    // selfie then goes on without a portrait.
    return null
  }
}

/** Vazio quando não dá: quem pediu a foto decide se segue sem ela. */
export function fotoDaAutorizacao(quadro: Quadro): string {
  try {
    const [largura, altura] = tamanhoDoQuadro(quadro)
    // Thrown only to reach the catch below, so a missing size ends like any other failure: a
    // warning and an empty string.
    if (!largura || !altura) throw new Error('o vídeo está sem tamanho')
    return redesenhar(quadro, ...tamanhoReduzido(largura, altura, 640)).toDataURL('image/jpeg', 0.72)
  } catch (erro) {
    console.warn('[rosto] não consegui guardar o quadro', erro)
    return ''
  }
}
