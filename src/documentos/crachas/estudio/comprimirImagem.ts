/*
 * Turns a chosen image file into a smaller blob with its pixel size. The file is checked, decoded,
 * drawn on a canvas at the reduced size and encoded, and a failure at any of these steps throws an
 * error worded for the user.
 */
import { abrirImagem, tamanhoReduzido } from '@/data/aparelho/fotos'

const MAIOR_ORIGINAL = 25_000_000
const MAIOR_GUARDADA = 1_900_000

export interface ImagemPronta {
  blob: Blob
  largura: number
  altura: number
}

async function decodificar(arquivo: Blob): Promise<HTMLImageElement> {
  const endereco = URL.createObjectURL(arquivo)
  try {
    // The await matters: without it, finally would revoke the address before the image had loaded.
    return await abrirImagem(endereco)
  } catch (erro) {
    throw new Error('O arquivo não é uma imagem que eu consiga abrir (use PNG, JPG ou WebP).', { cause: erro })
  } finally {
    URL.revokeObjectURL(endereco)
  }
}

/** A arte de um crachá, pequena o bastante para guardar e imprimir; opaca, o que era transparente fica branco. */
export async function comprimirImagem(arquivo: File, ladoMaior: number, opaca = false): Promise<ImagemPronta> {
  if (!arquivo.type.startsWith('image/')) throw new Error('Escolha um arquivo de imagem (PNG, JPG ou WebP).')
  if (arquivo.size > MAIOR_ORIGINAL) throw new Error('Imagem acima de 25 MB — reduza antes de enviar.')
  const imagem = await decodificar(arquivo)
  const [largura, altura] = tamanhoReduzido(imagem.naturalWidth, imagem.naturalHeight, ladoMaior)
  const tela = document.createElement('canvas')
  tela.width = largura
  tela.height = altura
  const pincel = tela.getContext('2d')
  if (!pincel) throw new Error('Este aparelho não consegue preparar a imagem (sem suporte a canvas).')
  // The white must go down before the image, so that it shows through the transparent parts.
  if (opaca) {
    pincel.fillStyle = '#ffffff'
    pincel.fillRect(0, 0, largura, altura)
  }
  pincel.drawImage(imagem, 0, 0, largura, altura)
  const escrever = (tipo: string, qualidade: number) =>
    new Promise<Blob | null>(pronto => tela.toBlob(pronto, tipo, qualidade))
  let blob = await escrever('image/webp', 0.86)
  // JPEG has no transparency, so this second attempt is only for opaque images; others over the
  // limit go straight to the error below.
  if (blob && blob.size > MAIOR_GUARDADA && opaca) blob = await escrever('image/jpeg', 0.82)
  if (!blob) throw new Error('Não consegui preparar a imagem neste navegador.')
  if (blob.size > MAIOR_GUARDADA) throw new Error('Mesmo comprimida, a imagem passou de 2 MB — use uma imagem menor.')
  return { blob, largura, altura }
}
