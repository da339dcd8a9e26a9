/*
 * Handles what a page can ask of support: opening a request, replying, marking it as read and
 * getting the address of an attachment. A schema picked by acao checks the input, and a switch
 * passes it to the matching handler. Work on an existing request goes through pedidoAoAlcance
 * first, which decides whether the caller may reach it. Opening and replying write the request and
 * its message in one transaction, so status, dates and conversation move together.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Banco, Registro, Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { chavesDe } from '@/data/empresa/chavesDe'
import { umId } from '@/data/servidor/umId'
import type { AcoesDoSuporte, AnexoDoSuporte } from '../../contratos'
import { abreTela } from '../../conversas/visibilidade'
import { pastaDeQuemEnvia } from '../pastaDosAnexos'
import {
  alcancaPedido,
  CATEGORIAS,
  ladoNoPedido,
  MAIOR_TEXTO,
  MAXIMO_DE_ANEXOS,
  SITUACOES_ABERTAS,
  URGENCIAS,
} from '../situacoes'
import type { MensagemDoSuporte, PedidoDeSuporte, SituacaoDoPedido } from '../tipos'

const PEDIDOS = 'pedidos_de_suporte'
const MENSAGENS = 'suporte_mensagens'
const MINUTOS_DO_ENDERECO = 5
/** Os de antes são dos exemplos das demonstrações. */
const PRIMEIRO_NUMERO = 101

const umCaminho = z.string().min(1).max(500)
const umTexto = z.string().max(MAIOR_TEXTO)
/**
 * The type sent by the page has to fit this shape, but conferirAnexos then replaces it with the
 * one read from storage.
 */
const osAnexos = z
  .array(z.object({ caminho: umCaminho, nome: z.string().trim().min(1).max(200), tipo: z.string().max(200) }))
  .max(MAXIMO_DE_ANEXOS)

type Responde<A extends keyof AcoesDoSuporte> = Promise<AcoesDoSuporte[A]['responde']>

/** O que se anexa é de quem escreve: pelo caminho do arquivo de outro, leria o que não é seu. */
async function conferirAnexos({ arquivos, ator }: Contexto, anexos: readonly AnexoDoSuporte[]) {
  const conferidos: AnexoDoSuporte[] = []
  for (const { caminho, nome } of anexos) {
    // The folder ends in a slash, so the uid 'ab' does not match files kept under 'abc'.
    if (!caminho.startsWith(pastaDeQuemEnvia(ator.uid))) throw recusa('Este anexo não foi enviado por você.')
    conferidos.push({ caminho, nome, tipo: (await arquivos.ler(caminho)).tipo })
  }
  return conferidos
}

/**
 * Refuses only when both are lacking: ' a ' alone fails, since one character is left after
 * trimming, while an empty text with a file passes.
 */
function exigirMensagem(texto: string, anexos: readonly AnexoDoSuporte[]): void {
  if (texto.trim().length < 2 && !anexos.length) throw recusa('Escreva a mensagem.')
}

/**
 * Takes either the database or a transaction, so the same check serves a quick refusal outside and
 * a fresh read inside.
 */
async function pedidoAoAlcance({ ator }: Contexto, banco: Pick<Banco | Transacao, 'ler'>, pedidoId: string) {
  const pedido = await banco.ler<PedidoDeSuporte>(`${PEDIDOS}/${pedidoId}`)
  // O de outra empresa e o que não existe ouvem o mesmo.
  if (!pedido || !alcancaPedido(ator, pedido)) throw new ErroDaNuvem('not-found', 'Este pedido não existe.')
  return pedido
}

function escreverMensagem(
  t: Transacao,
  { id: pedidoId, orgId, autorUid }: Pick<Registro<PedidoDeSuporte>, 'id' | 'orgId' | 'autorUid'>,
  mensagem: Pick<MensagemDoSuporte, 'lado' | 'deNome' | 'texto' | 'anexos' | 'em'>,
): void {
  // autorUid is whoever opened the request, not whoever wrote this message; the writer shows in
  // lado and deNome. The copy lets messages be filtered by the same fields as requests.
  const guardada: Omit<MensagemDoSuporte, 'id'> = { pedidoId, orgId, autorUid, ...mensagem }
  t.criar(`${MENSAGENS}/${novoId()}`, guardada)
}

async function abrir(pedido: AcoesDoSuporte['abrir']['pede'], contexto: Contexto): Responde<'abrir'> {
  const { ator, umaVez } = contexto
  const { chave, texto, assunto, categoria, urgencia } = pedido
  // Text and files are checked before umaVez, so a refused request takes no number and writes
  // nothing.
  exigirMensagem(texto, pedido.anexos)
  const anexos = await conferirAnexos(contexto, pedido.anexos)
  // A repeat with the same chave gets the first answer back, with the same pedidoId and numero,
  // instead of creating another request. That is why the id can be generated inside.
  return umaVez(chave, async t => {
    const em = agoraEmISO()
    const pedidoId = novoId()
    const autor = { orgId: ator.orgId, autorUid: ator.uid }
    // The first request gets PRIMEIRO_NUMERO, 101, and the next one 102.
    const numero = await t.proximoNumero('suporte_numeros/pedidos', PRIMEIRO_NUMERO)
    const novo: Omit<PedidoDeSuporte, 'id'> = {
      ...autor,
      autorNome: ator.nome,
      numero,
      assunto,
      categoria,
      urgencia,
      situacao: 'novo',
      resolvidoEm: null,
      ultimaMensagemEm: em,
      naoLidoPeloCliente: false,
    }
    t.criar(`${PEDIDOS}/${pedidoId}`, novo)
    // The opening text is stored as an ordinary message, with the same em as the request's
    // ultimaMensagemEm.
    escreverMensagem(t, { id: pedidoId, ...autor }, { lado: 'empresa', deNome: ator.nome, texto, anexos, em })
    return { pedidoId, numero }
  })
}

