/*
 * Checks which sentences come out when a contract changes after some of its months were invoiced.
 * Each case builds the contract before and after, usually through comAMudanca, and hands both to
 * porAcertarNosFaturados with a set of invoices. The sums in the expected texts follow from a
 * month worth 40,000.00 and a February cut in half by the end of the term. The later tests isolate
 * change of client or company, months split over several invoices, credit notes and extra charges.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { expect, test } from 'vitest'
import type { Contrato, Fatura } from '../tipos'
import { avisoDoMesEmParte, comAMudanca, porAcertarNosFaturados } from './mesCobrado'

/**
 * The term ends on 14 February 2027, so that month is worth 14 of 28 days: 20,000.00. Many of the
 * sums below depend on this half month.
 */
const CONTRATO: Contrato = {
  id: 'k',
  numero: 'CT-1',
  clienteId: 'c',
  status: 'Ativo',
  valorMensalCentavos: 40_000_00,
  vigenciaInicio: '2026-01-01',
  vigenciaFim: '2027-02-14',
}
const fatura = (competencia: string, valorCentavos: number, campos: Partial<Fatura> = {}): Fatura => ({
  id: competencia,
  status: 'Emitida',
  clienteId: 'c',
  contratoId: 'k',
  competencia,
  valorCentavos,
  ...campos,
})
/**
 * Out of order on purpose for the sort by month. The extra January charge and the forecast March
 * invoice must not enter the money sums, and November, issued at 39,000.00, shows that a month
 * whose contract value did not change is left alone.
 */
const FATURAS = [
  fatura('2026-12', 40_000_00),
  fatura('2027-02', 20_000_00),
  fatura('2027-01', 40_000_00),
  fatura('2027-01', 40_000_00, { id: 'extra', adicional: true }),
  fatura('2026-11', 39_000_00),
  fatura('2027-03', 40_000_00, { status: 'Prevista' }),
]
/**
 * A credit of 10,000.00, which equals what January is overcharged when the monthly value drops to
 * 30,000.00.
 */
const ABATIDO = [
  { id: 'n', seq: 1, em: '', por: '', motivo: '', descricao: '', competencia: '', valorCentavos: 10_000_00 },
]
/**
 * Today is fixed at 5 March 2027, so a change from January or February is told late and one from
 * March touches no issued month.
 */
const comValor = (valorMensalCentavos: number, desde: string) =>
  comAMudanca(CONTRATO, { valorMensalCentavos }, desde, '2027-03-05')
const comEstado = (contrato: Contrato, status: Contrato['status'], desde: string) =>
  comAMudanca(contrato, { status }, desde, '2027-03-05')

