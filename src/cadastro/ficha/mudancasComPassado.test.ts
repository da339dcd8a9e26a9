/*
 * Checks how an edit to an employee's record becomes a list of changes with a past, which starting
 * date each one suggests, and which dates are refused or warned about. Most tests pass ANA and the
 * new fields through mudancasComPassado and hand the contrato or beneficios list to the function
 * under test. Others store the old value with registrarAnterior and read the record back through
 * naData, to see what earlier months still say.
 */
import { camposLembrados, registrarAnterior, SEMPRE } from '@nuvem/comum/anteriores'
import type { DadosCrus } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import { fichaMarca } from '@/beneficios/compraDeBeneficio'
import { naData } from '@/data/passado/passado'
import { LEMBRADOS_DA_FICHA } from '../lembrados'
import type { Funcionario } from '../tipos'
import {
  avisoDoAcertoPorFazer,
  comAsDatas,
  dataDaResposta,
  desdeQuandoDaParte,
  erroDeVoltarADiaria,
  erroDoDiaPorVir,
  mudancasComPassado,
  oQueValia,
} from './mudancasComPassado'

/**
 * The start month is 2026-10; de, ate, motivo, por and em are left out when two exceptions are
 * compared by value, so here only vrValorDiaCentavos counts.
 */
const excecao = { de: '2026-10', motivo: 'Viagens', vrValorDiaCentavos: 3000, por: 'rh', em: '1' }
/**
 * usaVA, usaVT and vinculo are left unset on purpose: several tests below depend on how a blank is
 * read.
 */
const ANA: Funcionario = { id: 'ana', nome: 'Ana', admissao: '2024-03-01', usaVR: true, beneficioExcecao: excecao }

// Values are compared before the start month. Adding ate leaves 3000 equal to 3000, so the answer
// is SEMPRE; going to 4000 with de moved to 2026-12 gives the first of that month; 4000 with de
// unchanged gives null. An answer drawn from the admission date would win over all of these, so
// the rows also need ANA's to give none.
test.each<[string, DadosCrus, string | null]>([
  ['a exceção trocada diz de que mês vale', { ...excecao, de: '2026-12', vrValorDiaCentavos: 4000 }, '2026-12-01'],
  ['a que só ganha um fim já traz as datas dela', { ...excecao, ate: '2026-11', em: '2' }, SEMPRE],
  ['do valor trocado no mesmo mês, só a pessoa sabe', { ...excecao, vrValorDiaCentavos: 4000 }, null],
])('%s', (_, beneficioExcecao, desde) =>
  expect(desdeQuandoDaParte(ANA, mudancasComPassado(ANA, { beneficioExcecao }).beneficios)).toBe(desde),
)

// Only the active flag and the amount of each discount are compared, and a missing ativo counts as
// active. Adding autorizadoEm keeps both, hence SEMPRE; ativo false differs, hence null, and the
// person must give the month.
test('a autorização que faltava ao desconto de todo mês diz como já era; encerrá-lo tem um mês', () => {
  const desconto = { descricao: 'Sindicato', valorCentavos: 40_00, sindical: true }
  const ficha = { ...ANA, descontosRecorrentes: [desconto] }
  const desde = (mudanca: object) =>
    desdeQuandoDaParte(
      ficha,
      mudancasComPassado(ficha, { descontosRecorrentes: [{ ...desconto, ...mudanca }] }).contrato,
    )
  expect([desde({ autorizadoEm: '2026-01-05' }), desde({ ativo: false })]).toEqual([SEMPRE, null])
})

