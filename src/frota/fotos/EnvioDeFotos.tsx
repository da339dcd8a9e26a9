/*
 * Renders nothing; while mounted, it hands the photo queue's sender to useEnvioDaFila.
 */
import { useEnvioDaFila } from '@/data/offline/useEnvioDaFila'
import { enviarFotosPendentes } from './filaDeFotos'

export function EnvioDeFotos() {
  useEnvioDaFila(() => void enviarFotosPendentes())
  return null
}
