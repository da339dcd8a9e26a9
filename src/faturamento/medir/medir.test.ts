/*
 * Pins down the rules of measuring with small invented months, from the schedule to the invoice.
 * Assignments become expected shifts, clock entries cover them, and the coverage sets what the
 * client pays; that value is then frozen and invoiced. Other cases follow a measurement as its
 * contract or posts change, or as it is copied to the next month. Small builders give the ordinary
 * record and each case overrides only what matters to it. The expected numbers follow from the
 * calendar of the chosen month, so changing a date usually changes the counts.
 */
import { describe, expect, it } from 'vitest'
import type { Ocorrencia } from '@/afastamentos/tipos'
import { diasDoMes, type Periodo } from '@/data/calendario/dias'
import type { ComPassado } from '@/data/passado/passado'
import type { Extra, Lotacao, Posto, Turno } from '@/escalas/tipos'
import type { AjusteDeFrequencia, Ponto } from '@/ponto/tipos'
import { lerServicosFiscais } from '../fiscal/lerServicosFiscais'
import type { Contrato } from '../tipos'
import { apurarMedicao } from './apurarMedicao'
import { coberturaDosPostos, resumoDaCobertura } from './coberturaDosPostos'
import { compararTurnosComPonto } from './compararComPonto'
import { confirmacaoDasFaltas, confirmacaoSemValor } from './confirmacaoDasFaltas'
import {
  cabeOAvisoDaRegra,
  faturaDaMedicao,
  fechamentoDaMedicao,
  vencimentoDaMedicao,
  vencimentoSeSairHoje,
} from './faturaDaMedicao'
import { filtrarMedicoes, resumoDasMedicoes } from './listaDeMedicoes'
import {
  avisoDoContratoQueMudou,
  avisoDoQueFaltaAosPostos,
  avisoDosPostosPorMedir,
  comOContratoDeAgora,
  comOEfetivoDosPostos,
  comOPrecoEscrito,
  comOsPostosDoMes,
  comOsTurnosContados,
  medicaoDoMesSeguinte,
  ondeHouveGente,
  postosAConferir,
  postosComOValorDoMes,
  postosDaMedicao,
  recusaDeDuplicar,
} from './montarMedicao'
import type { Medicao, PostoMedido, TurnoPrevisto } from './tipos'
import { turnosPrevistosDasLotacoes } from './turnosPrevistos'

/**
 * By default a 12x36 based on 1 November, which works the odd days: 1, 3, 5 up to 29, fifteen
 * shifts. Moving the base to the 2nd gives the fifteen even days.
 */
const lotacao = (resto: Partial<Lotacao> = {}): Lotacao => ({
  id: 'l1',
  funcionarioId: 'ana',
  funcionarioNome: 'Ana',
  postoId: 'p1',
  tipoJornada: '12x36',
  diaBase: '2026-11-01',
  horaEntrada: '07:00',
  ...resto,
})
/**
 * The time is written as local, three hours behind UTC, so 07:00 is stored as 10:00Z. The id is
 * the time itself, so two people entering at the same minute need ids of their own where the id
 * matters.
 */
const entrada = (quando: string, resto: Partial<Ponto> = {}): Ponto => ({
  id: quando,
  funcionarioId: 'ana',
  tipo: 'Entrada',
  postoId: 'p1',
  data: new Date(`${quando}:00-03:00`).toISOString(),
  ...resto,
})
const medido = (resto: Partial<PostoMedido> = {}): PostoMedido => ({
  postoId: 'p1',
  nome: 'Portaria',
  funcao: '',
  quantidadeContratada: 1,
  valorMensalCentavos: 1_000_000,
  turnosPrevistos: 30,
  turnosCobertos: 28,
  ...resto,
})
/**
 * December has 31 days, which the proportional values below rely on. The indicator has 14 points
 * obtained against a maximum of 10, so the ordinary record already exercises that ceiling.
 */
const MEDICAO: Medicao = {
  id: 'm1',
  contratoId: 'c1',
  competencia: '2026-12',
  status: 'Aberta',
  clienteId: 'k1',
  clienteNome: 'Condomínio Sol',
  postos: [medido()],
  indicadores: [{ id: 'i1', nome: 'Uniforme', pontosMaximos: 10, pontosObtidos: 14 }],
  imr: { pontosParaMaximo: 30, percentualMaximo: 10 },
}
/**
 * 250,000 raised by 24% gives 310,000, so any post price multiplied by 1.24 is its price after the
 * adjustment.
 */
const reajuste = (em: string) => ({
  em,
  indice: 'IPCA',
  percentualPct: 24,
  deCentavos: 250_000,
  paraCentavos: 310_000,
  por: '',
})

describe('turnos previstos', () => {
  // The same employee record answers for every id. Cases often set desligamentoEm only to cut the
  // month short: with the 5th as last day the odd days give 1, 3 and 5, the last day included.
  const prever = (lotacoes: Lotacao[], ficha = {}) =>
    turnosPrevistosDasLotacoes({ competencia: '2026-11', lotacoes, fichaDe: () => ficha })
  const dias = (turnos: TurnoPrevisto[], postoId = 'p1') =>
    turnos.filter(t => t.postoId === postoId).map(t => Number(t.data.slice(8)))

  // Without a base date the admission serves: from the 24th come 24, 26, 28 and 30. With 3 off and
  // 4 on, the list 1, 3, 5 becomes 1, 4, 5. A former schedule based on the 2nd and valid to the
  // 4th gives 2 and 4, and the current one goes on with 5 and 7. Two assignments to the same post
  // still yield each day once.
  it.each<[string, Lotacao[], object, number[]]>([
    [
      'do dia da admissão, que serve de dia-base',
      [lotacao({ diaBase: '' })],
      { admissao: '2026-11-24' },
      [24, 26, 28, 30],
    ],
    [
      'de quem foi readmitido depois, até a saída do contrato de então',
      [lotacao({ diaBase: '' })],
      {
        admissao: '2026-12-01',
        contratosAnteriores: [{ admissao: '2026-11-24', desligamentoEm: '2026-11-28', matricula: '1' }],
      },
      [24, 26, 28],
    ],
    [
      'uma vez só para quem foi lotado duas',
      [lotacao(), lotacao({ id: 'l2' })],
      { desligamentoEm: '2026-11-05' },
      [1, 3, 5],
    ],
    [
      'com os dias trocados',
      [
        lotacao({
          diasAjustados: [
            { data: '2026-11-03', trabalha: false },
            { data: '2026-11-04', trabalha: true },
          ],
        }),
      ],
      { desligamentoEm: '2026-11-05' },
      [1, 4, 5],
    ],
    [
      'pela jornada que valia',
      [lotacao({ jornadasAnteriores: [{ ate: '2026-11-04', tipoJornada: '12x36', diaBase: '2026-11-02' }] })],
      { desligamentoEm: '2026-11-07' },
      [2, 4, 5, 7],
    ],
    [
      'mesmo com a escala zerada',
      [lotacao({ escalaZerada: [{ inicio: '2026-11-01', fim: '2026-11-30' }] as Lotacao['escalaZerada'] })],
      { desligamentoEm: '2026-11-03' },
      [1, 3],
    ],
  ])('conta %s', (_, lotacoes, ficha, esperados) => expect(dias(prever(lotacoes, ficha).turnos)).toEqual(esperados))

  // The first assignment ended on the 6th and the second was created at that same moment, so the
  // first post gets 1, 3, 5 and the second 7 and 9, with no day given to both or lost.
  it('reparte o mês de quem foi transferido', () => {
    const em = '2026-11-06T15:00:00.000Z'
    const { turnos, ignoradas } = prever(
      [
        lotacao({ status: 'Inativo', alteracaoDaEscala: { porUid: '', porNome: '', em } }),
        lotacao({ id: 'l2', postoId: 'p2', criadoEm: new Date(em) as never }),
      ],
      { desligamentoEm: '2026-11-10' },
    )
    expect([dias(turnos), dias(turnos, 'p2'), ignoradas]).toEqual([[1, 3, 5], [7, 9], []])
    // The same move, recorded as a former post inside one assignment, must give the identical
    // shifts as closing one and opening another.
    const aMesma = lotacao({ postoId: 'p2', anteriores: [{ campo: 'postoId', ate: '2026-11-05', valor: 'p1' }] })
    expect(prever([aMesma], { desligamentoEm: '2026-11-10' })).toMatchObject({ turnos, ignoradas: [] })
    // O outro posto dela não lhe tira os turnos que ficou a dever ao primeiro.
    const comOutra = prever([aMesma, lotacao({ id: 'l3', postoId: 'p3' })], { desligamentoEm: '2026-11-10' })
    // The assignment to the third post has no creation date and runs beside the other two, so it
    // has all five days without taking one from them.
    expect(['p1', 'p2', 'p3'].map(id => dias(comOutra.turnos, id))).toEqual([
      [1, 3, 5],
      [7, 9],
      [1, 3, 5, 7, 9],
    ])
  })

  // The first post was left on the 4th and owes only 1 and 3. The assignment created on the 8th
  // names the second post only up to the 7th, before it existed, so that post gets nothing and the
  // third takes over from the 5th.
  it('quem se lotou por engano noutro posto, e se corrigiu desde o primeiro dia, não fica a dever-lhe os dias de antes', () => {
    const carimbo = { porUid: '', porNome: '', em: '2026-11-04T15:00:00.000Z' }
    const corrigida = {
      ...{ id: 'l2', postoId: 'p3', criadoEm: new Date('2026-11-08T15:00:00.000Z') as never },
      anteriores: [{ campo: 'postoId', ate: '2026-11-07', valor: 'p2' }],
    }
    const antes = lotacao({ status: 'Inativo', alteracaoDaEscala: carimbo })
    const { turnos } = prever([antes, lotacao(corrigida)], { desligamentoEm: '2026-11-10' })
    expect(['p1', 'p2', 'p3'].map(id => dias(turnos, id))).toEqual([[1, 3], [], [5, 7, 9]])
  })

  // Created on the 4th and ended on the 8th, the second post has 5 and 7 but not 9. The first is
  // still active and keeps its five days: holding two posts is not a transfer.
  it('o segundo posto conta até o dia em que a pessoa o deixou', () => {
    const em = '2026-11-08T15:00:00.000Z'
    const carimbo = { porUid: '', porNome: '', em }
    const criadoEm = new Date('2026-11-04T15:00:00.000Z') as never
    const segundo = lotacao({ id: 'l2', postoId: 'p2', status: 'Inativo', alteracaoDaEscala: carimbo, criadoEm })
    const { turnos } = prever([lotacao(), segundo], { desligamentoEm: '2026-11-10' })
    expect([dias(turnos), dias(turnos, 'p2')]).toEqual([
      [1, 3, 5, 7, 9],
      [5, 7],
    ])
  })

  // Both records were created on the 6th, five minutes apart, so the creation date says nothing
  // about when the work began. The first post counts from the 1st, and the second from its stated
  // start on the 4th.
  it('cadastrada a meio do mês já em dois postos, conta no primeiro desde o começo', () => {
    const criadaAs = (hora: string) => new Date(`2026-11-06T${hora}:00.000Z`) as never
    const segundo = { id: 'l2', postoId: 'p2', criadoEm: criadaAs('15:05'), noPostoDesde: '2026-11-04' }
    const { turnos } = prever([lotacao({ criadoEm: criadaAs('15:00') }), lotacao(segundo)], {
      desligamentoEm: '2026-11-10',
    })
    expect([dias(turnos), dias(turnos, 'p2')]).toEqual([
      [1, 3, 5, 7, 9],
      [5, 7, 9],
    ])
  })

  // The reopened assignment keeps the gap from the 4th to the 7th, so the first post has 1, 3, 9
  // and 11, and the second takes 5 and 7. Reading only its active status would give the first post
  // those two days as well.
  it('reparte o mês de quem esteve noutro posto e voltou, com a primeira lotação reaberta', () => {
    const carimbo = { porUid: '', porNome: '', em: '2026-11-08T15:00:00.000Z' }
    const criadoEm = new Date('2026-11-04T15:00:00.000Z') as never
    const { turnos } = prever(
      [
        lotacao({ status: 'Ativo', encerradaEntre: [{ de: '2026-11-04', ate: '2026-11-07' }] }),
        lotacao({ id: 'l2', postoId: 'p2', status: 'Inativo', alteracaoDaEscala: carimbo, criadoEm }),
      ],
      { desligamentoEm: '2026-11-11' },
    )
    expect([dias(turnos), dias(turnos, 'p2')]).toEqual([
      [1, 3, 9, 11],
      [5, 7],
    ])
  })

  // An assignment that yields no shifts must say why. The 12x36 without a base date is refused
  // here because the record has no admission date to stand in for it, unlike the first case of the
  // table above.
  it.each<[string, Partial<Lotacao>, object]>([
    ['inativa', { status: 'Inativo' }, {}],
    ['freelancer', {}, { vinculo: 'Freelancer' }],
    ['jornada-nao-apuravel', { diaBase: '' }, {}],
    ['fora-do-vinculo', {}, { desligamentoEm: '2026-10-31' }],
  ])('deixa de fora: %s', (motivo, resto, ficha) =>
    expect(prever([lotacao(resto)], ficha)).toMatchObject({ turnos: [], ignoradas: [{ motivo }] }),
  )
})

