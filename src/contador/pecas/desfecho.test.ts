/*
 * Checks the sentence and tone given for an accepted request in each state of its batch, and which
 * batches are worth reading for a set of requests.
 */
import { expect, test } from 'vitest'
import type { TipoDeEscopo } from '@/data/contador/valorDoContador'
import { desfechoDoPedido, lotesPublicadosDosPedidos } from './desfechoDoPedido'

/**
 * The value is the percentage times 10,000: 46_500 / 10,000 is the 4,65% expected in the
 * sentences.
 */
const item = (fim: string | null, tipo: TipoDeEscopo = 'cnpj') =>
  ({
    valor: 46_500,
    unidade: 'percentual',
    vigencia: { inicio: '2026-03-01', fim },
    escopo: { tipo, id: 'x' },
  }) as const

// Today is 2026-06-10 in all rows, so an end on that day still counts as in force ('feito') and
// one on the day before doesn't ('neutro'). An undefined item means its details aren't known; null
// means it was looked for and not found.
test.each([
  ['publicado', undefined, 'feito', 'e publicou. O valor e a data desta empresa estão na publicação'],
  ['publicado', null, 'aviso', 'mas não achei esta informação'],
  ['publicado', item('2026-06-10'), 'feito', 'para esta empresa: 4,65% a partir de 01/03/2026 até 10/06/2026.'],
  ['publicado', item('2026-06-09'), 'neutro', 'para esta empresa: 4,65%'],
  ['publicado', item(null, 'contrato'), 'feito', 'publicou só para um contrato: 4,65% a partir de 01/03/2026.'],
  ['desfeito', item(null), 'neutro', 'Rita aceitou com outro valor, publicou e depois desfez'],
  ['aguardando_aprovacao', undefined, 'aviso', 'espera o administrador do cliente aprovar — ainda não vale.'],
  ['rascunho', undefined, 'aviso', 'está no seu rascunho — ainda não vale.'],
])('pedido aceito com o lote %s (%#)', (situacaoDoLote, item, tom, trecho) => {
  const pedido = { situacao: 'editada', loteId: 'a' }
  expect(desfechoDoPedido({ pedido, quem: 'Rita', situacaoDoLote, item, hoje: '2026-06-10' })).toMatchObject({
    tom,
    frase: expect.stringContaining(trecho),
  })
})

test('só se leem os lotes publicados de pedidos aceitos', () => {
  const pedidos = Object.entries({ b: 'resolvida', a: 'aceita', c: 'recusada', d: 'em_analise' })
  // 'c' is published but refused, and 'd' is neither accepted nor published, so both must drop
  // out.
  const lotes = [...'bacd'].map(id => ({ id, situacao: id === 'd' ? 'rascunho' : 'publicado' }) as const)
  const lidos = lotesPublicadosDosPedidos(
    pedidos.map(([loteId, situacao]) => ({ loteId, situacao })),
    lotes,
  )
  // 'b' comes first in both inputs, so this also fixes that the ids come back sorted.
  expect(lidos).toEqual(['a', 'b'])
})
