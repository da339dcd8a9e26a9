/*
 * Pins down the rules for repair orders: deadline status and its sentence, supplier performance
 * and alerts, the supplier list, and which open order a returning asset belongs to. Two builders
 * supply a complete order, and each case overrides just the fields it is about. The current day is
 * passed in as a constant, so the results do not depend on the clock.
 */
import { expect, test } from 'vitest'
import type { OrdemDeManutencao } from '../tipos'
import {
  alertaDaAssistencia,
  desempenhoPorAssistencia,
  fraseDaOs,
  incluirAssistencia,
  ordemAbertaDoBem,
  resumoDasOs,
  situacaoDoPrazoDaOs,
} from './ordens'

const HOJE = '2025-03-10'

/**
 * Opened on 1 March, nine days before HOJE, which is where the 'Há 9 dia(s)' in the sentences
 * comes from.
 */
const ordem = (mudancas: Partial<OrdemDeManutencao> = {}): OrdemDeManutencao => ({
  id: 'o1',
  ativoId: 'a1',
  patrimonio: 'PAT-0001',
  categoria: 'Rádio HT',
  fornecedor: 'Oficina do Zeca',
  defeito: '',
  prazo: null,
  orcamentoCentavos: 100_00,
  numeroFornecedor: '',
  situacao: 'aberta',
  abertaEm: '2025-03-01T12:00:00.000Z',
  abertaPorUid: 'u',
  abertaPorNome: 'Ana',
  eventoEnvioId: 'e1',
  clienteId: null,
  ...mudancas,
})
const feita = (concluidaEm: string, mudancas: Partial<OrdemDeManutencao> = {}) =>
  ordem({ situacao: 'concluida', concluidaEm, cobradoCentavos: 100_00, ...mudancas })

// The second row carries a time as well as a date: just its first ten characters count, so it
// falls due on 10 March.
test.each([
  ['2025-03-09', 'vencido', 'Há 9 dia(s) na Oficina do Zeca — prometeram para 09/03/2025 e já passou 1 dia(s). Cobre.'],
  ['2025-03-10T15:00:00Z', 'vence-hoje', 'Há 9 dia(s) na Oficina do Zeca — o prazo é HOJE.'],
  ['2025-03-12', 'no-prazo', 'Há 9 dia(s) na Oficina do Zeca — prometido para 12/03/2025.'],
  [null, 'sem-prazo', 'Há 9 dia(s) na Oficina do Zeca — ninguém prometeu data. Peça um prazo.'],
])('com o prazo em %s, está %s', (prazo, situacao, frase) => {
  expect(situacaoDoPrazoDaOs(ordem({ prazo }), HOJE)).toBe(situacao)
  expect(fraseDaOs(ordem({ prazo }), HOJE)).toBe(frase)
})

test('uma ordem aberta às dez da noite foi aberta hoje', () => {
  // 01:00 UTC on 11 March is still 22:00 on 10 March at UTC-3, so the count is 0 days rather than
  // -1.
  expect(fraseDaOs(ordem({ abertaEm: '2025-03-11T01:00:00.000Z' }), HOJE)).toMatch(/^Há 0 dia/)
})

test('uma ordem cancelada não conta em lugar nenhum', () => {
  const cancelada = ordem({ situacao: 'cancelada', prazo: '2025-01-01' })
  expect(situacaoDoPrazoDaOs(cancelada, HOJE)).toBe('concluida')
  expect(fraseDaOs(cancelada, HOJE)).toBe('Cancelada.')
  expect(desempenhoPorAssistencia([cancelada], HOJE)).toEqual([])
  // The asset is still marked as under repair, but a cancelled order does not cover it, so it is
  // listed as having none.
  expect(resumoDasOs([cancelada], [{ id: 'a1', estado: 'manutencao' }], HOJE)).toMatchObject({
    abertas: [],
    semOs: [{ id: 'a1' }],
  })
})

test('entregar no dia prometido não é atraso; no dia seguinte é', () => {
  const [linha] = desempenhoPorAssistencia(
    [
      feita('2025-03-05T23:30:00-03:00', { prazo: '2025-03-05' }),
      feita('2025-03-06T12:00:00.000Z', { prazo: '2025-03-05', fornecedor: ' oficina  do zéca' }),
    ],
    HOJE,
  )
  // The first delivery is already 6 March in UTC but still the 5th locally, so only the second is
  // late. The repairs took 4 and 5 days, and the mean of 4.5 rounds to 5. The differently typed
  // supplier name joins the same group, which shows the name of its first order.
  expect(linha).toMatchObject({ fornecedor: 'Oficina do Zeca', consertos: 2, atrasadas: 1, diasMedios: 5 })
})

test.each([
  ['dois de três com atraso', { consertos: 3, atrasadas: 2 }, 'Entregou fora do prazo em 2 de 3 consertos.'],
  ['dois de dois ainda não dizem nada', { consertos: 2, atrasadas: 2 }, null],
  ['30% a mais passa', { cobradoCentavos: 130_00 }, null],
  ['um centavo além disso, não', { cobradoCentavos: 130_01 }, 'Cobrou 30% acima do que orçou, no acumulado.'],
  [
    'o prazo vencido vem antes',
    { vencidas: 1, cobradoCentavos: 900_00 },
    '1 conserto(s) com prazo VENCIDO nesta assistência agora.',
  ],
])('%s', (_, mudancas, frase) => {
  // One finished repair is too few for the lateness rule, so the price cases reach the price
  // check. Charging 13000 against 10000 gives 130000 on both sides and passes; 13001 gives 130010
  // and triggers the alert.
  const linha = { fornecedor: 'X', consertos: 1, abertas: 0, vencidas: 0, atrasadas: 0, diasMedios: null }
  expect(alertaDaAssistencia({ ...linha, cobradoCentavos: 0, orcadoCentavos: 100_00, ...mudancas })).toBe(frase)
})

test('a mesma assistência escrita de outro jeito não entra duas vezes, e ganha o telefone que faltava', () => {
  const lista = [{ nome: 'Eletrônica Sol', cnpj: '1' }]
  // The registered name and CNPJ win over the incoming ones; only the missing phone is filled in.
  expect(incluirAssistencia(lista, { nome: ' eletronica  sol ', telefone: '9', cnpj: '2' })).toEqual([
    { nome: 'Eletrônica Sol', telefone: '9', cnpj: '1' },
  ])
  expect(incluirAssistencia(lista, { nome: 'Casa  do Rádio' }).map(({ nome }) => nome)).toEqual([
    'Casa do Rádio',
    'Eletrônica Sol',
  ])
})

test('o bem volta da última ida', () => {
  // Both o1 and o2 are open for a1, and o2 was opened later. The order o3 belongs to another asset
  // and must not be picked.
  const ordens = [ordem(), ordem({ id: 'o2', abertaEm: '2025-03-05T12:00:00.000Z' }), ordem({ id: 'o3', ativoId: 'x' })]
  expect(ordemAbertaDoBem(ordens, 'a1', [])?.id).toBe('o2')
})