// With half an hour allowed on each side, an entry at 08:31 misses an 08:00 shift by one minute.
// One entry serves a single shift, so the second shift stays uncovered. At 07:50 and 08:10 the
// distance is the same and the earlier entry wins, even though it belongs to somebody else.
it.each<[string, string[], Ponto[], (string | undefined)[]]>([
  ['o primeiro turno leva a batida', ['08:20', '08:00'], [entrada('2026-11-03T08:15')], [undefined, 'sem-batida']],
  [
    'no empate vale a mais cedo',
    ['08:00'],
    [entrada('2026-11-03T08:10'), entrada('2026-11-03T07:50', { funcionarioId: 'bia' })],
    ['pessoa-diferente'],
  ],
  ['fora da tolerância', ['08:00'], [entrada('2026-11-03T08:31')], ['entrada-fora-da-tolerancia']],
  ['sem horário', [''], [entrada('2026-11-03T08:00')], ['sem-horario']],
  [
    'saída, outro posto e desconsiderada não cobrem',
    ['08:00'],
    [{ tipo: 'Saída' as const }, { postoId: 'p2' }, { desconsiderada: { por: 'dp', em: '' } }].map(resto =>
      entrada('2026-11-03T08:00', resto),
    ),
    ['sem-batida'],
  ],
])('casa turno e batida: %s', (_, horarios, pontos, duvidas) => {
  const turnos = horarios.map(
    (horario): TurnoPrevisto => ({
      postoId: 'p1',
      data: '2026-11-03',
      funcionarioId: 'ana',
      funcionarioNome: 'Ana',
      horario,
      vinculo: 'clt',
      origem: 'lotacao',
    }),
  )
  const [posto] = compararTurnosComPonto({
    turnos,
    pontos,
    tolerancia: { toleranciaAntesMin: 30, toleranciaDepoisMin: 30 },
  })
  expect(posto?.turnos.map(({ duvida }) => duvida)).toEqual(duvidas)
  // A shift done by a different person is flagged but still counts as covered; every other doubt
  // leaves it uncovered.
  expect(posto?.turnosCobertos).toBe(duvidas.filter(duvida => !duvida || duvida === 'pessoa-diferente').length)
})

// The shift starts at midnight, so the entry at 23:50 on 31 October covers 1 November. Of the
// fifteen odd days, the 15th is a holiday, which leaves 14 when the post closes. Of the entries
// without a post, only the November one is reported. The second post has no schedule and keeps the
// 30 and 28 typed by hand.
it.each([
  [true, 14],
  [false, 15],
])('apura com a batida da véspera; posto que fecha no feriado: %s', (fechaNoFeriado, turnosPrevistos) => {
  const { postos, mensagem } = apurarMedicao(
    { competencia: '2026-11', postos: [medido(), medido({ postoId: 'p2' })] },
    {
      lotacoes: [lotacao({ horaEntrada: '00:00' })],
      fichaDe: () => undefined,
      postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1', fechaNoFeriado }],
      feriados: {},
      pontos: [
        entrada('2026-10-31T23:50'),
        entrada('2026-10-31T10:00', { postoId: null }),
        entrada('2026-11-03T00:00', { postoId: null }),
      ],
    },
  )
  expect(postos).toMatchObject([
    { turnosPrevistos, turnosCobertos: 1 },
    { turnosPrevistos: 30, turnosCobertos: 28 },
  ])
  expect(mensagem).toBe(
    'Apurado. 1 posto sem escala no período — informe à mão · 1 batida do mês sem posto gravado ficou fora da conta.',
  )
})

// November has 19 working days without the holidays on the 2nd and the 20th. The person who left
// accounts for 9 up to the 13th and the newcomer for 9 from the 17th: 18, with the 16th vacant.
// Proof that the newcomer was already there on the 13th adds the 13th and the 16th, making 20.
// Covering somebody on the 6th proves no such thing, while an entry on the 5th adds that day
// alone.
it.each<[string, string[], string[], number, string[]?]>([
  ['e estava livre', [], [], 18],
  ['e cobriu alguém num dia', ['2026-11-06'], ['2026-11-06'], 18],
  ['mas já lá trabalhava desde o dia 13', ['2026-11-13'], [], 20],
  ['mas já lá batia o ponto desde o dia 13, num telefone que ainda dizia o outro', [], [], 20, ['2026-11-13']],
  ['e ainda lá trabalhou no dia em que saiu do outro', ['2026-11-05'], [], 19],
])(
  'quem deixou outro posto no dia 4, e a 17 ficou no lugar de quem saiu, %s',
  (_, veio, cobriu, turnosPrevistos, noDeAntes = []) => {
    const vaga = { tipoJornada: '5x2', diaBase: '', diasFolga: [0, 6] }
    const carimbo = (dia: string) => ({ porUid: '', porNome: '', em: `${dia}T15:00:00.000Z` })
    const saiu = (dia: string) => ({ ...vaga, status: 'Inativo' as const, alteracaoDaEscala: carimbo(dia) })
    const doDia = (data: string) => ({ id: data, postoId: 'p1', data, funcionarioId: 'ana', origem: 'avulso' as const })
    const { postos } = apurarMedicao(
      { competencia: '2026-11', postos: [medido()] },
      {
        lotacoes: [
          lotacao({ ...saiu('2026-11-16'), id: 'bia', funcionarioId: 'bia' }),
          lotacao({ ...saiu('2026-11-05'), id: 'antes', postoId: 'outro' }),
          lotacao({ ...vaga, criadoEm: new Date('2026-11-17T15:00:00.000Z') as never }),
        ],
        fichaDe: () => ({ pontoDesde: '2026-01-01' }),
        postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1' }],
        feriados: {},
        pontos: veio.map(dia => entrada(`${dia}T07:00`)),
        avulsos: cobriu.map(doDia),
        noPostoDeAntes: noDeAntes.map(dia => entrada(`${dia}T07:00`, { postoId: 'outro' })),
      },
    )
    expect(postos[0]).toMatchObject({ turnosPrevistos })
  },
)

// The last shift is on 30 November. On 1 December it is yesterday's, and its entry may still
// arrive; by 2 December it no longer is, and the warning stops.
it('o turno de ontem sem batida ainda pode ter uma por chegar, e diz-se antes de se descontar ao cliente', () => {
  const avisos = (hoje: string) =>
    apurarMedicao(
      { competencia: '2026-11', postos: [medido()] },
      {
        lotacoes: [lotacao({ diaBase: '2026-11-02' })],
        fichaDe: () => undefined,
        postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1' }],
        feriados: {},
        pontos: [],
        hoje,
      },
    ).avisos
  // Trabalha nos dias pares.
  expect(avisos('2026-12-01')).toEqual([expect.stringContaining('1 turno de ontem para cá sem batida')])
  expect(avisos('2026-12-02')).toEqual([])
})

// Of the fifteen even days, the external record covers 2, 4, 6, 8 and 10. The 4th has an entry and
// is covered, so four shifts are deducted and named in the warning. The record alone does not
// raise the covered count.
it('o turno de quem teve a presença lançada sem batida é descontado, e diz-se que ele trabalhou', () => {
  const { avisos, postos } = apurarMedicao(
    { competencia: '2026-11', postos: [medido()] },
    {
      // Trabalha nos dias pares.
      lotacoes: [
        lotacao({
          diaBase: '2026-11-02',
          registroExterno: [{ inicio: '2026-11-01', fim: '2026-11-10' }] as Lotacao['registroExterno'],
        }),
      ],
      fichaDe: () => undefined,
      postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1' }],
      feriados: {},
      pontos: [entrada('2026-11-04T07:00')],
    },
  )
  expect(postos[0]).toMatchObject({ turnosPrevistos: 15, turnosCobertos: 1 })
  expect(avisos).toEqual([expect.stringMatching(/^4 turnos descontados têm a presença lançada sem batida/)])
})

