import type { Despesa } from '@/data/lancamentos/despesa'
import { decidirCompra } from '@/financeiro/aprovar/decidir'
import { compraAcao, frasesDoAviso } from '@/financeiro/comprar/compraAcao'
import { faltaReceber } from '@/financeiro/comprar/receberCompra'
import type { Compra } from '@/financeiro/comprar/tipos'
import type { Vida } from '../paraTestes'
import type { Item } from './mundo'

/* Quem encomenda, e quem recebe o que o fornecedor traz. */

export const FORNECEDOR = 'malharia'

export interface Encomendada {
  tamanho: string | null
  quantidade: number
}

const EMPRESA = 'alfa'

export async function abrirCompras({ casa }: Vida) {
  const { banco, raiz, gravar, ler, servidor } = casa
  await gravar(`empresas/${EMPRESA}`, { nome: 'Alfa' })
  await gravar(`fornecedores/${FORNECEDOR}`, { nome: 'Malharia' })
  await gravar('config/dp', { compras: { alcadas: [{ ateCentavos: 900_000_00, papel: 'Financeiro' }] } })
  const lerCompra = async (id: string) => (await banco.ler<Compra>(`${raiz}/compras/${id}`))!

  return {
    /** Um item em vários tamanhos, pelo que o fornecedor pediu por tudo. */
    async encomendar({ id: almoxItemId, nome }: Item, linhas: readonly Encomendada[], valorTotalCentavos: number) {
      const itens = linhas.map(({ tamanho, quantidade }, i) => ({
        ...{ id: `i${i}`, descricao: [nome, tamanho].filter(Boolean).join(' '), quantidade, almoxItemId },
        ...(tamanho && { almoxTamanho: tamanho }),
      }))
      const { id: compraId } = await compraAcao({ acao: 'criar', requisicao: { itens }, empresaId: EMPRESA })
      const cotacao = { fornecedorId: FORNECEDOR, valorTotalCentavos }
      const { cotacoes } = await compraAcao({ acao: 'cotar', compraId, cotacao })
      await compraAcao({ acao: 'escolher', compraId, cotacaoId: cotacoes[0]!.id })
      await decidirCompra({ ...(await lerCompra(compraId)), id: compraId }, 'aprovar')
      await compraAcao({ acao: 'mudar', compraId, estado: 'pedido' })
      return compraId
    },

    /** "Receber entrega"; responde o que a tela avisa. */
    async receber(compraId: string, chegaram: readonly Encomendada[], notaFiscal: string): Promise<string[]> {
      const { itens, recebimentos } = await lerCompra(compraId)
      const linhas = itens.filter(faltaReceber).map(({ id, almoxTamanho = null }) => ({
        itemId: id,
        quantidade: chegaram.find(({ tamanho }) => tamanho === almoxTamanho)?.quantidade ?? 0,
      }))
      const pedido = { compraId, linhas, notaFiscal, entregasVistas: recebimentos.length }
      const recebida = await compraAcao({ acao: 'receber', ...pedido })
      await servidor.gatilhos.esperar()
      return frasesDoAviso(recebida)
    },

    async concluirSemOResto(compraId: string): Promise<void> {
      const { estado } = await lerCompra(compraId)
      if (estado === 'recebido-parcial') await compraAcao({ acao: 'mudar', compraId, estado: 'concluido' })
    },

    lerCompra,
    /** O que se vai pagar por este pedido, e o que se diz a quem o paga. */
    async contasDe(compraId: string) {
      const contas = (await ler<Despesa>('despesas')).filter(
        ({ id, status }) => id.startsWith(`compra_${compraId}_`) && status !== 'Cancelada',
      )
      return {
        centavos: contas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
        avisos: contas.flatMap(({ observacao = '' }) => observacao.split('\n').filter(um => um.startsWith('ATENÇÃO'))),
      }
    },
  }
}

export type Compras = Awaited<ReturnType<typeof abrirCompras>>
