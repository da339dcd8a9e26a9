/*
 * Prepares images in the browser for use in the layout: shrinks uploads until their data URL fits
 * `MAXIMO_DA_IMAGEM`, repaints signatures in one ink and measures proportions. Both image outputs
 * pass through a canvas made by `telaDe`. Failures differ on purpose of use: compressing an upload
 * throws a message for the user, while recolouring and measuring fall back to a usable value.
 */
import { abrirImagem, tamanhoReduzido } from '@/data/aparelho/fotos'
import { MAXIMO_DA_IMAGEM } from '@/data/papel/desenho'

const ACEITAS = ['image/png', 'image/jpeg', 'image/webp']
const TENTATIVAS = 6
const PRIMEIRO_LADO = 1400
const QUALIDADE = 0.86

export const COR_DA_TINTA = '#1e293b'

export interface ImagemComprimida {
  src: string
  /** Altura dividida pela largura. */
  razao: number
}

function telaDe(largura: number, altura: number): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const tela = document.createElement('canvas')
  tela.width = largura
  tela.height = altura
  const pincel = tela.getContext('2d')
  if (!pincel) throw new Error('Este aparelho não conseguiu preparar a imagem. Tente outro navegador.')
  return [tela, pincel]
}

/** Reduz a imagem até ela caber no desenho do papel. */
export async function comprimirImagemDoLayout(arquivo: File): Promise<ImagemComprimida> {
  // Goes by the type the file declares; the content is only put to the test when the image is
  // opened.
  if (!ACEITAS.includes(arquivo.type)) throw new Error('Use uma imagem PNG, JPG ou WebP.')
  const endereco = URL.createObjectURL(arquivo)
  try {
    const imagem = await abrirImagem(endereco).catch(() => {
      throw new Error('Não consegui abrir a imagem.')
    })
    const { naturalWidth, naturalHeight } = imagem
    let lado = PRIMEIRO_LADO
    // The side limit passed to `tamanhoReduzido` falls by 30% per attempt: 1400, 980, 686, 480,
    // 336, 235.
    for (let i = 0; i < TENTATIVAS; i++) {
      const [tela, pincel] = telaDe(...tamanhoReduzido(naturalWidth, naturalHeight, lado))
      pincel.drawImage(imagem, 0, 0, tela.width, tela.height)
      // JPEG stays JPEG; PNG and WebP become PNG, which keeps their transparency.
      const src = arquivo.type === 'image/jpeg' ? tela.toDataURL('image/jpeg', QUALIDADE) : tela.toDataURL('image/png')
      // The limit applies to the length of the data URL, which is longer than the image bytes. The
      // ratio uses the natural size, free of the rounding of the reduced one.
      if (src.length <= MAXIMO_DA_IMAGEM) return { src, razao: naturalHeight / naturalWidth }
      lado = Math.round(lado * 0.7)
    }
    throw new Error('A imagem continua grande demais mesmo reduzida. Use uma versão menor (até ~250 KB).')
  } finally {
    // Runs on success and on failure alike; otherwise the object URL would hold the file in
    // memory.
    URL.revokeObjectURL(endereco)
  }
}

/** O papel quase branco fica transparente, e os traços guardam a força que tinham. */
export function tingir(pontos: Uint8ClampedArray, tinta: string): void {
  // `tinta` must be in the '#rrggbb' form: the pairs are cut at positions 1, 3 and 5.
  const [r, g, b] = [1, 3, 5].map(i => Number.parseInt(tinta.slice(i, i + 2), 16)) as [number, number, number]
  for (let i = 0; i < pontos.length; i += 4) {
    const media = (pontos[i]! + pontos[i + 1]! + pontos[i + 2]!) / 3
    // An average of 235 or more gives 0, and one of about 53 or less gives the full 255.
    const forca = Math.min(255, Math.max(0, Math.round((235 - media) * 1.4)))
    // Multiplying by the old opacity keeps transparent pixels transparent. The average has to be
    // taken before the colours below are overwritten.
    pontos[i + 3] = Math.round((forca * pontos[i + 3]!) / 255)
    pontos[i] = r
    pontos[i + 1] = g
    pontos[i + 2] = b
  }
}

/** A assinatura numa tinta só, sem o fundo; o que não se consegue tingir fica como veio. */
export async function recolorirRubrica(rubrica: string, tinta = COR_DA_TINTA): Promise<string> {
  try {
    const imagem = await abrirImagem(rubrica)
    const [tela, pincel] = telaDe(imagem.naturalWidth, imagem.naturalHeight)
    pincel.drawImage(imagem, 0, 0)
    const quadro = pincel.getImageData(0, 0, tela.width, tela.height)
    tingir(quadro.data, tinta)
    pincel.putImageData(quadro, 0, 0)
    const tingida = tela.toDataURL('image/png')
    // Repainting as PNG can make the data longer; past the limit the signature is returned as
    // received.
    return tingida.length <= MAXIMO_DA_IMAGEM ? tingida : rubrica
  } catch {
    return rubrica
  }
}

const RAZAO_DE_QUEM_NAO_ABRE = 1 / 3

export async function razaoDaImagem(endereco: string): Promise<number> {
  try {
    const { naturalWidth, naturalHeight } = await abrirImagem(endereco)
    // A natural width of zero would make the division meaningless, so it gets the same ratio as an
    // image that fails to open.
    return naturalWidth ? naturalHeight / naturalWidth : RAZAO_DE_QUEM_NAO_ABRE
  } catch {
    return RAZAO_DE_QUEM_NAO_ABRE
  }
}
