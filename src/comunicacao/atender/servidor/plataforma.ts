/*
 * Talks to the WhatsApp Cloud API for one account and sorts what can go wrong into outcomes the
 * callers can act on. All requests pass through one private method, which separates a request that
 * never arrived, a refusal with a reason, and an outcome nobody can know. The predicates
 * valeRepetir and ficouIncerto read that classification back from the error. The remaining helpers
 * translate this program's templates and messages into the bodies the API expects.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Ajustes } from '@nuvem/servidor/ajustes'
import type { ModeloDoSistema } from '@/data/salas/aviso'
import type { ModeloPreenchido } from '../../tipos'
import type { ModeloDaConta } from '../modelos'

const ENDERECO = 'https://graph.facebook.com/v23.0'
const PRAZO_MS = 20_000
/**
 * Failures in which no connection was made, so the request cannot have been carried out and
 * repeating it cannot duplicate a message.
 */
const NEM_CHEGOU: ReadonlySet<string> = new Set([
  'ECONNREFUSED',
  'ENOTFOUND',
  'EAI_AGAIN',
  'EHOSTUNREACH',
  'ENETUNREACH',
  'UND_ERR_CONNECT_TIMEOUT',
])

/** O que está no cofre, com o nome "whatsapp". */
export interface SegredosDoWhatsApp {
  token: string
  appSecret: string
  verifyToken: string
}

interface ErroDaPlataforma {
  code?: number
  message?: string
  error_user_msg?: string
  error_data?: { details?: string }
}

/** O que cada código quer dizer a quem está tentando mandar. */
const FRASES: Readonly<Record<number, string>> = {
  10: 'A Meta diz que esta credencial não tem permissão para isto: confira as permissões do token.',
  100: 'A Meta não aceitou os dados enviados',
  190: 'O token de acesso venceu ou foi revogado: peça ao administrador que conecte o número de novo.',
  131026: 'O WhatsApp não consegue entregar a este número: ele pode não ter WhatsApp.',
  131047: 'Janela de 24 h fechada: só um modelo aprovado chega a este contato.',
  131049: 'O WhatsApp segurou esta mensagem para não cansar o contato. Tente mais tarde.',
  131056: 'Foram muitas mensagens seguidas para este contato. Espere um minuto e tente de novo.',
  130429: 'O limite de mensagens do número foi atingido. Tente de novo em instantes.',
  132000: 'O número de variáveis não bate com o do modelo aprovado.',
  132001: 'Este modelo não existe na conta, ou ainda não foi aprovado neste idioma.',
  132015: 'Este modelo está pausado pela Meta, porque muita gente o marcou como indesejado.',
}

/**
 * The detail prefers the text meant for users, then the specific details, then the general
 * message. A phrase without a final full stop is an opening for it: code 100 with the detail "x"
 * gives "A Meta não aceitou os dados enviados: x". The full stop in FRASES therefore decides
 * whether the detail is shown.
 */
export function frasePara({ code = 0, message, error_user_msg, error_data }: ErroDaPlataforma): string {
  const detalhe = error_user_msg || error_data?.details || message || 'sem explicação'
  const frase = FRASES[code]
  if (!frase) return `O WhatsApp recusou: ${detalhe}`
  return frase.endsWith('.') ? frase : `${frase}: ${detalhe}`
}

/** A plataforma está ocupada, ou a conta espera por alguém: o mesmo pedido, daqui a pouco, pode dar certo. */
const PASSAM: ReadonlySet<number> = new Set([1, 2, 4, 190, 80_007, 130_429, 131_016, 131_056])
/**
 * Marks a refusal that may pass; valeRepetir looks for it in the error's details.
 */
const DE_PASSAGEM = 'de-passagem'

/** O pedido não foi atendido, e vale a pena repeti-lo mais tarde. */
export const valeRepetir = (erro: unknown): boolean =>
  erro instanceof ErroDaNuvem && (erro.code === 'unavailable' || erro.details === DE_PASSAGEM)

/**
 * The code is what ficouIncerto tests. It does not satisfy valeRepetir, since repeating a request
 * that may have been carried out could send the message twice.
 */
const semConfirmacao = () =>
  new ErroDaNuvem('deadline-exceeded', 'O WhatsApp não confirmou o pedido: ele pode ter sido atendido.')

