import { ErroDaNuvem } from '../comum/erros'
import { rotaDaFuncao } from '../comum/rotas'
import { decodificar } from '../comum/valores'
import type { EntradaDe, SaidaDe } from '../servidor/funcoes/funcao'
import { postar } from './http'
import { type Nuvem, nuvemAtual } from './nuvem'
import { comNumero } from './semResposta'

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

type CampoDe<Entrada> = Entrada extends unknown ? keyof Entrada & string : never

interface OpcoesDaFuncao<Arquivo extends { default: unknown }> extends OpcoesDaChamada {
  /** O campo que a página faz de novo a cada tentativa, como o caminho de um PDF: o resto é que diz se o pedido é o mesmo. */
  refaz?: CampoDe<EntradaDe<Arquivo['default']>>
}

/**
 * Chama uma função do servidor com os tipos dela mesma:
 * `noServidor<typeof import('./servidor/trocarTurno.funcao')>('trocarTurno')`.
 */
export function noServidor<Arquivo extends { default: unknown }>(
  nome: string,
  { prazoMs = PRAZO_MS, nuvem, ambiente, aoFechar = false, passe, refaz }: OpcoesDaFuncao<Arquivo> = {},
): (dados: EntradaDe<Arquivo['default']>) => Promise<SaidaDe<Arquivo['default']>> {
  return async dados => {
    const daPagina = nuvem ?? nuvemAtual()
    const { autenticacao } = daPagina
    const ambienteEscolhido = ambiente ?? daPagina.ambienteEscolhido
    const token = autenticacao.usuario ? await autenticacao.token() : undefined
    const emJson = (data: unknown) =>
      JSON.stringify({ data, ...(ambienteEscolhido === undefined ? {} : { ambiente: ambienteEscolhido }) })
    const corpo = emJson(dados)
    const oQueSePede = refaz ? emJson({ ...(dados as object), [refaz]: null }) : corpo
    const pedido = `${autenticacao.usuario?.uid} ${nome} ${oQueSePede}`
    const resposta = await comNumero(daPagina, pedido, numero =>
      postar<{ data: unknown }>(enderecoDaFuncao(nome, daPagina), corpo, {
        numero,
        sinal: AbortSignal.timeout(prazoMs),
        aoFechar,
        ...(token && { token }),
        ...(passe && { passe }),
      }),
    )
    if (!('data' in resposta)) throw new ErroDaNuvem('internal', 'O servidor respondeu de um jeito que não entendi.')
    return decodificar<SaidaDe<Arquivo['default']>>(resposta.data)
  }
}
