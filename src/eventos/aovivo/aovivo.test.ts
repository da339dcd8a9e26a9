/*
 * Checks the panel's arithmetic and the live view of a night with small fixtures whose totals can
 * be worked out by hand. Two builders supply a closed night and a finished presence, and each test
 * overrides just the fields it is about. The same arrays then go through several calculations, so
 * one change in a builder's prices or times moves expected values across many tests. The clock is
 * passed in as data, either as a local day and hour or as an instant, so results don't depend on
 * when the suite runs.
 */
import { expect, test } from 'vitest'
import type { Evento } from '../tipos'
import type { ExecucaoDaRota, PresencaDeEvento } from '../tiposDaNoite'
import {
  alertasDoPeriodo,
  dinheiroCurto,
  funilDoPeriodo,
  indiceDeIntegridade,
  jaAconteceu,
  leituraDosMeses,
  rankingDePrestadores,
  rankingPorCasa,
  resumoDosEventos,
  serieMensal,
  variacaoPct,
} from './bi'
import { agendaDosProximosDias, checkinsPorHora, paradasCurtas, resumoAoVivoDaNoite } from './eventoAoVivo'
import { periodoAnterior, periodoDoMes, ultimosDias } from './periodo'

/**
 * The defaults leave one of three places unfilled: two people are scheduled, each place is charged
 * at 25_000 and costs 10_000, and materials add 1_000. Later totals are multiples of these
 * numbers.
 */
const noite = (id: string, mais: Partial<Evento> = {}): Evento =>
  ({
    id,
    nome: '',
    localId: 'clube',
    localNome: 'Clube',
    data: '2026-03-14',
    horaInicio: '22:00',
    horaFim: '04:00',
    status: 'Encerrado',
    vagas: [{ funcao: 'Copa', quantidade: 3, diariaCentavos: 10_000, cobradoCentavos: 25_000 }],
    escalados: [
      { prestadorId: 'ana', nome: 'Ana', funcao: 'Copa', confirmacao: 'confirmado' },
      { prestadorId: 'bia', nome: 'Bia', funcao: 'Copa', confirmacao: 'confirmado' },
    ],
    materiais: [{ descricao: 'Rádio', quantidade: 1, custoUnitCentavos: 1_000 }],
    ...mais,
  }) as Evento
/**
 * The instants are UTC while the night's hours are local, three hours behind: 01:10Z is the 22:10
 * arrival and 07:05Z the 04:05 exit. An id made of both keys keeps each person's presence distinct
 * within a night.
 */
const presenca = (eventoId: string, prestadorId: string, mais: Partial<PresencaDeEvento> = {}): PresencaDeEvento =>
  ({
    id: `${eventoId}__${prestadorId}`,
    eventoId,
    prestadorId,
    prestadorNome: prestadorId,
    funcao: 'Copa',
    diariaCentavos: 10_000,
    entradaEm: '2026-03-15T01:10:00.000Z',
    saidaEm: '2026-03-15T07:05:00.000Z',
    entradaGeo: { lat: 0, lng: 0 },
    ...mais,
  }) as PresencaDeEvento

const MARCO = periodoDoMes('2026-03')
/**
 * Falls after the 14 March night and before the 28 March one, so a single summary exercises both
 * the realised and the forecast branches.
 */
const AGORA = { hojeISO: '2026-03-20', agoraHHMM: '12:00' }

