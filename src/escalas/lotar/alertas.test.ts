/*
 * Exercises the alerts, the figures of the list and the verdict on a change of lotação, from
 * registers built in memory. The `alertas` helper runs the whole path, from lotações to lines to
 * alerts, and flattens each alert to 'titulo | sobre | detalhe', so a pattern starting with ^
 * tests the title. The expected lists are compared whole, so an extra alert or a different order
 * also fails. Dates are fixed and 'today' is passed in, which keeps the results independent of the
 * clock.
 */
import { describe, expect, test } from 'vitest'
import type { Lotacao, Posto } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import { alertasDasEscalas } from './alertas'
import { conferirLotacao, type MudancaAConferir } from './conferirLotacao'
import { filtroDeZerada, type LinhaDeEscala, linhasDeEscala, proximosSeteDias, resumoDoDia } from './listaDeEscalas'
import { cadastrosDeTeste, lotacaoDeTeste as lotacao } from './paraTestes'

/**
 * A Monday, so 04 to 08 are the working days of that week; the expectations about weekdays further
 * down depend on it.
 */
const HOJE = '2027-01-04'
/**
 * A 12x36 works every second day counted from diaBase, so two people based on 04 and 05 complete
 * each other, and two based on 04 coincide.
 */
const PLANTAO = { tipoJornada: '12x36', diaBase: HOJE, horaSaida: '19:00' }
/**
 * Without a funcao the posto has no previstos, which is how the tests get a posto with no declared
 * contract.
 */
const posto = (id: string, funcao?: string, quantidade = 2): Posto => ({
  id,
  nome: id,
  clienteId: 'c',
  previstos: funcao
    ? [{ funcao, quantidade, escala: '12x36', horaInicio: '07:00', horaFim: '19:00', horario: '' }]
    : [],
})

/**
 * Everybody is registered as Vigia, so a posto that contracts another function is enough to raise
 * the alert about a different cargo. With semDono at zero, the alert about postos without a
 * company stays out.
 */
function alertas(escalas: Lotacao[], postos: Posto[], hoje = HOJE) {
  const cadastros = cadastrosDeTeste(
    escalas,
    Object.fromEntries(escalas.map(({ id }) => [id, { cargo: 'Vigia' }])),
    postos,
  )
  const expedientes = expedientesDosPostos({ postos, config: null })
  const linhas = linhasDeEscala(escalas, cadastros, hoje, expedientes)
  return alertasDasEscalas({ linhas, cadastros, expedientes, hoje, podeZerar: false, semDono: 0 }).map(
    a => `${a.titulo} | ${a.sobre} | ${a.detalhe}`,
  )
}

// Of the four people p0 alone is a Vigia, so three are counted apart, but their cargos are listed
// without repetition: Faxineira appears once for p2 and p3.
test('num posto com gente a menos, quem lá está com outro cargo é contado à parte, e pode passar a contar', () => {
  const cargos = { p0: 'Vigia', p1: 'Auxiliar de limpeza', p2: 'Faxineira', p3: 'Faxineira' }
  // `equipe` is a const declared below. That works here because the test body runs after the
  // module has been evaluated; the table of test.each is built during evaluation, so there the
  // declaration must come first.
  const escalas = equipe('04', '05', '04', '05')
  const cadastros = cadastrosDeTeste(
    escalas,
    Object.fromEntries(Object.entries(cargos).map(([id, cargo]) => [id, { cargo }])),
    [posto('portaria', 'Vigia', 4)],
  )
  const expedientes = expedientesDosPostos({ postos: cadastros.postos, config: null })
  const linhas = linhasDeEscala(escalas, cadastros, HOJE, expedientes)
  const [alerta] = alertasDasEscalas({ linhas, cadastros, expedientes, hoje: HOJE, podeZerar: false, semDono: 0 })
  expect(alerta).toMatchObject({
    titulo: 'Abaixo do contrato',
    detalhe: 'faltam 1 vigia — o cliente cobra; 3 da equipe têm outro cargo (Auxiliar de limpeza, Faxineira).',
    acoes: [{ tipo: 'posto' }, { tipo: 'cargos', dados: { cargos: ['Auxiliar de limpeza', 'Faxineira'] } }],
  })
})

