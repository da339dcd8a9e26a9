/*
 * Pins down how the record's word, the leaving date and a cancelled hiring combine into the
 * answers for a day or a month. The reference day is passed in wherever the answer depends on it,
 * so results do not change with the real calendar.
 */
import { expect, test } from 'vitest'
import {
  contaNoMes,
  desligadaAte,
  estaAtiva,
  estaAtivaEm,
  estaDesligada,
  normalizarSituacao,
  situacaoNaData,
  ultimoDiaAteHoje,
} from './situacaoDaPessoa'

const SAIDA = '2024-03-15'
const DIAS = ['2024-03-14', SAIDA, '2024-03-16']

// Each row gives the record, whether it is open, and the word expected on the eve, the day itself
// and the day after. With 'Desligado' and a date, the first two days read 'Ativo', because the
// last day still counts as worked.
test.each([
  ['ativa', { status: 'Ativo' }, true, ['Ativo', 'Ativo', 'Ativo']],
  ['de férias', { status: 'Férias' }, true, ['Férias', 'Férias', 'Férias']],
  ['em aviso', { status: 'Ativo', desligamentoEm: SAIDA }, true, ['Ativo', 'Ativo', 'Desligado']],
  ['afastada e em aviso', { status: 'Afastado', desligamentoEm: SAIDA }, true, ['Afastado', 'Afastado', 'Desligado']],
  ['desligada', { status: 'Desligado', desligamentoEm: SAIDA }, false, ['Ativo', 'Ativo', 'Desligado']],
  ['desligada sem data', { status: 'Desligado' }, false, ['Desligado', 'Desligado', 'Desligado']],
])('pessoa %s na véspera, no dia e depois da saída', (_, ficha, aberta, situacoes) => {
  // This one takes no day: a person in notice stays open even though the 16th already reads
  // 'Desligado'.
  expect(estaAtiva(ficha)).toBe(aberta)
  expect(DIAS.map(dia => situacaoNaData(ficha, dia))).toEqual(situacoes)
  expect(DIAS.map(dia => estaAtivaEm(ficha, dia))).toEqual(situacoes.map(situacao => situacao !== 'Desligado'))
  expect(DIAS.map(dia => estaDesligada(ficha, dia))).toEqual(situacoes.map(situacao => situacao === 'Desligado'))
})

test('a contratação cancelada sai do quadro sem ser desligamento', () => {
  const ficha = { status: 'Ativo', contratacaoCancelada: true }
  expect([estaAtiva(ficha), estaAtivaEm(ficha, SAIDA), estaDesligada(ficha, SAIDA)]).toEqual([false, false, false])
  expect(contaNoMes(ficha, '2024-03')).toBe(false)
})

// The two questions differ only on the leaving day itself: one includes it, the other starts the
// day after.
test('quem sai no último dia do ano já está desligado no fechamento dele', () => {
  const ficha = { status: 'Ativo', desligamentoEm: '2024-12-31' }
  expect(desligadaAte(ficha, '2024-12-31')).toBe(true)
  expect(estaDesligada(ficha, '2024-12-31')).toBe(false)
})

// SAIDA stands in as today, making March 2024 the current month: someone dismissed without a date
// counts in February but not in March.
test.each([
  [{ status: 'Ativo' }, '2024-04', true],
  [{ status: 'Ativo', desligamentoEm: SAIDA }, '2024-03', true],
  [{ status: 'Ativo', desligamentoEm: SAIDA }, '2024-04', false],
  [{ status: 'Desligado' }, '2024-02', true],
  [{ status: 'Desligado' }, '2024-03', false],
])('%j conta em %s: %s', (ficha, mes, conta) => expect(contaNoMes(ficha, mes, SAIDA)).toBe(conta))

// Only the beginning of the normalised text is matched, and a text that fits no pattern, or none
// at all, falls back to 'Ativo'.
test.each([
  [' FERIAS ', 'Férias'],
  ['Afastada INSS', 'Afastado'],
  ['Licença maternidade', 'Afastado'],
  ['demitido', 'Desligado'],
  ['Inativo', 'Desligado'],
  [undefined, 'Ativo'],
])('%s é %s', (texto, situacao) => expect(normalizarSituacao(texto)).toBe(situacao))

test.each([
  ['sem saída marcada', {}, SAIDA],
  ['com a saída já passada', { desligamentoEm: '2024-03-10' }, '2024-03-10'],
  ['com a saída mais adiante', { desligamentoEm: '2024-03-20' }, SAIDA],
])('quem se desliga hoje %s', (_, ficha, ultimoDia) => expect(ultimoDiaAteHoje(ficha, SAIDA)).toBe(ultimoDia))