test('a noite acaba uma hora depois do fim; cancelada, nunca conta', () => {
  const aberta = noite('n', { status: 'Confirmado' })
  const em = (hojeISO: string, agoraHHMM: string) => jaAconteceu(aberta, { hojeISO, agoraHHMM })
  // The end at 04:00 belongs to the following day because the night starts at 22:00. With the
  // one-hour margin, 04:59 is still too early and 05:00 is the first minute that counts.
  expect([em('2026-03-15', '04:59'), em('2026-03-15', '05:00')]).toEqual([false, true])
  const eventos = [
    noite('a'),
    noite('b', { status: 'Cancelado' }),
    noite('c', { data: '2026-03-28', status: 'Confirmado' }),
  ]
  // Night a gets one scheduled person and one extra without an exit, while bia never shows up. The
  // presence on cancelled night b must add nothing.
  const ps = [presenca('a', 'ana'), presenca('b', 'ana'), presenca('a', 'rui', { foraDaEscala: true, saidaEm: null })]
  // Revenue is 2 × 25_000 and cost 2 × 10_000 plus 1_000 of materials. Ana's pay is due and rui's
  // is held for lack of an exit. The forecast comes from night c alone: 75_000 less 30_000 of
  // staff and 1_000 of materials leaves 44_000.
  expect(resumoDosEventos(eventos, ps, MARCO, AGORA)).toMatchObject({
    eventos: 2,
    eventosRealizados: 1,
    eventosPrevistos: 1,
    receita: 50_000,
    custo: 21_000,
    margem: 29_000,
    faltas: 1,
    vagasVazias: 1,
    receitaPerdida: 25_000,
    aPagar: 10_000,
    retido: 10_000,
    receitaPrevista: 75_000,
    lucroPrevisto: 44_000,
  })
  expect(resumoDosEventos(eventos, ps, { de: '', ate: '' }, AGORA).eventos).toBe(0)
  // Against three contracted places, two scheduled and two present give 67 each, one closed shift
  // gives 33, and nobody is paid yet.
  expect(funilDoPeriodo(eventos, ps, MARCO, AGORA).map(etapa => etapa.pctDoTopo)).toEqual([100, 67, 67, 33, 0])
  // Ana and rui tie on shifts and reliability, so the stable sort keeps the order in which they
  // were first met.
  expect(rankingDePrestadores(eventos, ps, MARCO, AGORA)).toMatchObject([
    { prestadorId: 'ana', confiabilidade: 100 },
    { prestadorId: 'rui', escalado: 0 },
    { prestadorId: 'bia', faltas: 1, confiabilidade: 0 },
  ])
})

test('quem recusou o convite não falta nem comparece', () => {
  const escalado = (prestadorId: string, confirmacao: 'confirmado' | 'recusado') =>
    ({ prestadorId, nome: prestadorId, funcao: 'Copa', confirmacao }) as const
  const escalados = [
    ...['ana', 'bia', 'caio'].map(id => escalado(id, 'confirmado')),
    ...['duda', 'edu'].map(id => escalado(id, 'recusado')),
  ]
  // Five names are on the list but two refused, so three are expected. One came, which gives two
  // absences and 33%.
  const resumo = resumoDosEventos([noite('a', { escalados })], [presenca('a', 'ana')], MARCO, AGORA)
  expect(resumo).toMatchObject({ escalados: 3, faltas: 2 })
  expect(Math.round(resumo.taxaComparecimento)).toBe(33)
})

test('a presença que a coordenação lançou não passa por reconhecida na porta', () => {
  const pelaFace = ['ana', 'bia', 'caio'].map(id => presenca('a', id))
  const comoEntraram = (ps: PresencaDeEvento[]) => [
    indiceDeIntegridade([noite('a')], ps, MARCO).pilares[0]!.detalhe,
    funilDoPeriodo([noite('a')], ps, MARCO, AGORA)[2]!.rotulo,
  ]
  expect(comoEntraram(pelaFace)).toEqual([
    'todas as presenças pelo reconhecimento facial',
    'Presentes (rosto na porta)',
  ])
  // One presence entered by hand is enough to drop the face wording from the funnel label and to
  // make the pillar list its sources.
  const lancada = presenca('a', 'rui', { lancadaPelaCoordenacao: true })
  expect(comoEntraram([...pelaFace, lancada])).toEqual(['3 pelo rosto · 1 lançada pela coordenação', 'Presentes'])
})

test('os períodos, o dinheiro curto e a variação', () => {
  // March has 31 days, so the previous period is the 31 days ending on 28 February, not the
  // calendar month.
  expect(periodoAnterior({ de: '2026-03-01', ate: '2026-03-31' })).toEqual({ de: '2026-01-29', ate: '2026-02-28' })
  expect(ultimosDias('2026-03-10', 30).de).toBe('2026-02-09')
  // The last value sits one centavo below a million reais, so it stays in the thousands band and
  // rounds up to 1.000 there.
  expect([150_000_000, 1_234_500, 250_000, 95_040, -250_000, 99_999_999].map(dinheiroCurto)).toEqual([
    'R$ 1,5 mi',
    'R$ 12,3 mil',
    'R$ 2,5k',
    'R$ 950',
    '-R$ 2,5k',
    'R$ 1.000 mil',
  ])
  expect(variacaoPct(100, 0)).toBeNull()
})

