/*
 * Checks how vacations from before a person joined this system are treated across termination pay,
 * the overview board, batch planning, the choice of acquisition year and the form in which the
 * ficha stores the answer. Most cases vary one employee, Dora, whose history here begins in the
 * middle of her second work year. With nothing said about the earlier year, termination still pays
 * it and warns, while the board and the batch hold back. Once the ficha has an answer, the
 * remaining days follow from it.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { feriasNaSaida } from '../rescisao/apurarAcerto'
import { calcularRescisao } from '../rescisao/calcularRescisao'
import type { Ferias } from '../tipos'
import { feriasEmAberto } from './deAntesDoSistema'
import { primeiroComSaldo, saldosParaLancar } from './lancamento'
import { planoDeFeriasEmLote } from './planoDeFeriasEmLote'
import { quadroDeFerias } from './quadroDeFerias'

/**
 * Her first work year, 2024-07-10 to 2025-07-09, ended before she arrived on 2026-03-10. The
 * second was still running then, and still is on the termination day.
 */
const DORA = { id: 'dora', nome: 'Dora', admissao: '2024-07-10', pontoDesde: '2026-03-10' } as Funcionario
const SAIDA = '2026-04-10'

/**
 * The acquisition year defaults to the first one, so a case has to pass another to charge the days
 * elsewhere.
 */
const umas = (inicio: string, diasGozados: number, aquisitivoDe = '2024-07-10') =>
  ({ funcionarioId: 'dora', inicio, diasGozados, diasAbono: 0, aquisitivoDe, status: 'Paga' }) as Ferias

// Columns: name, what the ficha says, vacations on record, absence days, cents owed, and whether
// the warning is expected. A full year is 2500,00 plus a third, 3333,33; ten days are 833,33 plus
// 277,78, 1111,11. In the absence case, six absences lower the right to 24 days, so 14 count as
// already taken and the same ten remain.
test.each<[string, object, Ferias[], string[], number, boolean]>([
  ['ninguém disse nada', {}, [], [], 3333_33, true],
  ['tirou todas', { feriasEmAbertoDesde: '2025-07-10' }, [], [], 0, false],
  ['um dia perto do começo do ano', { feriasEmAbertoDesde: '2025-07-01' }, [], [], 0, false],
  ['faltam dez dias', { feriasEmAbertoDesde: '2024-07-10', diasDeFeriasEmAberto: 10 }, [], [], 1111_11, false],
  [
    'faltam dez dias, e os vinte de antes também se lançaram',
    { feriasEmAbertoDesde: '2024-07-10', diasDeFeriasEmAberto: 10 },
    [umas('2026-01-05', 20)],
    [],
    1111_11,
    false,
  ],
  [
    'faltam dez dias, já descontadas as faltas de então',
    { feriasEmAbertoDesde: '2024-07-10', diasDeFeriasEmAberto: 10 },
    [],
    datasDoPeriodo('2024-08-01', '2024-08-06'),
    1111_11,
    false,
  ],
  ['as férias lançaram-se', {}, [umas('2026-01-05', 30)], [], 0, false],
  [
    'marcaram-se para depois da saída, e a ficha foi corrigida: já as tinha tirado',
    { feriasEmAbertoDesde: '2025-07-10' },
    [{ ...umas('2026-08-03', 30), status: 'Programada' }],
    [],
    0,
    false,
  ],
])('as férias vencidas de quem veio de outro sistema: %s', (_, fato, ferias, faltas, devido, pergunta) => {
  const naSaida = feriasNaSaida({ ...DORA, ...fato }, SAIDA, ferias, faltas)
  const { verbas, avisos } = calcularRescisao(
    {
      admissao: DORA.admissao!,
      desligamento: SAIDA,
      motivo: 'pedido-demissao',
      remuneracaoCentavos: 2500_00,
      avosDeSalario: 0,
      feriasVencidas: naSaida.feriasVencidas,
    },
    fonteDaBase(),
  )
  // Sums the lines by id prefix, so the total holds however the overdue vacation is split into
  // items.
  const vencidas = verbas.filter(({ id }) => id.startsWith('ferias-venc'))
  expect(vencidas.reduce((soma, { centavos }) => soma + centavos, 0)).toBe(devido)
  expect(
    avisos.includes(
      'As férias de 10/07/2024 a 09/07/2025 são de antes de a pessoa estar neste sistema. Se já foram tiradas, diga na aba Férias desde quando há dias em aberto.',
    ),
  ).toBe(pergunta)
})

// On 2026-04-10 the years without an answer are not charged, and the person is counted apart. By
// 2027-07-01 the year begun on 2025-07-10, which ended after the arrival, is overdue and appears
// even though the older ones are still unknown. An answer in the ficha brings that separate count
// to zero.
test('dos anos de antes não se cobra ninguém; dos que acabam depois, como sempre', () => {
  const quadro = (hoje: string, fato: object = {}) => {
    const { concessivo, semAsDeAntes } = quadroDeFerias({
      hoje,
      registros: [],
      fichas: [{ ...DORA, admissao: '2018-07-10', ...fato }],
    })
    return [concessivo.map(({ aquisitivoDe, vencidos }) => [aquisitivoDe, vencidos]), semAsDeAntes.length]
  }
  expect(quadro(SAIDA)).toEqual([[], 1])
  expect(quadro('2027-07-01')).toEqual([[['2025-07-10', 1]], 1])
  expect(quadro(SAIDA, { feriasEmAbertoDesde: '2024-07-10' })).toEqual([[['2024-07-10', 1]], 0])
  expect(quadro(SAIDA, { feriasEmAbertoDesde: '2025-07-10' })).toEqual([[], 0])
})