describe('o turno descoberto que pode ter sido feito é dito uma vez, com o porquê', () => {
  const EQUIPE = ['ana', 'bia']
  const GREVE = ['2026-03-24', '2026-03-25']
  // March 2026 has 22 working days. Noon UTC is used to read the weekday so that a time zone
  // offset cannot move the date to a neighbouring day.
  const uteis = diasDoMes('2026-03').filter(dia => ![0, 6].includes(new Date(`${dia}T12:00:00Z`).getUTCDay()))
  const deFora = (quem: string, data: string, resto: Partial<Turno> = {}): Turno => ({
    ...{ id: quem + data, postoId: 'p1', origem: 'avulso', horario: '07:00–16:00', funcionarioId: quem, data },
    presencaManual: `${data}T12:00:00.000Z`,
    ...resto,
  })
  // The list runs day by day and then person by person, so its first two items are both from the
  // first day of the strike. The cases that slice it rely on this order.
  const naGreve = (...quem: string[]) => GREVE.flatMap(dia => quem.map(id => deFora(id, dia)))
  const ajuste = (data: string, status: AjusteDeFrequencia['status']) => ({
    ...{ id: data, funcionarioId: 'ana', data, status },
  })
  const apurar = (relogioDesde: string, dados: Partial<Parameters<typeof apurarMedicao>[1]>) => {
    // Nobody on the team clocks in on the two strike days, which leaves four shifts uncovered
    // unless a case adds people.
    const vieram = uteis.filter(dia => dia >= relogioDesde && !GREVE.includes(dia))
    return apurarMedicao(
      { competencia: '2026-03', postos: [medido()] },
      {
        lotacoes: EQUIPE.map(id => lotacao({ id, funcionarioId: id, tipoJornada: '5x2', diaBase: '' })),
        fichaDe: () => ({ pontoDesde: relogioDesde }),
        postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1' }],
        feriados: {},
        ...dados,
        pontos: [
          ...vieram.flatMap(dia => EQUIPE.map(id => entrada(`${dia}T07:00`, { id: id + dia, funcionarioId: id }))),
          ...(dados.pontos ?? []),
        ],
      },
    )
  }
  const semBatida = (n: number) =>
    `${n} turnos descontados têm a presença lançada sem batida — conte-os em Turnos cobertos antes de fechar`
  const umSemBatida =
    '1 turno descontado tem a presença lançada sem batida — conte-o em Turnos cobertos antes de fechar'
  const reforco = { cobre: { motivo: 'vaga', reforco: true } } as const
  const semMarca = { presencaManual: undefined }
  // Only the exit is recorded, so the person was there but the shift has no entry to match.
  const saida = (funcionarioId: string, dia = GREVE[0]!) => entrada(`${dia}T16:00`, { tipo: 'Saída', funcionarioId })
  const diaria = (funcionarioId: string, data: string, status: Extra['status'] = 'a_pagar') => ({
    ...{ postoId: 'p1', funcionarioId, data, status },
  })
  const umSemEntrada = '1 turno descontado só não tem a batida da entrada — conte-o em Turnos cobertos antes de fechar'

  // Four shifts are uncovered, and each warning counts at most what is uncovered: six marked
  // presences still give 4. Each shift is named under one reason only, and a presence mark comes
  // before an exit without entry, which comes before a daily payment. A paid reinforcement, a
  // cancelled payment, a refusal or a day still to come proves nothing. With the clock starting on
  // the 23rd, the 15 earlier days for two people give 30.
  it.each<[string, string, Parameters<typeof apurar>[1], string[]]>([
    [
      'o relógio começou no dia 23',
      '2026-03-23',
      {},
      [
        '30 turnos descontados são de antes de o ponto começar neste sistema — conte-os em Turnos cobertos antes de fechar',
      ],
    ],
    ['ninguém veio', '2026-03-01', {}, []],
    ['vieram freelancers marcados como presentes', '2026-03-01', { avulsos: naGreve('f1', 'f2') }, [semBatida(4)]],
    ['vieram mais do que os que faltavam', '2026-03-01', { avulsos: naGreve('f1', 'f2', 'f3') }, [semBatida(4)]],
    ['um veio a mais, e o cliente paga-o à parte', '2026-03-01', { avulsos: [deFora('f1', GREVE[0]!, reforco)] }, []],
    [
      'um bateu o ponto e cobriu, e o outro só se marcou',
      '2026-03-01',
      { avulsos: naGreve('f1', 'f2').slice(0, 2), pontos: [entrada(`${GREVE[0]}T06:58`, { funcionarioId: 'f1' })] },
      [umSemBatida],
    ],
    [
      'o DP disse que a pessoa veio',
      '2026-03-01',
      { ajustes: [ajuste(GREVE[0]!, 'presente'), ajuste(GREVE[1]!, 'atraso')] },
      [semBatida(2)],
    ],
    [
      'o DP disse que veio quem cobria, e não bateu',
      '2026-03-01',
      {
        avulsos: [deFora('caio', GREVE[0]!, { presencaManual: undefined })],
        ajustes: [{ ...ajuste(GREVE[0]!, 'presente'), funcionarioId: 'caio' }],
      },
      [umSemBatida],
    ],
    [
      'uma esqueceu a entrada, e a outra só começou uma ronda',
      '2026-03-01',
      {
        pontos: [saida('ana')],
        presencas: {
          rondas: [
            { funcionarioId: 'bia', iniciadaEm: `${GREVE[0]}T10:05:00Z`, autenticacao: 'facial', postoId: 'p1' },
          ],
        },
      },
      [
        umSemEntrada,
        '1 turno descontado teve uma ronda de quem estava escalado — conte-o em Turnos cobertos antes de fechar',
      ],
    ],
    [
      'quem cobriu esqueceu a entrada, ou também se marcou, e a diária não o conta outra vez',
      '2026-03-01',
      {
        avulsos: [deFora('f1', GREVE[0]!, semMarca), deFora('f1', GREVE[1]!)],
        pontos: GREVE.map(dia => saida('f1', dia)),
        diarias: GREVE.map(dia => diaria('f1', dia)),
      },
      [umSemBatida, umSemEntrada],
    ],
    [
      'de quem cobriu só há a diária, e não se conta a cancelada nem a de quem veio a mais',
      '2026-03-01',
      {
        avulsos: [
          ...GREVE.map(dia => deFora('f1', dia, semMarca)),
          deFora('f2', GREVE[0]!, semMarca),
          deFora('f3', GREVE[1]!, { ...semMarca, ...reforco }),
        ],
        diarias: [
          ...GREVE.map(dia => diaria('f1', dia)),
          diaria('f2', GREVE[0]!, 'cancelado'),
          diaria('f3', GREVE[1]!),
        ],
      },
      ['2 turnos descontados têm uma diária a pagar — se a pessoa veio, conte-os em Turnos cobertos antes de fechar'],
    ],
    [
      'a meio do mês, a diária de um dia por vir não diz que alguém veio',
      '2026-03-01',
      {
        hoje: '2026-03-20',
        avulsos: GREVE.map(dia => deFora('f1', dia, semMarca)),
        diarias: GREVE.map(dia => diaria('f1', dia)),
      },
      [],
    ],
    [
      'marcou-se por engano quem cobria, e depois a central lançou-lhe a falta',
      '2026-03-01',
      { avulsos: [deFora('f1', GREVE[0]!, { estado: 'recusado', respondidoPelaCentral: true })] },
      [],
    ],
    ['o DP disse que ela faltou', '2026-03-01', { ajustes: [ajuste(GREVE[0]!, 'falta')] }, []],
    [
      'o DP disse que veio quem já se sabe, e mais alguém veio de fora',
      '2026-03-01',
      { ajustes: [ajuste(GREVE[0]!, 'presente')], avulsos: naGreve('f1', 'f2').slice(0, 2) },
      [semBatida(2)],
    ],
  ])('%s', (_, relogioDesde, dados, esperados) => expect(apurar(relogioDesde, dados).avisos).toEqual(esperados))
})

// The day worker clocks in at 07:00 and leaves at 07:00 the next day, while the night guard never
// appears. On a 12x36 those 24 hours include the night shift and deserve a warning; on a 24x72
// they are simply that person's own shift.
it.each([
  ['dobrou o turno', '12x36', 1],
  ['é de um plantão de 24 horas', '24x72', 0],
])('à noite faltou o vigilante, e quem lá ficou desde a manhã %s', (_, tipoJornada, ficou) => {
  const [dia1, dia2] = ['2026-11-01', '2026-11-02']
  const { avisos } = apurarMedicao(
    { competencia: '2026-11', postos: [medido()] },
    {
      lotacoes: [lotacao({ tipoJornada }), lotacao({ id: 'l2', funcionarioId: 'bia', horaEntrada: '19:00' })],
      fichaDe: () => undefined,
      postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1' }],
      feriados: {},
      pontos: [entrada(`${dia1}T07:00`), entrada(`${dia2}T07:00`, { tipo: 'Saída' })],
    },
  )
  expect(avisos.filter(aviso => aviso.includes('quem ficou do turno anterior'))).toHaveLength(ficou)
})

// Fifteen even days, less the holidays on the 2nd and the 20th, give 13. If the post closed on
// holidays only until the 19th, just the 2nd drops out: 14. If it belonged to the client only
// until the 19th, the days from 2 to 18 remain: 9.
it('conta os dias em que o posto era do cliente, com os feriados em que então fechava', () => {
  const ate = '2026-11-19'
  const era = (campo: string, valor: unknown) => [{ campo, ate, valor }]
  const apurar = (posto: Partial<Posto>) =>
    apurarMedicao(
      { competencia: '2026-11', postos: [medido()] },
      {
        clienteId: 'k1',
        lotacoes: [lotacao({ diaBase: '2026-11-02' })],
        fichaDe: () => undefined,
        postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1', ...posto }],
        feriados: {},
        pontos: [],
      },
    ).postos[0]!.turnosPrevistos
  // Trabalha nos dias pares: Finados, no dia 2, e a Consciência Negra, no dia 20.
  expect(apurar({ fechaNoFeriado: true })).toBe(13)
  expect(apurar({ fechaNoFeriado: false, anteriores: era('fechaNoFeriado', true) })).toBe(14)
  expect(apurar({ clienteId: 'k2', anteriores: era('clienteId', 'k1') })).toBe(9)
})

const DE_TODOS_OS_DIAS = { quantidade: 1, escala: '6x1', horaInicio: '', horaFim: '', horario: '', todosOsDias: true }

// The two guards alternate over 31 days and the cleaner has 22 working days without Christmas: 53.
// When the cleaner's own line asks for every day, Christmas is a 54th shift that nobody covered,
// and 1,800,000 × 53 ÷ 54 gives 1,766,667. A 4x2 counted from the 1st falls on the 25th by its own
// cycle: 21 + 31 = 52, with 51 covered.
it.each([
  ['folga', '5x2', [], 53, 53, 1_800_000],
  ['folga, se só a portaria é de todos os dias', '5x2', ['Porteiro'], 53, 53, 1_800_000],
  ['é pedida, se a linha dela é de todos os dias', '5x2', ['Auxiliar de limpeza'], 54, 53, 1_766_667],
  ['é pedida, se anda em ciclos', '4x2', [], 52, 51, 1_765_385],
])(
  'no Natal em que o condomínio abre, a limpeza %s',
  (_, tipoJornada, funcoes, turnosPrevistos, turnosCobertos, paga) => {
    const [dia1, dia2, natal] = ['2026-12-01', '2026-12-02', '2026-12-25']
    const { postos } = apurarMedicao(
      { competencia: '2026-12', postos: [medido({ valorMensalCentavos: 1_800_000 })] },
      {
        lotacoes: [
          lotacao({ diaBase: dia1 }),
          lotacao({ id: 'l2', funcionarioId: 'bia', diaBase: dia2 }),
          lotacao({ id: 'l3', funcionarioId: 'caio', tipoJornada, diaBase: dia1 }),
        ],
        fichaDe: id => ({ cargo: id === 'caio' ? 'Auxiliar de Limpeza' : 'Porteiro' }),
        postos: [
          {
            id: 'p1',
            nome: 'Condomínio',
            clienteId: 'k1',
            previstos: funcoes.map(funcao => ({ ...DE_TODOS_OS_DIAS, funcao })),
          },
        ],
        feriados: {},
        pontos: diasDoMes('2026-12').flatMap(dia => [
          entrada(`${dia}T07:00`),
          ...(dia === natal ? [] : [entrada(`${dia}T07:01`, { funcionarioId: 'caio' })]),
        ]),
      },
    )
    expect(postos).toMatchObject([{ turnosPrevistos, turnosCobertos }])
    expect(coberturaDosPostos({ ...MEDICAO, postos, indicadores: [] }).liquidoCentavos).toBe(paga)
  },
)

describe('com alguém no lugar de quem se afastou, o cliente não deve o turno duas vezes', () => {
  const linha = { ...DE_TODOS_OS_DIAS, funcao: 'Vigilante' }
  // The period reaches into December so that it spans all of October, whatever its start.
  const zerada = (inicio: string) => ({ escalaZerada: [{ id: inicio, inicio, fim: '2026-12-07' }] })
  const [IMPAR, PAR] = ['2026-10-01', '2026-10-02']
  const de = (funcionarioId: string, resto: Partial<Lotacao>) => lotacao({ id: funcionarioId, funcionarioId, ...resto })
  const daSemana = { tipoJornada: '5x2', diaBase: '' }
  const licenca = zerada('2026-08-10')
  const ferias = new Map([
    ['ana', [{ funcionarioId: 'ana', inicio: IMPAR, fim: '2026-10-30', status: 'Paga' as const }]],
  ])

  // October has 22 weekdays, 16 odd days and 15 even ones. A person away and the one in their
  // place are a single shift, so the total is 22 and not 44. When nobody replaces the one on odd
  // days, 15 of 31 are covered and 6,000 becomes 2,903.23. The Monday helper adds only 4 to the 22
  // of the colleague who stayed, out of 44. Where the post asks for two a day, 62 are due and 46
  // were done.
  it.each<[string, number, Lotacao[], string, string, string?]>([
    ['na licença', 1, [de('ana', { ...daSemana, ...licenca }), de('bia', daSemana)], 'bia', '22 de 22, 6000'],
    ['nas férias', 1, [de('ana', daSemana), de('bia', daSemana)], 'bia', '22 de 22, 6000'],
    [
      'num plantão de dois',
      2,
      [de('ana', { diaBase: IMPAR, ...licenca }), de('caio', { diaBase: PAR }), de('bia', { diaBase: IMPAR })],
      'bia caio',
      '31 de 31, 6000',
    ],
    [
      'e quem ficou no lugar não vem',
      2,
      [de('ana', { diaBase: IMPAR, ...licenca }), de('caio', { diaBase: PAR }), de('bia', { diaBase: IMPAR })],
      'caio',
      '15 de 31, 2903.23',
    ],
    [
      'e só um dos dois afastados tem quem o substitua',
      2,
      [
        de('ana', { diaBase: IMPAR, ...licenca }),
        de('caio', { diaBase: PAR, ...zerada('2026-09-20') }),
        de('bia', { diaBase: IMPAR }),
      ],
      'bia',
      '16 de 31, 3096.77',
    ],
    [
      'e os dois afastados, que se revezavam, têm quem os substitua',
      2,
      [
        ...[de('ana', { diaBase: IMPAR, ...licenca }), de('caio', { diaBase: PAR, ...zerada('2026-09-20') })],
        ...[de('bia', { diaBase: IMPAR }), de('davi', { diaBase: PAR })],
      ],
      'bia davi',
      '31 de 31, 6000',
    ],
    [
      'e ninguém o substitui',
      2,
      [de('ana', { diaBase: IMPAR, ...licenca }), de('caio', { diaBase: PAR })],
      'caio',
      '15 de 31, 2903.23',
    ],
    [
      'e ninguém o substitui, num posto que se escreveu com uma pessoa e tem duas a revezar-se',
      1,
      [de('ana', { diaBase: IMPAR, ...licenca }), de('caio', { diaBase: PAR })],
      'caio',
      '15 de 31, 2903.23',
    ],
    [
      'e quem cobre é de diária: o turno é o de quem se afastou',
      1,
      [de('ana', { ...daSemana, ...licenca }), de('bia', { tipoJornada: 'Freelancer' })],
      'bia',
      '22 de 22, 6000',
    ],
    [
      'e só às segundas há mais alguém, que no resto da semana é de outro posto',
      2,
      [
        de('ana', daSemana),
        de('caio', daSemana),
        de('bia', { tipoJornada: 'Escala Especial', diaBase: '', diasFolga: [0, 2, 3, 4, 5, 6] }),
        de('bia', { id: 'p2', postoId: 'p2', tipoJornada: 'Escala Especial', diaBase: '', diasFolga: [0, 1, 6] }),
      ],
      'bia caio',
      '26 de 44, 3545.45',
    ],
    [
      'e ninguém o substitui, num posto que diz quantos pede por dia',
      2,
      [
        ...[de('ana', { diaBase: IMPAR, ...licenca }), de('bia', { diaBase: IMPAR })],
        ...[de('caio', { diaBase: PAR }), de('davi', { diaBase: PAR })],
      ],
      'bia caio davi',
      '46 de 62, 4451.61',
      '',
    ],
  ])('%s', (caso, quantidade, lotacoes, vieram, esperado, escala = linha.escala) => {
    const competencia = '2026-10'
    // A freelancer's schedule yields no expected days, so a weekly one is lent here only to work
    // out when that person clocks in. The count itself receives the assignments as the case wrote
    // them.
    const comEscala = lotacoes.map(uma => (uma.tipoJornada === 'Freelancer' ? { ...uma, ...daSemana } : uma))
    // Limiting the days to this post keeps the helper's shifts elsewhere from becoming entries
    // here.
    const daqui = { competencia, postosIds: new Set(['p1']), fichaDe: () => undefined }
    const deveriam = turnosPrevistosDasLotacoes({ ...daqui, lotacoes: comEscala }).turnos
    const { postos, avisos } = apurarMedicao(
      { competencia, postos: [medido({ valorMensalCentavos: 6_000_00 })] },
      {
        lotacoes,
        ferias: lotacoes.some(({ escalaZerada }) => escalaZerada) ? [] : ferias,
        fichaDe: () => ({ cargo: 'Vigilante' }),
        postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1', previstos: [{ ...linha, quantidade, escala }] }],
        feriados: {},
        pontos: deveriam
          .filter(({ funcionarioId }) => vieram.includes(funcionarioId))
          .map(({ data, funcionarioId }) => entrada(`${data}T07:00`, { id: data + funcionarioId, funcionarioId })),
      },
    )
    const { turnosCobertos, turnosPrevistos } = postos[0]!
    const { liquidoCentavos } = coberturaDosPostos({ ...MEDICAO, postos, indicadores: [] })
    expect(`${turnosCobertos} de ${turnosPrevistos}, ${liquidoCentavos / 100}`).toBe(esperado)
    // Só quem o combinou sabe se o cliente espera alguém na folga de quem ficou sozinho.
    const perguntam = avisos.filter(aviso => aviso.includes('toda a gente que o contrato pede'))
    // The question is expected in the two cases whose title names a post with a particular
    // staffing, where one of the pair who alternate has no substitute. The titles therefore take
    // part in the check.
    expect(perguntam).toHaveLength(caso.includes('num posto que') ? 1 : 0)
  })
})

