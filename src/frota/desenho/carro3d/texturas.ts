/*
 * Paints small canvases and wraps them as three.js textures: a numbered pin and a licence plate.
 * Both exported functions hand a drawing callback to `texturaDe`, which sizes the canvas, runs the
 * callback and marks the result as sRGB so the hex colours are read as such.
 */
import { CanvasTexture, SRGBColorSpace } from 'three'
import { GOTA } from '../folha'

function texturaDe(
  largura: number,
  altura: number,
  desenhar: (pincel: CanvasRenderingContext2D) => void,
): CanvasTexture {
  const tela = document.createElement('canvas')
  tela.width = largura
  tela.height = altura
  const pincel = tela.getContext('2d')
  // With no 2D context the callback is skipped and the texture stays blank.
  if (pincel) desenhar(pincel)
  const textura = new CanvasTexture(tela)
  textura.colorSpace = SRGBColorSpace
  return textura
}

/** A mesma gota do desenho plano, com a ponta embaixo. */
export const texturaDoAlfinete = (numero: number, cor: string): CanvasTexture =>
  texturaDe(96, 128, pincel => {
    // The tip of `GOTA` is its origin, so it lands at (48, 120); scaled by 4.6, the top at -23.5
    // reaches y ≈ 12.
    pincel.translate(48, 120)
    pincel.scale(4.6, 4.6)
    const gota = new Path2D(GOTA)
    pincel.fillStyle = cor
    pincel.fill(gota)
    pincel.strokeStyle = '#ffffff'
    pincel.lineWidth = 1.6
    pincel.stroke(gota)
    pincel.fillStyle = '#ffffff'
    pincel.font = 'bold 10px sans-serif'
    pincel.textAlign = 'center'
    pincel.fillText(String(numero), 0, -11.5)
  })

export const texturaDaPlaca = (placa: string): CanvasTexture =>
  texturaDe(512, 128, pincel => {
    pincel.fillStyle = '#ffffff'
    pincel.fillRect(0, 0, 512, 128)
    pincel.fillStyle = '#1d3f94'
    pincel.fillRect(0, 0, 512, 30)
    pincel.textAlign = 'center'
    pincel.fillStyle = '#ffffff'
    pincel.font = 'bold 22px sans-serif'
    pincel.fillText('BRASIL', 256, 23)
    pincel.fillStyle = '#111827'
    pincel.font = 'bold 84px sans-serif'
    // The last argument squeezes text wider than 480.
    pincel.fillText(placa, 256, 110, 480)
    pincel.strokeStyle = '#111827'
    pincel.lineWidth = 6
    pincel.strokeRect(3, 3, 506, 122)
  })
