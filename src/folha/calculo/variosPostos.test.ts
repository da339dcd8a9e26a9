/*
 * Runs whole months through the payroll for one employee, Ana, who works at one or two posts
 * during November 2026. `mesDe` builds an in-memory set of collections, derives the context from
 * it and calculates the month, and the tests compare slices of that result. The cases hold that
 * splitting the same hours between posts changes neither the salary nor the balances, only which
 * post bears the cost. The last tests cover the hazard premium and the warning about assignments
 * that don't fit in one working day.
 */
import { Instante } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import { mediaDosMeses } from '@/afastamentos/ferias/mediaDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import type { Lotacao } from '@/escalas/tipos'
import { frequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { checkupDoMes } from '../previa/checkupDoMes'
import { calcularMesDeUmaVez } from './calcularMes'
import { contextoDoAcervo } from './contextoDoAcervo'

const ANA = {
  id: 'ana',
  nome: 'Ana',
  empresaId: 'e1',
  admissao: '2024-03-04',
  vinculo: 'CLT - Prazo Indeterminado',
  salarioCentavos: 2200_00,
}
const FERIADOS = ['2026-11-02', '2026-11-20']
/**
 * Sunday is 0 and Saturday is 6, so the remainder by 6 is zero for both and drops them. With the
 * two holidays out, 19 days are left, and only these receive clock entries.
 */
const emDiasUteis = diasDoMes('2026-11').filter(dia => diaDaSemana(dia) % 6 && !FERIADOS.includes(dia))

/**
 * `resto` is spread last so that a case can replace the '5x2' default or add dates to the
 * assignment.
 */
const em = (posto: string, horaEntrada: string, horaSaida: string, resto: Partial<Lotacao> = {}) => ({
  ...{ id: posto, funcionarioId: 'ana', postoId: posto, postoNome: posto, status: 'Ativo' },
  ...{ tipoJornada: '5x2', horaEntrada, horaSaida },
  ...resto,
})
/**
 * The schedule is described by its days off, so the wanted days are inverted: `soNosDias(4, 5)`
 * gives days off 0, 1, 2, 3 and 6.
 */
const soNosDias = (...dias: number[]): Partial<Lotacao> => ({
  tipoJornada: 'Escala Especial',
  diasFolga: [0, 1, 2, 3, 4, 5, 6].filter(dia => !dias.includes(dia)),
})
const DIA_16 = Instante.deData(new Date('2026-11-16T12:00:00Z'))
/**
 * Five minutes after the first record, for the case where two assignments were registered one
 * after the other on the same day.
 */
const LOGO_A_SEGUIR = Instante.deData(new Date('2026-11-16T12:05:00Z'))
const DOIS_MEIOS_DIAS = [em('A', '08:00', '12:00'), em('B', '13:00', '17:00')]
const MANHA_E_TARDE = () => 'E08:00 S12:00 E13:00 S17:00'

/**
 * Each entry id gets its day as a prefix, since the same text is parsed for many days and the ids
 * must stay distinct in the collection.
 */
function mesDe(escalas: object[], batidas: (dia: Dia) => string, riscos: object[] = []) {
  const colecoes: Record<string, object[]> = {
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    funcionarios: [ANA],
    postos: ['A', 'B'].map(id => ({ id, nome: id, clienteId: 'c' })),
    postos_risco: riscos,
    escalas,
    pontos: emDiasUteis.flatMap(dia =>
      batidasDoTexto(batidas(dia), dia).map(batida => ({ ...batida, id: dia + batida.id })),
    ),
  }
  const acervo = <T>(colecao: string) => (colecoes[colecao] ?? []) as T[]
  // Today is set in the following month, so every day of November has already passed when the
  // absences are counted.
  const contexto = contextoDoAcervo(acervo, { competencia: '2026-11', empresaId: 'e1', hoje: '2026-12-20' })
  const mes = calcularMesDeUmaVez(contexto)
  // Only Ana is registered, so the list of people is read as a tuple of one.
  const [{ r, faltas, postos }] = mes.pessoas as [(typeof mes.pessoas)[number]]
  return {
    contexto,
    mes,
    custaA: postos?.map(({ postoId, dias }) => `${postoId} ${dias}`),
    insalubridade: r.insalubridade,
    pago: [r.proventos, r.liquido, r.minutosHoraExtra, r.descontoFaltas, faltas],
  }
}

/**
 * Saturdays would pass too, but the entries are only generated for working days, which leaves
 * Thursday and Friday.
 */
const quintaESexta = (dia: Dia) => diaDaSemana(dia) > 3
/**
 * In the order of `pago`: gross 2200.00, net 2026.31, no overtime minutes, no absence discount and
 * no absences. One missed day costs 2200.00 / 30 = 73.33 instead, as the last case below expects.
 */
const COMO_TODOS = [2200_00, 2026_31, 0, 0, 0]

test.each<[string, object[], (dia: Dia) => string, number[]]>([
  ['num posto só', [em('A', '08:00', '17:00')], MANHA_E_TARDE, COMO_TODOS],
  [
    'e um dia só pôde bater a saída',
    [em('A', '08:00', '17:00')],
    dia => (dia === '2026-11-12' ? 'S17:00' : MANHA_E_TARDE()),
    COMO_TODOS,
  ],
  ['de manhã num, e à tarde noutro', DOIS_MEIOS_DIAS, MANHA_E_TARDE, COMO_TODOS],
  [
    'de manhã num, e à tarde noutro que só se registrou a meio do mês',
    [
      { ...DOIS_MEIOS_DIAS[0]!, criadoEm: DIA_16, noPostoDesde: '2026-10-01' },
      { ...DOIS_MEIOS_DIAS[1]!, criadoEm: DIA_16, noPostoDesde: '2026-11-01' },
    ],
    MANHA_E_TARDE,
    COMO_TODOS,
  ],
  [
    'de manhã num, e desde o dia 9 à tarde noutro, que só a meio do mês se cadastraram',
    [
      { ...DOIS_MEIOS_DIAS[0]!, criadoEm: DIA_16 },
      { ...DOIS_MEIOS_DIAS[1]!, criadoEm: LOGO_A_SEGUIR, noPostoDesde: '2026-11-09' },
    ],
    dia => (dia < '2026-11-09' ? 'E08:00 S12:00' : MANHA_E_TARDE()),
    COMO_TODOS,
  ],
  [
    'uns dias num, e outros noutro, com outro horário',
    [em('A', '08:00', '17:00', soNosDias(1, 2, 3)), em('B', '13:00', '22:00', soNosDias(4, 5))],
    dia => (quintaESexta(dia) ? 'E13:00 S17:00 E18:00 S22:00' : MANHA_E_TARDE()),
    COMO_TODOS,
  ],
  [
    'e faltou a um dia do segundo',
    [em('A', '08:00', '17:00', soNosDias(1, 2, 3)), em('B', '08:00', '17:00', soNosDias(4, 5))],
    dia => (dia === '2026-11-12' ? '' : MANHA_E_TARDE()),
    [2200_00, expect.any(Number), 0, 73_33, 1],
  ],
])('quem trabalha %s recebe o seu salário', (_, escalas, batidas, pago) =>
  expect(mesDe(escalas, batidas).pago).toEqual(pago),
)

const SEGUNDA_A_QUARTA = em('A', '08:00', '17:00', soNosDias(1, 2, 3))
const criadoEm = Instante.deData(new Date('2026-11-16T12:00:00Z'))
// The shares add up to 30 days. Three weekdays against two give 30 × 3/5 = 18 and 12. When B only
// starts on the 16th, A takes the first 15 days alone plus 15 × 3/5 = 9, which makes 24, and B
// keeps 6. A day-rate assignment or a single post yields no split at all.
test.each<[string, object[], string[] | undefined]>([
  ['de manhã num, e à tarde noutro', DOIS_MEIOS_DIAS, ['A 15', 'B 15']],
  ['três dias num, e dois noutro', [SEGUNDA_A_QUARTA, em('B', '08:00', '17:00', soNosDias(4, 5))], ['A 18', 'B 12']],
  [
    'no segundo só desde o dia 16',
    [SEGUNDA_A_QUARTA, em('B', '08:00', '17:00', { ...soNosDias(4, 5), criadoEm })],
    ['A 24', 'B 6'],
  ],
  [
    'à tarde noutro por diária',
    [em('A', '08:00', '12:00'), em('B', '13:00', '17:00', { tipoJornada: 'Freelancer' })],
    undefined,
  ],
  ['num posto só', [em('A', '08:00', '17:00')], undefined],
])('quem trabalha %s custa a cada um a sua parte do mês', (_, escalas, custaA) =>
  expect(mesDe(escalas, MANHA_E_TARDE).custaA).toEqual(custaA),
)

// Both readers must count the two half days as one full schedule. If only the morning were
// expected, the four afternoon hours would show up as extra time in the average and in the
// balance.
test('o segundo posto também não entra na média das férias e do 13º, nem no banco de horas', () => {
  const { contexto } = mesDe(DOIS_MEIOS_DIAS, MANHA_E_TARDE)
  const [ficha] = contexto.funcionarios as [Funcionario]
  const batidas = contexto.ponto.pontos.get('ana')!
  const trabalho = { batidas, lotacoes: contexto.escalas.get('ana')!, postos: [], contratos: [], diarias: [] }
  const pedido = { ficha, parametros: contexto.config, remuneracaoBaseCentavos: 2200_00, dia: '2026-12-01', trabalho }
  expect(mediaDosMeses({ de: '2026-01-01', ate: '2026-11-30' }, '', pedido)).toMatchObject({ centavos: 0, minutos: 0 })
  const { ponto, escalas, calendarios } = contexto
  expect(frequenciaDaPessoa({ ...ponto, escalas, calendarios, mes: '2026-11' }, ficha).freq.saldoMin).toBe(0)
})

// An empty post id comes out as `null` with its own label, and the person still appears in the
// results.
test('quem é do escritório tem horário e não tem posto: o contracheque não o dá por removido', () =>
  expect(mesDe([em('', '08:00', '17:00')], MANHA_E_TARDE).mes.pessoas).toMatchObject([
    { postoId: null, postoNome: 'Sem alocação' },
  ]))

test('o adicional é o do posto que dá mais, e por inteiro', () => {
  const insalubre = (id: string, insalubridadePct: number) => ({
    id,
    insalubridadePct,
    laudo: { validoAte: '2030-01-01' },
  })
  const com = (escalas: object[], ...riscos: object[]) => mesDe(escalas, MANHA_E_TARDE, riscos).pago.slice(0, 2)
  // Gross rises by 324.20 over the plain salary. The same figure is expected with 20 at B alone
  // and with 10 at A beside it, so percentages are not added together.
  const comVinte = [2524_20, 2321_34]
  expect(com(DOIS_MEIOS_DIAS, insalubre('B', 20))).toEqual(comVinte)
  expect(com(DOIS_MEIOS_DIAS, insalubre('A', 10), insalubre('B', 20))).toEqual(comVinte)
  // A day-rate assignment brings no premium from its post: gross and net stay those of the plain
  // salary.
  const diaria = em('B', '13:00', '17:00', { tipoJornada: 'Freelancer' })
  expect(com([em('A', '08:00', '17:00'), diaria], insalubre('B', 20))).toEqual([2200_00, 2026_31])
  // Chegou ao posto no dia 16: quinze dias dele.
  const desde16 = em('B', '13:00', '17:00', { criadoEm: DIA_16 })
  // Fifteen of thirty days: 324.20 / 2 = 162.10.
  expect(mesDe([DOIS_MEIOS_DIAS[0]!, desde16], MANHA_E_TARDE, [insalubre('B', 20)]).insalubridade).toBe(162_10)
})

test('quem tem mais lotações do que cabem numa jornada fica com a primeira, e a conferência do mês diz quem é', async () => {
  // Base days one day apart make the two 12x36 schedules alternate, so together they would fill
  // every day.
  const doze = (id: string, diaBase: Dia) => em(id, '07:00', '19:00', { tipoJornada: '12x36', diaBase })
  async function avisos(...escalas: object[]) {
    const { contexto, mes } = mesDe(escalas, MANHA_E_TARDE)
    const { achados } = await checkupDoMes(contexto, mes)
    // When the finding doesn't exist there is nobody to report, which the tests read as an empty
    // list.
    return achados.find(({ chave }) => chave === 'lotacoes-a-mais')?.casos ?? []
  }
  const [manha, tarde] = DOIS_MEIOS_DIAS
  expect(await avisos(manha!, tarde!)).toEqual([])
  // Two assignments with identical hours raise no warning. The next two do: an evening added to a
  // full day, and two alternating 12x36 schedules.
  expect(await avisos(em('A', '08:00', '17:00'), em('B', '08:00', '17:00'))).toEqual([])
  expect(await avisos(em('A', '08:00', '17:00'), em('B', '18:00', '22:00'))).toEqual(['Ana'])
  expect(await avisos(doze('A', '2026-11-01'), doze('B', '2026-11-02'))).toEqual(['Ana'])
})
