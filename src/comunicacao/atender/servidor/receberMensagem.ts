/*
 * Stores an incoming WhatsApp message and then sends whatever automatic replies it calls for. A
 * first transaction writes the message, the updated conversation and the robot's replies, these
 * marked porEnviar; a second pass reads the replies back, claims them one by one and sends them.
 * The message id comes from wamid, so a repeated event stops at the stored message and changes
 * nothing, yet still goes through the sending pass and picks up replies an earlier run left
 * unclaimed. The order matters: the sending pass finds only what the transaction has already
 * committed.
 */
import type { Registro, Transacao } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { idDoResumo } from '@nuvem/servidor/segredos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { lerNomeDaCasa } from '@/shell/identidade/servidor/lerNomeDaCasa'
import { comVinculo } from '../../conversas/comVinculo'
import { idSemNumero } from '../../conversas/conversaNaCaixa'
import { anotarSeRecebeMassa } from '../../conversas/servidor/recebeMassa'
import { chaveDaConversa, formatarTelefone, telefoneDaPlataforma } from '../../conversas/telefone'
import { ETIQUETA_DA_FILA, etiquetaDoSetor } from '../../conversas/visibilidade'
import type { ConversaWhatsApp, MensagemWhatsApp, VinculoDaConversa } from '../../tipos'
import { type ConfigDoAtendimentoWa, DOCUMENTO_DO_ATENDIMENTO, lerAtendimento } from '../robo/atendimento'
import { type AcaoDoRobo, decidirAtendimento } from '../robo/decidirAtendimento'
import { estadoDoRobo, fez, roboDepois, semQuemAtendia } from '../robo/roboNaConversa'
import { abrirConta } from './conta'
import { donoDoTelefone } from './donoDoTelefone'
import type { EventoDoWhatsApp } from './eventos'
import { caminhoDaConversa, caminhoDaMensagem, comoUltima, mandarMensagem } from './mandarMensagem'

type Recebida = Extract<EventoDoWhatsApp, { tipo: 'mensagem' }>
type Guardada = Omit<ConversaWhatsApp, 'id'>

const NOME_DO_ROBO = 'Atendimento automático'

/** Quem passou a esconder o número continua na conversa que já tinha. */
async function conversaDe({ banco }: Meios, ambiente: string, { waId, userId = '' }: Recebida): Promise<string> {
  // With a number, the key derived from it is the conversation id, and no search is needed.
  if (waId) return chaveDaConversa(telefoneDaPlataforma(waId))
  const [dele] = await banco.buscar(`orgs/${ambiente}/wa_conversas`, {
    filtros: [['userId', '==', userId]],
    limite: 1,
  })
  // A sender without a number whose userId is on no conversation yet gets an id built from that
  // userId, so the next message arrives at the same place.
  return dele?.id ?? idSemNumero(userId)
}

const novaConversa = (id: string, { waId, nomePerfilWa }: Recebida, vinculo: VinculoDaConversa | null): Guardada => {
  // The name falls back from the linked person to the WhatsApp profile and last to the formatted
  // number. naoLidas starts at 0 because guardarEntrada adds the first message itself.
  const telefone = waId ? telefoneDaPlataforma(waId) : ''
  return {
    telefone,
    chave: id,
    nome: vinculo?.nome ?? nomePerfilWa ?? formatarTelefone(telefone),
    ...comVinculo(vinculo),
    naoLidas: 0,
    status: 'aberta',
    visivelPara: [ETIQUETA_DA_FILA],
  }
}

/** Para um setor que já se apagou não se encaminha: a conversa ficaria sem ninguém que a visse. */
async function setorDas(acoes: readonly AcaoDoRobo[], t: Transacao, ambiente: string): Promise<string | undefined> {
  // Actions other than encaminhar, and those without a setorId, turn into an empty list that
  // flatMap drops. From responder, encaminhar to A and encaminhar to B, the result is A.
  const setorId = acoes.flatMap(acao => (acao.tipo === 'encaminhar' && acao.setorId) || [])[0]
  return setorId && (await t.ler(`orgs/${ambiente}/grupos/${setorId}`))?.id
}