describe('quem não vem uma semana deixa o posto por cobrir, e o cliente não paga por isso nem recebe de volta o que teve', () => {
  const SEMANA = ['2026-11-23', '2026-11-24', '2026-11-25', '2026-11-26', '2026-11-27']
  const linha = { ...DE_TODOS_OS_DIAS, funcao: 'Porteiro', escala: '5x2', todosOsDias: false }
  const por = { uid: 'u', nome: 'Rita', em: '' }
  // Days given off by hand live in the assignment itself, while the status lists below come from
  // attendance records. Both ways of recording the week must lead to the same count.
  const folgas = SEMANA.map(data => ({ data, trabalha: false, por }))
  const lancados = (status: AjusteDeFrequencia['status']) =>
    SEMANA.map(data => ({ id: data, funcionarioId: 'ana', data, status }))
  const atestado = [
    { id: 'a', funcionarioId: 'ana', data: SEMANA[0]!, dataFim: SEMANA[4]!, status: 'Atestado' } satisfies Ocorrencia,
  ]
  type Registros = Pick<Parameters<typeof apurarMedicao>[1], 'ocorrencias' | 'ajustes'>

  // One person owes 19 shifts in November and misses 5: 14 of 19. A single worked Saturday makes
  // up for one of them, but a Saturday belonging to a series does not. With three people where two
  // were sold, 57 less 5 gives 52 of 52, since the client still had everyone asked for. Where the
  // demand fell to one that same week, two people give 38 less 5, or 33 of 33.
  it.each<[string, string[], number, Registros, Partial<Lotacao>, string, Partial<Posto>?]>([
    ['a única, com folga dada', ['ana'], 1, {}, { diasAjustados: folgas }, '14 de 19'],
    ['a única, com atestado', ['ana'], 1, { ocorrencias: atestado }, {}, '14 de 19'],
    ['a única, com falta em Frequência', ['ana'], 1, { ajustes: lancados('falta') }, {}, '14 de 19'],
    [
      'a única, que compensou a segunda no sábado',
      ['ana'],
      1,
      {},
      { diasAjustados: [{ data: '2026-11-28', trabalha: true }, ...folgas] },
      '15 de 19',
    ],
    [
      'a única, que compensou a segunda no sábado, com as folgas lançadas em Frequência',
      ['ana'],
      1,
      { ajustes: lancados('folga') },
      { diasAjustados: [{ data: '2026-11-28', trabalha: true }] },
      '15 de 19',
    ],
    [
      'a terceira de duas, com folga em Frequência',
      ['ana', 'bia', 'caio'],
      2,
      { ajustes: lancados('folga') },
      {},
      '52 de 52',
    ],
    [
      'a única, que faz sempre um sábado por mês',
      ['ana'],
      1,
      {},
      { diasAjustados: [{ data: '2026-11-28', trabalha: true, serie: 's' }, ...folgas] },
      '14 de 19',
    ],
    [
      'a única, com folga dada, num posto que não diz quanta gente pede',
      ['ana'],
      1,
      {},
      { diasAjustados: folgas },
      '14 de 19',
      { previstos: [] },
    ],
    ['uma de duas vendidas, com folga dada', ['ana', 'bia'], 2, {}, { diasAjustados: folgas }, '33 de 38'],
    ['a terceira de duas, com folga dada', ['ana', 'bia', 'caio'], 2, {}, { diasAjustados: folgas }, '52 de 52'],
    ['a terceira de duas, com atestado', ['ana', 'bia', 'caio'], 2, { ocorrencias: atestado }, {}, '52 de 52'],
    ['a terceira de duas, com abono', ['ana', 'bia', 'caio'], 2, { ajustes: lancados('abono') }, {}, '52 de 52'],
    [
      'uma de duas, na semana em que se pediu uma só',
      ['ana', 'bia'],
      1,
      { ajustes: lancados('abono') },
      {},
      '33 de 33',
      { anteriores: [{ campo: 'previstos', ate: '2026-11-22', valor: [{ ...linha, quantidade: 2 }] }] },
    ],
  ])('%s', (_, equipe, quantidade, registros, daAna, esperado, doPosto) => {
    const lotacoes = equipe.map(id =>
      lotacao({ id, funcionarioId: id, tipoJornada: '5x2', diaBase: '', ...(id === 'ana' && daAna) }),
    )
    const { turnos } = turnosPrevistosDasLotacoes({ competencia: '2026-11', lotacoes, fichaDe: () => undefined })
    // Everybody comes on the expected days except the absent person in that week. A compensating
    // Saturday falls outside it, so it does get an entry when the schedule includes it.
    const vieram = turnos.filter(turno => turno.funcionarioId !== 'ana' || !SEMANA.includes(turno.data))
    const { postos, avisos } = apurarMedicao(
      { competencia: '2026-11', postos: [medido()] },
      {
        ...registros,
        lotacoes,
        fichaDe: () => ({ cargo: 'Porteiro' }),
        postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1', previstos: [{ ...linha, quantidade }], ...doPosto }],
        feriados: {},
        pontos: vieram.map(({ data, funcionarioId }) =>
          entrada(`${data}T07:00`, { id: data + funcionarioId, funcionarioId }),
        ),
      },
    )
    // The warnings are joined to the count, so an unexpected warning fails the case too.
    expect([`${postos[0]!.turnosCobertos} de ${postos[0]!.turnosPrevistos}`, ...avisos]).toEqual([esperado])
  })
})

