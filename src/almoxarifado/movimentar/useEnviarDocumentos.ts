/*
 * Returns a function that sends the documents waiting on this device and turns the outcome into
 * notices: those the user's access no longer allows, how many were accepted and how many were
 * newly refused.
 */
import { useToast } from '@/data/ui/avisos/toasts'
import { documentosEsperando, enviarDocumentosPendentes } from '../saldos/filaDeDocumentos'
import { quantosPorExtenso } from '../saldos/quantidades'

const quantosRecusados = async () => (await documentosEsperando()).recusados.length

/** Manda os documentos que esperam neste aparelho, e diz o que foi feito deles. */
export function useEnviarDocumentos() {
  const notificar = useToast()
  return async () => {
    // Must be read before sending. Only the difference is announced: with 2 refused before and 3
    // after, the notice speaks of 1.
    const deAntes = await quantosRecusados()
    const aceitos = await enviarDocumentosPendentes(rotulo =>
      notificar(`O seu acesso já não grava isto, e ficou para o almoxarifado lançar: ${rotulo}.`),
    )
    if (aceitos) notificar(`${quantosPorExtenso(aceitos, 'documento enviado', 'documentos enviados')} ao almoxarifado.`)
    const recusados = (await quantosRecusados()) - deAntes
    if (recusados > 0)
      notificar(
        `${quantosPorExtenso(recusados, 'documento não entrou', 'documentos não entraram')} no estoque. O motivo está em "Almoxarifado" e em "Ler código".`,
        'error',
      )
  }
}
