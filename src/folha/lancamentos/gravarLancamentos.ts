/*
 * Sends launches to the server function and gathers what was recorded and what was refused. A list
 * goes in groups, each awaited before the next is sent; cancelling, ending and moving a launch are
 * single calls through the same chamar, told apart by acao.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Mes } from '@/data/calendario/dias'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type CorpoDoLancamento, type Gravados, LANCAMENTOS_POR_GRAVACAO, type PedidoDeLancamento } from './tipos'

/**
 * typeof import borrows only the type, so the server module is not loaded here.
 */
const chamar = noServidor<typeof import('./servidor/gravarLancamentos.funcao')>('gravarLancamentos')

/** Um grupo falhou; os anteriores ficaram gravados. */
export class GravacaoInterrompida extends Error {
  /**
   * gravados is the running total of the groups that finished, so whoever catches this knows what
   * was already recorded.
   */
  constructor(
    readonly gravados: Gravados,
    causa: unknown,
  ) {
    super(mensagemDeErro(causa), { cause: causa })
  }
}

/** O que a página montou para conferir, como o servidor o pede para montar de novo. */
export const pedidoDoCorpo = (id: string, corpo: CorpoDoLancamento): PedidoDeLancamento & { id: string } => ({
  ...corpo,
  id,
  recorrencia: corpo.recorrente ? { ate: corpo.ate } : null,
})

export async function gravarLancamentos(
  pedidos: readonly (PedidoDeLancamento & { id: string })[],
  aoAvancar?: (feitos: number) => void,
): Promise<Gravados> {
  const gravados: Gravados = { ids: [], recusas: [] }
  // With groups of 50, 120 requests would go as 50, 50 and 20, and aoAvancar would receive 50, 100
  // and 120. An empty list makes no call and returns empty lists.
  for (let i = 0; i < pedidos.length; i += LANCAMENTOS_POR_GRAVACAO) {
    const lancamentos = pedidos.slice(i, i + LANCAMENTOS_POR_GRAVACAO)
    // A failure throws out of the loop, so the groups after it are not sent.
    const { ids, recusas } = await chamar({ acao: 'lancar', lancamentos }).catch(erro => {
      throw new GravacaoInterrompida(gravados, erro)
    })
    gravados.ids.push(...ids)
    gravados.recusas.push(...recusas)
    aoAvancar?.(i + lancamentos.length)
  }
  return gravados
}

export const gravarCancelamento = (id: string, motivo: string): Promise<Gravados> =>
  chamar({ acao: 'cancelar', id, motivo })

export const gravarEncerramento = (id: string, aPartirDe: Mes, motivo: string): Promise<Gravados> =>
  chamar({ acao: 'encerrar', id, aPartirDe, motivo })

/** Para a empresa em que a pessoa está no mês. */
export const passarLancamento = (id: string, mes: Mes): Promise<Gravados> => chamar({ acao: 'passar', id, mes })
