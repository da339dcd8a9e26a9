import { onde } from '@nuvem/cliente/banco'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { usePainel } from './usePainel'

/** As batidas inteiras, só para quem mostra onde ou como foram feitas: a presença vem de `aoVivo`. */
export function useBatidasDeHoje() {
  const { hoje } = usePainel()
  const { de, ate } = limitesDoPeriodo({ de: hoje, ate: hoje })
  return useColecaoConferida('pontos', onde('data', '>=', de), onde('data', '<=', ate))
}