describe('o reforço, que o cliente paga à parte, não cobre a falta de ninguém', () => {
  const competencia = '2026-10'
  const equipe = ['ana', 'rui'].map(id =>
    lotacao({ id, funcionarioId: id, tipoJornada: '5x2', diaBase: '', horaSaida: '16:00' }),
  )
  const vendida = {
    funcao: 'Vigilante',
    quantidade: 2,
    escala: '5x2',
    horaInicio: '07:00',
    horaFim: '16:00',
    horario: '',
  }
  const previstos = turnosPrevistosDasLotacoes({ competencia, lotacoes: equipe, fichaDe: () => undefined }).turnos
  // The set removes the repetition of two people on the same day. With 12 October taken out there
  // are 21 working days, or 42 shifts for the pair.
  const uteis = [...new Set(previstos.map(({ data }) => data))].filter(dia => dia !== '2026-10-12')
  // From the 13th to the 26th there are ten working days, the ones that one of the two does not
  // work.
  const duasSemanas = uteis.filter(dia => dia >= '2026-10-13' && dia <= '2026-10-26')
  const avulso = (funcionarioId: string, data: string, cobre?: Turno['cobre']): Turno => ({
    ...{ id: funcionarioId + data, postoId: 'p1', origem: 'avulso', horario: '07:00–16:00', funcionarioId, data },
    cobre,
  })
  // Entries are made for the team and for everyone called in, except the one who fell ill, who has
  // an extra shift but never arrives.
  const medir = (cobre: (quem: string) => Turno['cobre'], quem: string[], lotacoes = equipe) => {
    const avulsos = duasSemanas.flatMap(dia => quem.map(id => avulso(id, dia, cobre(id))))
    const vieram = [
      ...uteis.map(data => ({ data, funcionarioId: 'ana' })),
      ...uteis.filter(dia => !duasSemanas.includes(dia)).map(data => ({ data, funcionarioId: 'rui' })),
      ...avulsos.filter(({ funcionarioId }) => funcionarioId !== 'doente'),
    ]
    return apurarMedicao(
      { competencia, postos: [medido({ valorMensalCentavos: 20_000_00 })] },
      {
        lotacoes,
        fichaDe: () => ({ cargo: 'Vigilante' }),
        postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1', previstos: [vendida] }],
        feriados: {},
        avulsos,
        pontos: vieram.map(({ data, funcionarioId }) =>
          entrada(`${data}T06:50`, { id: data + funcionarioId, funcionarioId }),
        ),
      },
    )
  }
  const apurar = (...pedido: Parameters<typeof medir>) => {
    const { postos } = medir(...pedido)
    const { turnosCobertos, turnosPrevistos } = postos[0]!
    const { liquidoCentavos } = coberturaDosPostos({ ...MEDICAO, postos, indicadores: [] })
    return `${turnosCobertos} de ${turnosPrevistos}, ${liquidoCentavos / 100}`
  }
  const reforco = { motivo: 'vaga', reforco: true } as const

  // Ten absences leave 32 of 42, and 20,000 × 32 ÷ 42 gives 15,238.10. Four reinforcements do not
  // change that, because they are paid for separately. If one of them comes for the vacant place
  // instead, the ten shifts are covered again. Whoever replaces a sick reinforcement is a
  // reinforcement too, and covers nobody on the team.
  it.each<[string, (quem: string) => Turno['cobre'], string[], string]>([
    ['sem mais ninguém', () => undefined, [], '32 de 42, 15238.1'],
    ['com quatro reforços', () => reforco, ['a', 'b', 'c', 'd'], '32 de 42, 15238.1'],
    [
      'com três, e um no lugar dele',
      q => (q === 'a' ? { motivo: 'vaga' } : reforco),
      ['a', 'b', 'c', 'd'],
      '42 de 42, 20000',
    ],
    [
      'com um reforço que adoeceu, e quem ficou no lugar dele',
      q => (q === 'b' ? { funcionarioId: 'doente', motivo: 'atestado' } : reforco),
      ['b', 'doente'],
      '32 de 42, 15238.1',
    ],
  ])('fora duas semanas um dos dois, %s', (_, cobre, quem, esperado) => expect(apurar(cobre, quem)).toBe(esperado))

  // The post sold two places and only one is staffed, so the measured count stays at the 21 shifts
  // of the colleague. The warning tells how many vacant-place shifts to add by hand. One vacant
  // day, or one day spent covering the colleague, makes it 20, even where two people came for the
  // same place. With no such day there is no warning at all.
  it.each<[string, string[], string[], string[], number, string?]>([
    ['todos os dias', ['f'], [], [], 0],
    ['e no dia em que a colega faltou cobriu o turno dela', ['f'], [uteis[3]!], [], 1],
    ['a meias com outro, e um dia ninguém', ['f', 'g'], [], [uteis[3]!], 1],
    ['menos um dia, e a colega bate sempre depois', ['f'], [], [uteis[3]!], 1, '07:05'],
  ])('quem cobre um lugar vago conta-se uma vez: %s', (_, quem, anaFaltou, semVaga, faltam, anaBate = '07:00') => {
    const avulsos = uteis
      .filter(dia => !semVaga.includes(dia))
      .flatMap(dia => quem.map(id => avulso(id, dia, { motivo: 'vaga' })))
    const daAna = uteis.filter(dia => !anaFaltou.includes(dia)).map(data => ({ data, funcionarioId: 'ana' }))
    const { postos, avisos } = apurarMedicao(
      { competencia, postos: [medido()] },
      {
        lotacoes: equipe.slice(0, 1),
        fichaDe: () => ({ cargo: 'Vigilante' }),
        postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1', previstos: [vendida] }],
        feriados: {},
        avulsos,
        pontos: [...daAna, ...avulsos].map(({ data, funcionarioId }) =>
          entrada(`${data}T${funcionarioId === 'ana' ? anaBate : '07:00'}`, {
            id: data + funcionarioId,
            funcionarioId,
          }),
        ),
      },
    )
    expect(postos[0]!.turnosCobertos).toBe(uteis.length)
    const naVaga = `${uteis.length - faltam} turnos de quem cobriu a vaga`
    expect(avisos).toEqual(faltam ? [expect.stringContaining(naVaga)] : [])
  })

  // The vacant place had somebody on all 15 even days, and the colleague of the odd days missed
  // the 1st. The post needs 30 shifts and the schedule gave 15, so the warning asks for the
  // expected count to be checked as well as the 15 covered ones. With a colleague on holiday and
  // another in that place, only the covered shifts have to be added.
  it.each<[string, string[], string[], string[], number?]>([
    [
      'e o contrato pede um por dia',
      ['ana'],
      [],
      [
        'Portaria: o posto pede 30 turnos, e a escala previu 15: confira os turnos previstos antes de fechar, e conte também em Turnos cobertos 15 turnos de quem cobriu a vaga',
      ],
      1,
    ],
    [
      'e mais ninguém',
      ['ana'],
      [],
      [
        'Portaria: faltou gente na escala em 15 dias. O posto pede 30 turnos, e a escala previu 15: confira os turnos previstos antes de fechar, e conte também em Turnos cobertos 15 turnos de quem cobriu a vaga',
      ],
    ],
    [
      'e da colega de férias há quem fique no lugar',
      ['ana', 'bia'],
      ['ana'],
      ['Portaria: conte também em Turnos cobertos 15 turnos de quem cobriu a vaga'],
    ],
  ])(
    'num 12x36, o lugar vago teve sempre gente, e faltou num dia a colega dos dias ímpares: %s',
    (_, equipeDoDia, deFerias, esperados, quantidade = 2) => {
      // November splits into 15 even days, worked by the freelancer, and 15 odd ones. Dropping the
      // first odd day from the entries below creates the colleague's single absence.
      const pares = diasDoMes('2026-11').filter(dia => Number(dia.slice(8)) % 2 === 0)
      const impares = diasDoMes('2026-11').filter(dia => !pares.includes(dia))
      const { avisos } = apurarMedicao(
        { competencia: '2026-11', postos: [medido()] },
        {
          lotacoes: equipeDoDia.map(id => lotacao({ id, funcionarioId: id })),
          fichaDe: () => ({ cargo: 'Vigilante' }),
          postos: [
            { id: 'p1', nome: 'Portaria', clienteId: 'k1', previstos: [{ ...vendida, quantidade, escala: '12x36' }] },
          ],
          feriados: {},
          ferias: deFerias.map(funcionarioId => ({
            ...{ funcionarioId, inicio: '2026-11-01', fim: '2026-11-30', status: 'Programada' as const },
          })),
          avulsos: pares.map(dia => ({ ...avulso('f', dia, { motivo: 'vaga' }), presencaManual: `${dia}T12:00Z` })),
          pontos: impares.slice(1).map(dia => entrada(`${dia}T07:00`, { funcionarioId: equipeDoDia.at(-1) })),
        },
      )
      expect(avisos).toEqual(esperados)
    },
  )

  // The pair alternates, one on the odd days and on holiday all month, the other on the even days.
  // If nobody comes on the odd days, the 15 shifts of the absent person raise a question; if a
  // freelancer does, there is nothing to ask.
  it.each([
    ['ninguém', [], 1],
    ['um freelancer', ['f'], 0],
  ])('com dois num 12x36 em que o contrato pede um, no lugar do que está de férias vem %s', (_, noLugar, perguntam) => {
    const dias = diasDoMes('2026-11')
    const quem = (i: number) => (i % 2 ? 'rui' : noLugar[0])
    const { avisos } = apurarMedicao(
      { competencia: '2026-11', postos: [medido()] },
      {
        lotacoes: ['ana', 'rui'].map((id, i) => lotacao({ id, funcionarioId: id, diaBase: dias[i] })),
        fichaDe: () => ({ cargo: 'Vigilante' }),
        postos: [
          { id: 'p1', nome: 'Portaria', clienteId: 'k1', previstos: [{ ...vendida, quantidade: 1, escala: '12x36' }] },
        ],
        feriados: {},
        ferias: [{ funcionarioId: 'ana', inicio: '2026-11-01', fim: '2026-11-30', status: 'Programada' }],
        pontos: dias.flatMap((dia, i) => (quem(i) ? entrada(`${dia}T07:00`, { funcionarioId: quem(i) }) : [])),
      },
    )
    expect(avisos.filter(aviso => aviso.includes('15 turnos previstos são de quem está afastado'))).toHaveLength(
      perguntam,
    )
  })

  // Nobody clocks in, and one person is marked present on a single day. With a vacant place that
  // mark appears in the presence warning and is not added to the staffing one, whose text must end
  // at 'antes de fechar'. When the clock only starts in November, all 42 October shifts fall under
  // that reason and the mark is not mentioned again.
  it.each<[string, number, object, RegExp[]]>([
    [
      'numa equipe com um lugar vago',
      1,
      {},
      [/^Portaria: faltou gente .* antes de fechar$/, /^1 turno descontado tem a presença lançada sem batida/],
    ],
    ['antes de haver relógio', 2, { pontoDesde: '2026-11-01' }, [/^42 turnos descontados são de antes de o ponto/]],
  ])('quem se marcou presente no lugar de quem faltou diz-se uma vez: %s', (_, quantos, ficha, esperados) => {
    const { avisos } = apurarMedicao(
      { competencia, postos: [medido()] },
      {
        lotacoes: equipe.slice(0, quantos),
        fichaDe: () => ({ cargo: 'Vigilante', ...ficha }),
        postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'k1', previstos: [vendida] }],
        feriados: {},
        avulsos: [{ ...avulso('f', uteis[3]!, { motivo: 'vaga' }), presencaManual: `${uteis[3]}T12:00Z` }],
        pontos: [],
      },
    )
    expect(avisos).toEqual(esperados.map(esperado => expect.stringMatching(esperado)))
  })

  // A reinforcement on each of the ten days of absence may really have been the substitute. The
  // count does not decide it, and only the message asks for those ten shifts to be checked.
  it('quem se chamou antes de se lançar a falta passa por reforço, e a medição diz que turnos conferir', () => {
    const conferir = '10 turnos descontados são de dias em que o posto teve reforço'
    expect(medir(() => reforco, ['a']).mensagem).toContain(conferir)
    expect(medir(() => ({ motivo: 'vaga' }), ['a']).mensagem).not.toContain('reforço')
    expect(medir(() => undefined, []).mensagem).not.toContain('reforço')
  })

  // The extra shifts belong to the very person who was expected on those days, so the
  // reinforcement label does not stop them from covering that person's own place.
  it('quem passou do reforço à equipe cobre o seu lugar', () =>
    expect(apurar(() => reforco, ['rui'])).toBe('42 de 42, 20000'))
})

describe('num posto que pede gente de segunda a sexta, com seis pessoas', () => {
  const competencia = '2026-10'
  const GREVE = ['2026-10-08', '2026-10-09']
  const SABADOS = ['2026-10-17', '2026-10-24']
  const linha = { ...DE_TODOS_OS_DIAS, funcao: 'Auxiliar', quantidade: 6, escala: '5x2', todosOsDias: false }
  const pessoas = Array.from({ length: 6 }, (_, i) => `p${i}`)
  const diasDe = (dias: string[], trabalha: boolean) => dias.map(data => ({ data, trabalha }))
  const medir = (
    diasAjustados: Lotacao['diasAjustados'],
    hora: (quem: string, dia: string) => string | null,
    jornada: Partial<Lotacao> = { tipoJornada: '5x2', diaBase: '' },
  ) => {
    const lotacoes = pessoas.map(id => lotacao({ id, funcionarioId: id, diasAjustados, ...jornada }))
    const { turnos } = turnosPrevistosDasLotacoes({ competencia, lotacoes, fichaDe: () => undefined })
    const { postos, avisos } = apurarMedicao(
      { competencia, postos: [medido()] },
      {
        lotacoes,
        fichaDe: () => ({ cargo: 'Auxiliar' }),
        postos: [{ id: 'p1', nome: 'Escola', clienteId: 'k1', previstos: [linha] }],
        feriados: {},
        pontos: turnos.flatMap(({ data, funcionarioId }) => {
          // A null time stands for somebody who was expected and did not come, and no entry is
          // created.
          const entrou = hora(funcionarioId, data)
          return entrou ? entrada(`${data}T${entrou}`, { id: data + funcionarioId, funcionarioId }) : []
        }),
      },
    )
    return [`${postos[0]?.turnosCobertos} de ${postos[0]?.turnosPrevistos}`, ...avisos]
  }
  // On the two Saturdays the first four of the six people stay away. The comparison is between ids
  // as text, which works because each has a single digit.
  const faltamQuatroAoSabado = (quem: string, dia: string) => (SABADOS.includes(dia) && quem < 'p4' ? null : '07:00')

  // Six people over 21 working days owe 126. Extra Saturdays alone add nothing to that, so missing
  // them costs nothing. When two weekdays were given off in exchange, the four absences on each
  // Saturday count: 126 less 8 is 118. With a single day exchanged only one Saturday stands in for
  // it, which gives 122.
  it.each<[string, Lotacao['diasAjustados'], string]>([
    ['o sábado que compensa uma greve não se desconta a quem o perde', diasDe(SABADOS, true), '126 de 126'],
    ['o que ficou no lugar da sexta, sim', [...diasDe(GREVE, false), ...diasDe(SABADOS, true)], '118 de 126'],
    ['dos dois, só um ficou no lugar dela', [...diasDe(GREVE.slice(1), false), ...diasDe(SABADOS, true)], '122 de 126'],
  ])('%s', (_, diasAjustados, esperado) => expect(medir(diasAjustados, faltamQuatroAoSabado)).toEqual([esperado]))

  // The five Saturdays of October are part of this schedule: 26 days for six people make 156, even
  // though the post itself asks for weekdays only.
  it('quem trabalha 6x1 deve os sábados, que são da jornada dele', () =>
    expect(medir([], () => '07:00', { tipoJornada: '6x1' })).toEqual(['156 de 156']))

  // All six entered two hours late on the 20th, so six shifts go uncovered. The warning matters
  // because the people probably worked and only the tolerance rejected them.
  it('a manhã sem ônibus, em que todos bateram tarde, diz quantos turnos desconta', () =>
    expect(medir([], (_, dia) => (dia === '2026-10-20' ? '09:00' : '07:00'))).toEqual([
      '120 de 126',
      '6 turnos descontados têm batida fora da tolerância — se a pessoa trabalhou, conte-os em Turnos cobertos antes de fechar',
    ]))
})

