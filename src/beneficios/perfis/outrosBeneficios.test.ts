/*
 * Fixes the expected results for monthly benefits and for the recurring discounts that surround
 * them. Most cases start from one of two sample benefits and a helper that holds the month at
 * 2026-03 with the company outside the PAT, and then change a single condition. Warnings are
 * matched by fragments of their text, so rewording a message can break a case here even when the
 * amounts stay right.
 */
import { expect, test } from 'vitest'
import type { OutroBeneficio } from '../tipos'
import { descontosDoMes, descontosDosMesesSemSalario } from './descontosDoMes'
import { linhasDosOutrosBeneficios, outrosBeneficiosDoMes } from './outrosBeneficios'

/**
 * Comes from a collective agreement, so its discount needs no authorisation in the employee
 * record. The full-month discount is 10% of 20000, that is 2000.
 */
const CESTA: OutroBeneficio = {
  id: 'cesta',
  tipo: 'cesta',
  nome: 'Cesta',
  desde: '2025-01',
  ate: null,
  valorCentavos: 20_000,
  desconto: { modo: 'pct', pct: 10 },
  porAdesao: false,
  proporcional: true,
  origem: { tipo: 'convencao' },
  fornecedor: null,
}
/**
 * Inherits the amount and the 10% discount, but clears the origin, so here the discount does
 * depend on a written authorisation. The supplier's name is what gets matched against discounts
 * already in the record.
 */
const ODONTO: OutroBeneficio = {
  ...CESTA,
  id: 'odonto',
  tipo: 'odonto',
  nome: 'Plano odontológico',
  porAdesao: true,
  proporcional: false,
  origem: null,
  fornecedor: { nome: 'Sorriso Bom' },
}
const adesao = (autorizadoEm: string | null) => ({
  beneficioId: 'odonto',
  tipo: 'odonto',
  de: '2026-01',
  ate: null,
  autorizadoEm,
  por: null,
  em: '',
})
/**
 * The extra fields are spread last, so a case can replace even the profile built from the first
 * argument.
 */
const doMes = (beneficio: OutroBeneficio, func: object = {}, mais: object = {}) =>
  outrosBeneficiosDoMes({ perfil: { outros: [beneficio] }, func, competencia: '2026-03', empresaNoPat: false, ...mais })

// Entering on the 16th leaves 15 thirtieths: 20000 × 15 / 30 = 10000, and 10% of that is 1000.
test.each([
  ['inteiro', {}, 20_000, 2000, 'mensal'],
  ['de quem entrou no dia 16', { admissao: '2026-03-16' }, 10_000, 1000, '15/30 avos'],
])('o mês %s', (_, func, brutoCentavos, descontoCentavos, referencia) =>
  expect(doMes(CESTA, func).itens[0]).toMatchObject({ brutoCentavos, descontoCentavos, referencia }),
)

// Authorisation is compared by month: one signed on the last day of March covers all of March, and
// one from 1 April covers none of it.
test.each([
  ['autorizado no mês', '2026-03-31', 2000],
  ['autorizado só depois', '2026-04-01', 0],
  ['sem autorização', null, 0],
])('desconto %s', (_, dia, desconto) => {
  const { itens, descontos } = doMes(ODONTO, { outrosBeneficios: [adesao(dia)] })
  expect(itens[0]).toMatchObject({ descontoCentavos: desconto, brutoCentavos: 20_000 })
  // A withheld discount produces no row at all, rather than a row worth zero.
  expect(descontos).toHaveLength(desconto ? 1 : 0)
})

// The description has a doubled space and an extra word after the supplier's name and must still
// match. The item stays in the list, with no cost to the company.
test('um plano que a ficha já desconta não se cobra de novo', () => {
  const descontosRecorrentes = [{ descricao: 'Sorriso  Bom família', valorCentavos: 3000 }]
  const { itens, custoEmpresaCentavos } = doMes(ODONTO, {
    outrosBeneficios: [adesao('2026-01-02')],
    descontosRecorrentes,
  })
  expect([itens[0]?.referencia, custoEmpresaCentavos]).toEqual(['já na ficha', 0])
})

// Only an enrolment still in force, in a type that requires enrolling, should raise the warning.
// The basket does not require it, and the third enrolment ended in February.
test.each([
  ['deixou de ter o plano', [{ ...adesao('2026-01-02'), beneficioId: 'outro' }], 1],
  ['só tinha a autorização da cesta', [{ ...adesao('2026-01-02'), beneficioId: 'outra', tipo: 'cesta' }], 0],
  ['já tinha saído do plano', [{ ...adesao('2026-01-02'), beneficioId: 'outro', ate: '2026-02' }], 0],
])('quem trocou de perfil e %s: o desconto não para calado', (_, outrosBeneficios, quantos) => {
  // Tried with no profile and with one offering a similar plan under another id, because the link
  // is made by id and not by type.
  for (const perfil of [null, { outros: [ODONTO] }]) {
    const { avisos } = doMes(ODONTO, { outrosBeneficios }, { perfil })
    expect(avisos).toEqual(
      Array(quantos).fill(expect.stringContaining('Plano odontológico: a ficha aderiu em 01/2026')),
    )
  }
})