// DORA carries no feriasEmAbertoDesde here, which is what blocks the launch.
test('de quem não se sabe, o lote não marca férias, e diz por quê', () => {
  const pessoas = [{ ficha: DORA, registros: [], datasDeFalta: [] }]
  const [plano] = planoDeFeriasEmLote({ pessoas, inicio: '2026-08-03', hoje: SAIDA })
  expect([plano!.podeLancar, plano!.conferencia.erros]).toEqual([
    false,
    ['Não se sabe que férias a pessoa tirou antes de 10/03/2026: diga-o primeiro na aba Férias da ficha.'],
  ])
})

// A start on 2026-02-25 comes before the arrival, so it belongs to the 2024 year even though the
// ficha gives that year as settled. With those 30 days on record, the August vacation finds the
// 2025 year whole.
test('as férias que já corriam na chegada são do último ano acertado, e não gastam o seguinte', () => {
  const ficha = { ...DORA, feriasEmAbertoDesde: '2025-07-10' }
  const de = (inicio: string, registros: Ferias[] = []) =>
    primeiroComSaldo(saldosParaLancar(ficha, registros, '2026-03-12', [], inicio))
  expect(de('2026-02-25')).toMatchObject({ periodo: { inicioISO: '2024-07-10' }, saldo: 30 })
  expect(de('2026-08-03', [umas('2026-02-25', 30)])).toMatchObject({ periodo: { inicioISO: '2025-07-10' }, saldo: 30 })
})

// The 12 open days belong to the year begun in 2025 and must not shrink the balance of the older
// one. A start on 2021-01-04 falls to the year that ended on 2020-07-09, the last complete one by
// then.
test.each([
  ['do ano que corre também há dias tirados', '2026-02-25', '2024-07-10'],
  ['são antigas, e lançam-se só para constar', '2021-01-04', '2019-07-10'],
])('as férias de antes são do último ano que já estava completo: %s', (_, inicio, ano) => {
  const ficha = { ...DORA, admissao: '2018-07-10', feriasEmAbertoDesde: '2025-07-10', diasDeFeriasEmAberto: 12 }
  expect(primeiroComSaldo(saldosParaLancar(ficha, [], '2026-03-12', [], inicio))).toMatchObject({
    periodo: { inicioISO: ano },
    saldo: 30,
  })
})

// 2026-06-20 goes to the anniversary of 2026-07-10, which has not arrived, so it steps back a
// year. Zero days moves on to the next year only if the year had ended by the arrival: true for
// 2024, false for 2025. The last case repeats this with a later today, because the comparison uses
// the arrival date.
test.each<[string, string, number | null, string, number, string?]>([
  ['perto do começo', '2025-07-01', null, '2025-07-10', 30],
  ['perto de um ano que não chegou', '2026-06-20', null, '2025-07-10', 30],
  ['parte do ano', '2024-07-10', 12, '2024-07-10', 12],
  ['nenhum dia de um ano que acabou', '2024-07-10', 0, '2025-07-10', 30],
  ['nenhum dia do ano que corre', '2025-07-10', 0, '2025-07-10', 30],
  [
    'nenhum dia do ano que corria na chegada, dito outra vez depois dele',
    '2025-07-10',
    0,
    '2025-07-10',
    30,
    '2026-08-10',
  ],
])('o que se disse guarda-se pelo ano de trabalho: %s', (_, desde, dias, inicio, emAberto, hoje = '2026-06-25') =>
  expect(feriasEmAberto(DORA, { desde, dias }, hoje)).toEqual({
    feriasEmAbertoDesde: inicio,
    diasDeFeriasEmAberto: emAberto,
  }),
)

// 2028-07-10 steps back one year to 2027-07-10, still in the future, so nothing is stored.
test.each(['', '2023-07-10', '2028-07-10'])('um dia de outro contrato, ou por vir, não se guarda: "%s"', desde =>
  expect(feriasEmAberto(DORA, { desde, dias: null }, '2026-06-25')).toBeNull(),
)

// The day given falls before the end of the previous contract on 2026-04-10, so it is refused
// before any work year is looked up.
test('de quem foi readmitida, os dias em aberto do contrato que acabou não são do novo', () => {
  const contratosAnteriores = [{ admissao: '2023-12-01', desligamentoEm: '2026-04-10', matricula: '11' }]
  const readmitida = { ...DORA, admissao: '2026-05-01', contratosAnteriores }
  expect(feriasEmAberto(readmitida, { desde: '2025-12-01', dias: 10 }, '2026-06-25')).toBeNull()
})