// All fifteen even days stay in the count although the post closed on the 16th; the warning leaves
// the decision to a person. When the charged period already ends on the 15th, the closed days are
// outside it and there is nothing to say.
it('o posto que fechou no mês conta como estava, e diz-se que dias ficou fechado', () => {
  const apurar = (cobrados?: Periodo) =>
    apurarMedicao(
      { competencia: '2026-11', postos: [medido()] },
      {
        cobrados,
        lotacoes: [lotacao({ diaBase: '2026-11-02' })],
        fichaDe: () => undefined,
        postos: [
          {
            id: 'p1',
            nome: 'Escola do Bairro',
            clienteId: 'k1',
            status: 'Inativo',
            anteriores: [{ campo: 'status', ate: '2026-11-15', valor: 'Ativo' }],
          },
        ],
        feriados: {},
        pontos: [],
      },
    )
  const { postos, avisos } = apurar()
  expect(postos).toMatchObject([{ turnosPrevistos: 15 }])
  expect(avisos).toEqual(['Escola do Bairro ficou fechada de 16/11 a 30/11 — confira os turnos e o valor deste posto'])
  // O contrato acabou na véspera do fecho, e o valor do mês já só é o daqueles dias.
  expect(apurar({ de: '2026-11-01', ate: '2026-11-15' }).avisos).toEqual([])
})

it('o lugar que se vendeu e não teve ninguém não passa por cumprido: apurar diz quantos turnos o posto pede', () => {
  // People are split between the two halves of the 12x36 by the parity of their index, so four
  // people put two on each day and eight put four.
  const equipe = (quantos: number) =>
    Array.from({ length: quantos }, (_, i) =>
      lotacao({ id: `l${i}`, funcionarioId: `vigia${i}`, diaBase: i % 2 ? '2026-11-09' : '2026-11-10' }),
    )
  const linha = {
    funcao: 'Vigilante',
    quantidade: 8,
    escala: '12x36',
    horaInicio: '07:00',
    horaFim: '19:00',
    horario: '',
  }
  const posto: Posto = { id: 'p1', nome: 'Doca', clienteId: 'k1', previstos: [linha] }
  const apurar = (lotacoes: Lotacao[], ficha = {}, doPosto: Partial<Posto> = {}) =>
    apurarMedicao(
      { competencia: '2026-11', postos: [medido()] },
      {
        cobrados: { de: '2026-11-09', ate: '2026-11-30' },
        lotacoes,
        fichaDe: id => (id === 'vigia7' ? ficha : {}),
        postos: [{ ...posto, ...doPosto }],
        feriados: {},
        pontos: [],
      },
    ).avisos
  // Eight places on a 12x36 mean four people a day, and the 22 charged days ask for 88 shifts.
  // Four people give 44, with every single day short.
  expect(apurar(equipe(4))).toEqual([
    'Doca: faltou gente na escala em 22 dias. O posto pede 88 turnos, e a escala previu 44: confira os turnos previstos antes de fechar',
  ])
  // Com os turnos que o posto pede, o cliente só paga a gente que lá esteve.
  const escrito = (turnosPrevistos: number) =>
    coberturaDosPostos({
      ...MEDICAO,
      indicadores: [],
      postos: [medido({ valorMensalCentavos: 30_229_45, turnosPrevistos, turnosCobertos: 44 })],
    }).liquidoCentavos
  // With 44 expected the value is paid whole, as if nothing were lacking; with 88 it is halved.
  // The half cent left over from 30,229.45 falls on the discount, so 15,114.72 is paid.
  expect([escrito(44), escrito(88)]).toEqual([30_229_45, 15_114_72])
  expect(apurar(equipe(8))).toEqual([])
  // The last person works the odd days and leaves on the 20th, so 21, 23, 25, 27 and 29 are each
  // one short.
  expect(apurar(equipe(8), { desligamentoEm: '2026-11-20' })[0]).toContain('em 5 dias. O posto pede 88 turnos, e')
  // A diária de quem é freelancer conta-se pelo turno dele, mas o lugar tem gente; no feriado em que fecha, não se pede ninguém.
  expect(apurar(equipe(8), { vinculo: 'Freelancer' })).toEqual([])
  // Closing on the 15th and the 20th leaves 20 days at four people: 80.
  expect(apurar(equipe(4), {}, { fechaNoFeriado: true })[0]).toContain('em 20 dias. O posto pede 80 turnos, e')

  const daSemana = { fechaNoFeriado: true, previstos: [{ ...linha, quantidade: 5, escala: '5x2' }] }
  // From the 9th to the 30th there are 16 weekdays, less the holiday on the 20th: 15 days for five
  // people, 75 shifts.
  expect(apurar(equipe(1), {}, daSemana)[0]).toContain('em 15 dias. O posto pede 75 turnos, e')

  // The post's own lines replace a typed headcount of 20 with 8. A post without lines keeps the
  // role and the number it already had.
  const medicao = { ...MEDICAO, postos: [medido({ quantidadeContratada: 20 }), medido({ postoId: 'sem-previstos' })] }
  const { postos } = comOEfetivoDosPostos(medicao, [posto, { ...posto, id: 'sem-previstos', previstos: [] }])
  expect(postos.map(({ funcao, quantidadeContratada }) => [funcao, quantidadeContratada])).toEqual([
    ['Vigilante', 8],
    ['', 1],
  ])
})

// Two of 30 shifts cost 66,667 of the 1,000,000. The indicator deduction is taken on the 933,333
// left, not on the full price: points stop at 10, and 10 of 30 gives a third of 10%, or 31,111.
// What remains is 902,222.
it('desconta os turnos descobertos e glosa o que sobra', () => {
  const cobertura = coberturaDosPostos(MEDICAO)
  expect(cobertura).toMatchObject({
    descontoPostoCentavos: 66_667,
    glosaImrCentavos: 31_111,
    liquidoCentavos: 902_222,
    pendencias: [],
  })
  expect(resumoDaCobertura(cobertura)).toBe(
    '93,3% de cobertura (28 de 30 turnos) · 2 turno(s) sem substituição descontado(s) · 10 ponto(s) de IMR',
  )
  // When 5 points already give the maximum, 10 points do not double it: the deduction stays at 10%
  // of 933,333.
  expect(coberturaDosPostos({ ...MEDICAO, imr: { pontosParaMaximo: 5, percentualMaximo: 10 } }).glosaImrCentavos).toBe(
    93_333,
  )
  // Zero expected shifts cannot give a proportion, so the post becomes pending and blocks closing.
  expect(coberturaDosPostos({ ...MEDICAO, postos: [medido({ turnosPrevistos: 0 })] }).pendencias).toHaveLength(1)
})

it('o posto que se tira da medição leva a sua parte do contrato, e diz-se, enquanto ninguém escreve os valores', () => {
  const contrato = { id: 'c1', clienteId: 'k1', valorMensalCentavos: 60_000_00 } as Contrato
  const avisar = (...postos: Partial<PostoMedido>[]) =>
    avisoDoQueFaltaAosPostos({ ...MEDICAO, postos: postos.map(medido) }, contrato)
  // Each post is worth a third of the contract. Two of them reach 40,000 of 60,000 and raise the
  // warning, three complete it, and a price marked as written by hand is taken as intended and
  // silences it.
  const terco = { valorMensalCentavos: 20_000_00 }
  expect(avisar(terco, terco)).toBe(
    'Os postos somam R$ 40.000,00, e o contrato vale R$ 60.000,00 neste mês: confira o valor de cada um.',
  )
  expect(avisar(terco, terco, terco)).toBeNull()
  expect(avisar(terco, { ...terco, escritoCom: { valorCentavos: 60_000_00, dias: 31 } })).toBeNull()
})

// What separates the first two cases is only the creation date. A post created after the
// measurement of 2 December was gained by the contract; one from March already existed and was
// left out on purpose.
it.each([
  ['o lugar que o contrato ganhou a meio do mês', { criadoEm: '2026-12-15T12:00:00Z' }, true],
  ['o que alguém tirou da medição', { criadoEm: '2026-03-01T12:00:00Z' }, false],
  ['o de outro contrato', { criadoEm: '2026-12-15T12:00:00Z', contratoId: 'c2' }, false],
])('na medição que se copiou no começo do mês, %s falta, ou não', (_, campos, falta) => {
  const [antigo, outro] = [{ id: 'p1' }, { id: 'filial', ...campos }].map(
    um => ({ nome: 'Filial', clienteId: 'k1', ...um }) as unknown as Posto,
  )
  const copiada = { ...MEDICAO, criadoEm: '2026-12-02T12:00:00Z' }
  const avisar = (...postos: Partial<PostoMedido>[]) =>
    avisoDosPostosPorMedir({ ...copiada, postos: postos.map(medido) }, { id: 'c1', clienteId: 'k1' }, [antigo!, outro!])
  expect(avisar({ postoId: 'p1' }) ?? '').toMatch(falta ? /o contrato ganhou Filial\. Monte-a de novo/ : /^$/)
  expect(avisar({ postoId: 'p1' }, { postoId: 'filial' })).toBeNull()
})

// The eight posts cover each way of belonging or not: no contract named, this one, a null one,
// another one, closed without a record of when, another client, closed after 30 November, and
// passed to another client after 2 November.
it('reparte o valor entre os postos ativos do cliente que não são de outro contrato', () => {
  const postos = [
    {},
    { contratoId: 'c1' },
    { contratoId: null },
    { contratoId: 'c2' },
    { status: 'Inativo' },
    { clienteId: 'k2' },
    { status: 'Inativo', anteriores: [{ campo: 'status', ate: '2026-11-30', valor: 'Ativo' }] },
    { clienteId: 'k2', anteriores: [{ campo: 'clienteId', ate: '2026-11-02', valor: 'k1' }] },
  ].map((resto, i): Posto => ({ id: `p${i}`, nome: '', clienteId: 'k1', ...resto }))
  const contrato = { id: 'c1', clienteId: 'k1' }
  const medidos = (mes: string, comGente?: ReadonlySet<string>) =>
    postosDaMedicao(contrato, postos, 100_000, mes, comGente).map(p => [p.postoId, p.valorMensalCentavos])
  // Dividing 100,000 by three leaves one cent, which goes to the first post so that the parts
  // still add up to the contract.
  expect(medidos('2026-12')).toEqual([
    ['p0', 33_334],
    ['p1', 33_333],
    ['p2', 33_333],
  ])
  // November also takes the last two posts, because what counts is whether they were active and
  // the client's at some point in that month.
  expect(medidos('2026-11').map(([id]) => id)).toEqual(['p0', 'p1', 'p2', 'p6', 'p7'])
  // O que se abriu em janeiro não leva parte de dezembro, medido depois; num cadastro feito todo em janeiro, levam todos.
  const abertoEm = (id: string, dia: string) => ({ ...postos[0]!, id, criadoEm: new Date(`${dia}T15:00:00Z`) as never })
  const doMes = (...lista: Posto[]) =>
    postosDaMedicao(contrato, lista, 100_000, '2026-12').map(p => p.valorMensalCentavos)
  expect(doMes(abertoEm('a', '2026-12-31'), abertoEm('b', '2027-01-02'))).toEqual([100_000])
  expect(doMes(abertoEm('a', '2027-01-02'), abertoEm('b', '2027-01-02'))).toEqual([50_000, 50_000])
  // Only the post closed without a date is uncertain, since the one with a recorded date can be
  // decided by itself.
  expect(postosAConferir(contrato, postos, '2026-11').map(({ id }) => id)).toEqual(['p4'])
  // Signs of people in the month bring in the closed post of this client, but not the one that
  // belongs to another client.
  expect(medidos('2026-11', new Set(['p4', 'p5'])).map(([id]) => id)).toEqual(['p0', 'p1', 'p2', 'p4', 'p6', 'p7'])
})