// The optional last item alters the January invoice alone. Raising to 42,400.00 adds 2,400.00 in
// January and 1,200.00 in half of February, hence 3,600.00. If January already went out at the new
// value, 1,200.00 remains; if it went out for less, was credited or was contested, it moves to the
// sentence that asks to check with the client.
test.each<[string, Contrato, RegExp | null, Partial<Fatura>?]>([
  [
    'o aumento que vale de meses já faturados',
    comValor(42_400_00, '2027-01-01'),
    /^01\/2027 e 02\/2027 já saíram pelo valor de antes: faltam .*3\.600,00\. Cobre-os como faturamento adicional\.$/,
  ],
  ['a vigência prorrogada', { ...CONTRATO, vigenciaFim: '2027-12-31' }, /^02\/2027 já saiu .*faltam .*20\.000,00/],
  [
    'o fim que recuou para dezembro',
    { ...CONTRATO, vigenciaFim: '2026-12-31' },
    /^01\/2027 e 02\/2027 já saíram .*60\.000,00 a mais: abata-os/,
  ],
  [
    'a suspensão dita tarde',
    comEstado(CONTRATO, 'Suspenso', '2027-01-01'),
    /^01\/2027 e 02\/2027 .*60\.000,00 a mais: abata-os/,
  ],
  [
    'a suspensão de um mês só',
    comEstado(comEstado(CONTRATO, 'Suspenso', '2027-01-01'), 'Ativo', '2027-02-01'),
    /^01\/2027 já saiu .*40\.000,00 a mais: abata-os/,
  ],
  ['a suspensão daqui em diante', comEstado(CONTRATO, 'Suspenso', '2027-03-01'), null],
  ['o aumento que só vale daqui em diante', comValor(42_400_00, '2027-03-01'), null],
  ['o valor que baixou', comValor(30_000_00, '2027-01-01'), /^01\/2027 e 02\/2027 .*15\.000,00 a mais/],
  [
    'o aumento de um mês que já saiu por ele',
    comValor(42_400_00, '2027-01-01'),
    /^02\/2027 já saiu .*1\.200,00\. Cobre-os.*mo faturamento adicional\.$/,
    { valorCentavos: 42_400_00 },
  ],
  [
    'o aumento de um mês que saiu por menos',
    comValor(42_400_00, '2027-01-01'),
    /^02\/2027 já saiu .*1\.200,00\. .* 01\/2027 não se cobrou, .* nele\.$/,
    { valorCentavos: 38_000_00 },
  ],
  [
    'o aumento de um mês em que se abateu',
    comValor(42_400_00, '2027-01-01'),
    /^02\/2027 já saiu .*1\.200,00\. .* 01\/2027 não se cobrou, ou não se aceitou/,
    { notasCredito: ABATIDO },
  ],
  [
    'o aumento de um mês que o cliente contestou',
    comValor(42_400_00, '2027-01-01'),
    /^02\/2027 já saiu .*1\.200,00\. .* 01\/2027 não se cobrou, ou não se aceitou/,
    { contestacao: { em: '', por: '', motivo: '', valorCentavos: null } },
  ],
])('o que fica por acertar com %s', (_, depois, frase, janeiro = {}) => {
  // Matches by id, not by month, so the extra January charge keeps its own fields.
  const faturas = FATURAS.map(uma => (uma.id === '2027-01' ? { ...uma, ...janeiro } : uma))
  const dito = porAcertarNosFaturados(CONTRATO, depois, faturas).join(' ')
  // A null phrase means silence: no sentence at all may come out.
  if (frase) expect(dito).toMatch(frase)
  else expect(dito).toBe('')
})

test('suspender, ou voltar, diz que o mês se conta inteiro, e onde se acertam os outros dias', () => {
  expect(avisoDoMesEmParte('Suspenso', '2027-01-01')).toMatch(
    /^01\/2027 não se cobra, nem os dias .* fatura de 01\/2027/,
  )
  expect(avisoDoMesEmParte('Ativo', '2027-02-01')).toMatch(/^02\/2027 cobra-se inteiro\./)
})

// The invoice's own client decides who pays. From December the month rises by 4,000.00: 'c' owes
// that for December, and 'd' owes 4,000.00 for January plus 2,000.00 for half of February.
test('o aumento dito depois de o contrato passar a outro cliente cobra-se a cada um pelos meses dele', () => {
  const passou = comAMudanca(CONTRATO, { clienteId: 'd' }, '2027-01-01', '2027-03-05')
  const depois = comAMudanca(passou, { valorMensalCentavos: 44_000_00 }, '2026-12-01', '2027-03-05')
  // Months written as year-month compare correctly as text, so this hands January onwards to 'd'.
  const faturas = FATURAS.map(uma => (uma.competencia! > '2026-12' ? { ...uma, clienteId: 'd' } : uma))
  const clientes = ['c', 'd'].map(id => ({ id, nome: id === 'c' ? 'Bosque' : 'Aurora' }))
  expect(porAcertarNosFaturados(passou, depois, faturas, clientes)).toEqual([
    expect.stringMatching(/^12\/2026 já saiu .*faltam .*4\.000,00\. Cobre-os a Bosque como/),
    expect.stringMatching(/^01\/2027 e 02\/2027 já saíram .*faltam .*6\.000,00\. Cobre-os a Aurora como/),
  ])
})

