/*
 * Turns a recognised face into an entry record. It takes the position and the time, asks the door
 * rules for a decision, and writes only when the answer is to enter. The refusals handled here
 * come back as a sentence with entrou false, not as an exception.
 */
import type { Prestador } from '@/cadastro/prestador'
import { horaDoInstante } from '@/data/calendario/fuso'
import { posicaoAtual } from '@/data/mapa/posicao'
import { primeiroNome } from '@/data/texto/basico'
import { agoraDoRelogio } from '@/shell/aparelho/horaDoRelogio'
import { decidirNaPorta } from '../porta/decisaoDaPorta'
import { registrarEntrada } from '../porta/registrar'
import type { Evento, LocalDeEvento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

const ESPERA_DA_POSICAO_MS = 1_500

interface Pedido {
  prestador: Prestador
  confianca: number
  evento: Evento
  casa: LocalDeEvento | null
  presencas: readonly PresencaDeEvento[]
  barraCnvVencida: boolean
  uid: string
}

/** Faz a entrada pelas regras da porta. A substituição, que alguém tem de autorizar com o rosto, é do tablet. */
export async function registrarNoCheckin(pedido: Pedido): Promise<{ entrou: boolean; frase: string }> {
  const { prestador, confianca, evento, casa, presencas, barraCnvVencida, uid } = pedido
  const posicao = await posicaoAtual(ESPERA_DA_POSICAO_MS)
  // Read after the wait for the position, so the time is that of the decision. NaN marks a clock
  // that cannot be used.
  const agora = agoraDoRelogio()
  const naoEntrou = (frase: string) => ({ entrou: false, frase })
  if (Number.isNaN(agora))
    return naoEntrou('A hora deste aparelho não está certa. Acerte a data e a hora e tente de novo.')
  const decisao = decidirNaPorta({
    acao: 'entrada',
    pessoa: prestador,
    evento,
    presencas,
    cerca: casa?.geo,
    posicao,
    agora,
    barraCnvVencida,
  })
  if (decisao.decisao === 'negar') return naoEntrou(decisao.frase)
  // Any other answer is treated as not being on the roster, and past this point decisao.escalado
  // is available.
  if (decisao.decisao !== 'entrar')
    return naoEntrou(
      `${primeiroNome(prestador.nome)} não está na escala. Escale a pessoa no evento, ou use a substituição no tablet da porta.`,
    )
  // Carries the same position and time that the decision used, so the record matches what was
  // judged.
  const lugar = { evento, casa, dispositivoId: uid, posicao, agora }
  const desfecho = await registrarEntrada({ prestador, via: 'rosto', confianca }, decisao.escalado, lugar)
  if ('recusa' in desfecho) return naoEntrou(desfecho.recusa)
  const semRede = desfecho.cartao.pendente ? ' Sem rede: está guardado neste aparelho e segue depois.' : ''
  return { entrou: true, frase: `${prestador.nome} entrou às ${horaDoInstante(agora)}.${semRede}` }
}
