/*
 * Turns a chosen photo into a cropped JPEG, a square thumbnail and a local address to show it,
 * next to the original and its corte so it can be cropped again.
 */
import { UM_MEGA } from '@nuvem/comum/arquivos'
import { abrirImagem } from '@/data/aparelho/fotos'
import { CORTE_INTEIRO, type Corte, desenharRecorte } from './recorte'

export interface FotoPreparada {
  id: string
  arquivo: File
  miniatura: Blob
  /** Da prévia, neste aparelho. */
  url: string
  /** O que a pessoa escolheu, para recortar de novo. */
  original: File
  corte: Corte
}

const MAIOR_FOTO = 30 * UM_MEGA
const LADO_DA_FOTO = 1600
const LADO_DA_MINIATURA = 320

const emJpeg = (tela: HTMLCanvasElement, qualidade: number): Promise<Blob> =>
  new Promise((pronto, falhou) =>
    tela.toBlob(
      blob => (blob ? pronto(blob) : falhou(new Error('Este aparelho não consegue preparar a foto.'))),
      'image/jpeg',
      qualidade,
    ),
  )

export async function abrirArquivoDeFoto(arquivo: Blob): Promise<HTMLImageElement> {
  const endereco = URL.createObjectURL(arquivo)
  try {
    // The await is needed: a bare return would run finally and revoke the address before the image
    // had loaded.
    return await abrirImagem(endereco)
  } finally {
    URL.revokeObjectURL(endereco)
  }
}

const novoId = (): string => `f${Date.now()}${Math.floor(Math.random() * 1_000_000)}`

export async function prepararFoto(original: File, corte: Corte, id = novoId()): Promise<FotoPreparada> {
  // Checked before decoding, which is the costly part for a huge photo.
  if (original.size > MAIOR_FOTO) throw new Error('A foto passa de 30 MB. Tire outra com menos resolução.')
  const imagem = await abrirArquivoDeFoto(original)
  const foto = await emJpeg(desenharRecorte(imagem, corte, LADO_DA_FOTO), 0.84)
  // Same turn, zoom and centre as the photo, but square whatever format was chosen.
  const miniatura = await emJpeg(desenharRecorte(imagem, { ...corte, proporcao: 'quadrada' }, LADO_DA_MINIATURA), 0.8)
  const arquivo = new File([foto], `foto-${id}.jpg`, { type: 'image/jpeg' })
  // This address is not revoked here, since it has to live as long as the preview does.
  return { id, arquivo, miniatura, url: URL.createObjectURL(arquivo), original, corte }
}

/** Para várias de uma vez, sem perguntar pelo recorte de cada uma. */
export const prepararFotoPadrao = (arquivo: File): Promise<FotoPreparada> => prepararFoto(arquivo, CORTE_INTEIRO)
