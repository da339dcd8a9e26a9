/*
 * Does the measuring for the camera panel: times the steps of both engines on the video and
 * captures samples that carry a descriptor from each. medirTempos feeds resumirTempos through the
 * panel, pass by pass. Both engines must be loaded first, which the caller checks with
 * doisMotoresProntos.
 */
import { getFaceDescriptor, getFaceLandmarks, modelosProntos } from '@/data/rosto/face'
import { calcularDescriptorV2, motorV2Pronto, recorteAlinhado } from '@/data/rosto/faceV2'
import { congelar } from '@/data/rosto/quadro'
import { mensagemDeErro } from '@/sessao/erros/frases'

/** Em milissegundos; nulo no passo que não achou rosto, ou que não rodou. */
export interface MedidaDeTempo {
  tV1: number | null
  tDeteccao: number | null
  tEmbedding: number | null
}

export interface AmostraDoLab {
  id: number
  rotulo: string
  d1: Float32Array
  d2: number[]
  thumb: string
}

export const doisMotoresProntos = (): boolean => modelosProntos() && motorV2Pronto()

/**
 * An Error with an empty message, or something thrown that isn't an Error, falls back to
 * semMotivo.
 */
export const fraseDaFalha = (falha: unknown, semMotivo: string): string =>
  falha instanceof Error && falha.message ? mensagemDeErro(falha) : semMotivo

async function cronometrar<T>(passo: () => Promise<T | null>): Promise<[T | null, number | null]> {
  const inicio = performance.now()
  const resultado = await passo()
  // A step without a result gets null instead of its time, so failed searches don't distort the
  // summary.
  return [resultado, resultado ? performance.now() - inicio : null]
}

export async function medirTempos(video: HTMLVideoElement): Promise<MedidaDeTempo> {
  const [, tV1] = await cronometrar(() => getFaceDescriptor(video))
  const [rosto, tDeteccao] = await cronometrar(() => getFaceLandmarks(video))
  // Without a face this resolves to null without calling the second engine, and the time comes out
  // null.
  const [, tEmbedding] = await cronometrar(async () => rosto && calcularDescriptorV2(video, rosto.landmarks.positions))
  return { tV1, tDeteccao, tEmbedding }
}

export function resumirTempos(tempos: readonly (number | null)[]): { mediana: number | null; p90: number | null } {
  const emOrdem = tempos.filter(tempo => tempo !== null).sort((a, b) => a - b)
  const n = emOrdem.length
  if (!n) return { mediana: null, p90: null }
  // With an odd count both positions are the same; with 10, 20, 40 and 100 they are 1 and 2,
  // giving 30.
  const mediana = (emOrdem[Math.floor((n - 1) / 2)]! + emOrdem[Math.floor(n / 2)]!) / 2
  // Takes a time that was really measured, without interpolating: with ten times it is the ninth,
  // with four the last.
  return { mediana, p90: emOrdem[Math.ceil(0.9 * n) - 1]! }
}

export async function capturarAmostra(video: HTMLVideoElement, id: number, rotulo: string): Promise<AmostraDoLab> {
  // Both engines and the thumbnail must use the same frame; on the live video the points from one
  // moment would be applied to another.
  const quadro = congelar(video)
  const rosto = await getFaceDescriptor(quadro, true)
  const segundo = rosto && (await calcularDescriptorV2(quadro, rosto.landmarks.positions))
  if (!segundo) throw new Error('Nenhum rosto encontrado — chegue mais perto da câmera.')
  const thumb = recorteAlinhado(quadro, rosto.landmarks.positions).toDataURL('image/jpeg', 0.8)
  return { id, rotulo: rotulo.trim() || '?', d1: rosto.descriptor, d2: segundo.descriptorV2, thumb }
}
