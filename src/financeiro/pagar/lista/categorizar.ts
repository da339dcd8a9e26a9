/*
 * Assigns categories in one batch and returns the sentence to show the person.
 */
import type { Despesa } from '@/data/lancamentos/despesa'
import { partesDoRateio } from '../../rateio'
import { mudarEmLote } from '../mudarEmLote'

/** Responde o aviso do que fez. */
export async function categorizar(pedidos: readonly { conta: Despesa; categoriaId: string }[]): Promise<string> {
  // A split account keeps its categories in its parts, so it is left out and counted.
  const inteiras = pedidos.filter(({ conta }) => !partesDoRateio(conta))
  const mudancas = inteiras.map(({ conta, categoriaId }) => ({ id: conta.id, campos: { categoriaId } }))
  // Awaited before the text is built: a rejection here means no success message.
  await mudarEmLote(mudancas, 'Não consegui categorizar todos — confira a lista.')
  const divididas = pedidos.length - inteiras.length
  const deFora = ` ${divididas} conta(s) dividida(s) ficaram de fora — a categoria delas se muda dentro da divisão, abrindo a conta.`
  return `${inteiras.length} lançamento(s) categorizados.${divididas ? deFora : ''}`
}
