import type { Respondente } from './contrato'
import type { OQueSeEscreve } from './juntarRespostas'

/** O que a pessoa escreveu e ainda não se sabe guardado. */
export interface RespostaPorMandar extends OQueSeEscreve {
  versao: number
  /** O que essa versão dizia. */
  sobre?: OQueSeEscreve
  envio: string
  /** Já saiu uma vez, e a resposta não voltou: pode ter chegado. */
  saiu: boolean
}

const RESPONDENTE = 'implantacao/respondente'
const chaveDaSessao = (token: string) => `implantacao/sessao/${token}`
const POR_MANDAR = 'implantacao/por-mandar/'
const chaveDaResposta = (link: string, perguntaId: string) => `${POR_MANDAR}${link}/${perguntaId}`

/** Um endereço de link dura isto. */
const VALIDADE_MS = 90 * 86_400_000

/** Um aparelho sem onde guardar (uma aba anônima, a memória cheia) responde do mesmo jeito, enquanto a página está aberta. */
function tentar<T>(fazer: () => T): T | null {
  try {
    return fazer()
  } catch {
    return null
  }
}

function ler<T>(onde: () => Storage, chave: string): T | null {
  return tentar(() => JSON.parse(onde().getItem(chave) ?? 'null') as T | null)
}

const noAparelho = () => localStorage
/** A sessão abre CPFs e salários: acaba com a aba. */
const naAba = () => sessionStorage

export const lerRespondente = (): Respondente | null => ler(noAparelho, RESPONDENTE)
export const guardarRespondente = (quem: Respondente | null): void => {
  tentar(() => (quem ? localStorage.setItem(RESPONDENTE, JSON.stringify(quem)) : localStorage.removeItem(RESPONDENTE)))
}

export const lerSessao = (token: string): string => ler<string>(naAba, chaveDaSessao(token)) ?? ''
export const guardarSessao = (token: string, sessao: string): void => {
  const chave = chaveDaSessao(token)
  tentar(() => (sessao ? sessionStorage.setItem(chave, JSON.stringify(sessao)) : sessionStorage.removeItem(chave)))
}

const chaveDoCodigo = (token: string) => `implantacao/codigo/${token}`
/** Quanto tempo o código serve. */
const VALIDADE_DO_CODIGO_MS = 10 * 60_000

interface CodigoPedido {
  email: string
  frase: string
  em: number
}

/** Num telefone, ir ao e-mail buscar o código pode recarregar a página: a frase de quem já o pediu; vazia, não pediu. */
export function lerCodigoPedido(token: string, email: string): string {
  const pedido = ler<CodigoPedido>(naAba, chaveDoCodigo(token))
  return pedido?.email === email && pedido.em > Date.now() - VALIDADE_DO_CODIGO_MS ? pedido.frase : ''
}
export const guardarCodigoPedido = (token: string, email: string, frase: string): void => {
  const pedido: CodigoPedido = { email, frase, em: Date.now() }
  tentar(() => sessionStorage.setItem(chaveDoCodigo(token), JSON.stringify(pedido)))
}

/** As respostas de um link que ainda não chegaram ao servidor; cada uma sai daqui quando chega. */
export interface PorMandar {
  ler: (perguntaId: string) => RespostaPorMandar | null
  /** Falso quando o aparelho não a guardou. */
  guardar: (perguntaId: string, resposta: RespostaPorMandar) => boolean
  apagar: (perguntaId: string) => void
}

/** O link que nunca mais abriu não deixa CPFs e salários no aparelho para sempre. */
function esquecerAntigas(): void {
  tentar(() => {
    for (const chave of Object.keys(localStorage)) {
      if (!chave.startsWith(POR_MANDAR)) continue
      const { em = 0 } = ler<{ em?: number }>(noAparelho, chave) ?? {}
      if (em < Date.now() - VALIDADE_MS) localStorage.removeItem(chave)
    }
  })
}

export function porMandarDoLink(link: string): PorMandar {
  esquecerAntigas()
  // Numa lista de centenas cada gravação pesa, e o que o servidor tinha não muda enquanto se escreve: vai à parte, uma vez.
  const sobres = new Map<string, OQueSeEscreve | undefined>()
  const chaveDoSobre = (perguntaId: string) => `${chaveDaResposta(link, perguntaId)}/sobre`
  const guardar = (chave: string, valor: object) =>
    localStorage.setItem(chave, JSON.stringify({ ...valor, em: Date.now() }))
  return {
    ler(perguntaId) {
      const resposta = ler<RespostaPorMandar>(noAparelho, chaveDaResposta(link, perguntaId))
      const sobre = ler<OQueSeEscreve>(noAparelho, chaveDoSobre(perguntaId))
      return resposta && { ...resposta, ...(sobre && { sobre }) }
    },
    guardar: (perguntaId, { sobre, ...resposta }) =>
      tentar(() => {
        if (sobre && sobres.get(perguntaId) !== sobre) guardar(chaveDoSobre(perguntaId), sobre)
        sobres.set(perguntaId, sobre)
        guardar(chaveDaResposta(link, perguntaId), resposta)
        return true
      }) ?? false,
    apagar(perguntaId) {
      sobres.delete(perguntaId)
      tentar(() => {
        localStorage.removeItem(chaveDaResposta(link, perguntaId))
        localStorage.removeItem(chaveDoSobre(perguntaId))
      })
    },
  }
}
