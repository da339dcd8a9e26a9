/*
 * Runs one round of a company's Reinf queue: it first asks for the answers to batches already
 * sent, then takes, signs and sends what is due until nothing is left. An event goes from
 * 'na_fila' to 'enviando', then to 'enviado' once there is a protocol, and ends with the verdict
 * of a consultation. The network calls happen between one use of the mesa and the next, so
 * proximaVezEm holds a batch while it travels, and the state is checked again before a result is
 * saved. Counts and the last failure gather in one andamento shared by the whole round.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { FalhaDoGoverno } from '@/data/servidor/governo/chamarOGoverno'
import { type MesaDoEsocial, naMesaDoServidor } from '../../eventos/servidor/mesa'
import { daquiA, mensagemDe } from '../../servidor/fila/desfechos'
import { doMaisVelhoAoMaisNovo } from '../conferencia'
import { COLECOES_DA_REINF, type EventoReinf } from '../tipos'
import { type ConectorDaReinf, conectorDaReinf } from './conectorDaReinf'
import { type Desfecho, desfechoDaConsulta, desfechoDoEnvio, pedeAtencao, tentaDeNovo } from './desfechos'
import { ambienteDaReinf, caminhoNaReinf, eventosEmAberto, mudarEventoDaReinf } from './mesa'
import { lerRetornoDaReinf, type RetornoDoLoteDaReinf } from './retornoDaReinf'
import { EVENTOS_POR_LOTE, xmlDoLoteDaReinf } from './xmlDaReinf'

/** Mais que o prazo de uma chamada: passado isto, quem estava enviando morreu. */
const POSSE_EM_SEGUNDOS = 180
/**
 * Statuses taken as a refusal of the certificate: repeating the call would not help, so the events
 * stop and ask for attention.
 */
const CERTIFICADO_RECUSADO = [401, 403, 495, 496]
/**
 * The position in this list is the order of sending, which proximoLote compares by index.
 */
const ORDEM = ['R-1000', 'R-2020', 'R-2099'] as const

export interface AndamentoDaFila {
  enviados: number
  aceitos: number
  recusados: number
  /** A última falha. */
  falha?: string
}

interface Volta {
  empresaId: string
  ambiente: EventoReinf['ambiente']
  andamento: AndamentoDaFila
  naMesa<R>(corpo: (mesa: MesaDoEsocial) => Promise<R>): Promise<R>
}

/**
 * A null or missing time means the event does not move by itself, so it is never due.
 */
const chegouAVez = ({ proximaVezEm }: EventoReinf) => !!proximaVezEm && proximaVezEm <= agoraEmISO()

/** Um tipo de cada vez: o R-2020 espera o cadastro, e o fechamento espera os dois. */
function proximoLote(abertos: readonly EventoReinf[]): EventoReinf[] {
  // An earlier type blocks when it has no month or has the same one. An R-2099 of 2024-05 waits
  // for an open R-2020 of 2024-05, but not for one of 2024-04.
  const antesDe = (evento: EventoReinf, outro: EventoReinf) =>
    ORDEM.indexOf(outro.tipo) < ORDEM.indexOf(evento.tipo) && (!outro.perApur || outro.perApur === evento.perApur)
  // The blocking event is sought among all the open ones, not just those due: an R-1000 waiting
  // for its retry or its answer still holds the others back. 'enviando' is accepted here so that a
  // batch whose hold has expired is taken up again.
  const prontos = doMaisVelhoAoMaisNovo(abertos).filter(
    evento =>
      ['na_fila', 'enviando'].includes(evento.situacao) &&
      chegouAVez(evento) &&
      !abertos.some(outro => outro.contribuinte === evento.contribuinte && antesDe(evento, outro)),
  )
  // A batch carries one type and one contribuinte. Only the first group goes now; the others are
  // taken in later turns of the loop.
  const [lote = []] = agruparPor(prontos, ({ tipo, contribuinte }) => `${tipo} ${contribuinte}`).values()
  return lote.slice(0, EVENTOS_POR_LOTE)
}

