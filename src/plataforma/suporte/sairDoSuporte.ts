import { gravarDocumento } from '@nuvem/cliente/banco'
import { novoDocumento } from '@/data/leituras/referencias'
import { autorDaTrilha } from '@/data/trilha/autor'
import { registroManualDeAuditoria } from '@/data/trilha/registro'
import { ambienteDoSuporte } from '@/shell/inicio/suporte'
import { acaoDaSaida } from './registro'
import { esquecerVisita, minutosDaVisita } from './visita'

async function registrarSaida(minutos: number | null): Promise<boolean> {
  const registro = registroManualDeAuditoria(acaoDaSaida(minutos), autorDaTrilha(), { modoSuporte: true })
  // Sem rede a gravação ficaria à espera, e com ela a pessoa.
  if (!registro || !navigator.onLine) return false
  await gravarDocumento(novoDocumento('logs'), { ...registro })
  return true
}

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
    if (!(await registrarSaida(minutosDaVisita(orgIdAtual)))) return false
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

/** De um cliente passa-se direto a outro: a saída do primeiro fica no histórico dele, se der. */
export async function deixarVisitaAnterior(): Promise<void> {
  const anterior = ambienteDoSuporte()
  const minutos = anterior && minutosDaVisita(anterior)
  if (typeof minutos !== 'number') return
  // Antes de escrever: um clique repetido não conta outra saída.
  esquecerVisita()
  await registrarSaida(minutos).catch(erro => console.error('[suporte] a saída não foi registrada', erro))
}