// The term ended in January, yet April was invoiced whole at 40,000.00. Its difference is the full
// 2,400.00, with no cut for the expired term.
test('o mês que se faturou depois de a vigência vencer também se acerta com o aumento', () => {
  const [era, sera] = [CONTRATO, comValor(42_400_00, '2027-04-01')].map(um => ({ ...um, vigenciaFim: '2027-01-31' }))
  expect(porAcertarNosFaturados(era!, sera!, [fatura('2027-04', 40_000_00)])).toEqual([
    expect.stringMatching(/^04\/2027 já saiu pelo valor de antes: faltam .*2\.400,00/),
  ])
})

// Two halves of 20,000.00 add up to the old value, so the month counts as issued in full. The
// difference is 2,400.00 once, not once per invoice.
test('o mês que saiu em duas faturas é um só, e falta-lhe o mesmo', () => {
  const metades = ['matriz', 'filial'].map(id => fatura('2027-01', 20_000_00, { id }))
  expect(porAcertarNosFaturados(CONTRATO, comValor(42_400_00, '2027-01-01'), metades)).toEqual([
    expect.stringMatching(/^01\/2027 já saiu pelo valor de antes: faltam .*2\.400,00/),
  ])
})

// At 30,000.00, January is 10,000.00 over and February 5,000.00. The credit cancels January's
// part, which then leaves the sentence. Unlike with a raise, a credit here does not put the month
// in doubt: it is simply subtracted.
test.each<[string, Partial<Fatura>, RegExp]>([
  ['', {}, /^01\/2027 e 02\/2027 já saíram pelo valor de antes, .*15\.000,00 a mais: abata-os/],
  [
    ', menos o que já se abateu',
    { notasCredito: ABATIDO },
    /^02\/2027 já saiu pelo valor de antes, .*5\.000,00 a mais/,
  ],
])('o que se cobrou a mais com o valor que baixou%s', (_, campos, frase) => {
  const faturas = FATURAS.map(uma => (uma.id === '2027-01' ? { ...uma, ...campos } : uma))
  expect(porAcertarNosFaturados(CONTRATO, comValor(30_000_00, '2027-01-01'), faturas)).toEqual([
    expect.stringMatching(frase),
  ])
})

// Amounts stay equal, so the one sentence expected is about the holder. With SEMPRE the change
// reaches back over all four issued months, November included, since its amount plays no part
// here.
test.each<[string, Partial<Contrato>, string, string | null]>([
  ['a outro cliente em janeiro', { clienteId: 'd' }, '2027-01-01', '01/2027 e 02/2027 já saíram'],
  ['a outra empresa em fevereiro', { empresaId: 'f' }, '2027-02-01', '02/2027 já saiu'],
  ['a outro cliente daqui em diante', { clienteId: 'd' }, '2027-03-01', null],
  ['e foi sempre de outro', { clienteId: 'd' }, SEMPRE, '11/2026, 12/2026, 01/2027 e 02/2027 já saíram'],
])('diz-se tarde que o contrato passou %s: que faturas emitidas são de quem o tinha', (_, mudanca, desde, meses) => {
  // Contract and invoices both name company 'e', because an invoice counts as the former holder's
  // when it matches what the contract said in that month.
  const era = { ...CONTRATO, empresaId: 'e' }
  const faturas = FATURAS.map(uma => ({ ...uma, empresaId: 'e' }))
  const dito = porAcertarNosFaturados(era, comAMudanca(era, mudanca, desde, '2027-03-05'), faturas)
  expect(dito).toEqual(meses ? [expect.stringContaining(`${meses} em nome do anterior: cancele`)] : [])
})

// An extra charge is left out of the money sums, so the length counts the holder's sentence alone.
// With a postoId it follows the contract to the new client; without one it stays with the client
// it was issued to.
test.each([
  ['que diz o posto era de quem o tinha', 'p', 1],
  ['que não o diz fica com quem a pediu', undefined, 0],
])('dito tarde que o contrato passou a outro, a cobrança a mais já emitida %s', (_, postoId, quantas) => {
  const passou = comAMudanca(CONTRATO, { clienteId: 'd' }, '2027-01-01', '2027-03-05')
  const aMais = fatura('2027-01', 800_00, { adicional: true, postoId })
  expect(porAcertarNosFaturados(CONTRATO, passou, [aMais])).toHaveLength(quantas)
})