// The date that counts is desde when there is one, not the day of typing: a departure on 29
// December typed in January leaves only December. A departure without an arrival means the person
// was there before, so earlier months count too. The arrival that undoes a wrong departure must
// not look like new work in January.
it.each<[string, [string, string, string?][], string]>([
  ['de quem saiu em dezembro, digitado em janeiro', [['reducao', '2027-01-04', '2026-12-29']], '2026-12'],
  ['de quem saiu em janeiro', [['reducao', '2027-01-10', '2027-01-08']], '2026-12 2027-01'],
  [
    'de quem afinal tinha saído antes',
    [
      ['reducao', '2027-01-10', '2027-01-08'],
      ['acrescimo', '2027-01-11', '2027-01-08'],
      ['reducao', '2027-01-12', '2026-12-29'],
    ],
    '2026-12',
  ],
  [
    'de quem só veio em fevereiro',
    [
      ['acrescimo', '2027-02-01'],
      ['reducao', '2027-02-20'],
    ],
    '2027-02',
  ],
])('no posto já fechado, %s, houve gente até ele sair', (_, movimentos, meses) => {
  const livro = movimentos.map(([tipo, em, desde]) => ({
    ...{ id: em, funcionarioId: 'ana', postoId: 'p4', tipo: tipo as 'reducao', em: `${em}T15:00:00.000Z` },
    ...(desde && { desde }),
  }))
  const comGente = ['2026-12', '2027-01', '2027-02'].filter(mes => ondeHouveGente(livro, mes).has('p4'))
  expect(comGente.join(' ')).toBe(meses)
})

it('duplica sem a apuração, a fatura e o atesto, e só uma vez', () => {
  const faturada: Medicao = {
    ...MEDICAO,
    status: 'Faturada',
    faturaGeradaId: 'f1',
    atesto: { token: 'a', enviadoEm: '' },
  }
  // The status, the invoice and the attestation are left behind, and the counts and points
  // obtained go back to zero because they belong to the month that ended. Price, headcount and
  // indicator limits stay, and the indicator gets a new id.
  const nova = { id: 'm2', ...medicaoDoMesSeguinte(faturada, '2027-01', () => 'i2') }
  expect(nova).toEqual({
    ...MEDICAO,
    id: 'm2',
    competencia: '2027-01',
    postos: [medido({ turnosPrevistos: 0, turnosCobertos: 0 })],
    indicadores: [{ id: 'i2', nome: 'Uniforme', pontosMaximos: 10, pontosObtidos: 0 }],
  })
  // The measurement itself in the list does not prevent the copy. One for the following month
  // does, and the refusal names that month.
  expect(recusaDeDuplicar(faturada, [faturada])).toBeNull()
  expect(recusaDeDuplicar(faturada, [nova])).toContain('01/2027')
})

// The total of 310,000 has to survive the change of month. When one post closes, the one that
// stays takes everything; when another opens in its place, the two take 155,000 each.
it('duplicada, a medição tem os postos do mês novo, e vale o mesmo', () => {
  const contrato = { id: 'c1', numero: '1', clienteId: 'k1', valorMensalCentavos: 310_000 }
  const posto = (id: string, resto: Partial<Posto> = {}): Posto => ({ id, nome: id, clienteId: 'k1', ...resto })
  const fechou = { status: 'Inativo', anteriores: [{ campo: 'status', ate: '2026-12-31', valor: 'Ativo' }] }
  const abriu = { criadoEm: new Date('2027-01-04T12:00:00Z') as never }
  const copiar = (...postos: Posto[]) =>
    comOsPostosDoMes(
      [medido({ postoId: 'a', valorMensalCentavos: 210_000 }), medido({ postoId: 'b', valorMensalCentavos: 100_000 })],
      contrato,
      postos,
      { de: '2026-12', para: '2027-01' },
    ).map(({ postoId, valorMensalCentavos }) => [postoId, valorMensalCentavos])
  // O "c" existia, e alguém o tirou da medição.
  expect(copiar(posto('a'), posto('b'), posto('c'))).toEqual([
    ['a', 210_000],
    ['b', 100_000],
  ])
  expect(copiar(posto('a'), posto('b', fechou))).toEqual([['a', 310_000]])
  expect(copiar(posto('a'), posto('b', fechou), posto('d', abriu))).toEqual([
    ['a', 155_000],
    ['d', 155_000],
  ])
})

// A first month of 22 days was worth 220,000, and the new full month returns to 310,000. An
// adjustment keeps the proportion between posts, so 200,000 and 50,000 become 248,000 and 62,000.
// A measurement of half the contract stays half: 125,000 becomes 155,000. In the mixed case,
// 250,000 × 22 ÷ 31 gives 177,419, which has to undergo both changes.
it.each<[string, Partial<Contrato>, number[], number[]]>([
  ['o primeiro mês foi só de 22 dias', { vigenciaInicio: '2026-12-10' }, [110_000, 110_000], [155_000, 155_000]],
  ['o valor foi reajustado', { reajustes: [reajuste('2027-01-05')] }, [200_000, 50_000], [248_000, 62_000]],
  ['o reajuste tem data de trás', { reajustes: [reajuste('2026-12-01')] }, [200_000, 50_000], [248_000, 62_000]],
  [
    'o primeiro mês foi de 22 dias, e o reajuste tem data dele',
    { vigenciaInicio: '2026-12-10', reajustes: [reajuste('2026-12-20')] },
    [177_419],
    [310_000],
  ],
  ['só se mede uma parte do contrato', { reajustes: [reajuste('2027-01-05')] }, [125_000], [155_000]],
  ['nada mudou', {}, [103_333, 103_333, 103_333], [103_333, 103_333, 103_333]],
])('duplicada, a medição tem o valor do mês novo: %s', (_, mudanca, antes, depois) => {
  const contrato = { id: 'c1', numero: '1', clienteId: 'k1', valorMensalCentavos: 310_000, ...mudanca }
  const postos = antes.map(valorMensalCentavos => medido({ valorMensalCentavos }))
  const valores = postosComOValorDoMes({ postos, competencia: '2026-12' }, contrato, '2027-01')
  expect(valores.map(posto => posto.valorMensalCentavos)).toEqual(depois)
})

// Posts adding up to the old 250,000 show that the adjustment was not taken in. A sum equal to the
// new price needs nothing, and 125,000 matches neither, so it passes for a deliberate part of the
// contract.
it('reajustado o contrato com data de trás, a medição já montada diz quanto seria; a de uma parte dele, não', () => {
  const reajustado = { id: 'c1', numero: '1', clienteId: 'k1', valorMensalCentavos: 310_000 }
  const aviso = (...valores: number[]) =>
    avisoDoContratoQueMudou(
      { competencia: '2026-12', postos: valores.map(valorMensalCentavos => medido({ valorMensalCentavos })) },
      { ...reajustado, reajustes: [reajuste('2026-12-01')] },
    )
  expect(aviso(200_000, 50_000)).toMatch(/^o contrato mudou.*2\.500,00.*3\.100,00/)
  expect([aviso(248_000, 62_000), aviso(125_000)]).toEqual([null, null])
})

// The proposal compares what the measurement was assembled with and what the contract gives now.
// Twenty of 31 days make 310,000 into 200,000, and the shift count returns to zero because it
// covered other days. When only the price changed, the 30 shifts stay. Nothing is proposed if the
// new price applies from a later month, was already written in, or the contract ended before this
// month.
it.each<[string, Partial<Contrato> & ComPassado, Partial<Medicao>, number[] | undefined]>([
  ['acabou dia 20, e ela nascera do mês inteiro', { vigenciaFim: '2026-12-20' }, {}, [200_000, 0]],
  [
    'ia acabar dia 20, e renovou-se',
    {},
    { postos: [medido({ valorMensalCentavos: 200_000 })], montadaCom: { valorCentavos: 200_000, dias: 20 } },
    [310_000, 0],
  ],
  [
    'o valor foi mudado à mão, e vale dali em diante',
    { anteriores: [{ campo: 'valorMensalCentavos', ate: '2026-12-31', valor: 130_000 }] },
    { postos: [medido({ valorMensalCentavos: 130_000 })], montadaCom: { valorCentavos: 130_000, dias: 31 } },
    undefined,
  ],
  [
    'tinha o valor mal escrito, e corrigiu-se',
    {},
    { postos: [medido({ valorMensalCentavos: 130_000 })], montadaCom: { valorCentavos: 130_000, dias: 31 } },
    [310_000, 30],
  ],
  [
    'foi reajustado com data de trás, e só se mede metade dele',
    { reajustes: [reajuste('2026-12-01')] },
    { postos: [medido({ valorMensalCentavos: 125_000 })], montadaCom: { valorCentavos: 250_000, dias: 31 } },
    [155_000, 30],
  ],
  [
    'foi reajustado, e alguém já escreveu o preço novo dessa metade',
    { reajustes: [reajuste('2026-12-01')] },
    { postos: [medido({ valorMensalCentavos: 155_000 })], montadaCom: { valorCentavos: 310_000, dias: 31 } },
    undefined,
  ],
  [
    'ia acabar dia 20, e acabou no mês de antes',
    { vigenciaFim: '2026-11-20' },
    { postos: [medido({ valorMensalCentavos: 200_000 })], montadaCom: { valorCentavos: 200_000, dias: 20 } },
    undefined,
  ],
  ['é o mesmo', {}, { montadaCom: { valorCentavos: 310_000, dias: 31 } }, undefined],
])(
  'mudado o contrato depois da medição, ela propõe o valor e os dias de agora: %s',
  (_, mudanca, montada, esperado) => {
    const contrato = { id: 'c1', numero: '1', clienteId: 'k1', valorMensalCentavos: 310_000, ...mudanca }
    const medicao = { ...MEDICAO, postos: [medido({ valorMensalCentavos: 310_000 })], ...montada }
    const [posto] = comOContratoDeAgora(medicao, contrato)?.postos ?? []
    expect(posto && [posto.valorMensalCentavos, posto.turnosPrevistos]).toEqual(esperado)
  },
)

// The price written by hand stays at 240,000 while the other post goes from 50,000 to 62,000. The
// mark left on the written price has to last through the later steps: accepting the proposal,
// moving to January, and shortening the contract.
it('depois de um reajuste, o preço escrito à mão num posto fica, e os outros ainda têm o seu', () => {
  const contrato = { id: 'c1', numero: '1', clienteId: 'k1', valorMensalCentavos: 310_000 }
  const reajustado = { ...contrato, reajustes: [reajuste('2026-12-01')] }
  const escrever = (valorMensalCentavos: number) =>
    comOPrecoEscrito(medido({ valorMensalCentavos }), reajustado, '2026-12')
  const medicao = (...postos: PostoMedido[]) => ({
    competencia: '2026-12',
    montadaCom: { valorCentavos: 250_000, dias: 31 },
    postos,
  })
  const valores = (postos: readonly PostoMedido[] = []) => postos.map(posto => posto.valorMensalCentavos)
  const outro = medido({ postoId: 'p2', valorMensalCentavos: 50_000 })
  const proposta = comOContratoDeAgora(medicao(escrever(240_000), outro), reajustado)!
  expect(valores(proposta.postos)).toEqual([240_000, 62_000])
  const aceita = { ...medicao(), ...proposta }
  // Accepting must settle the matter: the same contract cannot produce the same proposal again.
  expect(comOContratoDeAgora(aceita, reajustado)).toBeNull()
  expect(valores(postosComOValorDoMes(aceita, reajustado, '2027-01'))).toEqual([240_000, 62_000])
  const ateODia20 = comOsTurnosContados(aceita, { ...reajustado, vigenciaFim: '2026-12-20' }, [])
  // Shortened to 20 of 31 days, 240,000 becomes 154,839 and 62,000 becomes 40,000. Extending the
  // contract again gives back the full prices exactly, with no rounding carried over.
  expect(valores(ateODia20.postos)).toEqual([154_839, 40_000])
  expect(valores(comOsTurnosContados(ateODia20, reajustado, []).postos)).toEqual([240_000, 62_000])
})