/** O que as ações do robô mudam na conversa. */
function seguirAcoes(
  conversa: Guardada,
  acoes: readonly AcaoDoRobo[],
  setorId: string | undefined,
  agora: string,
): Guardada {
  // A sector that still exists replaces the whole visibility list. Failing that, a call for a
  // human adds the queue label to those already there, with the Set preventing a second copy. If
  // the sector is gone and nobody was called, visibility stays as it was.
  const chamou = fez(acoes, 'chamar-humano')
  const visivelPara = setorId
    ? [etiquetaDoSetor(setorId)]
    : chamou
      ? [...new Set([...conversa.visivelPara, ETIQUETA_DA_FILA])]
      : conversa.visivelPara
  // A opção que responde e encerra não deixa nada por fazer.
  const resolveu = fez(acoes, 'responder') && fez(acoes, 'silenciar') && !chamou
  // The overrides come after the spread, so a conversation the robot answered and silenced ends up
  // resolved with 0 unread, even though guardarEntrada had just opened it and counted the message.
  return {
    ...conversa,
    visivelPara,
    robo: roboDepois(conversa.robo, acoes, agora),
    ...(resolveu && { status: 'resolvida' as const, naoLidas: 0 }),
  }
}

/**
 * Both reads go through the transaction, so the robot decides with settings read alongside the
 * conversation it changes.
 */
async function lerConfig(t: Transacao, ambiente: string): Promise<ConfigDoAtendimentoWa> {
  const [config, nome] = await Promise.all([
    t.ler(`orgs/${ambiente}/config/${DOCUMENTO_DO_ATENDIMENTO}`),
    lerNomeDaCasa(t, ambiente),
  ])
  return lerAtendimento(config, nome)
}

/**
 * A message written at 12:00:00 and received at 12:00:05 is 5,000 ms late and keeps the reception
 * time; received at 12:03:00 it is 180,000 ms late and takes the written time. A delay of exactly
 * 60,000 ms still counts as common.
 */
const ATRASO_COMUM_MS = 60_000

/** A hora da plataforma não tem milissegundos, e poria fora de ordem duas mensagens seguidas: só vale na que atrasou. */
const horaDaMensagem = ({ escritaEm, recebidoEm }: Recebida): string =>
  Date.parse(recebidoEm) - Date.parse(escritaEm) > ATRASO_COMUM_MS ? escritaEm : recebidoEm

/** A mensagem, a conversa e as respostas do robô entram juntas; repetida, nada muda. */
async function guardarEntrada(meios: Meios, ambiente: string, recebida: Recebida, mensagemId: string): Promise<void> {
  const { wamid, waId, userId, nomePerfilWa, texto, reacao, escritaEm, recebidoEm } = recebida
  // The conversation and the owner of the number are looked up before the transaction. The owner
  // search uses the conversation id as the phone key, which holds only when there is a waId.
  const conversaId = await conversaDe(meios, ambiente, recebida)
  const vinculo = waId ? await donoDoTelefone(meios.banco, ambiente, conversaId) : null
  await meios.banco.transacao(async t => {
    const [jaVeio, anterior, config] = await Promise.all([
      t.ler(caminhoDaMensagem(ambiente, mensagemId)),
      t.ler(caminhoDaConversa(ambiente, conversaId)),
      lerConfig(t, ambiente),
    ])
    // Leaving here keeps a repeated delivery from counting as unread twice or producing a second
    // set of replies.
    if (jaVeio) return
    // The id lives in the path and is taken out of the data before it is written back.
    const { id: _, ...antes } = anterior ?? { id: conversaId, ...novaConversa(conversaId, recebida, vinculo) }
    const mensagem = {
      conversaId,
      tipo: 'texto',
      direcao: 'entrada',
      texto,
      em: horaDaMensagem(recebida),
      wamid,
    } as const
    const agoraMs = Date.parse(recebidoEm)
    // A reaction never wakes the robot. It still adds 1 to naoLidas below, but leaves a resolved
    // conversation resolved.
    const acoes = reacao ? [] : decidirAtendimento(texto, config, estadoDoRobo(anterior, texto, agoraMs), agoraMs)
    const setorId = await setorDas(acoes, t, ambiente)
    // Later entries win over the stored fields. An existing link prevails over the one found by
    // phone, and janelaClienteEm keeps the later time: with 10:05 stored, a delayed message
    // written at 10:01 does not pull it back. The empty string sorts before any time, so a first
    // message sets it.
    const conversa: Guardada = {
      ...antes,
      ...comoUltima(mensagem, antes),
      ...(waId && { waId }),
      ...(userId && { userId }),
      ...(nomePerfilWa && { nomePerfilWa }),
      ...comVinculo(antes.vinculo ?? vinculo),
      naoLidas: antes.naoLidas + 1,
      status: reacao ? antes.status : 'aberta',
      janelaClienteEm: [antes.janelaClienteEm ?? '', escritaEm].sort().at(-1)!,
      ...(antes.status === 'resolvida' && { robo: { ...semQuemAtendia(antes.robo), automaticasSeguidas: 0 } }),
    }
    t.gravar(caminhoDaConversa(ambiente, conversaId), seguirAcoes(conversa, acoes, setorId, recebidoEm))
    t.gravar(caminhoDaMensagem(ambiente, mensagemId), mensagem)
    anotarSeRecebeMassa(t, ambiente, conversaId, texto)
    // O texto que a empresa deixou em branco não se manda.
    for (const [i, acao] of acoes.entries())
      if ('texto' in acao && acao.texto.trim())
        t.gravar(caminhoDaMensagem(ambiente, `${mensagemId}-${i}`), {
          conversaId,
          tipo: 'texto',
          direcao: 'saida',
          texto: acao.texto,
          autorNome: NOME_DO_ROBO,
          em: new Date(Date.parse(recebidoEm) + i + 1).toISOString(),
          respondeA: mensagemId,
          porEnviar: true,
        } satisfies Omit<MensagemWhatsApp, 'id'>)
  })
}

