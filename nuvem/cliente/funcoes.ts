import { ErroDaNuvem } from '../comum/erros'
import { rotaDaFuncao } from '../comum/rotas'
import { decodificar } from '../comum/valores'
import type { EntradaDe, SaidaDe } from '../servidor/funcoes/funcao'
import { postar } from './http'
import { type Nuvem, nuvemAtual } from './nuvem'

/** Onde fica uma função que se chama como página comum, e não por `noServidor`. */
export const enderecoDaFuncao = (nome: string, nuvem: Nuvem = nuvemAtual()): string =>
  nuvem.endereco + rotaDaFuncao(nome)

export interface OpcoesDaChamada {
  /** Depois dele a chamada falha com "deadline-exceeded"; sem ele, são 70 segundos. */
  prazoMs?: number
  /** Para o teste que abre várias páginas; sem ela, é a desta página. */
  nuvem?: Nuvem
  /** Para quem pode entrar em vários: só esta chamada vale para este ambiente. */
  ambiente?: string
  /** O pedido chega mesmo que a página se feche antes da resposta. */
  aoFechar?: boolean
  /** Sem conta, o que abre a porta a um pedido de mais de 16 kB: o que `quemManda` da função confere. */
  passe?: string
}

const PRAZO_MS = 70_000

/**
 * Chama uma função do servidor com os tipos dela mesma:
 * `noServidor<typeof import('./servidor/trocarTurno.funcao')>('trocarTurno')`.
 */
export function noServidor<Arquivo extends { default: unknown }>(
  nome: string,
  { prazoMs = PRAZO_MS, nuvem, ambiente, aoFechar = false, passe }: OpcoesDaChamada = {},
): (dados: EntradaDe<Arquivo['default']>) => Promise<SaidaDe<Arquivo['default']>> {
  return async dados => {
    const daPagina = nuvem ?? nuvemAtual()
    const { autenticacao } = daPagina
    const ambienteEscolhido = ambiente ?? daPagina.ambienteEscolhido
    const token = autenticacao.usuario ? await autenticacao.token() : undefined
    const corpo = { data: dados, ...(ambienteEscolhido === undefined ? {} : { ambiente: ambienteEscolhido }) }
    const resposta = await postar<{ data: unknown }>(enderecoDaFuncao(nome, daPagina), corpo, {
      sinal: AbortSignal.timeout(prazoMs),
      aoFechar,
      ...(token && { token }),
      ...(passe && { passe }),
    })
    if (!('data' in resposta)) throw new ErroDaNuvem('internal', 'O servidor respondeu de um jeito que não entendi.')
    return decodificar<SaidaDe<Arquivo['default']>>(resposta.data)
  }
}
