import { gravarDocumento } from '@nuvem/cliente/banco'
import { novoDocumento } from '@/data/leituras/referencias'
import { autorDaTrilha } from '@/data/trilha/autor'
import { registroManualDeAuditoria } from '@/data/trilha/registro'
import { acaoDaSaida } from './registro'
import { esquecerVisita, minutosDaVisita } from './visita'

/**
 * Deixa o ambiente do cliente e volta ao próprio. Responde falso quando não deu, e aí nada mudou: sem a saída no
 * histórico, o cliente leria que a equipe ainda está lá dentro.
 */
export async function sairDoSuporte(
  trocarAmbiente: (orgId: string) => Promise<void>,
  orgIdAtual: string,
  destino: string,
): Promise<boolean> {
  try {
    const saida = acaoDaSaida(minutosDaVisita(orgIdAtual))
    const registro = registroManualDeAuditoria(saida, autorDaTrilha(), { modoSuporte: true })
    // Sem rede a gravação ficaria à espera, e com ela a pessoa.
    if (!registro || !navigator.onLine) return false
    await gravarDocumento(novoDocumento('logs'), { ...registro })
    await trocarAmbiente('')
    esquecerVisita()
    // A página inteira: nada do cliente fica na memória dela.
    location.assign(destino)
    return true
  } catch (erro) {
    console.error('[suporte] não consegui sair do ambiente', erro)
    return false
  }
}
