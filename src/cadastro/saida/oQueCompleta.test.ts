/*
 * Exercises the merging of two records of one person: what the staying record takes from the
 * leaving one, which employment, exit or pay terms would be lost, and which record is proposed to
 * stay. Each table row gives a title for the %s, the records and the expected outcome. Most cases
 * turn on the dates: a contract that ended before the other began is another employment, while
 * overlapping ones count as the same.
 */
import { Instante } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import type { Funcionario } from '../tipos'
import { deveFicar, empregoQueSePerde, pagamentoQueSePerde, saidaQueSePerde } from './comparar'
import { oQueCompleta } from './oQueCompleta'

/**
 * Also used as a creation instant at 15:00 UTC, an hour that falls on the same calendar day in
 * Brazil.
 */
const DIA_2 = '2026-11-02'
const contrato = { admissao: '2024-03-01', salarioCentavos: 210_000, vinculo: 'CLT - Prazo Indeterminado' }
/** O contrato que acabou antes do outro. */
const acabado = { ...contrato, desligamentoEm: '2024-12-20' }
const EMPRESTIMO = { descricao: 'Empréstimo', valorCentavos: 300_00 }
const PLANO = {
  beneficioId: 'plano',
  tipo: 'saude',
  de: '2024-04',
  ate: null,
  autorizadoEm: '2024-04-02',
  por: null,
  em: '',
}

// The result holds only the additions, not the merged record. With tel '21' staying against tel
// '11', cpf '1' and an empty list leaving, tel is already known and the empty list counts as no
// value, so just cpf comes. A bank alone blocks agencia and conta, because the group travels
// whole. For eSocial the staying sexo 'F' is repeated in the result, racaCor is added, and
// categoria stays out because the exit of 2024-12-20 precedes the admission of 2025-01-02.
test.each<[string, Partial<Funcionario>, Partial<Funcionario>, Partial<Funcionario>]>([
  ['o que falta vem da outra', { tel: '21' }, { tel: '11', cpf: '1', filhosSalarioFamilia: [] }, { cpf: '1' }],
  ['a situação é de cada ficha', {}, { status: 'Desligado', desligamentoEm: '2024-05-01', demo: true }, {}],
  ['a conta vem inteira ou não vem', { banco: '341' }, { banco: '001', agencia: '1', conta: '2' }, {}],
  ['o almoço da outra não muda o que já se desconta', { almocoAutomatico: true }, { almocoAutomaticoMin: 30 }, {}],
  ['o contrato de uma ficha sem admissão vem da outra', { vinculo: '' }, contrato, contrato],
  [
    'o empréstimo e o plano de outro contrato não se descontam neste',
    { admissao: '2025-01-02' },
    { ...acabado, descontosRecorrentes: [EMPRESTIMO], outrosBeneficios: [PLANO] },
    {},
  ],
  [
    'dois contratos por acabar são um só, e o plano continua a descontar-se',
    { admissao: '2026-10-01', salarioCentavos: 220_000 },
    { ...contrato, outrosBeneficios: [PLANO], pontoDesde: DIA_2 },
    { vinculo: contrato.vinculo, outrosBeneficios: [PLANO] },
  ],
  ['os do mesmo contrato, sim', contrato, { ...contrato, outrosBeneficios: [PLANO] }, { outrosBeneficios: [PLANO] }],
  ['o salário de outro contrato não serve', { admissao: '2025-01-02' }, acabado, {}],
  [
    'o ponto conta desde a primeira das fichas',
    { pontoDesde: '2026-11-20' },
    { pontoDesde: DIA_2 },
    { pontoDesde: DIA_2 },
  ],
  [
    'mesmo a que só diz quando foi criada',
    { criadoEm: Instante.deData(new Date(`${DIA_2}T15:00:00Z`)) },
    { pontoDesde: '2026-11-20' },
    {},
  ],
  ['o de outro contrato, não', { ...acabado, pontoDesde: '2026-11-20' }, { admissao: DIA_2, pontoDesde: DIA_2 }, {}],
  [
    'o que acabou numa data não volta',
    { anteriores: [{ campo: 'pensaoAlimenticiaCentavos', ate: '2026-11-30', valor: 50_000 }] },
    { pensaoAlimenticiaCentavos: 50_000, insalubridadePct: 20 },
    { insalubridadePct: 20 },
  ],
  [
    'o eSocial completa-se campo a campo',
    { admissao: '2025-01-02', esocial: { sexo: 'F' } },
    { ...acabado, esocial: { sexo: 'M', racaCor: '3', categoria: '101' } },
    { esocial: { sexo: 'F', racaCor: '3' } },
  ],
])('%s', (_, fica, sai, completa) => expect(oQueCompleta(fica, sai)).toEqual(completa))

// With 400 staying, a history that says 300 contradicts it and is refused, and the salary is
// already known, so nothing comes. With 300 on both sides the history agrees and is the one thing
// added.
test('o histórico do contrato só vem da ficha que sai quando não desmente o salário da que fica', () => {
  const aumento = { aPartirDe: '2024-03-01', muda: { salarioCentavos: 300 }, antes: {}, motivo: 'lei', em: '' }
  const sai = { salarioCentavos: 300, vigenciasContratuais: [aumento] }
  expect(oQueCompleta({ salarioCentavos: 400 }, sai)).toEqual({})
  expect(oQueCompleta({ salarioCentavos: 300 }, sai)).toEqual({ vigenciasContratuais: [aumento] })
})

