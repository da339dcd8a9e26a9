/*
 * Sends queued documents and saved counts through one shared queue hook, and draws nothing.
 */
import { useEnvioDaFila } from '@/data/offline/useEnvioDaFila'
import { useToast } from '@/data/ui/avisos/toasts'
import { contagensPorEnviar, enviarNumerosPendentes } from '../contar/numerosGuardados'
import { documentosEsperando } from '../saldos/filaDeDocumentos'
import { useEnviarDocumentos } from './useEnviarDocumentos'

const REPETIR_MS = 60_000

/**
 * Adds both queues; refused documents are left out.
 */
const quantosEsperam = async () => (await documentosEsperando()).esperando.length + contagensPorEnviar()

/** Em qualquer tela: quem entregou ou contou sem sinal já pode estar noutra quando ele volta. */
export function EnvioDeDocumentos() {
  const notificar = useToast()
  const enviar = useEnviarDocumentos()
  // Each returned phrase becomes an error notice.
  async function enviarNumeros() {
    for (const frase of await enviarNumerosPendentes()) notificar(frase, 'error')
  }
  useEnvioDaFila(
    () => {
      // The two sends start without waiting for each other, so a failed count does not hold back
      // documents.
      void enviar()
      void enviarNumeros().catch(() => {})
    },
    quantosEsperam,
    REPETIR_MS,
  )
  return null
}
