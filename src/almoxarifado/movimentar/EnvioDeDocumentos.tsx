import { useEnvioDaFila } from '@/data/offline/useEnvioDaFila'
import { useToast } from '@/data/ui/avisos/toasts'
import { enviarNumerosPendentes } from '../contar/numerosGuardados'
import { useEnviarDocumentos } from './useEnviarDocumentos'

const REPETIR_MS = 60_000

/** Em qualquer tela: quem entregou ou contou sem sinal já pode estar noutra quando ele volta. */
export function EnvioDeDocumentos() {
  const notificar = useToast()
  const enviar = useEnviarDocumentos()
  async function enviarNumeros() {
    for (const frase of await enviarNumerosPendentes()) notificar(frase, 'error')
  }
  useEnvioDaFila(() => {
    void enviar()
    void enviarNumeros().catch(() => {})
  }, REPETIR_MS)
  return null
}