// The second closing takes effect before the first one, so the stored past has to be kept per
// discount and not as one whole list.
test('cada desconto para no seu mês: encerrar um antes não deixa de descontar o que para depois', () => {
  const eles = ['Empréstimo', 'Sindicato'].map(descricao => ({ descricao, valorCentavos: 40_00 }))
  const [emprestimo, sindicato] = eles.map(desconto => ({ ...desconto, ativo: false }))
  const lembrado = camposLembrados(LEMBRADOS_DA_FICHA).find(({ campo }) => campo === 'descontosRecorrentes')!
  const passos = [eles, [emprestimo, eles[1]], [emprestimo, sindicato]]
  // Step 0 closes the loan from January 2027, and step 1 closes the union fee from December 2026,
  // each going from passos[i] to passos[i + 1].
  const anteriores = ['2027-01-01', '2026-12-01'].reduce(
    (passado, valeDesde, i) =>
      registrarAnterior(passado, { ...lembrado, era: passos[i], agora: passos[i + 1], valeDesde, hoje: '2026-12-29' }),
    [] as ReturnType<typeof registrarAnterior>,
  )
  const ficha = { ...ANA, descontosRecorrentes: passos[2] as typeof eles, anteriores }
  const noMes = (dia: string) => naData(ficha, dia).descontosRecorrentes
  // December expects the loan still active beside the closed union fee, a pair that appears in
  // none of the three passos.
  expect(['2026-11-30', '2026-12-31', '2027-01-31'].map(noMes)).toEqual([eles, [eles[0], sindicato], passos[2]])
})

test('só é mudança o que já dizia outra coisa', () => {
  // Only insalubridadePct is reported: nome is not a remembered field, vinculo is being filled in
  // for the first time, and usaVR already was true.
  const mudancas = mudancasComPassado(ANA, { nome: 'Bia', vinculo: 'Estágio', insalubridadePct: 20, usaVR: true })
  expect(mudancas).toMatchObject({ contrato: [{ campo: 'insalubridadePct' }], beneficios: [] })
  // A single line gives its old value without the label, and the dash of a blank is read as nada.
  expect(oQueValia(mudancas.contrato)).toBe('nada')
})

test('de quem só dizia do vale-refeição, tirar o vale-alimentação é mudar, e não mexe nos meses de antes', () => {
  // A blank usaVA follows usaVR, which is true for ANA, so answering true changes nothing, while
  // false goes from Sim to no.
  expect(mudancasComPassado(ANA, { usaVA: true }).beneficios).toEqual([])
  const [mudanca] = mudancasComPassado(ANA, { usaVA: false }).beneficios
  expect(oQueValia([mudanca!])).toBe('Sim')
  const { usaVA: emBranco } = LEMBRADOS_DA_FICHA.porMes
  // era is the blank as it was stored, not the true inferred from it; emBranco is what lets the
  // earlier months still read as receiving.
  const tirado = { campo: 'usaVA', era: undefined, agora: false, porMes: true, emBranco, hoje: '2026-12-28' }
  const ficha = { ...ANA, usaVA: false, anteriores: registrarAnterior([], tirado) }
  // Without valeDesde the change counts from the month of hoje, so December is already without it
  // and November keeps it.
  expect(['2026-11-30', '2026-12-31'].map(dia => fichaMarca(naData(ficha, dia), 'VA'))).toEqual([true, false])
})

// Unlike usaVA, a blank usaVT does not follow usaVR: it reads as not receiving, although ANA has
// the meal voucher.
test('quem nunca disse do vale-transporte não o recebia: passar a recebê-lo não o desconta nos meses de antes', () => {
  const [mudanca] = mudancasComPassado(ANA, { usaVT: true }).beneficios
  expect(mudanca?.campo).toBe('usaVT')
  const { usaVT: emBranco } = LEMBRADOS_DA_FICHA.porMes
  const dado = { campo: 'usaVT', era: undefined, agora: true, porMes: true, emBranco, hoje: '2027-01-04' }
  const ficha = { ...ANA, usaVT: true, anteriores: registrarAnterior([], dado) }
  expect(['2026-12-31', '2027-01-31'].map(dia => fichaMarca(naData(ficha, dia), 'VT'))).toEqual([false, true])
})