/**
 * One person for each base day, named p0, p1 and so on: equipe('04', '05') gives p0 based on
 * 2027-01-04 and p1 on 2027-01-05.
 */
const equipe = (...bases: string[]) =>
  bases.map((dia, i) => lotacao(`p${i}`, { ...PLANTAO, diaBase: `2027-01-${dia}` }))

/**
 * Off on Sunday, Tuesday, Thursday and Saturday, which leaves three days a week. Over 14 days that
 * makes 6, the number of empty days expected when this person's escala is zeroed.
 */
const ESPECIAL = { tipoJornada: 'Escala Especial', diasFolga: [0, 2, 4, 6] }
/**
 * Borrows the helper's line and changes its escala; the posto created for it is thrown away, so
 * its id does not matter.
 */
const TRES_DIAS = [{ ...posto('', 'Vigia', 1).previstos![0]!, escala: 'Escala Especial' }]

// Each row gives the team, the posto and one pattern per expected alert, in order; an empty list
// means silence. In 'gente de menos' four are contracted and two are there, yet one is missing and
// not two, as the count goes by day and not by head. In the last row both work the same 7 of the
// 14 days, hence 7 days empty and 7 with the two together.
test.each([
  ['quem só vem três dias por semana', [lotacao('p0', ESPECIAL)], { ...posto('portaria'), previstos: TRES_DIAS }, []],
  [
    'quem só viria três dias por semana, e está no INSS',
    [lotacao('p0', { ...ESPECIAL, escalaZerada: [{ id: 'z', inicio: '2026-12-20' }] })],
    { ...posto('portaria'), previstos: TRES_DIAS },
    [/^Abaixo/, /^Dias sem ninguém .* 6 dia/],
  ],
  ['duas duplas alternadas', equipe('04', '05', '04', '05'), posto('portaria', 'Vigia', 4), []],
  [
    'uma dupla de outro cargo',
    equipe('04', '05'),
    posto('portaria', 'Porteiro', 4),
    [/^Cargo diferente do contratado/],
  ],
  [
    'gente de menos',
    equipe('04', '05'),
    posto('portaria', 'Vigia', 4),
    [/^Abaixo do contrato \| portaria \| faltam 1 vigia — o cliente cobra\.$/],
  ],
  [
    'a dupla nos mesmos dias',
    equipe('04', '04'),
    posto('portaria', 'Vigia'),
    [/^Acima/, /^Dias sem ninguém .* 7 dia\(s\) sem ninguém nos próximos 14 dias; 7 dia\(s\) com os dois/],
  ],
])('um posto com %s', (_, escalas, doPosto, esperados) =>
  expect(alertas(escalas, [doPosto])).toEqual(esperados.map(texto => expect.stringMatching(texto))),
)

// The 14 days run from 2026-12-21 to 2027-01-03. Based on the 24th, she misses the 21st, 23rd,
// 25th, 27th, 29th, 31st and January 2nd, which makes 7. When the posto closes on holidays the
// 25th asks for nobody, and 6 remain.
test.each([
  [{}, 7],
  [{ fechaNoFeriado: true }, 6],
])('no fim do ano, um plantonista só deixa vazio o posto com %j em %d dias', (doPosto, vazios) => {
  const sozinho = lotacao('ana', { ...PLANTAO, diaBase: '2026-12-24' })
  expect(alertas([sozinho], [{ ...posto('portaria', 'Vigia'), ...doPosto }], '2026-12-21')).toEqual([
    expect.stringMatching(`^Dias sem ninguém .* ${vazios} dia`),
  ])
})

// Five postos give three names and 'e mais 2', so the list of names stays short however many
// postos lack a contract.
test('os postos sem previstos vêm num alerta só', () => {
  const ids = [...'ABCDE']
  const [alerta] = alertas(
    ids.map(id => lotacao(id, { postoId: id })),
    ids.map(id => posto(id)),
  )
  expect(alerta).toContain('| A, B, C e mais 2 |')
})