/** Guarda o assinado antes de mandar: num reenvio vão os mesmos bytes, e a Receita devolve o mesmo recibo. */
async function tomarLote(mesa: MesaDoEsocial, { empresaId, ambiente }: Volta, { assinar }: ConectorDaReinf) {
  const abertos = (await eventosEmAberto(mesa, empresaId)).filter(evento => evento.ambiente === ambiente)
  const lote: (EventoReinf & { xml: string })[] = []
  for (const evento of proximoLote(abertos)) {
    const guardado = (await mesa.ler<{ xml: string; assinado?: string | null }>(COLECOES_DA_REINF.xml, evento.id))!
    const xml = guardado.assinado ?? assinar(guardado.xml)
    // Finding an event still 'enviando' means an earlier sending ended without a recorded result,
    // so it may have arrived.
    const emDuvida = !!evento.emDuvida || evento.situacao === 'enviando'
    mesa.t.atualizar(caminhoNaReinf(mesa, 'xml', evento.id), { assinado: xml })
    // Pushing the time forward is what keeps other rounds away from this batch while it is being
    // sent.
    mudarEventoDaReinf(mesa, evento.id, { situacao: 'enviando', emDuvida, proximaVezEm: daquiA(POSSE_EM_SEGUNDOS) })
    // The copy carries the new situacao because aplicar compares it with the stored one; with the
    // old value every result would be discarded.
    lote.push({ ...evento, situacao: 'enviando', xml })
  }
  return lote
}

/** Só mexe nos que continuam como estavam: outra volta pode ter chegado antes. */
async function aplicar(volta: Volta, eventos: readonly EventoReinf[], desfecho: Desfecho, resposta?: string) {
  const mudancas = await volta.naMesa(async mesa => {
    const feitas: Partial<EventoReinf>[] = []
    for (const { id, situacao, protocolo } of eventos) {
      const atual = await mesa.ler<EventoReinf>(COLECOES_DA_REINF.eventos, id)
      // For example, a batch taken again after its hold expired may already be 'enviado' with a
      // protocol; the late result of the first sending is then dropped.
      if (atual?.situacao !== situacao || atual.protocolo !== protocolo) continue
      // The outcome is computed from the event just read, so its attempts and doubt are current.
      const mudanca = desfecho(atual)
      mudarEventoDaReinf(mesa, id, mudanca)
      // The replaced event changes only when its successor is accepted; until then it remains the
      // version in force.
      if (mudanca.situacao === 'aceito' && atual.substitui)
        mudarEventoDaReinf(mesa, atual.substitui, { situacao: 'substituido' })
      feitas.push(mudanca)
    }
    // The raw answer is kept only when it brought a verdict, once for all the events of the batch.
    if (resposta && feitas.some(({ situacao }) => situacao === 'aceito' || situacao === 'recusado'))
      mesa.t.criar(caminhoNaReinf(mesa, 'respostas', novoId()), { eventos: eventos.map(({ id }) => id), resposta })
    return feitas
  })
  // Counted after the mesa has finished, and only from the changes actually made, so skipped
  // events do not enter the totals.
  const { andamento } = volta
  for (const { situacao, motivo, protocolo } of mudancas) {
    // A protocol appears in a change only when a sending was received, so consultations do not add
    // to this count.
    if (protocolo) andamento.enviados++
    if (situacao === 'aceito') andamento.aceitos++
    if (situacao === 'recusado') andamento.recusados++
    // Um evento julgado e recusado é resposta, e não falha.
    if (motivo && (situacao !== 'recusado' || eventos[0]?.situacao === 'enviando')) andamento.falha = motivo
  }
}

/**
 * Awaits a call and always returns an outcome instead of throwing, with the raw text only when the
 * answer could be read. naFalha is the situation to go back to: 'na_fila' sends again, 'enviado'
 * just consults again.
 */
