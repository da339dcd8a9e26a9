import { prazosDoDp } from './prazosDoDp'
import type { RespostaDosPrazos } from './tiposDePrazo'

/** A conta percorre o quadro inteiro: quem abre e fecha o painel não a pede de cada vez. */
const SERVE_POR_MS = 5 * 60_000

interface Pergunta {
  de: string
  resposta: Promise<RespostaDosPrazos>
  /** Nulo enquanto o servidor não responde. */
  chegouEm: number | null
}

let ultima: Pergunta | null = null

async function perguntar(): Promise<RespostaDosPrazos> {
  const resposta = await prazosDoDp()
  // Mostrar "nenhum prazo" seria mentira.
  if (!resposta?.resumo) throw new Error('A resposta dos prazos veio sem o resumo — a conta não rodou.')
  return resposta
}

/**
 * Quem pergunta ao mesmo tempo, ou logo a seguir, recebe a mesma resposta. `de` diz de quem são os prazos: a página fica
 * aberta quando entra outra pessoa, ou a mesma noutro ambiente.
 */
export function carregarPrazosDoDp(de: string, { deNovo = false } = {}): Promise<RespostaDosPrazos> {
  if (!deNovo && ultima?.de === de) {
    const { chegouEm, resposta } = ultima
    if (chegouEm === null || Date.now() - chegouEm < SERVE_POR_MS) return resposta
  }
  const pergunta: Pergunta = { de, resposta: perguntar(), chegouEm: null }
  ultima = pergunta
  pergunta.resposta.then(
    () => {
      pergunta.chegouEm = Date.now()
    },
    () => {
      if (ultima === pergunta) ultima = null
    },
  )
  return pergunta.resposta
}
