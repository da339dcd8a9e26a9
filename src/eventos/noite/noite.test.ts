/*
 * Tests the rules of an event night together: money kept apart, places and billing, hours, missing
 * people, attendance, period filters and the timeline. Small builders make an event, a place, a
 * team member and a presence with plain defaults, and each test overrides just what it needs.
 * Dates are fixed and the current time or day is passed in where it matters, so results do not
 * depend on when the tests run. Local hours are three behind the UTC instants expected here.
 */
import { describe, expect, test } from 'vitest'
import { reativar } from '../encerrar/transicoes'
import { noRecorte } from '../historico/papelDoHistorico'
import type { Escalado, Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import {
  custoPrevistoDoEvento,
  distribuirPresencasNasVagas,
  linhasDeCobrancaDoEvento,
  numerosDoEvento,
} from './contasDaNoite'
import { extratoDoMesDoPrestador, frequenciaDoPrestador } from './contasDoPrestador'
import { eventoCobertura, explicacaoDaEquipe, semRostoNaEquipe } from './equipe'
import { entradasDeHistoricoDaEquipe, linhaDoTempoDoEvento } from './historicoDoEvento'
import { fimPrevistoDoEvento, janelaDoCheckin } from './horasDaNoite'
import {
  atalhoDoPeriodoDosEventos,
  normalizarPeriodoDosEventos,
  periodoDeUltimosDias,
  rotuloDoPeriodoDosEventos,
} from './periodo'
import { juntarValoresDoEvento, separarValoresDoEvento } from './valores'

/**
 * The overrides come last and win. Hours start blank, so a test about time must set them, and
 * places and team start empty.
 */
const noite = (dados: Partial<Evento> = {}): Evento => ({
  id: 'e1',
  nome: '',
  localId: 'l1',
  localNome: 'Clube',
  clienteId: null,
  data: '2026-10-20',
  horaChegada: '',
  horaInicio: '',
  horaFim: '',
  horaLiberaSaida: '',
  vagas: [],
  escalados: [],
  status: 'Planejado',
  ...dados,
})
/**
 * Amounts are in cents. The rotulo key is added only when given, so a line without a label has no
 * such key at all.
 */
const vaga = (funcao: string, quantidade: number, diariaCentavos = 0, cobradoCentavos = 0, rotulo?: string) => ({
  funcao,
  quantidade,
  diariaCentavos,
  cobradoCentavos,
  refeicaoCentavos: 0,
  comissaoCentavos: 0,
  ...(rotulo && { rotulo }),
})
const membro = (prestadorId: string, funcao: string, mais: Partial<Escalado> = {}): Escalado => ({
  prestadorId,
  nome: prestadorId.toUpperCase(),
  funcao,
  ...mais,
})
/**
 * The id joins event and person, and the billing test looks presences up by it. Two presences of
 * one person in different events need their own id, as 'p3' has further down.
 */
const presenca = (prestadorId: string, funcao: string, mais: Partial<PresencaDeEvento> = {}): PresencaDeEvento => ({
  id: `e1__${prestadorId}`,
  eventoId: 'e1',
  localId: 'l1',
  localNome: 'Clube',
  data: '2026-10-20',
  clienteId: null,
  prestadorId,
  prestadorNome: prestadorId,
  cpf: '',
  funcao,
  entradaEm: '2026-10-20T22:00:00.000Z',
  saidaEm: '2026-10-21T05:00:00.000Z',
  entradaGeo: null,
  foraDaEscala: false,
  ...mais,
})

describe('o dinheiro à parte', () => {
  // Two lines share the function Vigilante and differ in label, quantity and amounts, so matching
  // by function alone would not be enough to return the money to the right line.
  const evento = noite({
    vagas: [
      vaga('Vigilante', 2, 15000, 25000),
      vaga('Vigilante', 1, 20000, 32000, 'chefe'),
      vaga('Limpeza', 1, 9000, 0),
    ],
    escalados: [membro('a', 'Vigilante', { diariaCentavos: 16000 })],
    materiais: [{ descricao: 'Rádio', quantidade: 2, custoUnitCentavos: 500 }],
  })
  test('sai inteiro do registro que todos leem, e volta a cada linha mesmo reordenada', () => {
    const { evento: semDinheiro, valores } = separarValoresDoEvento(evento)
    expect(JSON.stringify(semDinheiro)).not.toContain('Centavos')
    const trocado = { ...semDinheiro, vagas: semDinheiro.vagas.toReversed() }
    // The lines were reversed before joining, and the amounts follow them: Limpeza 9000, chefe
    // 20000, then the plain Vigilante 15000. Matching by position would give the opposite order.
    expect(juntarValoresDoEvento(trocado, valores).vagas.map(v => v.diariaCentavos)).toEqual([9000, 20000, 15000])
    expect(juntarValoresDoEvento(semDinheiro, valores)).toMatchObject(evento)
    // Without the values the daily rate reads as 0, not as undefined.
    expect(juntarValoresDoEvento(semDinheiro, null).escalados[0]!.diariaCentavos).toBe(0)
    expect(separarValoresDoEvento(noite(), false)).toEqual({ evento: noite(), valores: null })
  })
})

describe('vagas, cobrança e margem', () => {
  test('quem chega antes ocupa a vaga; quem passa do contratado vai na primeira linha', () => {
    const evento = noite({
      vagas: [vaga('Vigilante', 1, 15000, 25000, 'pista'), vaga('Vigilante', 1, 15000, 30000, 'porta')],
    })
    // a and b enter at the same instant and b is listed first, yet a is expected in the first
    // place, so list order does not settle a tie. c enters an hour later, finds both places taken
    // and goes to the first line, 'pista'.
    const presencas = [
      presenca('c', 'Vigilante', { entradaEm: '2026-10-20T23:00:00.000Z' }),
      presenca('b', 'Vigilante'),
      presenca('a', 'Vigilante'),
      presenca('d', 'Garçom'),
    ]
    const { vagaDaPresenca, resumoVagas } = distribuirPresencasNasVagas(evento, presencas)
    expect(['a', 'b', 'c', 'd'].map(p => vagaDaPresenca.get(`e1__${p}`)?.rotulo)).toEqual([
      'pista',
      'porta',
      'pista',
      undefined,
    ])
    expect(resumoVagas).toEqual({ ofertadas: 2, preenchidas: 2, vazias: 0, receitaPerdida: 0 })
    // 'pista' bills 2 × 25000 = 50000 and 'porta' 1 × 30000, which makes 80000. d has no line for
    // Garçom: counted among the 4 people, but listed under semTarifa and adding nothing to the
    // total.
    const cobranca = linhasDeCobrancaDoEvento(evento, presencas)
    expect(cobranca.linhas.map(l => [l.rotulo, l.qtd, l.totalCentavos])).toEqual([
      ['pista', 2, 50000],
      ['porta', 1, 30000],
    ])
    expect(cobranca).toMatchObject({ totalCentavos: 80000, totalPessoas: 4, semTarifa: [{ prestadorId: 'd' }] })
  })
  test('a margem desconta diária, refeição, comissão e material', () => {
    const evento = noite({
      vagas: [{ ...vaga('Vigilante', 2, 15000, 25000), refeicaoCentavos: 1000, comissaoCentavos: 500 }],
      escalados: [
        membro('a', 'Vigilante', { confirmacao: 'confirmado' }),
        membro('b', 'Vigilante', { confirmacao: 'recusado' }),
        membro('x', 'Vigilante', { substituidoPorNome: 'A' }),
        membro('f', 'Vigilante'),
      ],
      materiais: [{ descricao: 'Rádio', quantidade: 3, custoUnitCentavos: 200 }],
    })
    const presencas = [presenca('a', 'Vigilante', { diariaCentavos: 14000, saidaEm: null })]
    // Cost is 14000 + 1000 + 500 = 15500, and the margin is 25000 - 15500 - 600 = 8900. The
    // forecast is 2 places × 25000. Three count as escalados because x was replaced, and only f is
    // missing because b refused. The rate paid, 14000, differs from the 15000 of the place, so it
    // is reported.
    expect(numerosDoEvento(evento, presencas)).toMatchObject({
      custo: 15500,
      receita: 25000,
      materiais: 600,
      margem: 8900,
      previsto: 50000,
      escalados: 3,
      pctSaida: 0,
      faltantes: [{ prestadorId: 'f' }],
      custoForaDaVaga: [{ daVaga: 15000 }],
      vagas: { vazias: 1, receitaPerdida: 25000 },
    })
  })
  test('a diária que alguém corrigiu de propósito não deixa o custo por acertar', () => {
    const evento = noite({ vagas: [vaga('Vigilante', 1, 15000)] })
    // The rate is half that of the place in both cases; only the mark of a deliberate correction
    // changes the result.
    const foraDaVaga = (mais: Partial<PresencaDeEvento>) =>
      numerosDoEvento(evento, [presenca('a', 'Vigilante', { diariaCentavos: 7500, ...mais })]).custoForaDaVaga.length
    const diariaCorrigidaEm = '2026-10-21T12:00:00Z'
    expect([{}, { diariaCorrigidaEm }].map(foraDaVaga)).toEqual([1, 0])
  })
  test('o custo previsto é o de quem ocupa as vagas: o trocado e quem o substitui não custam os dois', () => {
    const evento = noite({
      vagas: [vaga('Vigilante', 2, 10000)],
      escalados: [
        membro('a', 'Vigilante', { substituidoPorNome: 'B' }),
        membro('b', 'Vigilante'),
        membro('c', 'Vigilante', { confirmacao: 'recusado' }),
        membro('d', 'Vigilante'),
      ],
    })
    // a was replaced and c refused, which leaves b and d at 10000 each.
    expect(custoPrevistoDoEvento(evento)).toMatchObject({ total: 20000 })
  })
  test('o custo previsto conta cada pessoa uma vez, também com duas linhas na função', () => {
    const evento = noite({
      vagas: [vaga('Vigilante', 1, 10000), vaga('Vigilante', 2, 20000)],
      escalados: [membro('a', 'Vigilante'), membro('b', 'Vigilante'), membro('c', 'Copa')],
    })
    // 50000 is 1 × 10000 + 2 × 20000, the full contracted places, although only two people are
    // Vigilante. c works in Copa, which has no line, and is the one without a daily rate.
    expect(custoPrevistoDoEvento(evento)).toEqual({
      custoPessoal: 50000,
      custoMateriais: 0,
      total: 50000,
      escaladosSemDiaria: 1,
    })
  })
})

describe('as horas da noite', () => {
  // An end equal to the start falls on the next day, so 22:00 to 22:00 lasts 24 hours. With no
  // end, 20:00 plus six hours is 02:00, or 05:00 UTC. With no hours at all, the end is 04:00 of
  // the next day.
  test.each([
    ['22:00', '04:00', '2026-10-21T07:00:00.000Z'],
    ['22:00', '22:00', '2026-10-22T01:00:00.000Z'],
    ['20:00', '', '2026-10-21T05:00:00.000Z'],
    ['', '', '2026-10-21T07:00:00.000Z'],
  ])('das %s às %s acaba em %s', (horaInicio, horaFim, fim) =>
    expect(new Date(fimPrevistoDoEvento(noite({ horaInicio, horaFim }))!).toISOString()).toBe(fim),
  )
  // In the first two rows the arrival is more than twelve hours after the start on the same date,
  // so the start moves to the next day: 00:30 plus six hours is 06:30, or 09:30 UTC. In the third
  // the gap is one hour, so the team simply arrives after the opening and the day stays.
  test.each([
    ['22:00', '00:00', '06:00', '2026-10-21T09:00:00.000Z'],
    ['22:00', '00:30', '', '2026-10-21T09:30:00.000Z'],
    ['21:00', '20:00', '02:00', '2026-10-21T05:00:00.000Z'],
  ])('a equipe chega às %s, a festa abre às %s e acaba às %s: %s', (horaChegada, horaInicio, horaFim, fim) =>
    expect(new Date(fimPrevistoDoEvento(noite({ horaChegada, horaInicio, horaFim }))!).toISOString()).toBe(fim),
  )
  test('a porta abre quatro horas antes da apresentação', () => {
    const evento = noite({ horaChegada: '21:00' })
    // Arrival at 21:00 less four hours is 17:00, or 20:00 UTC. One minute earlier the door is
    // closed, and at the exact instant it is open.
    const antes = Date.parse('2026-10-20T19:59:00.000Z')
    expect(janelaDoCheckin(evento, antes, '2026-10-20')).toEqual({ aberta: false, abreHHMM: '17:00' })
    expect(janelaDoCheckin(evento, antes + 60_000, '2026-10-20').aberta).toBe(true)
    // With no arrival or start time there is nothing to count from, so the door is open and no
    // opening hour is given.
    expect(janelaDoCheckin(noite(), antes, '2026-10-20')).toEqual({ aberta: true, abreHHMM: null })
  })
})

describe('quem falta na equipe', () => {
  const evento = noite({
    horaChegada: '20:00',
    vagas: [vaga('Vigilante', 3), vaga('Limpeza', 1)],
    escalados: [
      membro('a', 'Vigilante', { confirmacao: 'confirmado' }),
      membro('b', 'Vigilante', { confirmacao: 'convidado' }),
      membro('c', 'Vigilante', { confirmacao: 'recusado' }),
      membro('x', 'Vigilante', { substituidoPorNome: 'A' }),
      membro('d', 'Limpeza'),
    ],
  })
  test.each([
    [30, 'critico', 'falta 1 vaga de Vigilante · JÁ COMEÇOU'],
    [-13 * 60, 'atencao', 'falta 1 vaga de Vigilante · em 13h'],
    [-185, 'critico', 'falta 1 vaga de Vigilante · em 3h05'],
    [-3 * 24 * 60, 'tranquilo', 'falta 1 vaga de Vigilante · em 3 dias'],
  ])('a %i minutos da hora: %s', (minutos, urgencia, frase) => {
    // 23:00 UTC is the arrival at 20:00, so negative minutes fall before it: -185 reads as 3h05
    // and -780 as 13h. One Vigilante is missing in every row, because only a and b hold the 3
    // places.
    const agora = Date.parse('2026-10-20T23:00:00.000Z') + minutos * 60_000
    expect(eventoCobertura(evento, agora)).toMatchObject({ urgencia, frase })
  })
  // The three who hold a place are a, b and d. c refused and x was replaced, so neither is
  // counted, and x does not appear among the refusals either.
  test('cada número diz de onde vem', () =>
    expect(explicacaoDaEquipe(evento).explica).toEqual({
      equipe:
        '3 pessoas ocupam vaga, de 4 vagas contratadas. Quem recusou o convite ou foi trocado não conta (1 recusou).',
      confirmados: '1 confirmou pelo link; 2 ainda não responderam; 1 recusou.',
      abertas: '1 vaga sem ninguém: Vigilante (1). Escale alguém nessa função ou ela fica descoberta.',
    }))
})

test('quem copia o convite sabe quantos não o conseguem responder', () => {
  const escalados = ['a', 'b', 'c', 'd'].map(id => membro(id, 'Copa'))
  // Each letter of comRosto is the id of someone with a registered face; the others get a record
  // without temBiometria.
  const fichas = (comRosto: string) =>
    new Map(escalados.map(({ prestadorId: id }) => [id, comRosto.includes(id) ? { temBiometria: true } : {}]))
  const frase = (comRosto: string) => semRostoNaEquipe(noite({ escalados }), fichas(comRosto))
  expect(frase('a')).toBe('3 da equipe ainda não têm o rosto cadastrado, e não conseguem responder pelo link.')
  expect(frase('abc')).toBe('1 da equipe ainda não tem o rosto cadastrado, e não consegue responder pelo link.')
  expect(frase('abcd')).toBeNull()
  // As fichas ainda não chegaram.
  expect(semRostoNaEquipe(noite({ escalados }), new Map())).toBeNull()
})

test('a falta e o ganho de quem trabalha por evento', () => {
  const naEscala = { escalados: [membro('a', 'Vigilante')] }
  // Seen from the 25th, only the first two nights count: the third was cancelled and the fourth is
  // still to come. One attended and one missed gives 50.
  const eventos = [
    noite(naEscala),
    noite({ ...naEscala, id: 'e2', data: '2026-10-21' }),
    noite({ ...naEscala, id: 'e3', data: '2026-10-22', status: 'Cancelado' }),
    noite({ ...naEscala, id: 'e4', data: '2026-10-30' }),
  ]
  const presencas = [
    presenca('a', 'Vigilante', { diariaCentavos: 15000, pagamento: 'pago' }),
    // A noite cancelada depois de a pessoa entrar: já não se paga, e o extrato não a promete.
    presenca('a', 'Vigilante', { id: 'p3', eventoId: 'e3', data: '2026-10-22', diariaCentavos: 8000 }),
  ]
  expect(frequenciaDoPrestador('a', eventos, presencas, '2026-10-25')).toMatchObject({
    escalasCobradas: 2,
    compareceu: 1,
    faltou: 1,
    taxaComparecimento: 50,
    totalGanhoCentavos: 15000,
  })
  const extrato = extratoDoMesDoPrestador('a', '2026-10', eventos, presencas, '2026-10-25')
  expect(extrato.linhas.map(l => [l.data, l.tipo, l.pagamento])).toEqual([
    ['2026-10-20', 'trabalhou', 'pago'],
    ['2026-10-21', 'faltou', undefined],
  ])
  expect(extrato).toMatchObject({ totalCentavos: 15000, pagoCentavos: 15000, aReceberCentavos: 0, taxaMes: 50 })
})

test('o período dos eventos', () => {
  // Counts seven days back from the given day and keeps both ends, so the range touches eight
  // dates.
  const semana = periodoDeUltimosDias('2026-10-20', 7)
  expect(semana).toEqual({ de: '2026-10-13', ate: '2026-10-20' })
  expect(atalhoDoPeriodoDosEventos(semana, '2026-10-20')).toBe(7)
  // Fifteen days is a valid range but matches no shortcut, hence null.
  expect(atalhoDoPeriodoDosEventos(periodoDeUltimosDias('2026-10-20', 15), '2026-10-20')).toBeNull()
  expect(normalizarPeriodoDosEventos({ de: '2026-10-20', ate: '2026-10-01' })).toEqual({
    de: '2026-10-01',
    ate: '2026-10-20',
  })
  expect(['só 20/10/2026', 'de 20/10/2026 em diante', 'todo o período']).toEqual(
    [
      { de: '2026-10-20', ate: '2026-10-20' },
      { de: '2026-10-20', ate: '' },
      { de: '', ate: '' },
    ].map(rotuloDoPeriodoDosEventos),
  )
})

test('a linha do tempo não conta duas vezes quem o histórico já contou', () => {
  const autor = { por: 'Rosa', porId: 'u1', onde: 'computador' as const }
  const antes = [membro('a', 'Vigilante'), membro('s', 'Limpeza')]
  // a changes function, b is new and s is gone, so one comparison yields all three kinds of entry.
  // b also has an invitation and a refusal in its own fields, to show which of them the timeline
  // still tells.
  const depois = [
    membro('a', 'Limpeza'),
    membro('b', 'Vigilante', {
      convidadoEm: '2026-10-02T10:00:00Z',
      confirmacao: 'recusado',
      respondidoEm: '2026-10-03T10:00:00Z',
      motivoRecusa: 'viagem',
    }),
  ]
  const campoHistorico = entradasDeHistoricoDaEquipe(antes, depois, autor, '2026-10-01T10:00:00Z')
  const linhas = linhaDoTempoDoEvento({
    escalados: depois,
    campoHistorico,
    encerradoEm: '2026-10-21T08:00:00Z',
    encerradoMotivo: 'fim',
  })
  // The invitation of b is absent because the history has the inclusion, but the refusal stays
  // because no answer was recorded. The last three share one time and keep the order in which they
  // were created: new list first, removals after.
  expect(linhas.map(l => l.texto)).toEqual([
    'encerrou o evento: fim',
    'recusou o convite: viagem',
    'trocou a função de A: Vigilante → Limpeza',
    'incluiu B (Vigilante) na equipe',
    'tirou S (Limpeza) da equipe',
  ])
})

test('reaberta a noite, lê-se quem a tinha encerrado ou cancelado, quem a reabriu, e os motivos de cada um', () => {
  // encerradoPor decides the wording: an id reads as closed and null as cancelled, while
  // encerradoPorNome names the author in both cases.
  const desfeito = (dia: number, encerradoPor: string | null, encerradoMotivo: string, reabertoMotivo: string) => ({
    encerradoEm: `2026-10-${dia}T08:00:00Z`,
    encerradoPor,
    encerradoPorNome: 'Rosa',
    encerradoMotivo,
    reabertoEm: `2026-10-${dia}T09:00:00Z`,
    reabertoPorNome: 'Davi',
    reabertoMotivo,
  })
  const linhas = linhaDoTempoDoEvento({
    historicoEncerramentos: [desfeito(21, 'central', 'fim', 'faltou gente'), desfeito(22, null, 'engano', 'aconteceu')],
    canceladoEm: '2026-10-23T08:00:00Z',
    canceladoMotivo: 'a casa desmarcou',
  })
  // The first line says null because this cancellation has no canceladoPorNome.
  expect(linhas.map(l => `${l.quem}: ${l.texto}`)).toEqual([
    'null: cancelou o evento: a casa desmarcou',
    'Davi: reabriu o evento: aconteceu',
    'Rosa: cancelou o evento: engano',
    'Davi: reabriu o evento: faltou gente',
    'Rosa: encerrou o evento: fim',
  ])
  const encerrada = { encerradoEm: '2026-10-21T08:00:00Z', encerradoPor: 'central', encerradoPorNome: 'Rosa' }
  const cancelada = { ...encerrada, canceladoEm: '2026-10-22T08:00:00Z', canceladoPorNome: 'Ivo', canceladoMotivo: 'x' }
  // The event was closed and then cancelled before being reopened, and the timeline must still
  // name the author of each of the three steps.
  const reaberta = reativar(cancelada as Evento, { por: 'Davi', em: '2026-10-23T08:00:00Z', motivo: 'aconteceu' })
  expect(linhaDoTempoDoEvento(reaberta).map(l => l.quem)).toEqual(['Davi', 'Ivo', 'Rosa'])
})

test('"Só a equipe" guarda o que se fez a ela sem nomear ninguém, e larga o resto', () => {
  const em = '2026-10-20T12:00:00Z'
  const convidou = { acao: 'marcarConvidados' as const, em, por: 'Rosa', quantos: 3 }
  // Both facts carry the same time, so only the filter can separate them. The marking names nobody
  // and is kept as a step of the team, while the closing is dropped.
  const linhas = linhaDoTempoDoEvento({ encerradoEm: em, campoHistorico: [convidou] })
  expect(linhas.filter(noRecorte({ so: 'equipe', busca: '' })).map(l => l.texto)).toEqual([
    'marcou 3 pessoa(s) como convidada(s)',
  ])
})
