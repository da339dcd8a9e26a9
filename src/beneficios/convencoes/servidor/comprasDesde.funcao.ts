/*
 * Lists the paid orders from a given month onwards for whoever may change the DP parameters. The
 * caller learns of purchases in all companies, but the company name and total are included only
 * for orders within their own reach.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { PEDIDOS } from '../../pedidos/blocos'
import { pedidoPaga } from '../../pedidos/estados'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'
import type { CompraJaFeita } from '../retroativo'

/** A convenção vale para todas as empresas: quem a muda sabe que houve compra, e só vê o valor das que alcança. */
export default funcao({
  entrada: z.object({ mes: z.string().refine(ehMes) }),
  quem: ator => atorPode(ator, 'dpParametros'),
  async executar({ mes }, { banco, ator }): Promise<CompraJaFeita[]> {
    // Competências are yyyy-mm text, so >= keeps the given month and the later ones. The refine on
    // the input guarantees that format.
    const pedidos = await banco.buscar<CabecalhoDoPedido>(caminhoDaColecao(ator.orgId, PEDIDOS), {
      filtros: [['competencia', '>=', mes]],
    })
    return pedidos.filter(pedidoPaga).map(({ id, ...dados }) => {
      const { competencia, beneficio, estado, empresaNome, totais } = dados
      // Both conditions are needed: reading the orders collection as a whole, and reaching this
      // particular order.
      const ve = leColecaoInteira(PEDIDOS, ator) && estaAoAlcance(PEDIDOS, ator, { id, dados })
      const compra = { competencia, beneficio, estado }
      // The short form leaves the two keys out entirely, so hidden values never travel to the
      // client.
      return ve ? { ...compra, empresaNome, totalCentavos: totais.totalCentavos } : compra
    })
  },
})
