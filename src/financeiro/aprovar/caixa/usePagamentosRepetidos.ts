import { noServidor } from '@nuvem/cliente/funcoes'
import { useLeitura } from '@/data/leituras/useLeitura'
import type { PedidoNaCaixa } from './caixa'

const lerRepetidos = noServidor<typeof import('../servidor/pagamentosRepetidos.funcao')>('pagamentosRepetidos')

/** Do que se decide aqui, os pagamentos que quem os lançou já soube que podiam repetir outra conta. */
export function usePagamentosRepetidos(pedidos: readonly PedidoNaCaixa[]) {
  const pagamentos = pedidos.filter(({ tipo }) => tipo === 'pagamento').map(({ id, versao }) => `${id}@${versao}`)
  return useLeitura(pagamentos.length ? pagamentos.sort().join() : null, () => lerRepetidos({})).ultimoValor
}
