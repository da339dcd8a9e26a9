import { useEnvioDaFila } from '@/data/offline/useEnvioDaFila'
import { useEnviarDocumentos } from './useEnviarDocumentos'

const REPETIR_MS = 60_000

/** Em qualquer tela: quem entregou sem sinal já pode estar noutra quando ele volta. */
export function EnvioDeDocumentos() {
  const enviar = useEnviarDocumentos()
  useEnvioDaFila(() => void enviar(), REPETIR_MS)
  return null
}
