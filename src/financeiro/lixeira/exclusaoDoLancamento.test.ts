/*
 * Exercises the rules of the bin: how the history is put together, which status an entry returns
 * with, and what may be restored or erased.
 */
import { expect, test } from 'vitest'
import { idDaFaturaAutomatica } from '@/faturamento/contratos/faturamentoRecorrente'
import { idDaDespesaDaComissao } from '@/vendas/comissoes/despesaDaComissao'
import { comoRestaurar, entradasDoHistorico, podeApagarDeVez, podeRestaurar } from './exclusaoDoLancamento'

/**
 * `dia` takes a single digit, since the zero before it is fixed.
 */
const ato = (dia: number) => ({ em: `2025-03-0${dia}T12:00:00.000Z`, por: 'Ana', motivo: 'Engano' })
const excluido = (statusAnterior: string) => ({ exclusao: { ...ato(5), porUid: null, statusAnterior } })

test('o histórico sai em ordem, e a exclusão não conta também como cancelamento', () => {
  // The acts are given out of order on purpose, days 5, 2, 4 and 3 after a creation on day 1, and
  // `criadoEm` is a Date while the others are text.
  const entradas = entradasDoHistorico({
    ...excluido('Emitida'),
    canceladaEm: ato(5).em,
    criadoEm: new Date(ato(1).em),
    estornos: [ato(2)],
    correcoes: [{ ...ato(4), mudancas: [] }],
    restauracoes: [{ ...ato(3), motivoDaExclusao: 'Em dobro' }],
  })
  expect(entradas.map(({ tipo }) => tipo)).toEqual(['criacao', 'estorno', 'restauracao', 'correcao', 'exclusao'])
  // Cancelled on day 2 and excluded on day 5: here the cancellation did happen, so both entries
  // appear.
  const jaCancelada = entradasDoHistorico({ ...excluido('Cancelada'), canceladaEm: ato(2).em, canceladaPor: 'Rui' })
  expect(jaCancelada).toMatchObject([{ tipo: 'cancelamento', por: 'Rui' }, { tipo: 'exclusao' }])
})

test.each([
  ['faturas', 'Prevista', 'Prevista', false],
  ['faturas', 'Cancelada', 'Cancelada', true],
  ['despesas', 'Pendente', 'Pendente', false],
  ['despesas', 'Pago', 'Pendente', true],
] as const)('de %s, o que era %s volta %s', (colecao, antes, status, avisa) => {
  // The last column tells whether a warning is due, not what it says.
  const volta = comoRestaurar(colecao, excluido(antes))
  expect([volta.status, !!volta.aviso]).toEqual([status, avisa])
})

test('o que outro módulo gerou não se restaura, e o que uma fonte lançaria de novo não se apaga', () => {
  expect(podeRestaurar({ ...excluido('Pendente'), origem: 'folha' }).motivo).toContain('a Prévia da Folha')
  expect(podeRestaurar({ ...excluido('Emitida'), origem: 'recorrencia' }).ok).toBe(true)
  // The first two ids are built by the functions that generate them, so a change in their format
  // breaks this test; "av_1" matches no generated pattern.
  const ids = [idDaFaturaAutomatica('k', '2025-03'), idDaDespesaDaComissao('ana', '2025-03'), 'av_1']
  expect(ids.map(id => podeApagarDeVez(id).ok)).toEqual([false, false, true])
})
