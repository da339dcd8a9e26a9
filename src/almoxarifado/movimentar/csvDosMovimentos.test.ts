/*
 * Checks the text of the spreadsheet cells for one movement at a time, including the cells that
 * must stay empty and the money columns that depend on veValores.
 */
import { expect, test } from 'vitest'
import type { MovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { linhasDoCsvDeMovimentos } from './csvDosMovimentos'

/**
 * The defaults describe an outgoing movement of 1.5 units at 820 cents, which leaves the balance
 * at -0.5; each test overrides just the fields it needs.
 */
const movimento = (campos: Partial<MovimentoDoAlmoxarifado>): MovimentoDoAlmoxarifado => ({
  id: 'm1',
  documentoId: 'd1',
  numero: 'MAT-00001',
  tipo: 'saida',
  quando: '2026-03-31T22:05:00.000-03:00',
  localId: 'central',
  itemId: 'sumiu',
  itemNome: 'Luva',
  tamanho: null,
  delta: -1.5,
  saldoDepois: -0.5,
  estorno: false,
  custoUnitarioCentavos: 820,
  ...campos,
})
/**
 * The item map is empty on purpose of the lookup: itemId finds nothing, so Código must come out
 * blank while the row is still produced.
 */
const emCsv = (campos: Partial<MovimentoDoAlmoxarifado>, veValores = true) =>
  linhasDoCsvDeMovimentos([movimento(campos)], { itensPorId: new Map(), locais: [], veValores })[0]!

test('a planilha tem números que se somam, e o dinheiro só para quem o pode ver', () => {
  // The value is 1.5 × 820 = 1230 cents, written as 12,30 without a sign although delta is
  // negative.
  expect(emCsv({})).toMatchObject({
    Data: '31/03/2026',
    Hora: '22:05',
    Entrada: '',
    Saída: '1,5',
    'Saldo depois': '-0,5',
    Código: '',
    'Custo unitário (R$)': '8,20',
    'Valor (R$)': '12,30',
  })
  // The money columns come last in the row, so without them the final key is Lançado por.
  expect(Object.keys(emCsv({}, false)).at(-1)).toBe('Lançado por')
  const semCusto = emCsv({ tipo: 'devolucao', delta: 0, custoUnitarioCentavos: null, estorno: true })
  expect([semCusto.Entrada, semCusto.Saída, semCusto['Valor (R$)'], semCusto.Estorno]).toEqual(['', '', '', 'sim'])
})
