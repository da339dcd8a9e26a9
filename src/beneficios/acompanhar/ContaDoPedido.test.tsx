// @vitest-environment happy-dom
import type { Restricao } from '@nuvem/cliente/banco'
import { type ConsultaCrua, passaNosFiltros } from '@nuvem/comum/consulta'
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { ContaDoPedido } from './ContaDoPedido'
import type { PedidoNaTela } from './usePedidoNaTela'

const conta = (id: string, valorCentavos: number, dataCompetencia: string) => ({ id, valorCentavos, dataCompetencia })
/**
 * Amounts are in centavos. The first two rows belong to order 'p'; the complement is dated a month
 * later, so a search by the order's own month would miss it. The third row shares the month but
 * belongs to another order.
 */
const DESPESAS = [
  conta('beneficio_p', 600_00, '2026-10-01'),
  conta('beneficio_p_compl1', 50_00, '2026-11-01'),
  conta('beneficio_outro', 70_00, '2026-10-01'),
]
vi.mock('@/data/leituras/ganchos', () => ({
  useCollection(colecao: string, ...restricoes: Restricao[]) {
    // Each restriction is a function from query to query, so folding them over an empty filter
    // list gives the real filters, which then run against the rows by id and by field.
    const { filtros } = restricoes.reduce((consulta, restringir) => restringir(consulta), {
      filtros: [],
    } as unknown as ConsultaCrua)
    return {
      data: colecao === 'despesas' ? DESPESAS.filter(d => passaNosFiltros(filtros, { id: d.id, dados: d })) : [],
    }
  },
}))
vi.mock('../pedidos/usePedidos', () => ({ usePedidos: () => ({ data: [] }) }))

test('mostra também o complemento, que num mês fechado pesa no seguinte', () => {
  const pedido = { id: 'p', competencia: '2026-10', contaAPagar: { assinatura: '', situacao: 'lancada' } }
  const tela = { pedido, ator: { uid: 'u', role: 'Financeiro', papeis: ['Financeiro'] } }
  render(
    <ProvedorDeAvisos>
      <ContaDoPedido tela={tela as unknown as PedidoNaTela} />
    </ProvedorDeAvisos>,
  )
  // The 'b' selector leaves out the amounts per posto, which sit in spans. \s also matches a
  // non-breaking space, so the expected text can use a plain one.
  expect(
    screen.getAllByText(/^R\$/, { selector: 'b' }).map(({ textContent }) => textContent?.replace(/\s/, ' ')),
  ).toEqual(['R$ 600,00', 'R$ 50,00'])
})
