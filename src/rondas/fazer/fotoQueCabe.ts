/*
 * Shrinks a photo through ever smaller sizes and lower qualities until its text is shorter than
 * the limit, and throws when none fits.
 */
import { comprimirFoto } from '@/data/aparelho/fotos'
import { lerDataUrl } from '@/data/fotos/filaDeFotos'
import { COMECO_DO_JPEG, TAMANHO_QUE_CABE } from './rondaAlteracao'

const TENTATIVAS = [
  [1_280, 0.72],
  [1_024, 0.65],
  [800, 0.6],
  [640, 0.5],
  [480, 0.4],
] as const

/** A foto cada vez menor, até caber no registro com outras duas. */
export async function fotoQueCabe(foto: string): Promise<string> {
  // Being short is not enough: a photo with another beginning is still recompressed.
  if (foto.startsWith(COMECO_DO_JPEG) && foto.length < TAMANHO_QUE_CABE) return foto
  const arquivo = lerDataUrl(foto)
  for (const [lado, qualidade] of TENTATIVAS) {
    const menor = await comprimirFoto(arquivo, lado, qualidade)
    if (menor.length < TAMANHO_QUE_CABE) return menor
  }
  throw new Error('A foto ficou grande demais — tire de novo.')
}
