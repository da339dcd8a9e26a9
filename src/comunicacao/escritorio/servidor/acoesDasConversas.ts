/*
 * Sends text messages from the office number, as a reply or as a first contact, and clears the
 * unread count. Both kinds of sending end in `mandar`, which stores the message and queues it in
 * one transaction, so neither exists without the other. Replying and marking as read go through
 * `conversaAoAlcance` first, while a first contact is resolved by `lerEscolhido`, which receives
 * the actor.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { AcoesDoConector } from '../../contratos'
import { assinarMensagem } from '../../conversas/rotulos'
import { celularValido, chaveDaConversa, telefoneDeEnvio } from '../../conversas/telefone'
import type { ConversaDoEscritorio, VinculoDaConversa } from '../../tipos'
import { impedimentoDoCadastro } from '../waQrMotor/convidados'
import { guardarMensagem } from './conversas'
import { porNaFila } from './convites'
import { lerEscolhido } from './escolhidos'
import { lugarDe } from './lugares'

/**
 * Taken from the parameter of `guardarMensagem`, so the contact's shape has a single definition.
 */
type Contato = Parameters<typeof guardarMensagem>[2]

async function mandar({ ator, banco }: Contexto, contato: Contato, texto: string): Promise<string> {
  recusarSe(!texto && 'Escreva a mensagem.')
  // This id ties the stored message to its queue item; a later retry of the item uses it to find
  // the message.
  const mensagemId = novoId()
  await banco.transacao(async t => {
    const mensagem = { tipo: 'texto', direcao: 'saida', texto, autorNome: ator.nome, em: agoraEmISO() } as const
    await guardarMensagem(t, ator.orgId, contato, mensagem, mensagemId)
    // The queue carries the signed text, whereas the stored message keeps the bare text with the
    // author apart in `autorNome`. An empty name is left out of the item.
    porNaFila(t, ator.orgId, {
      tipo: 'mensagem',
      mensagemId,
      texto: assinarMensagem(ator.nome, texto),
      ...(contato.nome && { nome: contato.nome }),
    })
  })
  return mensagemId
}

/** A de quem é de uma empresa que esta pessoa não alcança é como se não existisse. */
async function conversaAoAlcance({ ator, banco }: Contexto, id: string): Promise<ConversaDoEscritorio | null> {
  const conversa = await banco.ler<ConversaDoEscritorio>(lugarDe(ator.orgId, 'wa_qr_conversas', id))
  const dados = conversa as unknown as DadosCrus
  return conversa && estaAoAlcance('wa_qr_conversas', ator, { id, dados }) ? conversa : null
}

export async function responder(
  { conversaId, texto }: AcoesDoConector['responder']['pede'],
  contexto: Contexto,
): Promise<AcoesDoConector['responder']['responde']> {
  const conversa = await conversaAoAlcance(contexto, conversaId)
  if (!conversa) throw recusa('Esta conversa não existe mais.')
  // The conversation's own name wins over the WhatsApp profile name, and with neither the name is
  // empty.
  const { jid, nome, nomePerfilWa } = conversa
  return { mensagemId: await mandar(contexto, { conversaId, jid, nome: nome || nomePerfilWa || '' }, texto) }
}

/** A primeira mensagem a alguém do cadastro; se já houver uma conversa com ele, continua-a. */
export async function comecar(
  { pessoa, texto }: AcoesDoConector['comecar']['pede'],
  contexto: Contexto,
): Promise<AcoesDoConector['comecar']['responde']> {
  const { ator, banco } = contexto
  const escolhido = await lerEscolhido(banco, ator.orgId, pessoa, ator)
  const numero = celularValido(escolhido.telefone)
  const conversaId = chaveDaConversa(numero)
  // Passing `impedimento: null` sets aside what bars the person from groups, leaving the other
  // checks of the registration to refuse. Nothing has been stored yet at this point.
  recusarSe(impedimentoDoCadastro({ ...escolhido, impedimento: null }))
  const vinculo: VinculoDaConversa = {
    tipo: pessoa.tipo === 'colaborador' ? 'funcionario' : 'prestador',
    id: pessoa.id,
    nome: escolhido.nome ?? '',
  }
  await mandar(contexto, { conversaId, jid: telefoneDeEnvio(numero), nome: vinculo.nome, vinculo }, texto)
  return { conversaId }
}

export async function ler({ conversaId }: AcoesDoConector['ler']['pede'], contexto: Contexto): Promise<object> {
  const { ator, banco } = contexto
  // A conversation out of reach is left untouched and the answer is the same empty object, with no
  // error.
  if (await conversaAoAlcance(contexto, conversaId))
    await banco.atualizar(lugarDe(ator.orgId, 'wa_qr_conversas', conversaId), { naoLidas: 0 })
  return {}
}