test('o dia conta cada pessoa uma vez, e o afastado já zerado não pede nada', () => {
  const escalaZerada = [{ id: 'z', inicio: '2026-12-20', fim: HOJE }]
  // ana works in one posto and is off in the other, and counts once, as working. bia is off on
  // Mondays, caio and davi are on leave, and eva's lotação is inactive and stays out: 4 people, 1
  // working, 1 off, 2 on leave.
  const escalas = [
    lotacao('ana'),
    lotacao('ana2', { funcionarioId: 'ana', postoId: 'garagem', diasFolga: [1] }),
    lotacao('bia', { diasFolga: [1] }),
    lotacao('caio', { escalaZerada }),
    lotacao('davi'),
    lotacao('eva', { status: 'Inativo' }),
  ]
  const cadastros = cadastrosDeTeste(escalas, { caio: { status: 'Afastado' }, davi: { status: 'Afastado' } })
  const expedientes = (...feriadosExtras: string[]) =>
    expedientesDosPostos({ postos: cadastros.postos, config: { feriadosExtras } })
  const linhas = linhasDeEscala(escalas, cadastros, HOJE, expedientes())
  expect(resumoDoDia(linhas)).toBe('4 pessoas em 2 postos · 1 trabalham hoje · 1 folgam · 2 afastados')
  expect(resumoDoDia(linhasDeEscala([lotacao('ana')], cadastros, HOJE, expedientes(HOJE)))).toBe(
    '1 pessoas em 1 posto · 0 trabalham hoje · 1 folgam',
  )
  // With a holiday on Wednesday the 6th, the line brings it in semServico, and passing that on to
  // proximosSeteDias is what removes the day. Sunday the 10th is off anyway, which leaves 04, 05,
  // 07, 08 and 09.
  const [{ semServico }] = linhasDeEscala([lotacao('ana')], cadastros, HOJE, expedientes('2027-01-06')) as [
    LinhaDeEscala,
  ]
  const trabalha = proximosSeteDias({ ...lotacao('ana'), semServico }, HOJE).filter(dia => dia.trabalha)
  expect(trabalha.map(({ dataISO }) => dataISO.slice(8))).toEqual(['04', '05', '07', '08', '09'])
  // caio is also on leave, but his escala is already zeroed on this date, so davi alone is left to
  // be dealt with.
  expect(linhas.filter(({ faltaZerar }) => faltaZerar).map(({ nome }) => nome)).toEqual(['davi'])
  // Seen from February 1st, a period that ended on January 4th is no longer in force and does not
  // touch the current month, but it does touch the previous one.
  expect(
    ['sim', 'nao', 'mes', 'mes-anterior'].map(escolha => filtroDeZerada(escalaZerada, escolha, '2027-02-01')),
  ).toEqual([false, true, false, true])
})

const CINCO_DIAS = lotacao('ana', { tipoJornada: '5x2', horaSaida: '16:24' })
/**
 * Expired a month before HOJE. It reaches the check just in the rows that pass it as the person.
 */
const CNV_VENCIDA = { cargo: 'Vigilante', cnvValidade: '2026-12-01' }

// An undefined `antes` stands for a new lotação. The rows without the CNV show that the same
// expired document stops a move to another posto, but not an extra day off nor leaving the posto.
// 2027-06-05 is a Saturday, months ahead, so the check has to look at the week of the adjusted day
// and not just at the current one.
test.each([
  ['um 12x36 novo passa', undefined, lotacao('ana', PLANTAO), {}, []],
  ['44 horas novas não passam', undefined, lotacao('ana'), {}, ['semana-acima-do-limite']],
  [
    'um sábado a mais, daqui a meses, não passa',
    CINCO_DIAS,
    { ...CINCO_DIAS, diasAjustados: [{ data: '2027-06-05', trabalha: true }] },
    {},
    ['semana-acima-do-limite'],
  ],
  [
    'sem a CNV, não se muda de posto',
    CINCO_DIAS,
    { ...CINCO_DIAS, postoId: 'garagem' },
    CNV_VENCIDA,
    ['documento-vencido'],
  ],
  [
    'sem a CNV, ainda se ganha folga',
    CINCO_DIAS,
    { ...CINCO_DIAS, diasAjustados: [{ data: HOJE, trabalha: false }] },
    CNV_VENCIDA,
    [],
  ],
  ['sem a CNV, ainda se sai do posto', CINCO_DIAS, { ...CINCO_DIAS, postoId: '' }, CNV_VENCIDA, []],
])('%s', (_, antes, depois, pessoa, travas) => {
  const veredicto = conferirLotacao({
    antes,
    depois,
    pessoa,
    outras: [],
    turnos: [],
    nomeDoPosto: id => id,
    hoje: HOJE,
  })
  // The ids are compared as a whole list, so an unexpected extra block fails the row too.
  expect(veredicto.bloqueiosDetalhados.map(({ id }) => id)).toEqual(travas)
})