// 25% of 20000 is 5000, above the 4000 that 20% allows. The full 5000 must remain, with one
// warning.
test('no PAT, passar de 20% avisa e não corta', () => {
  const cara = { ...CESTA, desconto: { modo: 'pct' as const, pct: 25 } }
  const { itens, avisos } = doMes(cara, {}, { empresaNoPat: true })
  expect([itens[0]?.descontoCentavos, avisos.length]).toEqual([5000, 1])
})

// The negative amount is refused, the first good basket is accepted despite sharing that id, and
// the second is refused as a repeat. That accounts for the two warnings.
test('a ficha mostra também o que a pessoa ainda não tem, e recusa linha torta sem perder as outras', () => {
  const outros = [ODONTO, { ...CESTA, valorCentavos: -1 }, CESTA, CESTA]
  const conta = linhasDosOutrosBeneficios({ perfil: { outros }, func: {}, competencia: '2026-03', empresaNoPat: false })
  expect(conta.linhas.map(({ beneficio, situacao }) => [beneficio.id, situacao])).toEqual([
    ['odonto', 'nao-aderiu'],
    ['cesta', 'entra'],
  ])
  expect(conta.avisos).toHaveLength(2)
})

// April is the third instalment of a discount begun in February, while three instalments from
// January end in March.
test('férias de um mês inteiro levam os descontos dele; a parcela que já acabou não volta', () => {
  const descontosRecorrentes = [
    { descricao: 'Farmácia', valorCentavos: 5000, inicio: '2026-02', parcelas: 3 },
    { descricao: 'Empréstimo', valorCentavos: 9000, inicio: '2026-01', parcelas: 3 },
  ]
  const ficha = { id: 'f', nome: 'Ana', descontosRecorrentes }
  expect(descontosDosMesesSemSalario(ficha, '2026-04-01', '2026-04-30', [])).toEqual([
    { descricao: 'Farmácia (3ª de 3)', valorCentavos: 5000, competencia: '2026-04' },
  ])
  // The period has 30 days but spans two months without covering either of them, so nothing is
  // taken.
  expect(descontosDosMesesSemSalario(ficha, '2026-04-02', '2026-05-01', [])).toEqual([])
})

// The discount is inactive today, but the earlier value was valid until the end of January, so
// January must use the earlier one.
test('férias pagas antes levam o desconto que só para no mês seguinte', () => {
  const farmacia = { descricao: 'Farmácia', valorCentavos: 5000 }
  const ate = { campo: 'descontosRecorrentes', ate: '2027-01-31', valor: [farmacia] }
  const ficha = { id: 'f', nome: 'Ana', descontosRecorrentes: [{ ...farmacia, ativo: false }], anteriores: [ate] }
  expect(descontosDosMesesSemSalario(ficha, '2027-01-02', '2027-01-31', [])).toMatchObject([{ valorCentavos: 5000 }])
})

// 1125 × 11 / 30 = 412.5, which rounds to 413. Rounding the daily 37.5 first would give 418. The
// leaving date is passed only in the request, not in the employee record.
test('os avos se multiplicam antes de dividir, até a saída que ainda não está na ficha', () => {
  const barata = { ...CESTA, valorCentavos: 1125, desconto: { modo: 'fixo' as const, centavos: 1125 } }
  expect(doMes(barata, {}, { desligamentoEm: '2026-03-11' }).itens[0]).toMatchObject({
    brutoCentavos: 413,
    descontoCentavos: 413,
  })
})

// Against pay of 200000, 60000 is exactly 30% and raises nothing, while 70000 is 35%. The null
// entry in the list must be skipped without affecting the total.
test.each([
  ['exatamente 30%', { valorCentavos: 60_000 }, []],
  ['acima de 30%', { valorCentavos: 70_000 }, ['somam 35,0% da remuneração']],
  ['parcelado sem o primeiro mês', { valorCentavos: 5000, parcelas: 3 }, ['"Farmácia" é parcelado']],
  ['sindical sem autorização', { valorCentavos: 5000, sindical: true }, ['sem autorização registrada (Farmácia)']],
])('desconto %s: o aviso nunca o corta', (_, desconto, avisos) => {
  const ficha = { id: 'f', nome: 'Ana', descontosRecorrentes: [null as never, { descricao: 'Farmácia', ...desconto }] }
  expect(descontosDoMes(ficha, '2026-03', 200_000, [])).toMatchObject({
    totalCentavos: desconto.valorCentavos,
    avisos: avisos.map(aviso => expect.stringContaining(aviso)),
  })
})

test.each([
  [true, 'descontoCesta'],
  [false, 'descontoCestaForaDoPat'],
])('a verba da cesta, com a empresa no PAT: %s', (empresaNoPat, verba) =>
  expect(doMes(CESTA, {}, { empresaNoPat }).descontos).toMatchObject([{ verba }]),
)

// The description is 600,000 characters long. The timeout is the real check: matching names must
// not become drastically slower as the text grows.
test('um desconto com uma descrição sem fim lê-se num instante', { timeout: 5_000 }, () => {
  const descontosRecorrentes = [{ descricao: 'plano '.repeat(100_000), valorCentavos: 3000 }]
  const func = { outrosBeneficios: [adesao('2026-01-02')], descontosRecorrentes }
  expect(doMes(ODONTO, func).itens).toHaveLength(1)
})
