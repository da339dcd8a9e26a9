/*
 * Runs a fake of the messaging platform on a local HTTP server, and prepares an environment to use
 * it. Requests from the code under test enter through atender, which records messages and
 * templates in arrays the test can inspect. In the other direction, entregar signs notices and
 * posts them to the address learned at subscription. A test therefore sets servidor and has the
 * number subscribed, or sets entregarEm itself, before calling escrever or contar. The switches on
 * the returned object are read on each request, so they can change between calls.
 */
import { createHmac } from 'node:crypto'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { CredenciaisDoWhatsApp } from '../../contratos'
import { DOCUMENTO_DA_CONEXAO, DOCUMENTO_DOS_ENVIOS, SEGREDOS_DA_CONEXAO } from '../../conversas/conexao'
import type { ModeloDaConta } from '../modelos'

export const CREDENCIAIS: CredenciaisDoWhatsApp = {
  phoneNumberId: '1001',
  token: 'token-de-teste',
  verifyToken: 'conferencia',
  appSecret: 'segredo-do-app',
  wabaId: '2002',
}

/** O ambiente fica com o número ligado à plataforma de teste, e estes avisos podem sair sozinhos. */
export async function ligarNumeroDeTeste(
  { banco, cofre }: Pick<Meios, 'banco' | 'cofre'>,
  ambiente: string,
  itens: string[],
) {
  // The two ids go to the connection document; what remains, the token, the verify token and the
  // app secret, goes to the vault.
  const { phoneNumberId, wabaId, ...segredos } = CREDENCIAIS
  const config = `orgs/${ambiente}/config`
  await cofre.guardar(ambiente, SEGREDOS_DA_CONEXAO, segredos)
  await banco.gravar(`${config}/${DOCUMENTO_DA_CONEXAO}`, { conectado: true, inscrito: true, phoneNumberId, wabaId })
  await banco.gravar(`${config}/${DOCUMENTO_DOS_ENVIOS}`, {
    ligado: true,
    itens: Object.fromEntries(itens.map(item => [item, true])),
  })
}

/**
 * A message carries either to or recipient, depending on whether the contact is known by number or
 * by user id.
 */
interface MensagemMandada {
  to?: string
  recipient?: string
  type: 'text' | 'template'
  text?: { body: string }
  template?: { name: string; components: { type: string; parameters: { text: string }[] }[] }
  biz_opaque_callback_data: string
}

/**
 * Has the platform's error shape, an error object with code and message, which the client checks
 * before the HTTP status.
 */
const erro = (code: number, message: string) => ({ status: 400, corpo: { error: { code, message } } })

