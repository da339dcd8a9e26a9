/*
 * Turns what the server says about a request into text for the person: the receipt shown after
 * sending, split into number and remainder, and the timeline of a request. Both are computed from
 * their arguments alone.
 */
import type { Dia } from '@/data/calendario/dias'
import { comInicialMaiuscula } from '@/data/texto/basico'
import type { PassoDoPortal } from '../moldura/blocos/explicacoes'
import { diaEmPalavras, instanteEmPalavras } from '../moldura/datasEmPalavras'
import { estaAberto } from './andamento'
import type { PedidoNoPortal } from './servidor/portalPedido.funcao'

const RECEBEMOS = /^Recebemos (?:o )?seu pedido\.\s*/i
const NUMERO = /Nº (\d{6}-[A-Z0-9]+)\.?/

export interface RecadoDoEnvio {
  numero: string
  resto: string
}

/** O número numa linha, e o que mais o servidor disse noutra. */
export function lerRecado(recado: string | null | undefined, prazo: string): RecadoDoEnvio {
  // An empty message falls back to the deadline sentence. "Recebemos seu pedido. Nº 123456-AB. Até
  // sexta." gives `123456-AB` and "Até sexta."; without a number, the text stays whole.
  const texto = (recado || `${prazo}. Você não precisa ligar.`).replace(RECEBEMOS, '')
  const numero = NUMERO.exec(texto)?.[1] ?? ''
  return { numero, resto: numero ? texto.replace(NUMERO, '').trim() : texto }
}

type ComLinha = Pick<PedidoNoPortal, 'linha' | 'resposta' | 'estado' | 'responderAte' | 'atrasado'>

export function linhaDoTempoDoPedido(pedido: ComLinha, hoje: Dia): PassoDoPortal[] {
  const { linha, resposta, estado, responderAte, atrasado } = pedido
  const aberto = estaAberto(estado)
  const passos = linha.map(({ titulo, em, quem, texto }, i): PassoDoPortal => {
    const quando = [comInicialMaiuscula(instanteEmPalavras(em, hoje)), quem].filter(Boolean).join(' · ')
    return {
      titulo,
      quando,
      ...(texto && texto !== resposta && { texto }),
      estado: aberto && i === linha.length - 1 ? 'agora' : 'feito',
    }
  })
  // A closed request has no step left to expect. For an open one, lateness takes precedence over
  // any forecast date.
  if (!aberto) return passos
  const quando = atrasado
    ? 'O prazo passou. Outra pessoa já foi avisada.'
    : responderAte
      ? `Previsão: até ${diaEmPalavras(responderAte, hoje)}`
      : 'Sem data ainda'
  return [...passos, { titulo: 'Resposta', quando, estado: 'futuro' }]
}