test.each([
  ['o emprego de antes', { desligamentoEm: '2025-12-05' }, '2025-12-05'],
  ['a mesma pessoa, ainda a trabalhar', {}, null],
  ['as diárias de antes', { desligamentoEm: '2025-12-05', vinculo: 'Freelancer' }, null],
])('juntar à ficha nova a que guardava %s: o que se perde é o emprego', (_, sai, dia) => {
  // The admission doubles as the id, which keeps the two records distinct. The row's fields are
  // laid over the older one alone, so its exit of 2025-12-05 falls before the new admission of
  // 2026-02-02.
  const [antiga, nova] = ['2023-01-02', '2026-02-02'].map(admissao => ({ id: admissao, nome: 'Ana', admissao }))
  expect(empregoQueSePerde({ ...antiga!, ...sai }, nova!)).toBe(dia)
})

// The leaving record runs from 2024-03-01 to 2026-12-05. An admission on 2026-10-01 falls inside
// that span, so it is the same employment and the exit must be announced; one on 2026-12-20 falls
// after it, so nothing is lost. Null also covers an exit already known.
test.each<[string, Partial<Funcionario>, Partial<Funcionario>, string | null]>([
  ['aberta e sem admissão, fica com o emprego sem a saída', {}, {}, '2026-12-05'],
  ['do mesmo emprego, não sabe da saída', {}, { admissao: '2024-03-01' }, '2026-12-05'],
  ['do mesmo emprego, já a tem', {}, { admissao: '2024-03-01', desligamentoEm: '2026-12-05' }, null],
  ['se escreveu outra vez, ainda antes da saída, não sabe dela', {}, { admissao: '2026-10-01' }, '2026-12-05'],
  ['é de outro emprego', {}, { admissao: '2026-12-20' }, null],
  ['recebe uma repetida sem emprego, que só se fechou', { admissao: '' }, { admissao: '2024-03-01' }, null],
])('a ficha que fica %s: a saída que se perde diz-se antes', (_, sai, fica, dia) => {
  const ana: Funcionario = { id: 'a', nome: 'Ana', status: 'Ativo' }
  const saiu: Funcionario = { ...ana, status: 'Desligado', admissao: '2024-03-01', desligamentoEm: '2026-12-05' }
  expect(saidaQueSePerde({ ...saiu, ...sai }, { ...ana, ...fica })).toBe(dia)
})

const CONTA = { banco: '341', agencia: '0001', conta: '12345-6' }
// The same account sits on both sides where another difference is being tested, so that it adds no
// sentence of its own. The salary pattern fixes the order, the lost 3.300,00 before the kept
// 3.000,00, and leaves the wording free. A term the staying record lacks is not lost, since
// oQueCompleta brings it over.
test.each<[string, Partial<Funcionario>, Partial<Funcionario>, string[]]>([
  [
    'o aumento dado na ficha que sai',
    { salarioCentavos: 330_000, ...CONTA },
    { salarioCentavos: 300_000, ...CONTA },
    [expect.stringMatching(/3\.300,00.*3\.000,00/)],
  ],
  ['a conta nova, que só a ficha que sai tem', { ...CONTA, conta: '9' }, CONTA, ['a conta bancária']],
  [
    'a admissão dos anos de antes',
    { admissao: '2019-03-04', ...CONTA },
    { admissao: '2026-10-01', ...CONTA },
    ['a admissão de 04/03/2019 (continua a de 01/10/2026: por ela se contam as férias, o 13º e a rescisão)'],
  ],
  ['nada, da admissão mais nova', { admissao: '2026-10-01' }, { admissao: '2019-03-04' }, []],
  ['nada, quando a ficha que fica não o dizia', { salarioCentavos: 330_000, ...CONTA }, {}, []],
  [
    'nada, de outro emprego',
    { salarioCentavos: 1, admissao: '2023-01-02', desligamentoEm: '2025-12-05' },
    { salarioCentavos: 2, admissao: '2026-02-02' },
    [],
  ],
])('juntar não troca o que se paga: diz-se antes %s', (_, sai, fica, dito) => {
  const ana = { id: 'a', nome: 'Ana' }
  expect(pagamentoQueSePerde({ ...ana, ...sai }, { ...ana, ...fica })).toEqual(dito)
})

// True means the first record stays. An exit on 2026-12-31 overlaps the admission of 2026-10-01,
// so the earlier admission wins; an exit on 2026-09-30 makes two employments, and the later one
// wins. Being open outweighs the earlier admission.
test.each<[string, Partial<Funcionario>, Partial<Funcionario>, boolean]>([
  ['a da primeira admissão', { admissao: '2019-03-04' }, { admissao: '2026-10-01' }, true],
  [
    'a da primeira admissão, também de aviso dado',
    { admissao: '2019-03-04', desligamentoEm: '2026-12-31' },
    { admissao: '2026-10-01' },
    true,
  ],
  ['a que está aberta', { admissao: '2026-10-01' }, { admissao: '2019-03-04', status: 'Desligado' }, true],
  [
    'a outra, de um emprego depois deste',
    { admissao: '2019-03-04', desligamentoEm: '2026-09-30' },
    { admissao: '2026-10-01' },
    false,
  ],
  [
    'a outra, do emprego que veio a seguir ao estágio',
    { admissao: '2025-02-03', vinculo: 'Estágio' },
    { admissao: '2026-10-01' },
    false,
  ],
])('das duas fichas, propõe-se que fique %s', (_, ficha, outra, fica) => {
  const ana: Funcionario = { id: 'a', nome: 'Ana', status: 'Ativo' }
  expect(deveFicar({ ...ana, ...ficha }, { ...ana, ...outra })).toBe(fica)
})
