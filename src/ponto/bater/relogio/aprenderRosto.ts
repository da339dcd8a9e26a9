/*
 * Adds the face reading of a finished punch to the samples on the person's active record, if
 * decidirAprendizado finds it worth learning.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { assumirRecusa } from '@/data/offline/pendencias'
import {
  amostrasParaGravar,
  aplicarAprendizado,
  decidirAprendizado,
  type LeituraGuardada,
  lerAmostras,
} from '@/data/rosto/faceAmostras'
import type { BaseDeRostos, BiometriaFacial } from '../../tipos'

/** A leitura boa de quem acaba de bater vira mais uma amostra do rosto. Nunca falha: a batida já está feita. */
export async function aprenderRosto(
  funcionarioId: string,
  guardada: LeituraGuardada | undefined,
  rostos: readonly BiometriaFacial[],
  base: BaseDeRostos = 'biometria',
): Promise<void> {
  const rosto = rostos.find(({ funcionarioId: dono, ativo }) => dono === funcionarioId && ativo)
  // A reading kept for somebody else ends here, as does a record with no descriptor to compare
  // with.
  if (guardada?.prestadorId !== funcionarioId || !rosto?.descriptor) return
  const decisao = decidirAprendizado(guardada)
  if (!decisao.aprender) return
  // The registered descriptor goes in at the head and is dropped from the result, so only the
  // samples are rewritten.
  const [, ...amostras] = aplicarAprendizado(
    [rosto.descriptor, ...lerAmostras(rosto.amostras)],
    guardada.leitura,
    decisao,
  )
  // amostrasDe ties the samples to the descriptor they were learned against, by its first number.
  await updateItem(base, rosto.id, {
    amostras: amostrasParaGravar(amostras),
    amostrasDe: rosto.descriptor[0],
    amostrasAtualizadaEm: agoraEmISO(),
  }).catch((erro: Error) => {
    assumirRecusa(erro)
    console.warn('aprendizado facial não gravou', erro.message)
  })
}