/** A plataforma do número oficial em 127.0.0.1: confere o token e o endereço de entrega, e assina o que entrega. */
export async function abrirPlataformaDeTeste() {
  const modelos: ModeloDaConta[] = []
  const mandadas: MensagemMandada[] = []
  let entregas = 0

  async function inscrever({ override_callback_uri, verify_token }: Record<string, string>) {
    // Only the path of the requested address is kept and joined to the test server: a callback
    // ending in /a/b is called at servidor + /a/b.
    const { pathname } = new URL(override_callback_uri!)
    plataforma.entregarEm = plataforma.servidor + pathname
    const busca = new URLSearchParams({
      'hub.mode': 'subscribe',
      'hub.verify_token': verify_token!,
      'hub.challenge': '77',
    })
    // Subscription succeeds only if the server echoes the challenge exactly, so it must be
    // listening and already know the verify token.
    const resposta = await fetch(`${plataforma.entregarEm}?${busca}`)
    return (await resposta.text()) === '77'
      ? { status: 200, corpo: { success: true } }
      : erro(2200, 'O endereço não respondeu')
  }

  function receber(mensagem: MensagemMandada) {
    // Refused before being recorded, so a refused message takes no position in mandadas.
    if (plataforma.recusa) return erro(plataforma.recusa, 'Recusada')
    mandadas.push(mensagem)
    // Lets a test answer with a different number from the one dialled. A message sent by user id
    // gets a contact without wa_id.
    const contato = mensagem.to && { wa_id: plataforma.waIds[mensagem.to] ?? mensagem.to }
    // Numbered after the push, so the first message is "wamid.1=". The function contar rebuilds
    // the same id from a zero-based position, and the two must stay in step.
    return { status: 200, corpo: { messages: [{ id: `wamid.${mandadas.length}=` }], contacts: [contato ?? {}] } }
  }

  // Stored as PENDING whatever came in; a test that needs another status changes the entry in
  // modelos.
  function criarModelo(modelo: ModeloDaConta) {
    if (modelo.name === plataforma.modeloRecusado) return erro(100, 'O texto não cabe na categoria')
    modelos.push({ ...modelo, status: 'PENDING' })
    return { status: 200, corpo: { id: String(modelos.length) } }
  }

  // The body is typed never so it can be handed to any of the handlers without a cast.
  async function atender(metodo: string, caminho: string, corpo: never) {
    if (caminho === `/${CREDENCIAIS.phoneNumberId}`)
      return { status: 200, corpo: { display_phone_number: '+55 21 98765-4321', verified_name: 'Alfa Serviços' } }
    if (caminho === `/${CREDENCIAIS.wabaId}/subscribed_apps`)
      return metodo === 'POST' ? inscrever(corpo) : { status: 200, corpo: { success: true } }
    if (caminho === `/${CREDENCIAIS.phoneNumberId}/messages`) return receber(corpo)
    if (caminho === `/${CREDENCIAIS.wabaId}/message_templates`)
      return metodo === 'POST' ? criarModelo(corpo) : { status: 200, corpo: { data: modelos } }
    return erro(100, `Não existe: ${caminho}`)
  }

  const http = createServer(async (pedido, resposta) => {
    const { pathname } = new URL(pedido.url!, 'http://plataforma')
    const corpo = pedido.method === 'POST' ? ((await json(pedido)) as never) : (undefined as never)
    const entra = pedido.headers.authorization === `Bearer ${CREDENCIAIS.token}`
    const dada = entra ? await atender(pedido.method!, pathname, corpo) : erro(190, 'Token inválido')
    // Runs after the request took effect but before any answer, so a test can deliver a status
    // while the sender is still waiting.
    await plataforma.antesDeCortar?.()
    // Destroying the response breaks the connection: the message is already in mandadas, yet the
    // sender sees a failure and cannot tell that it was accepted.
    if (plataforma.cortaAResposta) return void resposta.destroy()
    resposta.writeHead(dada.status, { 'content-type': 'application/json' }).end(JSON.stringify(dada.corpo))
  }).listen(0, '127.0.0.1')
  // Port 0 lets the system pick a free port, which can be read only once the server is listening.
  await once(http, 'listening')

  async function entregar(
    valor: object,
    { appSecret = CREDENCIAIS.appSecret, numero = CREDENCIAIS.phoneNumberId } = {},
  ) {
    const value = { messaging_product: 'whatsapp', metadata: { phone_number_id: numero }, ...valor }
    // Serialised once: the signature covers this exact text, and serialising again for the body
    // could break the match. Passing another appSecret or numero produces a notice with a foreign
    // signature or for another number.
    const aviso = JSON.stringify({ entry: [{ id: CREDENCIAIS.wabaId, changes: [{ field: 'messages', value }] }] })
    const assinatura = createHmac('sha256', appSecret).update(aviso).digest('hex')
    const resposta = await fetch(plataforma.entregarEm, {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-hub-signature-256': `sha256=${assinatura}` },
      body: aviso,
    })
    return resposta.status
  }

  const plataforma = {
    /** O ajuste que aponta o servidor para cá. */
    variaveis: { WHATSAPP_ENDERECO: `http://127.0.0.1:${(http.address() as AddressInfo).port}` },
    /** Onde está o servidor do teste: o endereço público dele não existe. */
    servidor: '',
    entregarEm: '',
    mandadas,
    modelos,
    /** O código com que recusa toda mensagem. */
    recusa: 0,
    modeloRecusado: '',
    /** Faz o que se pede, e a resposta se perde no caminho. */
    cortaAResposta: false,
    /** O que ela ainda conta antes de a resposta se perder. */
    antesDeCortar: undefined as (() => Promise<void>) | undefined,
    /** O número a que se manda → como a plataforma o conhece. */
    waIds: {} as Record<string, string>,
    entregar,
    /** Um cliente escreve. `id` repetido é a mesma mensagem entregue outra vez. */
    escrever: (de: string | { userId: string }, texto: string, id = `entrada.${++entregas}=`, agoraMs = Date.now()) => {
      // A plain string is a phone number and an object is a contact who hides it, so the matching
      // id fields change in both the contact and the message.
      const quem = typeof de === 'string' ? { wa_id: de } : { user_id: de.userId }
      const remetente = typeof de === 'string' ? { from: de } : { from_user_id: de.userId }
      return entregar({
        contacts: [{ profile: { name: 'Cliente' }, ...quem }],
        messages: [
          { id, timestamp: String(Math.floor(agoraMs / 1000)), type: 'text', text: { body: texto }, ...remetente },
        ],
      })
    },
    /** O que aconteceu com a mensagem mandada que está nesta posição. */
    contar: (posicao: number, status: 'sent' | 'delivered' | 'read' | 'failed', erros?: object[]) =>
      entregar({
        statuses: [
          {
            id: `wamid.${posicao + 1}=`,
            status,
            biz_opaque_callback_data: mandadas[posicao]!.biz_opaque_callback_data,
            ...(erros && { errors: erros }),
          },
        ],
      }),
    // Resolves when the server has finished closing, which waits for requests still in progress.
    fechar: () => new Promise<void>(pronto => void http.close(() => pronto())),
  }
  return plataforma
}
