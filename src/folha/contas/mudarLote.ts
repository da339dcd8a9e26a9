import { ehTrocaVencida } from '@nuvem/comum/escrita'
import { setItem } from '@/data/gravacao/itens'
import { trocar } from '@/data/gravacao/mudancasDaEdicao'
import { assumirRecusa } from '@/data/offline/pendencias'
import type { PedidoDaFolha } from './pedidoDaFolha'

/** Prepara ou cancela o lote que se via: o Financeiro pode ter acabado de o lançar. */
export const mudarLote = (
  id: string,
  visto: Pick<PedidoDaFolha, 'estado'> | null,
  { estado, ...campos }: Partial<PedidoDaFolha> & { empresaId?: string | null },
): Promise<void> =>
  setItem('folha_pedidos', id, { ...campos, estado: trocar(visto?.estado, estado) }).catch(erro => {
    if (!ehTrocaVencida(erro)) throw erro
    assumirRecusa(erro)
    throw new Error('Outra pessoa mudou este lote entretanto, e nada foi gravado: confira como ficou.')
  })
