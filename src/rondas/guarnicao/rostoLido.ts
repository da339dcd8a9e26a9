/*
 * Turns the result of a face reading into the sentence shown when it can't stand for the expected
 * person, testing identity first, then distance, then the photo.
 */
import type { ResultadoDaAutorizacao } from '@/data/rosto/autorizacao'
import { LIMIAR_IDENTIDADE } from '@/data/rosto/faceLimiar'
import type { TripulanteDaEscolta } from '../escolta/tipos'

export interface RostoLido {
  funcionarioId: string
  distancia: number
  foto: string
}

/** Por que esta leitura não serve para esta pessoa; vazio quando serve. */
export function recusaDoRosto(
  { funcionarioId, nome }: Pick<TripulanteDaEscolta, 'funcionarioId' | 'nome'>,
  lido: ResultadoDaAutorizacao,
): string {
  if (lido.autorizadorId !== funcionarioId)
    return `O rosto lido é de ${lido.nome}, não de ${nome}. Peça para ${nome} olhar para a câmera.`
  // Written as a negated <= so that a NaN distance is refused too; a distance equal to the limit
  // passes.
  if (!(lido.distancia <= LIMIAR_IDENTIDADE))
    return `Não deu para ter certeza de que é ${nome}. Tente de novo com mais luz.`
  return lido.fotoDataUrl ? '' : 'Não consegui guardar a foto — tente de novo.'
}
