/*
 * Checks that a new period without schedule is refused or stored by the right rules, and that the
 * list for a post follows the dates up to the last day. The cases share ATUAIS, with one finished
 * and one cancelled period.
 */
import { expect, test } from 'vitest'
import type { PeriodoZerado } from '../tipos'
import { incluirPeriodo, type PeriodoPedido, zeradosDoPosto } from './escalaZerada'

const ATUAIS: PeriodoZerado[] = [
  { id: 'a', inicio: '2027-03-01', fim: '2027-03-10', motivo: 'inss-doenca' },
  { id: 'b', inicio: '2027-03-11', canceladoEm: '2027-03-11T12:00:00Z' },
]
/**
 * pedido is spread last, so a case overrides just the fields it names; the rest form a valid
 * request.
 */
const incluir = (pedido: PeriodoPedido) =>
  incluirPeriodo(
    ATUAIS,
    { id: 'c', inicio: '2027-03-11', motivo: 'maternidade', ...pedido },
    { agoraISO: '' },
    '2027-03-15',
  )

test.each<[PeriodoPedido, string]>([
  [{ inicio: '2027-02-30' }, 'Informe o primeiro dia'],
  [{ inicio: '2029-01-01' }, 'mais de um ano'],
  [{ fim: '2027-03-10' }, 'DEPOIS do primeiro dia'],
  [{ motivo: 'toString' }, 'Escolha o motivo.'],
  [{ motivo: 'outro', observacao: ' ' }, 'escreva qual é'],
  [{ motivo: 'rescisao' }, 'pagos ou não'],
  [{ inicio: '2027-03-10' }, 'nesse período (Escala zerada de 01/03/2027 a 10/03/2027)'],
  [{ inicio: '2027-01-01' }, 'Já existe'],
])('recusa %o', (pedido, erro) => expect(incluir(pedido).erro).toContain(erro))

test('um período cancelado não ocupa lugar, e o novo só guarda o que o motivo pede', () => {
  const novo = incluir({ fim: '2027-03-11', salario: 'pago', mesmaDoenca: true }).lista?.[2]
  expect(novo).toMatchObject({ fim: '2027-03-11', salario: null })
  expect(novo).not.toHaveProperty('mesmaDoenca')
})

test('o último dia ainda é sem escala', () => {
  // The first period ends on the 10th and the one starting on the 11th is cancelled, so the 11th
  // finds nobody.
  const lotacoes = [{ id: 'l', funcionarioId: 'ana', postoId: 'p', escalaZerada: ATUAIS }]
  expect(zeradosDoPosto(lotacoes, 'p', '2027-03-10')).toMatchObject([{ funcionarioNome: 'Colaborador', faltam: 1 }])
  expect(zeradosDoPosto(lotacoes, 'p', '2027-03-11')).toEqual([])
})
