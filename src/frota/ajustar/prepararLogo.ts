/*
 * Turns a chosen image file into a data URL within the size limit. The image is shrunk, cleared of
 * near-white if asked, trimmed to what can be seen and encoded. prepararLogo goes from the largest
 * size to the smallest, trying PNG before WebP at each one, and returns the first result that is
 * accepted. Whatever cannot be done is thrown as an error with a readable message.
 */
import { UM_MEGA } from '@nuvem/comum/arquivos'
import { tamanhoReduzido } from '@/data/aparelho/fotos'
import { logoDaFrotaVale, MAXIMO_DA_LOGO } from '../desenho/ilustracao/identidade'

const TIPOS = ['image/png', 'image/jpeg', 'image/webp']
/**
 * Largest first, because the first size that fits is the one returned.
 */
const LADOS = [600, 420, 300]
/**
 * The three colours must all be above this: 233, 233, 233 is cleared, while 255, 255, 232 stays.
 */
const QUASE_BRANCO = 232
/**
 * An alpha of 12 still counts as unseen; 13 is seen.
 */
const QUASE_TRANSPARENTE = 12

/** Os pontos quase brancos passam a transparentes. */
export function tirarOBranco({ data }: Pick<ImageData, 'data'>): void {
  // Each pixel takes four bytes: red, green, blue, alpha. Only the alpha is changed, in the array
  // received.
  for (let i = 0; i < data.length; i += 4)
    if (data[i]! > QUASE_BRANCO && data[i + 1]! > QUASE_BRANCO && data[i + 2]! > QUASE_BRANCO) data[i + 3] = 0
}

export interface Recorte {
  x: number
  y: number
  largura: number
  altura: number
}

/** A menor caixa com tudo o que se vê; nula numa imagem vazia. */
export function caixaDoQueSeVe({ data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>): Recorte | null {
  // The maximums start at -1, so an x1 still below zero at the end means that no pixel was seen.
  let [x0, y0, x1, y1] = [width, height, -1, -1]
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      // In an image 3 wide, the alpha of column 1, row 1 is at (1 * 3 + 1) * 4 + 3 = 19.
      if (data[(y * width + x) * 4 + 3]! <= QUASE_TRANSPARENTE) continue
      x0 = Math.min(x0, x)
      x1 = Math.max(x1, x)
      y0 = Math.min(y0, y)
      y1 = Math.max(y1, y)
    }
  // Both edges belong to the box, hence the + 1: columns 1 to 2 are 2 wide.
  return x1 < 0 ? null : { x: x0, y: y0, largura: x1 - x0 + 1, altura: y1 - y0 + 1 }
}

function pincelDe(largura: number, altura: number): CanvasRenderingContext2D {
  const tela = document.createElement('canvas')
  tela.width = largura
  tela.height = altura
  const pincel = tela.getContext('2d', { willReadFrequently: true })
  if (!pincel) throw new Error('O navegador não deixou preparar a imagem.')
  return pincel
}

function recortar(imagem: HTMLImageElement, lado: number, semBranco: boolean): HTMLCanvasElement {
  const [largura, altura] = tamanhoReduzido(imagem.naturalWidth, imagem.naturalHeight, lado)
  const pincel = pincelDe(largura, altura)
  pincel.drawImage(imagem, 0, 0, largura, altura)
  const pontos = pincel.getImageData(0, 0, largura, altura)
  if (semBranco) {
    tirarOBranco(pontos)
    // The box is measured on pontos but the crop is drawn from the canvas, so the cleared pixels
    // must be written back first.
    pincel.putImageData(pontos, 0, 0)
  }
  const caixa = caixaDoQueSeVe(pontos)
  if (!caixa) throw new Error('A imagem ficou vazia — talvez ela seja toda branca. Desligue "Tirar o fundo branco".')
  const recorte = pincelDe(caixa.largura, caixa.altura)
  // The negative offset brings the corner of the box to 0, 0; what falls outside the smaller
  // canvas is cut off.
  recorte.drawImage(pincel.canvas, -caixa.x, -caixa.y)
  return recorte.canvas
}

/** A logo que se pinta nos carros, leve o bastante para ir dentro dos ajustes da frota. */
export async function prepararLogo(arquivo: File, semBranco: boolean): Promise<string> {
  if (!TIPOS.includes(arquivo.type)) throw new Error('Envie a logo em PNG, JPG ou WEBP.')
  if (arquivo.size > 10 * UM_MEGA) throw new Error('A imagem passa de 10 MB. Escolha uma menor.')
  const endereco = URL.createObjectURL(arquivo)
  try {
    const imagem = new Image()
    imagem.src = endereco
    await imagem.decode().catch(() => Promise.reject(new Error('O arquivo não é uma imagem que eu consiga abrir.')))
    for (const lado of LADOS) {
      const recorte = recortar(imagem, lado, semBranco)
      for (const tipo of ['image/png', 'image/webp']) {
        const logo = recorte.toDataURL(tipo, 0.9)
        // O navegador que não escreve um tipo responde noutro.
        if (logo.startsWith(`data:${tipo}`) && logo.length <= MAXIMO_DA_LOGO * 1.33 && logoDaFrotaVale(logo))
          return logo
      }
    }
    throw new Error('Não consegui deixar a logo leve o bastante. Tente uma imagem mais simples.')
  } finally {
    // The object URL holds on to the file until it is revoked, so this runs on success and on
    // every error.
    URL.revokeObjectURL(endereco)
  }
}
