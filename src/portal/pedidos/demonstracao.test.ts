/*
 * Builds the example data for three reference days around a year's turn and later, and checks the
 * requests through pedidoNaVisao, the queue's own filter: at most twelve open, exactly one
 * overdue.
 */
import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import { pedidoNaVisao } from './fila'
import { COLECAO_PORTAL_PEDIDOS, type PedidoDoPortal } from './tipos'

test.each(['2026-12-31', '2027-01-04', '2027-03-01'])(
  'em %s, poucos pedidos esperam, cada um com as suas palavras, e só um passou do prazo',
  async hoje => {
    const pedidos = (await demonstracaoDe(hoje))
      .filter(({ colecao }) => colecao === COLECAO_PORTAL_PEDIDOS)
      .map(({ id, dados }) => ({ ...dados, id }) as unknown as PedidoDoPortal)
    const na = (visao: 'abertos' | 'vencidos') => pedidos.filter(pedido => pedidoNaVisao(pedido, visao, hoje, null))
    expect(na('abertos').length).toBeLessThanOrEqual(12)
    expect(na('vencidos')).toHaveLength(1)
    // Requests without a text are skipped; the others must not repeat one another.
    const textos = na('abertos').flatMap(({ dados }) => dados.texto ?? [])
    expect(new Set(textos).size).toBe(textos.length)
  },
)