async function ouvirAReceita(
  chamada: ReturnType<ConectorDaReinf['enviar']>,
  naFalha: 'na_fila' | 'enviado',
  entender: (status: number, retorno: RetornoDoLoteDaReinf) => Desfecho,
): Promise<[Desfecho, string?]> {
  const jaSaiu = naFalha === 'enviado'
  try {
    const { status, texto } = await chamada
    if (CERTIFICADO_RECUSADO.includes(status))
      return [pedeAtencao(`A Receita recusou a conexão com este certificado (HTTP ${status}).`, jaSaiu)]
    // Thrown so that it falls into the catch below and becomes a new attempt, marked as possibly
    // received.
    if (status >= 500) throw new Error(`A Receita respondeu com erro (HTTP ${status}).`)
    return [entender(status, lerRetornoDaReinf(texto)), texto]
  } catch (erro) {
    // When sending, only a FalhaDoGoverno that says nothing arrived leaves the event free of new
    // doubt. Any other error, such as an unreadable answer, counts as possible arrival.
    return [tentaDeNovo(naFalha, mensagemDe(erro), jaSaiu || !(erro instanceof FalhaDoGoverno) || erro.podeTerChegado)]
  }
}

async function consultar(volta: Volta, conector: ConectorDaReinf, quais: (evento: EventoReinf) => boolean) {
  const abertos = await volta.naMesa(mesa => eventosEmAberto(mesa, volta.empresaId))
  const enviados = abertos.filter(um => um.ambiente === volta.ambiente && um.situacao === 'enviado' && quais(um))
  // One consultation per protocol answers for all the events sent in that batch.
  for (const [protocolo, eventos] of agruparPor(enviados, evento => evento.protocolo ?? '')) {
    const ouvido = await ouvirAReceita(conector.consultar(protocolo), 'enviado', (_, lido) => desfechoDaConsulta(lido))
    await aplicar(volta, eventos, ...ouvido)
  }
}

/** Consulta o que está na Receita e manda o que foi liberado. Com `consultarJa`, não espera a hora da consulta. */
export async function rodarAFilaDaReinf(
  meios: Meios,
  orgId: string,
  empresaId: string,
  consultarJa = false,
): Promise<AndamentoDaFila> {
  const andamento: AndamentoDaFila = { enviados: 0, aceitos: 0, recusados: 0 }
  const naMesa: Volta['naMesa'] = corpo => naMesaDoServidor(meios.banco, orgId, corpo)
  const ambiente = await naMesa(mesa => ambienteDaReinf(mesa, empresaId))
  if (ambiente === 'desligado') return andamento
  const volta: Volta = { empresaId, ambiente, andamento, naMesa }
  // The error becomes a value, so that the failure can be recorded in the events that were due.
  const conector = await naMesa(mesa => mesa.empresa(empresaId))
    .then(empresa => conectorDaReinf(meios, orgId, empresa, ambiente))
    .catch((erro: Error) => erro)
  if (conector instanceof Error) {
    const parados = (await naMesa(mesa => eventosEmAberto(mesa, empresaId))).filter(chegouAVez)
    // Anything beyond 'na_fila' may already have left, and is therefore stopped in doubt.
    await aplicar(volta, parados, evento => pedeAtencao(conector.message, evento.situacao !== 'na_fila')(evento))
    return { ...andamento, falha: conector.message }
  }
  await consultar(volta, conector, evento => consultarJa || chegouAVez(evento))
  // Each turn takes one batch. It ends because taking an event moves its time forward, so the same
  // one is not due in the next turn.
  for (;;) {
    const lote = await naMesa(mesa => tomarLote(mesa, volta, conector))
    if (!lote[0]) return andamento
    const envio = conector.enviar(xmlDoLoteDaReinf(lote[0].contribuinte, lote))
    await aplicar(volta, lote, ...(await ouvirAReceita(envio, 'na_fila', desfechoDoEnvio)))
    // Todo o resto espera por ele.
    if (lote[0].tipo === 'R-1000') await consultar(volta, conector, ({ tipo }) => tipo === 'R-1000')
  }
}
