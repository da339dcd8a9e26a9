/*
 * Checks the path from a rubrica's incidence codes to the amount that is launched by hand. The
 * first tests feed codes to the classification, the next ones build a month's options from table
 * rows and released rubricas, and the last one turns typed input into cents. Rows are built in
 * memory, so each test stands alone and no order between them matters.
 */
import { expect, test } from 'vitest'
import { opcaoDeTeste } from '@/folha/lancamentos/paraTestes'
import { rubricaDeTeste } from './paraTestes'
import type { RubricaDaEmpresa } from './rubricaDaEmpresa'
import { classeDeLancamento, type OpcaoDeLancamento, opcoesDeLancamento } from './rubricasLancaveis'
import { type DigitadoNaRubrica, valorDoLancamento } from './valorDoLancamento'

/**
 * The string holds type, CP, IRRF and FGTS in that order, so '2 00 79 00' is a discount with only
 * the IRRF code set to 79.
 */
function dadosDe(incidencias: string, codRubr = '1') {
  const [tpRubr, codIncCP, codIncIRRF, codIncFGTS] = incidencias.split(' ')
  return { codRubr, ideTabRubr: 'T', tpRubr, codIncCP, codIncIRRF, codIncFGTS }
}

// A null class means the mixture must be refused. '2 00 11 00' fails because premio accepts only
// type 1 and IRRF 11 is not one of the exempt codes.
test.each([
  ['1 11 11 11', 'gratificacao'],
  ['1 00 11 00', 'premio'],
  ['1 00 9 00', 'reembolso'],
  ['2 11 11 11', 'descontoSalarial'],
  ['2 00 79 00', 'descontoAvulso'],
  ['2 00 11 00', null],
  ['3 11 11 11', null],
])('tipo e incidências %s: %s', (incidencias, natureza) =>
  expect(classeDeLancamento(dadosDe(incidencias))).toMatchObject(natureza ? { natureza } : { lancavel: false }),
)

test('oferece as liberadas que valem na empresa e no mês; as outras param com o motivo', () => {
  // Each value is spread last over a common valid row, so it spoils one thing at a time: 3 ended
  // in February, 4 belongs to another company, and 5 is deactivated, since even an empty object is
  // truthy.
  const linhas = { 100: {}, 20: {}, 3: { fimValid: '2026-02' }, 4: { empresaId: 'sul' }, 5: { desativada: {} } }
  const tabelas = Object.entries(linhas).map(([codigo, linha]) => ({
    tipo: 'rubrica',
    empresaId: 'norte',
    iniValid: '2020-01',
    dados: dadosDe('1 11 11 11', codigo),
    ...linha,
  })) as RubricaDaEmpresa[]
  const liberadas = tabelas.map(({ dados }) => ({
    ...dados,
    empresaId: 'norte',
    nome: 'R',
    ligadaEm: '',
    ligadaPor: '',
  }))
  const { opcoes, paradas } = opcoesDeLancamento(tabelas, liberadas, 'norte', '2026-03')
  // Text order would put '100' before '20', so this pins numeric ordering of the labels.
  expect([opcoes, paradas].map(lista => lista.map(({ rotulo }) => rotulo))).toEqual([
    ['20 — R', '100 — R'],
    ['3 — R', '4 — R', '5 — R'],
  ])
})

test('a rubrica que muda em janeiro continua a lançar-se em dezembro, como era', () => {
  const antes = (campo: string, valor: string) => ({ campo, ate: '2026-12-31', valor })
  const anteriores = [antes('iniValid', '2024-01'), antes('dados.codIncCP', '11'), antes('dados.codIncFGTS', '11')]
  const linha = rubricaDeTeste('7', 'Bônus', { codIncCP: '00', codIncFGTS: '00' }, { iniValid: '2027-01', anteriores })
  const liberada = { ...linha.dados, empresaId: 'norte', nome: 'Bônus', ligadaEm: '', ligadaPor: '' }
  // One row is read at two dates: in December the earlier 11 codes for CP and FGTS still apply, in
  // January the current 00 codes do.
  const naturezaEm = (mes: string) => opcoesDeLancamento([linha], [liberada], 'norte', mes).opcoes[0]?.natureza
  expect(['2026-12', '2027-01'].map(naturezaEm)).toEqual(['gratificacao', 'premio'])
})

// The hour is 220,000 / 220 = 1,000 cents, so 10 h with 50% on top give 15,000. A day is 300,000 /
// 30 = 10,000, and 1.15 × 50 = 57.5 rounds up to 58. In fixo, a typed zero falls back to the
// default 4,500.
test.each<[Partial<OpcaoDeLancamento>, DigitadoNaRubrica, number, string | undefined]>([
  [{ adicionalPct: 50 }, { quantidade: '10' }, 15_000, '10 h a 50% (hora de R$ 10,00)'],
  [{}, { quantidade: '3:75' }, 0, 'Digite as horas (ex.: 10, 3,5 ou 3:30).'],
  [{ modo: 'dias' }, { quantidade: '2,5' }, 25_000, '2,5 dias × R$ 100,00 (1/30 do salário)'],
  [{ modo: 'dias' }, { quantidade: '32' }, 0, 'Mais de 31 dias num mês — confira a digitação.'],
  [
    { modo: 'quantidade', unidade: 'unidades', valorUnitarioCentavos: 50 },
    { quantidade: '1,15' },
    58,
    '1,15 unidades × R$ 0,50',
  ],
  [{ modo: 'percentual', percentualPadrao: 15 }, { percentual: '' }, 45_000, '15% de R$ 3.000,00'],
  [
    { modo: 'percentual', percentualPadrao: 15 },
    { percentual: 'dez' },
    0,
    'Digite o percentual (maior que zero e até 100).',
  ],
  [{ modo: 'fixo', valorPadraoCentavos: 4_500 }, { valorDigitadoCentavos: 0 }, 4_500, undefined],
])('%j com %j', (opcao, digitado, centavos, texto) => {
  const pessoa = { salarioCentavos: 300_000, baseDaHoraCentavos: 220_000, divisorHoras: 220 }
  const { valorCentavos, rubrica, erro } = valorDoLancamento(opcaoDeTeste(opcao), { ...pessoa, ...digitado })
  expect([valorCentavos, erro ?? rubrica?.referencia]).toEqual([centavos, texto])
})