/** Uma mensagem do cliente devolve a vez à plataforma, e reabre o que estava resolvido. */
const depoisDoCliente = ({ situacao }: PedidoDeSuporte): SituacaoDoPedido =>
  situacao === 'novo' ? 'novo' : 'em-atendimento'

interface Resposta extends Omit<AcoesDoSuporte['responder']['pede'], 'situacao'> {
  situacao?: SituacaoDoPedido | undefined
}

async function responder(pedido: Resposta, contexto: Contexto): Responde<'responder'> {
  const { ator, banco } = contexto
  const { pedidoId, texto } = pedido
  exigirMensagem(texto, pedido.anexos)
  // Turns away someone out of reach before any attachment is read; the result is not kept, because
  // the state may change before the transaction.
  await pedidoAoAlcance(contexto, banco, pedidoId)
  const anexos = await conferirAnexos(contexto, pedido.anexos)
  return banco.transacao(async t => {
    // Read again inside the transaction, so that the side and the next status are decided from the
    // request as it is at the time of writing.
    const atual = await pedidoAoAlcance(contexto, t, pedidoId)
    const lado = ladoNoPedido(ator, atual)
    const daPlataforma = lado === 'tarvo'
    // A situacao sent from the client's side is ignored: 'resolvido' from a client on a resolved
    // request gives 'em-atendimento'. From the platform it is obeyed, and leaving it out gives
    // 'aguardando-cliente'.
    const situacao = daPlataforma ? (pedido.situacao ?? 'aguardando-cliente') : depoisDoCliente(atual)
    const em = agoraEmISO()
    // resolvidoEm is rewritten with each reply, so it holds a date only while the status is
    // 'resolvido'. For a client's message the spread of false adds no field, and an unread mark
    // stays as it was.
    t.atualizar(`${PEDIDOS}/${pedidoId}`, {
      situacao,
      resolvidoEm: situacao === 'resolvido' ? em : null,
      ultimaMensagemEm: em,
      ...(daPlataforma && { naoLidoPeloCliente: true }),
    })
    escreverMensagem(t, atual, { lado, deNome: ator.nome, texto, anexos, em })
    return { situacao }
  })
}

async function ler({ pedidoId }: AcoesDoSuporte['ler']['pede'], contexto: Contexto): Responde<'ler'> {
  const { autorUid, naoLidoPeloCliente } = await pedidoAoAlcance(contexto, contexto.banco, pedidoId)
  // Someone else opening the request leaves the mark in place for its author. When there is
  // nothing unread, no write happens.
  if (naoLidoPeloCliente && autorUid === contexto.ator.uid)
    await contexto.banco.atualizar(`${PEDIDOS}/${pedidoId}`, { naoLidoPeloCliente: false })
  return {}
}

async function anexo({ pedidoId, caminho }: AcoesDoSuporte['anexo']['pede'], contexto: Contexto): Responde<'anexo'> {
  const { banco, arquivos } = contexto
  await pedidoAoAlcance(contexto, banco, pedidoId)
  // Reaching the request is not enough: the path must be cited by one of its messages, or a single
  // request within reach would open the files of others.
  const mensagens = await banco.buscar<MensagemDoSuporte>(MENSAGENS, { filtros: [['pedidoId', '==', pedidoId]] })
  if (!mensagens.some(({ anexos }) => anexos.some(um => um.caminho === caminho)))
    throw new ErroDaNuvem('not-found', 'Este anexo não é deste pedido.')
  // Five minutes from now, 5 × 60,000 = 300,000 milliseconds, is the limit given to the address.
  const ate = new Date(Date.now() + MINUTOS_DO_ENDERECO * 60_000)
  return { endereco: arquivos.endereco(await arquivos.ler(caminho), ate) }
}

export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({
      acao: z.literal('abrir'),
      chave: umId,
      assunto: z.string().trim().min(3, 'Diga o assunto do pedido.').max(200),
      categoria: z.enum(chavesDe(CATEGORIAS)),
      urgencia: z.enum(chavesDe(URGENCIAS)),
      texto: umTexto,
      anexos: osAnexos,
    }),
    z.object({
      acao: z.literal('responder'),
      pedidoId: umId,
      texto: umTexto,
      anexos: osAnexos,
      situacao: z.enum([...SITUACOES_ABERTAS, 'resolvido']).optional(),
    }),
    z.object({ acao: z.literal('ler'), pedidoId: umId }),
    z.object({ acao: z.literal('anexo'), pedidoId: umId, caminho: umCaminho }),
  ]),
  // Lets in whoever can open the support screen; which requests they reach is settled in the
  // handlers.
  quem: ator => abreTela(ator, 'suporte'),
  executar: (pedido, contexto): Promise<AcoesDoSuporte[keyof AcoesDoSuporte]['responde']> => {
    // Each case narrows pedido to the shape of its action. A new action needs an entry in the
    // schema above and a case here.
    switch (pedido.acao) {
      case 'abrir':
        return abrir(pedido, contexto)
      case 'responder':
        return responder(pedido, contexto)
      case 'ler':
        return ler(pedido, contexto)
      case 'anexo':
        return anexo(pedido, contexto)
    }
  },
})