test('o que as noites dizem: prejuízo, prova das presenças e o mês que subiu', () => {
  const eventos = [noite('a'), noite('b', { localId: 'bar', localNome: 'Bar', vagas: [] })]
  const ps = [
    ...['1', '2', '3', '4', '5', '6', '7', '8'].map(id => presenca('a', id)),
    presenca('b', '9', { checkinPorCpf: true }),
    presenca('b', '10', { checkinPorCpf: true, fotoSuspeita: true, entradaGeo: null }),
  ]
  const resumo = resumoDosEventos(eventos, ps, MARCO, AGORA)
  const casas = rankingPorCasa(eventos, ps, MARCO)
  expect(casas.map(({ nome }) => nome)).toEqual(['Clube', 'Bar'])
  const titulos = alertasDoPeriodo(resumo, resumoDosEventos([], [], MARCO, AGORA), casas, []).map(a => a.titulo)
  expect(titulos).toEqual(expect.arrayContaining(['Bar deu prejuízo', 'Clube é sua melhor casa']))
  // Ten presences, one with a suspect photo and one without location, give 90 and 90. Nobody was
  // paid, so the bank pillar is null, not zero.
  expect(indiceDeIntegridade(eventos, ps, MARCO).pilares.map(({ pct }) => pct)).toEqual([90, 100, 90, null])
  const meses = ['2026-01-10', '2026-02-10', '2026-03-10'].map((data, i) => noite(`m${i}`, { data }))
  // One, two and three presences make revenues of 25_000, 50_000 and 75_000. The growth sentence
  // compares January with February and leaves the latest month out.
  const deles = meses.flatMap(({ id }, i) => Array.from({ length: i + 1 }, (_, p) => presenca(id, `p${p}`)))
  expect(leituraDosMeses(serieMensal(meses, deles, '2026-03', AGORA, 3))).toBe(
    'Melhor mês: MAR/26, R$ 750 em 1 evento(s). De JAN/26 para FEV/26, o faturamento subiu 100%.',
  )
})

test('ao vivo: a de ontem que ficou aberta continua na conta, e cobra a saída de quem ficou', () => {
  const aberta = noite('n', { status: 'Confirmado' })
  const ps = [presenca('n', 'ana', { saidaEm: null }), presenca('n', 'bia')]
  const idx = new Map([['n', ps]])
  const em = (instante: string, hoje: string) => resumoAoVivoDaNoite([aberta], idx, Date.parse(instante), hoje)
  expect(em('2026-03-15T03:00:00Z', '2026-03-15')).toMatchObject({ dentroAgora: 1, alertas: [] })
  // It is 05:00 local, an hour past the planned end, so ana's open entry now raises an alert.
  // Three hours of local time separate this from the instant string.
  expect(em('2026-03-15T08:00:00Z', '2026-03-15')).toMatchObject({ checkoutsHoje: 1, alertas: [{ tipo: 'semSaida' }] })
  expect(em('2026-03-14T15:00:00Z', '2026-03-14').emOperacao).toEqual([])
  // Às 21:30 ainda faltam os que se apresentam às 22:00, e quem entrou às 21:10 já está na casa.
  const cedo = new Map([['n', [presenca('n', 'ana', { entradaEm: '2026-03-15T00:10:00Z', saidaEm: null })]]])
  expect(resumoAoVivoDaNoite([aberta], cedo, Date.parse('2026-03-15T00:30:00Z'), '2026-03-14')).toMatchObject({
    emOperacao: [aberta],
    dentroAgora: 1,
    alertas: [],
  })
  const cancelada = { ...aberta, status: 'Cancelado' } as const
  expect(resumoAoVivoDaNoite([cancelada], idx, Date.parse('2026-03-15T08:00:00Z'), '2026-03-15')).toEqual({
    emOperacao: [],
    dentroAgora: 0,
    checkoutsHoje: 0,
    alertas: [],
  })
  // Ana has no exit, so two entries at 22h match a single exit at 4h, and hours without movement
  // are left out.
  expect(checkinsPorHora(aberta, ps)).toEqual([
    { rotulo: '22h', entradas: 2, saidas: 0 },
    { rotulo: '4h', entradas: 0, saidas: 1 },
  ])
  // The forecast fills all three places although two people are scheduled: 3 × 25_000 in, 3 ×
  // 10_000 plus 1_000 out. The six empty days still appear.
  expect(agendaDosProximosDias([aberta], idx, '2026-03-14', 7)).toMatchObject([
    { vagasTotal: 3, escaladosTotal: 2, receitaPrevistaCentavos: 75_000, custoPrevistoCentavos: 31_000 },
    ...Array(6).fill({ eventos: [] }),
  ])
  const passagens = [{ localId: 'clube', chegadaEm: '2026-03-15T03:00:00Z', saidaEm: '2026-03-15T03:05:00Z' }]
  expect(paradasCurtas({ passagens } as ExecucaoDaRota, 15)).toEqual([{ localId: 'clube', minutos: 5, minimo: 15 }])
  // Without a configured minimum there is nothing to compare the five-minute stop with, so no stop
  // is reported.
  expect(paradasCurtas({ passagens } as ExecucaoDaRota, null)).toEqual([])
})