/** Toma a resposta para si antes de a mandar: se o servidor cair no meio, ela não sai duas vezes. */
const tomar = ({ banco }: Meios, caminho: ReturnType<typeof caminhoDaMensagem>): Promise<boolean> =>
  banco.transacao(async t => {
    // Read and change share one transaction, so of two runs after the same reply just one gets
    // true. A missing reply and one already taken both give false.
    const resposta = await t.ler(caminho)
    if (!resposta?.porEnviar) return false
    t.atualizar(caminho, { porEnviar: false })
    return true
  })

/**
 * Replies are found by respondeA in the database, not handed over by guardarEntrada, which is what
 * lets a repeated event finish pending ones.
 */
async function mandarRespostas(meios: Meios, ambiente: string, mensagemId: string): Promise<void> {
  const respostas = await meios.banco.buscar(`orgs/${ambiente}/wa_mensagens`, {
    filtros: [['respondeA', '==', mensagemId]],
  })
  // Each reply was dated at reception plus its action index plus 1 ms, so sorting by em restores
  // the robot's order: indexes 0 and 2 stand at +1 and +3 ms.
  const porEnviar = respostas.filter(resposta => resposta.porEnviar).sort((a, b) => (a.em < b.em ? -1 : 1))
  for (const { id, conversaId, texto, respondeA } of porEnviar) {
    // The claim comes before the sending. Awaiting each turn keeps the replies in sequence, and a
    // failed one is recorded on its own document while the loop goes on to the next.
    if (!(await tomar(meios, caminhoDaMensagem(ambiente, id)))) continue
    const mensagem = { tipo: 'texto', texto, autorNome: NOME_DO_ROBO, respondeA } as const
    const saida = { conversaId, mensagemId: id, corpo: { texto }, mensagem }
    // Quem atende vê na conversa a resposta que não saiu.
    await abrirConta(meios, ambiente)
      .then(conta => mandarMensagem(meios, ambiente, conta, saida))
      .catch(({ message }: Error) =>
        meios.banco.mesclar(caminhoDaMensagem(ambiente, id), {
          ...mensagem,
          conversaId,
          direcao: 'saida',
          em: agoraEmISO(),
          status: 'erro',
          erro: message,
        }),
      )
  }
}

export async function receberMensagem(meios: Meios, ambiente: string, recebida: Registro<Recebida>): Promise<void> {
  const mensagemId = idDoResumo(recebida.wamid)
  await guardarEntrada(meios, ambiente, recebida, mensagemId)
  await mandarRespostas(meios, ambiente, mensagemId)
}
