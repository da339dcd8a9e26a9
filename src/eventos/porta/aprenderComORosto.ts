import { guardarLeitura } from '@/data/rosto/faceAmostras'
import { aprenderRosto } from '@/ponto/bater/relogio/aprenderRosto'
import type { BiometriaFacial } from '@/ponto/tipos'
import type { RostoAchado } from './useProcuraDoRosto'

/** O rosto de quem acaba de entrar numa noite ensina o reconhecimento dos eventos. */
export const aprenderComORosto = (
  prestadorId: string,
  rosto: RostoAchado,
  rostos: readonly BiometriaFacial[],
): Promise<void> => aprenderRosto(prestadorId, guardarLeitura(rosto), rostos, 'biometria_eventos')