/** Não se sabe se a plataforma fez o que se pediu. */
export const ficouIncerto = (erro: unknown): boolean => erro instanceof ErroDaNuvem && erro.code === 'deadline-exceeded'

type Corpo = Record<string, unknown>

/** Para quem vai: um número, ou o id de quem o esconde. A plataforma descarta, sem dizer, um id que vá em `to`. */
export type Destino = { numero: string } | { userId: string }

export interface MensagemParaMandar {
  destino: Destino
  corpo: { texto: string } | { modelo: ModeloPreenchido }
  /** Volta em cada notícia desta mensagem. */
  referencia: string
}

/**
 * Values are positional: the first fills {{1}}, the second {{2}}.
 */
const parametros = (valores: readonly string[]) => valores.map(text => ({ type: 'text', text }))

/**
 * A component is left out when it has no values. The button value completes the address of the
 * template's first button, at index 0, which componentesDe registers ending in {{1}}.
 */
const corpoDoModelo = ({ nome, idioma, valores, botao }: ModeloPreenchido): Corpo => ({
  name: nome,
  language: { code: idioma },
  components: [
    ...(valores.length ? [{ type: 'body', parameters: parametros(valores) }] : []),
    ...(botao ? [{ type: 'button', sub_type: 'url', index: '0', parameters: parametros([botao]) }] : []),
  ],
})

/** O texto de um código é da plataforma; os outros, com variáveis, ela só aceita com um exemplo de cada. */
const componentesDe = ({ categoria, corpo, exemplos, botao }: ModeloDoSistema): Corpo[] =>
  categoria === 'AUTHENTICATION'
    ? [
        { type: 'BODY', add_security_recommendation: true },
        { type: 'BUTTONS', buttons: [{ type: 'OTP', otp_type: 'COPY_CODE', text: 'Copiar o código' }] },
      ]
    : [
        { type: 'BODY', text: corpo, ...(exemplos.length && { example: { body_text: [exemplos] } }) },
        ...(botao
          ? [
              {
                type: 'BUTTONS',
                buttons: [{ type: 'URL', text: botao.texto, url: `${botao.endereco}{{1}}`, example: [botao.exemplo] }],
              },
            ]
          : []),
      ]

/** A plataforma do número oficial, com a conta de um ambiente. */
export class PlataformaDoWhatsApp {
  readonly #endereco: string
  readonly #token: string
  constructor(
    { variaveis }: Pick<Ajustes, 'variaveis'>,
    { token }: Pick<SegredosDoWhatsApp, 'token'>,
    private readonly conta: { phoneNumberId: string; wabaId: string },
  ) {
    this.#endereco = (variaveis.WHATSAPP_ENDERECO || ENDERECO).replace(/\/+$/, '')
    this.#token = token
  }

