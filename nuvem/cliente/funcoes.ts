import { ErroDaNuvem } from '../comum/erros'
import { rotaDaFuncao } from '../comum/rotas'
import { decodificar } from '../comum/valores'
import type { EntradaDe, SaidaDe } from '../servidor/funcoes/funcao'
import { postar } from './http'
import { type Nuvem, nuvemAtual } from './nuvem'

export interface AppDaNuvem {
  readonly nuvem: Nuvem
}

/** O sistema desta página, para quem chama as funções do servidor. */
export const appDaNuvem: AppDaNuvem = {
  get nuvem() {
    return nuvemAtual()
  },
}

export interface ClienteDasFuncoes {
  readonly app: AppDaNuvem
  readonly regiao: string
}

/** O servidor é um só: a região fica no nome para quem um dia separar as funções por lugar. */
export const funcoesNaRegiao = (app: AppDaNuvem, regiao: string): ClienteDasFuncoes => ({ app, regiao })

/** Onde fica uma função que se chama como página comum, e não por `funcaoChamavel`. */
export const enderecoDaFuncao = ({ app }: ClienteDasFuncoes, nome: string): string =>
  app.nuvem.endereco + rotaDaFuncao(nome)

export interface OpcoesDaChamada {
  /** Milissegundos; depois deles a chamada falha com "deadline-exceeded". */
  timeout?: number
}

const PRAZO_MS = 70_000

/**
 * Chama uma função do servidor com os tipos dela mesma:
 * `funcaoChamavel<typeof import('…/nuvem/funcoes/escalas/trocarTurno').default>(funcoes, 'trocarTurno')`.
 */
export function funcaoChamavel<F>(
  funcoes: ClienteDasFuncoes,
  nome: string,
  { timeout = PRAZO_MS }: OpcoesDaChamada = {},
): (dados: EntradaDe<F>) => Promise<{ data: SaidaDe<F> }> {
  return async dados => {
    const { autenticacao, ambienteEscolhido } = funcoes.app.nuvem
    const token = autenticacao.usuario ? await autenticacao.token() : undefined
    const corpo = { data: dados, ...(ambienteEscolhido === undefined ? {} : { ambiente: ambienteEscolhido }) }
    const resposta = await postar<{ data: unknown }>(enderecoDaFuncao(funcoes, nome), corpo, {
      sinal: AbortSignal.timeout(timeout),
      ...(token && { token }),
    })
    if (!('data' in resposta)) throw new ErroDaNuvem('internal', 'O servidor respondeu de um jeito que não entendi.')
    return { data: decodificar<SaidaDe<F>>(resposta.data) }
  }
}