// The new data carries the whole valeTransporte, but the change is found at the nested path,
// because only the first segment has to be present among the new fields.
test('a primeira rota vale desde que se traçou: nos meses de antes ninguém comprou o vale por ela', () => {
  const trechos = [{ valorCentavos: 500, viagensDia: 2 }]
  const [mudanca] = mudancasComPassado(ANA, { valeTransporte: { trechos } }).beneficios
  expect(mudanca?.campo).toBe('valeTransporte.trechos')
  const { 'valeTransporte.trechos': emBranco } = LEMBRADOS_DA_FICHA.porMes
  const tracada = { campo: mudanca!.campo, era: undefined, agora: trechos, porMes: true, emBranco, hoje: '2027-01-04' }
  const ficha = { ...ANA, valeTransporte: { trechos }, anteriores: registrarAnterior([], tracada) }
  expect(['2026-12-31', '2027-01-31'].map(dia => naData(ficha, dia).valeTransporte.trechos)).toEqual([
    undefined,
    trechos,
  ])
})

// With an earlier contract on record, SEMPRE is narrowed to the current admission, 2024-03-01;
// without one it stays SEMPRE.
test('a correção de quem foi readmitido não chega ao contrato anterior', () => {
  const contratosAnteriores = [{ admissao: '2020-01-02', desligamentoEm: '2023-01-02', matricula: '1' }]
  expect([ANA, { ...ANA, contratosAnteriores }].map(ficha => dataDaResposta(ficha, SEMPRE))).toEqual([
    SEMPRE,
    '2024-03-01',
  ])
})

test('o vínculo não muda num dia que ainda vem; um adicional, sim', () => {
  const ficha = { ...ANA, vinculo: 'Aprendiz' }
  const recusa = (novos: DadosCrus, desde: string) =>
    !!erroDoDiaPorVir(mudancasComPassado(ficha, novos).contrato, desde, '2026-12-28')
  // The comparison with today is strict, so 2026-12-28 itself is accepted and only the later day
  // is refused.
  expect(['2027-01-01', '2026-12-28', SEMPRE].map(desde => recusa({ vinculo: 'CLT' }, desde))).toEqual([
    true,
    false,
    false,
  ])
  expect(recusa({ insalubridadePct: 20 }, '2027-01-01')).toBe(false)
})

// Refusal and warning exclude each other: both need someone leaving employment, the first to
// become Freelancer, the second to become anything else that is not employment. SEMPRE silences
// both, as does starting from PJ or moving between two CLT contracts.
test.each([
  ['CLT - Prazo Indeterminado', 'Freelancer', '2026-12-15', true, false],
  ['CLT - Prazo Indeterminado', 'Freelancer', SEMPRE, false, false],
  ['CLT - Prazo Indeterminado', 'Estágio', '2026-12-15', false, true],
  ['CLT - Prazo Indeterminado', 'PJ / Terceirizado', '2026-12-15', false, true],
  ['CLT - Prazo Indeterminado', 'PJ / Terceirizado', SEMPRE, false, false],
  ['CLT - Contrato Experiência', 'CLT - Prazo Indeterminado', '2026-12-15', false, false],
  ['PJ / Terceirizado', 'Freelancer', '2026-12-15', false, false],
])(
  'de %s para %s, desde %s: sem o acerto da saída, recusa-se? %s; avisa-se? %s',
  (era, vinculo, desde, recusa, avisa) => {
    const { contrato } = mudancasComPassado({ ...ANA, vinculo: era }, { vinculo })
    expect([erroDeVoltarADiaria(contrato, desde), avisoDoAcertoPorFazer(contrato, desde)].map(Boolean)).toEqual([
      recusa,
      avisa,
    ])
  },
)

// Only two different dates split the write. The key valeTransporte.rotaDesatualizada must then
// follow usaVR into the benefits half, or it would be saved with the contract's date.
test('com duas datas, os benefícios gravam-se à parte', () => {
  const campos = { nome: 'Ana', usaVR: true, 'valeTransporte.rotaDesatualizada': true }
  expect(comAsDatas(campos, {})).toEqual([campos])
  expect(comAsDatas(campos, { beneficios: SEMPRE })).toEqual([{ ...campos, valeDesde: SEMPRE }])
  expect(comAsDatas(campos, { contrato: '2026-12-15', beneficios: SEMPRE })).toEqual([
    { nome: 'Ana', valeDesde: '2026-12-15' },
    { usaVR: true, 'valeTransporte.rotaDesatualizada': true, valeDesde: SEMPRE },
  ])
})
