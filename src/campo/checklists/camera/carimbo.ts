/*
 * Writes a text stamp or finger strokes into a photo and returns the result as a JPEG data URL.
 * Both paths load the photo through comPincel, which copies it at natural size to an off-screen
 * canvas, and both scale their drawing to the shorter side. With nothing to draw, or no 2D
 * context, the photo comes back as it was received; a photo that cannot be opened rejects with a
 * message for the user.
 */
import { abrirImagem } from '@/data/aparelho/fotos'
import { dataHoraBr, dataHoraInteira } from '@/data/calendario/textos'
import type { Posicao } from '@/data/mapa/posicao'

const QUALIDADE = 0.72

/** De 0 a 1, da esquerda para a direita e de cima para baixo. */
export interface PontoDoRisco {
  x: number
  y: number
}
export type Risco = readonly PontoDoRisco[]

/**
 * Five decimals, about a metre on the ground: -23.5 becomes "-23,50000".
 */
const grau = (valor: number): string => valor.toFixed(5).replace('.', ',')

/** O que vai escrito na foto: quando, onde e, se o aparelho sabe, a posição. */
export function linhasDoCarimbo(
  quando: Date | number | string,
  local: string,
  geo: (Posicao & { precisaoM?: number | null }) | null,
  comSegundos = false,
): string[] {
  const momento = (comSegundos ? dataHoraInteira : dataHoraBr)(quando).replace(', ', ' ')
  // A dash from the formatter means there is no date, so only the place is written.
  const primeira = [momento === '—' ? '' : momento, local.trim()].filter(Boolean).join(' · ')
  const temPosicao = geo && Number.isFinite(geo.lat) && Number.isFinite(geo.lng)
  // Number.isFinite rejects null and undefined, so the assertions hold here; 12.4 is written as
  // "(±12 m)".
  const precisao = Number.isFinite(geo?.precisaoM) ? ` (±${Math.round(geo!.precisaoM!)} m)` : ''
  return [primeira, temPosicao ? `${grau(geo.lat)}  ${grau(geo.lng)}${precisao}` : ''].filter(Boolean)
}

/** Nulo no aparelho que não desenha. */
async function comPincel(foto: string, erro: string) {
  const imagem = await abrirImagem(foto).catch(() => {
    throw new Error(erro)
  })
  const tela = document.createElement('canvas')
  tela.width = imagem.naturalWidth
  tela.height = imagem.naturalHeight
  const pincel = tela.getContext('2d')
  pincel?.drawImage(imagem, 0, 0)
  return pincel && { tela, pincel, menorLado: Math.min(tela.width, tela.height) }
}

/** A foto com as linhas numa faixa no pé. */
export async function carimbarFoto(foto: string, linhas: readonly string[], qualidade = QUALIDADE): Promise<string> {
  if (!linhas.length) return foto
  const desenho = await comPincel(foto, 'Não consegui abrir a foto para carimbar.')
  if (!desenho) return foto
  const { tela, pincel, menorLado } = desenho
  const letra = Math.max(12, Math.round(menorLado * 0.032))
  const altura = letra * 1.35
  const faixa = altura * linhas.length + letra * 0.7
  const alto = tela.height - faixa
  pincel.fillStyle = 'rgb(15 23 42 / 0.62)'
  pincel.fillRect(0, alto, tela.width, faixa)
  pincel.fillStyle = '#fff'
  pincel.font = `600 ${letra}px system-ui, sans-serif`
  pincel.textBaseline = 'top'
  // The last argument to fillText is a maximum width, so a long line is squeezed to fit instead of
  // running off the photo.
  for (const [i, linha] of linhas.entries())
    pincel.fillText(linha, letra * 0.6, alto + letra * 0.35 + i * altura, tela.width - letra)
  return tela.toDataURL('image/jpeg', qualidade)
}

export const VERMELHO = '#dc2626'

/** A foto com os riscos do dedo gravados nela. */
export async function riscarFoto(foto: string, riscos: readonly Risco[], qualidade = QUALIDADE): Promise<string> {
  // A lone point has no segment to paint.
  const desenhados = riscos.filter(risco => risco.length > 1)
  if (!desenhados.length) return foto
  const desenho = await comPincel(foto, 'O arquivo não é uma imagem que eu consiga abrir.')
  if (!desenho) return foto
  const { tela, pincel, menorLado } = desenho
  // A shorter side of 1000 gives a 12 px red line over a 15 px white one, leaving 1.5 px of
  // outline on each side.
  const grossura = Math.max(3, Math.round(menorLado * 0.012))
  pincel.lineCap = 'round'
  pincel.lineJoin = 'round'
  // O contorno branco deixa o risco à vista também numa parede vermelha.
  const camadas = [
    ['rgb(255 255 255 / 0.9)', grossura + 3],
    [VERMELHO, grossura],
  ] as const
  for (const risco of desenhados)
    for (const [cor, largura] of camadas) {
      pincel.strokeStyle = cor
      pincel.lineWidth = largura
      pincel.beginPath()
      for (const { x, y } of risco) pincel.lineTo(x * tela.width, y * tela.height)
      pincel.stroke()
    }
  return tela.toDataURL('image/jpeg', qualidade)
}