  /**
   * Returns the parsed answer or throws. The order of the checks matters: connection failure, then
   * an error explained in the body, then doubt, then an unexplained refusal.
   */
  async #pedir<T>(metodo: 'GET' | 'POST' | 'DELETE', caminho: string, corpo?: Corpo): Promise<T> {
    const resposta = await fetch(`${this.#endereco}/${caminho}`, {
      method: metodo,
      headers: { authorization: `Bearer ${this.#token}`, ...(corpo && { 'content-type': 'application/json' }) },
      ...(corpo && { body: JSON.stringify(corpo) }),
      signal: AbortSignal.timeout(PRAZO_MS),
    }).catch((erro: Error & { cause?: { code?: string } }) => {
      // Node's fetch puts the system code in the error's cause. A timeout or a connection dropped
      // midway has no code from the list, so it counts as uncertain.
      if (NEM_CHEGOU.has(erro.cause?.code ?? ''))
        throw new ErroDaNuvem('unavailable', 'Não consegui falar com o WhatsApp. Tente de novo em instantes.')
      throw semConfirmacao()
    })
    // A body that is not JSON, or is cut short, becomes null and is judged below.
    const lida = (await resposta.json().catch(() => null)) as (T & { error?: ErroDaPlataforma }) | null
    const erro = lida?.error
    // Comes before the status check, so a 500 whose body explains the error is a refusal, not a
    // doubt. An error without a code becomes 0, which is not in PASSAM, so it is not marked for
    // repetition.
    if (erro) throw recusa(frasePara(erro), PASSAM.has(erro.code ?? 0) ? DE_PASSAGEM : undefined)
    // A resposta cortada, ou a de quem está no meio do caminho, não diz se o pedido chegou lá.
    if (!lida || resposta.status >= 500) throw semConfirmacao()
    // Reached by a status below 500 that is not a success and whose JSON has no error field.
    if (!resposta.ok) throw recusa(frasePara({ message: `resposta ${resposta.status}` }))
    return lida
  }

  async numero(): Promise<{ numeroExibicao: string; nome: string }> {
    const campos = 'display_phone_number,verified_name'
    const lido = await this.#pedir<{ display_phone_number?: string; verified_name?: string }>(
      'GET',
      `${encodeURIComponent(this.conta.phoneNumberId)}?fields=${campos}`,
    )
    // Absent fields become empty strings, so the caller gets text in both.
    return { numeroExibicao: lido.display_phone_number ?? '', nome: lido.verified_name ?? '' }
  }

  /** A partir daqui a plataforma entrega neste endereço o que os clientes escrevem; ela o chama antes, para conferi-lo. */
  inscrever = (endereco: string, verifyToken: string): Promise<unknown> =>
    this.#pedir('POST', `${encodeURIComponent(this.conta.wabaId)}/subscribed_apps`, {
      override_callback_uri: endereco,
      verify_token: verifyToken,
    })

  desinscrever = (): Promise<unknown> =>
    this.#pedir('DELETE', `${encodeURIComponent(this.conta.wabaId)}/subscribed_apps`)

  /**
   * The referencia is sent along with the message and returns in its status notices, which lets
   * news be matched even when this answer is lost.
   */
  async mandar({ destino, corpo, referencia }: MensagemParaMandar): Promise<{ wamid: string; waId?: string }> {
    const { messages, contacts } = await this.#pedir<{
      messages?: { id: string }[]
      contacts?: { wa_id?: string }[]
    }>('POST', `${encodeURIComponent(this.conta.phoneNumberId)}/messages`, {
      messaging_product: 'whatsapp',
      recipient_type: 'individual',
      ...('numero' in destino ? { to: destino.numero } : { recipient: destino.userId }),
      ...('texto' in corpo
        ? { type: 'text', text: { body: corpo.texto, preview_url: true } }
        : { type: 'template', template: corpoDoModelo(corpo.modelo) }),
      biz_opaque_callback_data: referencia,
    })
    const wamid = messages?.[0]?.id
    // An accepted answer without an id proves nothing either way, so it is treated as uncertain
    // and not as a refusal.
    if (!wamid) throw semConfirmacao()
    // May differ from the number dialled, and is absent when the platform does not give it;
    // mandarMensagem stores it on the conversation when the destination was a number.
    const waId = contacts?.[0]?.wa_id
    return { wamid, ...(waId && { waId }) }
  }

  /**
   * Collects all pages of 100 in order. If a page fails the whole call throws, so a partial list
   * is never returned.
   */
  async modelos(): Promise<ModeloDaConta[]> {
    const todos: ModeloDaConta[] = []
    let depois = ''
    do {
      const pagina = await this.#pedir<{
        data?: ModeloDaConta[]
        paging?: { next?: string; cursors?: { after?: string } }
      }>(
        'GET',
        `${encodeURIComponent(this.conta.wabaId)}/message_templates?fields=name,language,status,category,components&limit=100${depois}`,
      )
      todos.push(...(pagina.data ?? []))
      // The cursor counts only when there is a next page, because a last page can still carry one.
      // With 250 templates the requests bring 100, 100 and 50, and the empty suffix then ends the
      // loop.
      const after = pagina.paging?.next && pagina.paging.cursors?.after
      depois = after ? `&after=${encodeURIComponent(after)}` : ''
    } while (depois)
    return todos
  }

  /**
   * Only submits the template; its approval status is read later through modelos.
   */
  criarModelo = (modelo: ModeloDoSistema, idioma: string): Promise<unknown> =>
    this.#pedir('POST', `${encodeURIComponent(this.conta.wabaId)}/message_templates`, {
      name: modelo.nome,
      language: idioma,
      category: modelo.categoria,
      components: componentesDe(modelo),
    })
}