// The change starts midweek, so the sum has to join two postos: Monday and Tuesday in the
// portaria, 2 × 8, plus Wednesday to Friday in the garagem, 3 × 8, which gives 40 hours.
describe('na quarta-feira, quem já trabalhou segunda e terça noutro posto', () => {
  const QUARTA = '2027-01-06'
  const OITO_HORAS = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
  const naPortaria = lotacao('ana', OITO_HORAS)
  const naGaragem = { ...naPortaria, postoId: 'garagem' }
  // Published turnos from Monday up to the given day: semana(5) stops on Tuesday, semana(8) covers
  // all five days. The fixed zero in the date holds because the days have one digit.
  const semana = (ate: number, origem?: 'avulso') =>
    [4, 5, 6, 7, 8]
      .filter(dia => dia <= ate)
      .map(dia => ({ data: `2027-01-0${dia}`, postoId: 'portaria', horario: '08:00–17:00', origem }))
  // The spread comes last, so each case can replace any default, including `depois` and the
  // starting date.
  const conferir = (mudanca: Partial<MudancaAConferir>) =>
    conferirLotacao({
      depois: naGaragem,
      outras: [],
      turnos: [],
      pessoa: { nome: 'Ana' },
      nomeDoPosto: id => id,
      hoje: QUARTA,
      aPartirDe: QUARTA,
      ...mudanca,
    })

  // With the week published up to Friday, the turnos of the old posto from Wednesday on must give
  // way to the new ones; adding both would make 40 + 24 = 64 hours.
  test.each<[string, Partial<MudancaAConferir>]>([
    ['passa ao novo com a semana publicada', { antes: naPortaria, turnos: semana(8) }],
    ['passa a ele com data de segunda', { antes: naPortaria, turnos: semana(8), aPartirDe: '2027-01-04' }],
    ['em coberturas, ganha um posto', { turnos: semana(5, 'avulso') }],
    [
      'em coberturas da reserva técnica, a deixa',
      { antes: { ...naPortaria, postoId: '' }, turnos: semana(5, 'avulso') },
    ],
  ])('%s: a semana continua de 40 horas', (_, mudanca) => {
    const { bloqueios, infos } = conferir(mudanca)
    expect(bloqueios).toEqual([])
    expect(infos).toContainEqual(expect.stringContaining('→ 40h com'))
  })

  // Kept as one matcher because it is expected in one test and denied in another; a change of
  // wording then cannot make the denial pass by accident while the other still holds.
  const SEM_HORARIO = expect.stringMatching(/^Um turno sem horário de entrada e saída ficou fora da soma/)
  test.each([
    ['o horário', { horaEntrada: '', horaSaida: '' }],
    ['a hora da saída', { horaSaida: '' }],
  ])('sem dizer %s, a soma não passa por inteira', (_, horario) =>
    expect(conferir({ depois: { ...naGaragem, ...horario } }).infos).toContainEqual(SEM_HORARIO),
  )

  // It ended on January 2nd, before the week being summed, so its missing hours take nothing from
  // the total and no notice is due.
  test('a lotação sem horário que já acabou não falta à soma', () => {
    const acabou = { porUid: 'u', porNome: 'RH', em: '2027-01-02T12:00:00.000Z' }
    const deAntes = {
      ...naPortaria,
      horaEntrada: '',
      horaSaida: '',
      status: 'Inativo',
      alteracaoDaEscala: acabou,
    } as const
    expect(conferir({ outras: [deAntes] }).infos).not.toContainEqual(SEM_HORARIO)
  })

  // Here the portaria stays among `outras`, so its hours are added to those of the garagem instead
  // of giving way to them.
  test('e ainda fica com os dois, passa do limite', () =>
    expect(conferir({ outras: [naPortaria] }).bloqueiosDetalhados).toMatchObject([{ id: 'semana-acima-do-limite' }]))
})
