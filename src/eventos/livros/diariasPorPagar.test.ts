/*
 * Checks the unpaid diárias both as a list and as candidates for bank lines. Most tests build them
 * with diariasPorPagar and pass them to sugerirConciliacao, so what is verified is the two working
 * together: when a line gets a single suggestion, and when it only shows candidates.
 */
import { expect, test } from 'vitest'
import { sugerirConciliacao } from '@/financeiro/conciliacao/casar/sugerirConciliacao'
import type { EventoEmLista } from '../tipos'
import type { DiariaDeEvento } from '../tiposDaNoite'
import { diariasPorPagar } from './diariasPorPagar'

/**
 * Only "n" is closed, so a diária of "aberta" never reaches the list.
 */
const noites = [
  { id: 'n', status: 'Encerrado' },
  { id: 'aberta', status: 'Confirmado' },
] as EventoEmLista[]
/**
 * The name doubles as id, which makes the generated ids below readable.
 */
const diaria = (prestadorNome: string, mais: Partial<DiariaDeEvento> = {}): DiariaDeEvento => ({
  id: prestadorNome,
  eventoId: 'n',
  localId: 'l',
  localNome: 'Arena',
  data: '2026-12-01',
  prestadorNome,
  diariaCentavos: 150_00,
  ...mais,
})
const linha = (memo: string, valorCentavos: number, data = '2026-12-31') => ({
  fitid: memo + data,
  memo,
  valorCentavos,
  data,
  tipo: '',
})

test('a linha acha a diária de quem o banco nomeia, até 30 dias depois da noite; sem nome, só a mostra', () => {
  // Bia is already in a remessa and Ivo's night is still open, so only Ana and Rui remain.
  const despesas = diariasPorPagar(
    [
      diaria('Ana Lima'),
      diaria('Rui Paz'),
      diaria('Bia Reis', { pagamento: 'em_remessa' }),
      diaria('Ivo Souza', { eventoId: 'aberta' }),
    ],
    noites,
    null,
  )
  // The night is on 1 December: the first line falls 30 days later and fits, the second 31 days
  // later, and the third a day before the night.
  const transacoes = [
    linha('PIX ENVIADO ANA LIMA', -150_00),
    linha('PIX ENVIADO ANA LIMA', -150_00, '2027-01-01'),
    linha('PIX ENVIADO ANA LIMA', -150_00, '2026-11-30'),
    linha('POSTO DE GASOLINA', -150_00),
    linha('POSTO DE GASOLINA', -149_00),
  ]
  const { linhas } = sugerirConciliacao({ transacoes, faturas: [], despesas, fitidsUsados: new Set() })
  // The fuel station line has the right value but names nobody, so Ana and Rui are both shown and
  // neither is suggested. At 149,00 not even the value fits.
  expect(linhas.map(um => [um.sugestaoUnica?.descricao, um.candidatos.length])).toEqual([
    ['Diária de Ana Lima, por pagar', 1],
    [undefined, 0],
    [undefined, 0],
    [undefined, 2],
    [undefined, 0],
  ])
})

test('a saída do dinheiro que voltou mostra a diária que ainda espera, e não a dá por paga', () => {
  const despesas = diariasPorPagar([diaria('Ana Lima', { dinheiroVoltouEm: '2026-12-05' })], noites, null)
  // The money came back on the 5th, so exits on the 3rd and on the 5th itself count as the
  // returned payment. Only the one on the 6th can settle the diária.
  const transacoes = ['2026-12-03', '2026-12-05', '2026-12-06'].map(dia => linha('PIX ANA LIMA', -150_00, dia))
  const { linhas } = sugerirConciliacao({ transacoes, faturas: [], despesas, fitidsUsados: new Set() })
  expect(linhas.map(um => [!!um.sugestaoUnica, um.candidatos[0]!.descricao])).toEqual(
    [false, false, true].map(casa => [casa, 'Diária de Ana Lima, por pagar (o dinheiro voltou em 05/12/2026)']),
  )
})

test('com o recibo, procura-se o que o arquivo levaria, e também a diária inteira', () => {
  const porPresenca = {
    'Ana Lima': { brutoCentavos: 150_00, descontoCentavos: 16_50 },
    'Rui Paz': { brutoCentavos: 150_00, descontoCentavos: 0 },
  }
  // Ana yields two entries, 150,00 − 16,50 = 133,50 and the full 150,00. Rui has no discount, so
  // one is enough. The third is not in the receipt and appears only in full.
  const diarias = [diaria('Ana Lima'), diaria('Rui Paz'), diaria('Sem NIT')]
  expect(diariasPorPagar(diarias, noites, { porPresenca }).map(um => [um.id, um.valorCentavos])).toEqual([
    ['por-pagar~Ana Lima', 133_50],
    ['por-inteiro~Ana Lima', 150_00],
    ['por-pagar~Rui Paz', 150_00],
    ['por-inteiro~Sem NIT', 150_00],
  ])
})
