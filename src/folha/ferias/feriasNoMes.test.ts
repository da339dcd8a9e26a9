/*
 * Follows one receipt from payment to its declaration in two months. The holidays start on 22
 * January with 20 days taken and 10 sold, so ten days fall in each month. `doMes` turns the record
 * into the month's receipt and `declarar` turns that into declared items, with optional overrides
 * to break one field at a time. The last two tests check which rubric is in force for a verba in a
 * given month.
 */
import { expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import type { PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { ReciboDeFeriasDoMes } from '../calculo/tipos'
import { codigosDasVerbas } from '../contracheques/codigosDasVerbas'
import { rubricasPorVerba } from '../rubricasPorVerba'
import { itensDasFeriasNoMes } from './itensDasFerias'
import { reciboDeFerias, valoresCongeladosDasFerias } from './recibo'
import { recibosDeFeriasDoMes } from './recibosDoMes'

const PROGRAMADAS = {
  id: 'f1',
  inicio: '2026-01-22',
  diasGozados: 20,
  diasAbono: 10,
  adiantar13: true,
  status: 'Programada',
} as Ferias
/**
 * Worked amounts: 300_000 a month gives 200_000 for the days, 100_000 for the sold ones and
 * 100_000 of third. The 13th advance is half of 270_000, without the average.
 */
const recibo = reciboDeFerias(
  {
    ...PROGRAMADAS,
    remuneracaoBaseCentavos: 270_000,
    mediaVariaveisCentavos: 30_000,
    inicioISO: '2026-01-22',
    dependentesIrrf: 0,
    descontos: [{ descricao: 'Empréstimo', valorCentavos: 10_000 }],
  },
  fonteDaBase(),
)
/**
 * Carries the frozen amounts, so the later salary must not reach it.
 */
const PAGAS: Ferias = {
  ...PROGRAMADAS,
  status: 'Paga',
  pagoEm: '2026-01-20',
  valores: valoresCongeladosDasFerias(recibo, 270_000, 30_000),
}
/**
 * The salary is doubled on purpose: a paid receipt that was recalculated would show up at once in
 * the amounts.
 */
const DEPOIS_DO_AUMENTO = {
  remuneracaoBaseCentavos: 600_000,
  dependentesIrrf: 0,
  funcionario: {} as Funcionario,
  perfis: [],
}

const doMes = (ferias: Ferias, mes: string) =>
  recibosDeFeriasDoMes([ferias], mes, DEPOIS_DO_AUMENTO, fonteDaBase()).recibos[0]

/**
 * `mais` is applied after the month's receipt is built, so it can create combinations that the
 * calculation itself would not give.
 */
function declarar(mes: string, mais: Partial<ReciboDeFeriasDoMes> = {}) {
  const pendencias: PendenciaDoEvento[] = []
  const demonstrativo = itensDasFeriasNoMes({ ...doMes(PAGAS, mes)!, ...mais }, mes, 'ana', pendencias)
  const itens = demonstrativo?.itens.map(({ verba, vrRubrCentavos, qtdRubr }) => [verba, vrRubrCentavos, qtdRubr])
  return { ...demonstrativo, itens, pendencias: pendencias.map(({ chave }) => chave) }
}

test('as pagas valem pelo que se pagou; as programadas, pelo salário de agora; as canceladas, nada', () => {
  // The base of 266_667 is odd, so one month gets 133_334 and the other 133_333.
  expect(doMes(PAGAS, '2026-02')).toMatchObject({
    estimativa: false,
    comecaNoMes: false,
    diasNoMes: 10,
    baseInssNoMesCentavos: 133_333,
  })
  // Twenty days of the new 600_000 give 400_000; the frozen receipt has 200_000.
  expect(doMes(PROGRAMADAS, '2026-01')).toMatchObject({ estimativa: true, comecaNoMes: true, feriasCentavos: 400_000 })
  expect([doMes(PAGAS, '2026-03'), doMes({ ...PAGAS, status: 'Cancelada' }, '2026-01')]).toEqual([undefined, undefined])
})

test('o mês do início declara o recibo inteiro, e o seguinte desconta o que foi adiantado', () => {
  const janeiro = declarar('2026-01')
  const fevereiro = declarar('2026-02')
  expect(janeiro).toMatchObject({
    liquidoCentavos: recibo.liquidoCentavos,
    pendencias: [],
    ideDmDev: fevereiro.ideDmDev,
  })
  // January's third is 66_667 × 10 / 20, rounded to 33_334, which leaves 100_000 for the days. The
  // advance is 266_667 − 133_334, and the sold days carry their own third of 33_333.
  expect(janeiro.itens).toEqual([
    ['ferias', 100_000, 10],
    ['tercoFerias', 33_334, null],
    ['inssFerias', 10_000, null],
    ['adiantamentoFerias', 133_333, 10],
    ['provisaoInssFerias', 10_000, null],
    ['abonoFerias', 133_333, null],
    ['adiantamentoDecimo', 135_000, null],
    ['descontoRecorrente', 10_000, null],
  ])
  expect(fevereiro).toMatchObject({ liquidoCentavos: 0, pendencias: [] })
  // The discount is the month's base less its INSS, 133_333 − 10_000, which brings the month to
  // zero.
  expect(fevereiro.itens?.at(-1)).toEqual(['descontoAdiantamentoFerias', 123_333, null])
})

// The last column says whether items still come out. A third of 100 is below the 33_333 owed on
// the sold days, and an INSS of 1 is below January's own 10_000, so neither can be split.
test.each([
  [{ estimativa: true }, 'folha.ferias_estimativa', true],
  [{ liquidoCentavos: recibo.liquidoCentavos + 1 }, 'folha.ferias_soma_nao_fecha', true],
  [{ pagoEm: null }, 'ferias.dia_do_pagamento_presumido', true],
  [{ pagoEm: '2026-02-02' }, 'ferias.pago_depois_do_inicio', true],
  [{ tercoCentavos: 100 }, 'folha.ferias_ilegivel', false],
  [{ inssCentavos: Number.NaN }, 'folha.ferias_ilegivel', false],
  [{ inssCentavos: 1 }, 'folha.ferias_parte_maior_que_recibo', false],
])('o recibo com %o deixa a pendência %s', (mais, chave, sai) => {
  const { pendencias, itens } = declarar('2026-01', mais)
  expect([pendencias, !!itens]).toEqual([[chave], sai])
})

test('a rubrica de um mês tem o começo e a incidência de então, e a ligação de agora', () => {
  const era = (campo: string, valor: string) => ({ campo, ate: '2026-12-31', valor })
  const rubrica = {
    id: '100',
    tipo: 'rubrica',
    empresaId: 'e',
    codigo: '100',
    iniValid: '2027-01',
    dados: { codRubr: '100', ideTabRubr: 'T', verba: 'salario', codIncCP: '00' },
    anteriores: [era('iniValid', '2025-01'), era('dados.codIncCP', '11')],
  }
  // In December 2024 the rubric had not begun, since its earlier start was 2025-01. The older
  // incidence holds through 2026-12-31 and the current one from January.
  const incidencias = ['2024-12', '2026-12', '2027-01'].map(
    mes => rubricasPorVerba([rubrica], mes).porVerba.get('salario')?.codIncCP,
  )
  expect(incidencias).toEqual([undefined, '11', '00'])
  expect(codigosDasVerbas([rubrica], 'e', '2026-12', '2027-01-05T12:00:00.000Z').get('salario')).toBe('100')
})

test('de duas rubricas em vigor para a mesma verba fica a primeira, com pendência', () => {
  const rubrica = (codRubr: string, fimValid?: string) => ({
    id: codRubr,
    tipo: 'rubrica',
    empresaId: 'e',
    codigo: codRubr,
    iniValid: '2025-01',
    fimValid,
    dados: { codRubr, ideTabRubr: 'T', verba: 'ferias' },
  })
  const { porVerba, porCodigo, pendencias } = rubricasPorVerba(
    [rubrica('100', '2025-12'), rubrica('101'), rubrica('101'), rubrica('102')],
    '2026-01',
  )
  // Code 100 ended in December and is out. The repeated 101 is the same rubric and raises nothing;
  // 102 is the real second claimant.
  expect([porVerba.get('ferias')?.codRubr, ...porCodigo.keys()]).toEqual(['101', 'T|101', 'T|102'])
  expect(pendencias.map(({ chave }) => chave)).toEqual(['rubrica.verba_repetida.ferias'])
})
