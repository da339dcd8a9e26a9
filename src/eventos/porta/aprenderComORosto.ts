import { aprenderRosto } from '@/ponto/bater/relogio/aprenderRosto'
import type { BiometriaFacial } from '@/ponto/tipos'
import type { RostoAchado } from './useProcuraDoRosto'

/** O rosto de quem acaba de entrar numa noite ensina o reconhecimento dos eventos. */
export const aprenderComORosto = (
  prestadorId: string,
  { achado, leitura, capturaBoa }: RostoAchado,
  rostos: readonly BiometriaFacial[],
): Promise<void> =>
  aprenderRosto(
    prestadorId,
    {
      prestadorId,
      leitura,
      distanciaPessoa: achado.distance,
      distanciaOutraPessoa: achado.segundaDistancia,
      distanciasParaAmostras: achado.distanciasAmostras,
      capturaBoa,
    },
    rostos,
    'biometria_eventos',
  )