// Each measurement counts or charges days outside the contract's period. In the fourth case the
// value and the number of days are already right, and only the start date shows that the ten days
// are other ones. An old record with half the contract goes from 155,000 to 100,000, and one
// lowered to 300,000 keeps that reduction: 193,548.
it.each<[string, Partial<Contrato> & ComPassado, Partial<Medicao>, number]>([
  [
    'contou também os dias de antes de ele começar',
    { vigenciaInicio: '2026-12-12' },
    { postos: [medido({ valorMensalCentavos: 200_000, turnosPrevistos: 31, turnosCobertos: 20 })] },
    200_000,
  ],
  [
    'nasceu do mês inteiro, e ele acabou dia 20',
    { vigenciaFim: '2026-12-20' },
    { postos: [medido({ valorMensalCentavos: 310_000 })], montadaCom: { valorCentavos: 310_000, dias: 31 } },
    200_000,
  ],
  [
    'nasceu até o dia 20, só com um dos dois postos, e ele renovou-se',
    {},
    { postos: [medido({ valorMensalCentavos: 100_000 })], montadaCom: { valorCentavos: 200_000, dias: 20 } },
    155_000,
  ],
  [
    'contou dez dias, e o contrato passou para os dez seguintes',
    { vigenciaInicio: '2026-12-12', vigenciaFim: '2026-12-21' },
    {
      postos: [medido({ valorMensalCentavos: 100_000 })],
      montadaCom: { valorCentavos: 100_000, dias: 10, de: '2026-12-02' },
    },
    100_000,
  ],
  [
    'é antiga, com um só dos dois postos, e ele acabou dia 20',
    { vigenciaFim: '2026-12-20' },
    { postos: [medido({ valorMensalCentavos: 155_000 })] },
    100_000,
  ],
  [
    'é antiga, alguém lhe baixou o valor, e ele acabou dia 20',
    { vigenciaFim: '2026-12-20' },
    { postos: [medido({ valorMensalCentavos: 300_000 })] },
    193_548,
  ],
  [
    'ele acabou dia 20, e vale mais desde que se lhe mudou o valor',
    {
      vigenciaFim: '2026-12-20',
      valorMensalCentavos: 400_000,
      anteriores: [{ campo: 'valorMensalCentavos', ate: '2026-12-31', valor: 310_000 }],
    },
    { postos: [medido({ valorMensalCentavos: 310_000 })], montadaCom: { valorCentavos: 310_000, dias: 31 } },
    200_000,
  ],
])(
  'a que conta ou cobra dias que não são do contrato só se fecha apurada de novo: %s',
  (_, mudanca, montada, valor) => {
    const contrato = {
      id: 'c1',
      numero: '1',
      clienteId: 'k1',
      valorMensalCentavos: 310_000,
      diaVencimento: 10,
      ...mudanca,
    }
    const antiga = { ...MEDICAO, indicadores: [], ...montada }
    const fechar = (medicao: Medicao) => fechamentoDaMedicao(medicao, { contrato }, '2027-01-04T12:00:00Z').valores
    expect(() => fechar(antiga)).toThrow('Apure de novo antes de fechar')
    // Twenty of twenty shifts are covered, so no absence is deducted and the closed value shows
    // the price alone.
    const contagem = { postoId: 'p1', turnosPrevistos: 20, turnosCobertos: 20 }
    const apurada = comOsTurnosContados(antiga, contrato, [contagem])
    expect(fechar(apurada).liquidoCentavos).toBe(valor)
    // Counting a second time must not reduce the price again for the same days.
    expect(fechar(comOsTurnosContados(apurada, contrato, [contagem])).liquidoCentavos).toBe(valor)
    // Sem escala, os turnos contam-se à mão: também esses eram de outros dias.
    expect(() => fechar(comOsTurnosContados(antiga, contrato, []))).toThrow('Resolva as pendências')
    // Once the count belongs to the right days, a later count without a schedule leaves it alone,
    // and closing still works.
    expect(fechar(comOsTurnosContados(apurada, contrato, [])).liquidoCentavos).toBe(valor)
  },
)

it('filtra e resume a lista', () => {
  const fechada: Medicao = {
    ...MEDICAO,
    id: 'm2',
    status: 'Fechada',
    valores: { ...coberturaDosPostos(MEDICAO), fechadaEm: '' },
  }
  // The open one is from October and the closed one from December. The summary asked for December
  // still counts the open one, because open measurements are counted in every month.
  const todas = [{ ...MEDICAO, competencia: '2026-10' }, fechada]
  // The search text has no accent and is in capitals, while the client's name has both an accent
  // and small letters; the match depends on both being normalised.
  expect(filtrarMedicoes(todas, { status: 'Fechada', busca: 'CONDOMINIO' }, () => 'CT-1')).toEqual([fechada])
  expect(filtrarMedicoes(todas, { busca: 'ct-2' }, () => 'CT-1')).toEqual([])
  expect(resumoDasMedicoes(todas, '2026-12')).toEqual({
    abertas: 1,
    fechadasNoMes: 1,
    valorMedidoNoMesCentavos: 902_222,
    aguardandoFaturaNoMes: 1,
  })
})

it('pergunta antes de fechar a que não deixa nada a faturar', () => {
  const cobertura = coberturaDosPostos(MEDICAO)
  expect(confirmacaoSemValor(cobertura)).toBeNull()
  expect(confirmacaoSemValor({ ...cobertura, liquidoCentavos: 0 })?.titulo).toBe('Fechar sem nada a faturar?')
})

// A less urgent absence does not interrupt the closing. Of ten critical ones, eight are written
// out and the last line says there are two more, which keeps the question readable.
it('pergunta pelas faltas antigas, oito por extenso', () => {
  const falta = {
    funcionarioId: 'ana',
    funcionarioNome: 'Ana',
    data: '2026-12-01',
    diasEmAberto: 20,
    urgencia: 'critica' as const,
  }
  const cobertura = coberturaDosPostos(MEDICAO)
  expect(confirmacaoDasFaltas([{ ...falta, urgencia: 'atencao' }], cobertura)).toBeNull()
  expect(confirmacaoDasFaltas(Array(10).fill(falta), cobertura)?.mensagem).toMatch(
    /:(\n• Ana — 01\/12\/2026 \(20 dias em aberto\)){8}\n\n…e mais 2\.$/,
  )
})

describe('a fatura da medição', () => {
  const contrato = {
    id: 'c1',
    numero: 'CT-1',
    clienteId: 'k1',
    diaVencimento: 10,
    retencoes: { inssRetido: true, inssPct: 11 },
  }

  // The withholding is 11% of the measured 902,222, that is 99,244, and not of the full price. A
  // December measurement with the 10th as due day falls due in January.
  it('congela o valor medido, com as retenções dele', () => {
    const fechamento = fechamentoDaMedicao(MEDICAO, { contrato }, '2026-12-20T15:00:00.000Z')
    expect(fechamento.faturaPronta).toMatchObject({
      valorCentavos: 902_222,
      dataVencimento: '2027-01-10',
      medicaoId: 'm1',
      retencoes: { totalRetidoCentavos: 99_244 },
    })
    // After closing, the posts are emptied and the amount stays the same: the frozen values are
    // used and the coverage is not worked out again.
    expect(
      faturaDaMedicao({ ...MEDICAO, ...fechamento, postos: [] }, { contrato, hoje: '2026-12-21' }).valorCentavos,
    ).toBe(902_222)
    expect(() =>
      fechamentoDaMedicao({ ...MEDICAO, postos: [medido({ turnosPrevistos: 0 })] }, { contrato }, ''),
    ).toThrow('Resolva as pendências')
  })

  it('com postos em duas cidades, retém o ISS de cada uma sobre o que nela se mediu', () => {
    const cidades = [
      { ibge: '3303302', nome: 'Niterói', uf: 'RJ', issPct: 5 },
      { ibge: '3302700', nome: 'Maricá', uf: 'RJ', issPct: 2 },
    ]
    const postos = cidades.map(({ nome, uf }, i) => ({
      id: `p${i}`,
      nome,
      clienteId: 'k1',
      contratoId: 'c1',
      municipio: nome,
      uf,
    }))
    const medicao = {
      ...MEDICAO,
      indicadores: [],
      postos: [medido({ postoId: 'p0', turnosCobertos: 15 }), medido({ postoId: 'p1' })],
    }
    const lei = {
      centralLigada: false,
      config: lerServicosFiscais({ baseFiscalAplicada: 4, municipios: cidades }),
      empresa: null,
      cliente: null,
      postosDoCliente: postos,
    }
    // The contract's single rate would withhold 2% of 1,433,333, or 28,667, which differs from the
    // sum by city below.
    const doisPorCento = { ...contrato, retencoes: { issRetido: true, issPct: 2 } }
    const { retencoes } = faturaDaMedicao(medicao, { contrato: doisPorCento, hoje: '2027-01-04', lei })
    // Metade dos turnos de Niterói ficou por cobrir: 500.000 × 5% + 933.333 × 2%.
    expect(retencoes?.totalRetidoCentavos).toBe(25_000 + 18_667)
    // O aviso de que a regra mudou só conta pelo contrato, e daqui sairia outro valor.
    const avisa = (vigenciaInicio: string, osPostos = postos) =>
      cabeOAvisoDaRegra(medicao, {
        contrato: { ...doisPorCento, vigenciaInicio },
        hoje: '2027-01-04',
        lei: { ...lei, postosDoCliente: osPostos },
      })
    // With the cities known, the two calculations disagree and the notice is withheld. Without
    // posts both give the same, and it fits. A contract starting in November gets no notice even
    // then, because it never charged by the old rule.
    expect([avisa('2026-01-01'), avisa('2026-01-01', []), avisa('2026-11-01', [])]).toEqual([false, true, false])
  })

  it('vence pela condição do cliente ou, sem nada combinado, em dez dias', () => {
    const cliente = { calendarioFaturamento: { condicao: { tipo: 'apos-atesto', dias: 30 } } }
    const atestada = { ...MEDICAO, atesto: { token: '', enviadoEm: '', atestadoEm: '2027-01-06T01:00:00.000Z' } }
    // The attestation at 01:00 UTC on the 6th is still the evening of the 5th locally, and thirty
    // days from the 5th give 4 February.
    expect(vencimentoDaMedicao(atestada, { contrato, cliente, hoje: '2027-01-07' }).dataVencimento).toBe('2027-02-04')
    // Fechada antes do atesto, e faturada muito depois dele: já nasce vencida.
    const corpo = { competencia: '2026-12', ...vencimentoDaMedicao(MEDICAO, { contrato, cliente, hoje: '2027-01-05' }) }
    // The body was frozen before any attestation, so its due date is an estimate to be worked out
    // again on the day of issue.
    const seSair = (dela: Medicao) => vencimentoSeSairHoje(corpo, dela, { hoje: '2027-03-01' })
    // With the attestation known, the date is 4 February, already past on 1 March. Without it, the
    // thirty days run from the day of issue and reach 31 March.
    expect([atestada, MEDICAO].map(seSair)).toEqual(['2027-02-04', '2027-03-31'])
    expect(
      vencimentoDaMedicao(MEDICAO, { contrato: { ...contrato, diaVencimento: undefined }, hoje: '2027-01-07' }),
    ).toEqual({ dataVencimento: '2027-01-17' })
  })
})

// An entry first serves its owner's shift, even when a colleague's earlier shift could also take
// it; otherwise the absence would move to the person who came. In the fourth case someone without
// a shift of their own arrives at 06:05 and covers the 07:00. In the last, 07:30 is too early for
// the owner's 09:00, so the entry covers the colleague and the owner's shift is the one left open.
it.each<[string, string[], Record<string, string>, (string | undefined)[]]>([
  ['que entram juntos', ['08:00', '08:00'], { bia: '08:00' }, ['sem-batida', undefined]],
  ['que entram com uma hora de diferença', ['07:00', '08:00'], { bia: '08:00' }, ['sem-batida', undefined]],
  [
    'que entram em escadinha',
    ['07:00', '08:00', '09:00'],
    { bia: '08:00', caio: '09:00' },
    ['sem-batida', undefined, undefined],
  ],
  ['e quem rendeu a que faltou', ['07:00', '08:00'], { caio: '06:05', bia: '07:50' }, ['pessoa-diferente', undefined]],
  // Veio fazer o turno da que faltou, e ao seu já chegaria cedo demais.
  ['e quem cobriu a falta', ['07:00', '09:00'], { bia: '07:30' }, ['pessoa-diferente', 'sem-batida']],
])('entre colegas %s, a falta é de quem não bateu', (_, horarios, batidas, duvidas) => {
  const turnos = horarios.map((horario, i) => {
    const funcionarioId = ['ana', 'bia', 'caio'][i]
    return { postoId: 'p1', data: '2026-11-03', horario, funcionarioId } as TurnoPrevisto
  })
  const pontos = Object.entries(batidas).map(([funcionarioId, hora]) =>
    entrada(`2026-11-03T${hora}`, { funcionarioId }),
  )
  // No tolerance is passed here, so these cases also depend on the default one, which has to
  // accept an entry 55 minutes early and refuse one 90 minutes early.
  expect(compararTurnosComPonto({ turnos, pontos })[0]?.turnos.map(({ duvida }) => duvida)).toEqual(duvidas)
})
