/*
 * Drives the base-window rules with made-up position trails and checks the minute accounting, the
 * client's verdict, the live situation and the thinning of stored trails. Helpers turn a distance
 * and a minute offset into a reading, and readings into a run. For the accounting, the run passes
 * through minutosDasJanelas, whose summary can go on to vereditoDaJanela; for the live view, the
 * bare readings go through situacaoNoPontoAgora. Minute 0 is 22:00 on 30 November 2026 at UTC-3,
 * the opening of the shared night window, so minute 240 reads as 02:00. The fixtures are spread
 * into variants, not changed, so the tests do not depend on their order.
 */
import { expect, test } from 'vitest'
import type { Periodo } from '@/data/calendario/dias'
import { dizerSituacaoDaBase } from '../acompanhar/situacaoDaBase'
import { avisoDaBase, pontoEmQueFica } from '../fazer/avisoDaBase'
import type { ExecucaoRonda, JanelaBase, PontoDeRonda, PosicaoDaRonda, Ronda } from '../tipos'
import { alertaDaBase } from './alertaDaBase'
import { janelasEmCurso, minutosDasJanelas, repartirMinutos } from './minutosDasJanelas'
import {
  afinarTrilha,
  baseEmServico,
  MAX_LEITURAS_NA_TRILHA,
  proximaJanela,
  situacaoNoPontoAgora,
  soPosicaoImprecisa,
  turnoPorAssumir,
} from './pontoBase'
import { vereditoDaJanela } from './vereditoDaJanela'

/**
 * Degrees of latitude in one metre. The points lie by the equator, where a degree of longitude is
 * just as long, so the same factor also serves for sideways jitter.
 */
const METRO = 1 / 111_195
const LNG = -43
const INICIO = Date.parse('2026-11-30T22:00:00-03:00')
const aos = (minuto: number) => INICIO + minuto * 60_000
const ponto = (id: string, metros: number) =>
  ({ id, nome: `Ponto ${id}`, lat: metros * METRO, lng: LNG, raioM: 30, ordem: 1 }) as PontoDeRonda
const pontos = [ponto('a', 0), ponto('b', 5_000)]
/**
 * An end earlier than the start crosses midnight, so this window lasts 480 minutes.
 */
const noite: JanelaBase = { id: 'j', inicio: '22:00', fim: '06:00', pontoIds: ['a', 'b'], toleranciaMin: 10 }
const ler = (metros: number, minuto: number): PosicaoDaRonda => ({
  lat: metros * METRO,
  lng: LNG,
  em: new Date(aos(minuto)).toISOString(),
})
/** De minuto em minuto, a distância que a função dá. */
const trilha = (ate: number, onde: (minuto: number) => number) =>
  Array.from({ length: ate + 1 }, (_, minuto) => ler(onde(minuto), minuto))
/**
 * The run starts at minute 0 whatever its first reading, and stays open unless overridden. Time
 * without readings therefore falls under semSinal and not descoberto.
 */
const execucao = (leituras: PosicaoDaRonda[], resto: Partial<ExecucaoRonda> = {}) =>
  ({
    iniciadaEm: new Date(INICIO).toISOString(),
    finalizadaEm: null,
    trilha: leituras,
    ultimaPosicao: null,
    ...resto,
  }) as ExecucaoRonda
/**
 * The first element is there because the window is switched on and no `entre` is passed; with
 * `entre`, a window left without minutes would be filtered out.
 */
const contar = (execucoes: ExecucaoRonda[], minuto: number, janela = noite) =>
  minutosDasJanelas({ janelas: [janela], pontos, execucoes, dataISO: '2026-11-30', agoraMs: aos(minuto) })[0]!

test('os minutos de uma janela repartem-se pelo que se pode provar', () => {
  expect(contar([], 60)).toMatchObject({ minutos: 60, descoberto: 60, emAndamento: true, minutosJanela: 480 })
  expect(contar([execucao([])], 60)).toMatchObject({ semSinal: 60, descoberto: 0 })
  // Uma leitura só vale cinco minutos; depois ninguém sabe.
  expect(contar([execucao([ler(0, 0)])], 30)).toMatchObject({ noPonto: 5, semSinal: 25 })
  // Proven at one point and then at the other, a single phone was travelling for those 4 minutes.
  // No stretch at a point touches the trip, so the tolerance does not forgive it.
  expect(contar([execucao([ler(0, 0), ler(5_000, 4)])], 4)).toMatchObject({ fora: 4, noPonto: 0 })
  // Before the opening, the end of the count is clamped to its start, which leaves no stretches.
  expect(contar([], -5)).toMatchObject({ minutos: 0, trechos: [] })
  const todaANoite = contar([execucao(trilha(480, () => 10))], 600)
  expect(todaANoite).toMatchObject({ noPonto: 480, pct: 100, emAndamento: false, porPonto: [{ nome: 'Ponto a' }] })
})

test('a janela em curso diz quanto falta, também depois da meia-noite', () => {
  const tarde: JanelaBase = { ...noite, id: 'tarde', inicio: '13:00', fim: '17:00' }
  const as = (minuto: number) =>
    janelasEmCurso({
      janelas: [tarde, noite],
      pontos,
      execucoes: [execucao(trilha(180, () => 0))],
      agoraMs: aos(minuto),
    })
  // Minute 180 is 01:00 on the next day: the search tries that day first, then finds the
  // occurrence opened the day before. The index is 2 because closed windows are numbered too.
  expect(as(180)).toMatchObject([
    { janela: noite, indice: 2, total: 2, decorridosMin: 180, faltamMin: 300, noPonto: 180 },
  ])
  // The end is exclusive: at 06:00 sharp the window is no longer open.
  expect(as(480)).toEqual([])
})

/** Um telefone de verdade: parado, treme; e de dez em dez minutos só sabe a que antena está ligado. */
const trilhaDeVerdade = (ate: number, onde: (minuto: number) => number, sabeSoAAntena = deDezEmDez) =>
  trilha(ate, onde).map((leitura, minuto) => ({
    ...leitura,
    lat: leitura.lat + (sabeSoAAntena(minuto) ? 280 : 15 * Math.sin(minuto * 2.3)) * METRO,
    lng: leitura.lng + 15 * Math.cos(minuto * 3.1) * METRO,
    precisaoM: sabeSoAAntena(minuto) ? 600 : 15,
  }))
const deDezEmDez = (minuto: number) => minuto % 10 === 5
const sempre = () => true
const noLugar = () => 0
/**
 * Readings are away from minute 201 to 319, but the gaps to the last one before and the first one
 * after also count as outside: 200 to 320, exactly two hours.
 */
const saida = (minuto: number) => (minuto > 200 && minuto < 320 ? 400 : 0)

/**
 * With a goal of 95, two hours away leave 600 of 720 minutes, or 83%, and the window fails.
 */
const doze: JanelaBase = { ...noite, inicio: '22:00', fim: '10:00', pontoIds: ['a'], metaPct: 95 }
test.each<[string, PosicaoDaRonda[], string, string, unknown[]]>([
  ['no ponto', trilhaDeVerdade(720, noLugar), 'CUMPRIU', '12h00', []],
  ['a 70 m da marca', trilhaDeVerdade(720, () => 50), 'CUMPRIU', '12h00', []],
  [
    'com duas horas fora',
    trilhaDeVerdade(720, saida),
    'NÃO CUMPRIU',
    '10h00',
    ['2h00 com a viatura fora do ponto — das 01:20 às 03:20.'],
  ],
  [
    'sem GPS',
    trilhaDeVerdade(720, noLugar, sempre),
    'NÃO CUMPRIU',
    '0 min',
    [expect.stringContaining('das 22:00 às 10:00. O aparelho só mandou posições imprecisas. Esse tempo não')],
  ],
])('quem passa a noite %s lê-se assim no papel do cliente', (_, leituras, veredito, ficou, falhas) => {
  const dito = vereditoDaJanela(doze, contar([execucao(leituras)], 720, doze))
  expect(dito).toMatchObject({ veredito, explicacao: expect.stringContaining(`A viatura ficou ${ficou}`) })
  expect(dito.falhas.map(({ texto }) => texto)).toEqual(falhas)
})

test('da janela que se encurtou a meio, diz-se até quando se contou', () => {
  // `entre` ends the demand at minute 240, so the count stops at 02:00 although the clock is
  // already at minute 480.
  const [resumo] = minutosDasJanelas({
    janelas: [noite],
    pontos,
    execucoes: [execucao(trilha(240, () => 0))],
    dataISO: '2026-11-30',
    agoraMs: aos(480),
    entre: [{ deMs: aos(0), ateMs: aos(240) }],
  })
  expect(vereditoDaJanela(noite, resumo!).periodo).toBe('Das 22:00 às 02:00')
})

test('as saídas curtas contam como no ponto até gastar a tolerância', () => {
  // Quatro saídas de três minutos, a cada meia hora.
  const comSaidas = trilha(150, minuto => (minuto % 30 >= 1 && minuto % 30 <= 2 && minuto > 30 ? 800 : 0))
  // Two away readings make a three-minute outing, for instance 30 to 33. Three of them use 9 of
  // the 10 tolerated minutes; the fourth would reach 12, so it stays outside whole and is the one
  // exit counted.
  const { tolerado, fora, saidas, minutos, noPonto } = contar([execucao(comSaidas)], 150)
  expect([tolerado, fora, saidas, noPonto + fora]).toEqual([9, 3, 1, minutos])
})

test('quem foi rendido e levou o telefone aberto não tira do ponto quem lá ficou', () => {
  // Às 2h rende-se o primeiro, que só se lembra de encerrar às 5h, em casa; o segundo vai-se às 4h.
  const rendido = execucao(trilha(420, minuto => (minuto < 240 ? 0 : 3_000)))
  // The index in a trail is its minute, so this phone speaks from 238 to 360. An away reading is
  // dropped only when another phone proves the point both shortly before and shortly after it,
  // hence the overlap. From 360 to 420 nobody proves it, which gives the 60 minutes outside.
  const segundo = execucao(trilha(360, () => 0).slice(238), { finalizadaEm: new Date(aos(360)).toISOString() })
  const { noPonto, fora } = contar([rendido, segundo], 420)
  expect([noPonto, fora]).toEqual([360, 60])
})

test('dois telefones, cada um no seu ponto, não fazem uma viatura que anda de um para o outro', () => {
  const noA = execucao(trilha(120, () => 0))
  // Half a minute of offset interleaves the two phones, so neighbouring readings name different
  // points. The stretch still counts because one phone is found at its own point on both sides of
  // the gap.
  const noB = execucao(trilha(60, () => 5_000).map(({ em, ...lida }) => ({ ...lida, em: em.replace(':00.', ':30.') })))
  expect(contar([noA, noB], 120)).toMatchObject({ noPonto: 120, fora: 0, tolerado: 0, saidas: 0 })
  // Um só telefone, que muda de ponto a cada minuto, anda mesmo.
  const anda = execucao(trilha(60, minuto => (minuto % 2 ? 5_000 : 0)))
  expect(contar([anda], 60, { ...noite, toleranciaMin: 0 }).noPonto).toBe(0)
})

test('dois telefones na mesma ronda: o que saiu não tira do ponto o que está na beirada dele', () => {
  const com = (aparelho: string, leituras: PosicaoDaRonda[]) => leituras.map(lida => ({ ...lida, aparelho }))
  // Chegou ao ponto e parou a 70 m: sem a leitura de antes, passaria por longe.
  const fica = com(
    'fica',
    trilha(60, minuto => (minuto ? 70 : 0)),
  )
  const saiu = com(
    'saiu',
    trilha(60, minuto => (minuto < 10 ? 0 : 3_000)).map(({ em, ...lida }) => ({
      ...lida,
      em: em.replace(':00.', ':30.'),
    })),
  )
  // The trail is joined phone after phone, not in time order. Its last element belongs to the
  // phone 3 km away, and `agora` passes that one as the last position.
  const juntas = [...fica, ...saiu]
  // With zero tolerance, no minute outside could be hidden as a short exit.
  expect(contar([execucao(juntas)], 60, { ...noite, toleranciaMin: 0 })).toMatchObject({ noPonto: 60, fora: 0 })
  expect(agora(juntas, 60)).toMatchObject({ situacao: 'no-ponto', pontoAtual: { id: 'a' } })
})

// Row one: the floors leave one minute over, and the tie goes to the first. Row two: two minutes
// too many come off the largest part in turn. Row three: with nothing to weigh, the minutes go
// round in order.
test.each([
  [[10.5, 10.5, 0, 0], 21, [11, 10, 0, 0]],
  [[5, 5], 8, [4, 4]],
  [[0, 0], 3, [2, 1]],
])('reparte %j em %i', (valores, total, partes) => expect(repartirMinutos(valores, total)).toEqual(partes))

/**
 * Here the run starts at its first reading, unlike in `execucao`; an empty list of weekdays means
 * every day.
 */
const agora = (leituras: PosicaoDaRonda[], minuto: number, janelas = [noite], diasSemana: number[] = []) =>
  situacaoNoPontoAgora({
    janelas,
    diasSemana,
    pontos,
    trilha: leituras,
    ultimaPosicao: leituras.at(-1) ?? null,
    iniciadaEm: leituras[0]?.em ?? '',
    agoraMs: aos(minuto),
  })

test('ao vivo, quem ficou no ponto nunca ouve que saiu, e o telefone impreciso não dá alarme', () => {
  const gestos = (leituras: PosicaoDaRonda[]) => {
    let antes: string | null = null
    return leituras.flatMap((_, i) => {
      // Each step sees at most the latest 16 readings, so what happened earlier survives only in
      // `antes`.
      const situacao = agora(leituras.slice(Math.max(0, i - 15), i + 1), i)
      const aviso = avisoDaBase(antes, situacao)
      // Must come after the notice, which compares the previous point with the new situation.
      antes = pontoEmQueFica(antes, situacao)
      return aviso ? [[i, aviso.gesto]] : []
    })
  }
  // Besides every tenth minute, 101 to 129 are imprecise without a break; even that long doubt
  // must produce neither an exit nor a second arrival.
  const semGps = (minuto: number) => deDezEmDez(minuto) || (minuto > 100 && minuto < 130)
  expect(gestos(trilhaDeVerdade(480, () => 50, semGps))).toEqual([[0, 'chegou']])
  expect(gestos(trilhaDeVerdade(480, saida))).toEqual([
    [0, 'chegou'],
    [201, 'saiu'],
    [320, 'chegou'],
  ])
  const semProva = agora(trilhaDeVerdade(60, noLugar, sempre), 61)
  expect([semProva.situacao, soPosicaoImprecisa(semProva)]).toEqual(['sem-sinal', true])
  expect(dizerSituacaoDaBase(semProva).texto).toBe('Posição imprecisa')
})

test('sabe-se agora se a viatura está onde a janela a quer', () => {
  expect(agora([ler(50, 10)], 12)).toMatchObject({ situacao: 'no-ponto', pontoAtual: { id: 'a', distM: 50 } })
  // Absence runs from the last reading at the point, not from the first one away: 20 - 10 = 10
  // minutes, still within the tolerance. The next case reaches 11 and turns into 'fora'.
  expect(agora([ler(0, 10), ler(900, 18)], 20)).toMatchObject({ situacao: 'a-caminho', minutosFora: 10 })
  expect(agora([ler(0, 10), ler(900, 20)], 21)).toMatchObject({ situacao: 'fora', minutosFora: 11 })
  expect(agora([ler(0, 10)], 16)).toMatchObject({ situacao: 'sem-sinal', minutosSemSinal: 6 })
  expect(agora([ler(0, 10)], 10, [{ ...noite, pontoIds: ['x'] }]).situacao).toBe('livre')
  expect(agora([], 0, [noite, { ...noite, modo: 'fixo' }]).conflito).toBe(true)
})

const das = (inicio: string, fim: string, ...pontoIds: string[]): JanelaBase => ({
  ...noite,
  id: inicio,
  inicio,
  fim,
  pontoIds,
})
// When the point asked for changes, or a gap separates the windows, absence starts at the opening:
// 243 - 240 = 3 and 85 - 80 = 5. Between adjoining windows on the same point it keeps running from
// the last reading there: 125 - 109 = 16.
test.each<[string, JanelaBase[], number, (minuto: number) => number, object]>([
  [
    'vai de um ponto para o da janela que abriu agora',
    [das('22:00', '00:00', 'a'), das('00:00', '02:00', 'b'), das('02:00', '06:00', 'a')],
    243,
    minuto => (minuto < 120 ? 0 : minuto < 241 ? 5_000 : 2_500),
    { situacao: 'a-caminho', minutosFora: 3 },
  ],
  [
    'saiu entre duas janelas, e ainda não voltou para a segunda',
    [das('22:00', '23:00', 'a'), das('23:20', '06:00', 'a')],
    85,
    minuto => (minuto < 60 ? 0 : 900),
    { situacao: 'a-caminho', minutosFora: 5 },
  ],
  [
    'saiu mesmo antes de começar o turno seguinte, no mesmo ponto',
    [das('22:00', '00:00', 'a'), das('00:00', '06:00', 'a')],
    125,
    minuto => (minuto < 110 ? 0 : 900),
    { situacao: 'fora', minutosFora: 16 },
  ],
])('quem %s está fora desde que tinha de lá estar', (_, janelas, minuto, onde, situacao) =>
  expect(agora(trilha(minuto, onde), minuto, janelas)).toMatchObject(situacao),
)

test('quem rende outro a meio da janela não está fora do ponto desde que ela abriu', () => {
  // Only minutes 240 to 243 remain, so the absence counts from the start of this run and not from
  // the opening four hours earlier.
  const rendeu = trilha(243, () => 900).slice(240)
  expect(agora(rendeu, 243)).toMatchObject({ situacao: 'a-caminho', minutosFora: 3 })
})

test('acabado o último dia de uma ronda de 24 horas, ninguém está fora do ponto', () => {
  const turnos = [das('22:00', '10:00', 'a'), das('10:00', '22:00', 'a')]
  const emCasa = trilha(730, minuto => (minuto < 720 ? 0 : 900))
  // 30/11/2026 é uma segunda-feira.
  expect(agora(emCasa, 730, turnos, [1]).situacao).toBe('livre')
  // Minute 730 falls in Tuesday's 10:00 window, which is demanded only when day 2 is listed; the
  // absence is then 730 - 719 = 11 minutes, past the tolerance.
  expect(agora(emCasa, 730, turnos, [1, 2]).situacao).toBe('fora')
})

test('no posto que fechou, a ronda de 24 horas que ninguém encerrou já não dá alarme', () => {
  const turnos = [das('22:00', '10:00', 'a'), das('10:00', '22:00', 'a')]
  const foiParaCasa = execucao(
    trilha(780, minuto => (minuto < 720 ? 0 : 900)),
    { status: 'em_andamento' },
  )
  const alarme = (semServico: Periodo[], pausas: Ronda['pausas'] = []) =>
    alertaDaBase(
      {
        janelasBase: turnos,
        checkpoints: pontos,
        alertasBase: { ativo: true, toleranciaMin: 10 },
        semServico,
        pausas,
      } as never,
      foiParaCasa,
      aos(780),
    )?.tipo
  // The control case: without a closure or a pause the same run does raise the alarm, so the two
  // silences below come from those inputs.
  expect(alarme([])).toBe('fora')
  expect(alarme([{ de: '2026-12-01', ate: '9999-12-31' }])).toBeUndefined()
  // A pause opened only five minutes ago silences an absence that began an hour before it.
  expect(alarme([], [{ de: new Date(aos(775)).toISOString(), ate: null }])).toBeUndefined()
})

test('a janela seguinte conta os dias em que a ronda roda', () => {
  // 30/11/2026 é uma segunda-feira.
  expect(proximaJanela([noite], aos(30))).toMatchObject({ faltamMin: 23.5 * 60, indice: 1, total: 1 })
  // From Monday 21:30 to Wednesday 22:00 is 48 hours and a half.
  expect(proximaJanela([noite], aos(-30), [3])).toMatchObject({ faltamMin: 48 * 60 + 30 })
  const emServico = (minuto: number, diasSemana: number[] = []) =>
    baseEmServico({ janelas: [noite], diasSemana, agoraMs: aos(minuto) })
  // Service begins 15 minutes before the opening and excludes the end. Minute 300 is already
  // Tuesday, but the window belongs to Monday, when it opened, so listing only day 2 gives false.
  expect([emServico(-16), emServico(-15), emServico(479), emServico(480), emServico(300, [2])]).toEqual([
    false,
    true,
    true,
    false,
    false,
  ])
})

// Each row gives the arrival, the present moment and the shift still to be taken on. Arriving at
// 06:46, 14 minutes early, already counts for the 07:00 shift.
test.each([
  ['o das 19:00 ainda é dele', '30 19:02', '30 23:00', null],
  ['16 minutos antes do seguinte', '30 19:02', '01 06:44', null],
  ['15 minutos antes', '30 19:02', '01 06:45', '07:00'],
  ['dois dias depois, sem ninguém responder', '30 19:02', '02 20:00', '19:00'],
  ['quem rendeu chegou antes da hora', '01 06:46', '01 12:00', null],
  ['no domingo a ronda não roda', '05 19:02', '06 07:30', null],
])('num posto de 24 horas, de quem é o turno: %s', (_, chegou, agoraSao, turno) => {
  const em = (quando: string) => {
    const [dia, hora] = quando.split(' ')
    // Day 30 is read as November and any other as December.
    return Date.parse(`2026-${dia === '30' ? '11' : '12'}-${dia}T${hora}:00-03:00`)
  }
  const janelasBase = [
    { ...noite, id: 'd', inicio: '07:00', fim: '19:00' },
    { ...noite, id: 'n', inicio: '19:00', fim: '07:00' },
  ]
  const posto = { janelasBase, diasSemana: [1, 2, 3, 4, 5, 6] }
  expect(turnoPorAssumir(posto, new Date(em(chegou)).toISOString(), em(agoraSao))).toBe(turno)
})

test('a trilha de uma semana seguida cabe no registro e ainda diz como se passou cada noite', () => {
  const UM_DIA = 1_440
  // Sai por duas horas, às 8h de cada dia.
  const semana = trilha(7 * UM_DIA, minuto => (minuto % UM_DIA >= 600 && minuto % UM_DIA < 720 ? 3_000 : 0))
  let guardada: PosicaoDaRonda[] = []
  // Fed an hour at a time, so readings already thinned go through the thinning again.
  for (let i = 0; i < semana.length; i += 60) guardada = afinarTrilha(guardada, semana.slice(i, i + 60))
  expect(guardada.length).toBeLessThanOrEqual(MAX_LEITURAS_NA_TRILHA)
  // An end equal to the start counts as crossing midnight, which makes a 24-hour window.
  const inteiro = { ...noite, fim: '22:00', toleranciaMin: 0 }
  // Only the first day is judged, with the clock a week ahead: the oldest readings have been
  // through the most rounds. It should give 1,440 - 120 = 1,320 minutes at the point.
  const { noPonto, fora } = contar([execucao(guardada)], 7 * UM_DIA, inteiro)
  // O que rareia é o tempo parado, e não a hora de sair e de voltar.
  expect(Math.abs(noPonto - 1_320)).toBeLessThan(3)
  expect(Math.abs(fora - 120)).toBeLessThan(3)
})

test('duas semanas sem encerrar: o primeiro dia não se perde, e a trilha raramente sobe inteira', () => {
  const DIAS = 14
  const semanas = trilhaDeVerdade(DIAS * 1_440, () => 50)
  let guardada: PosicaoDaRonda[] = []
  let inteiras = 0
  for (let i = 0; i < semanas.length; i += 30) {
    const afinada = afinarTrilha(guardada, semanas.slice(i, i + 30))
    // A trail that did not grow had earlier readings removed, so adding the new ones to the stored
    // copy would not be enough. The limit allows fewer than 42 such rounds out of 673.
    if (afinada.length <= guardada.length) inteiras++
    guardada = afinada
  }
  expect(inteiras).toBeLessThan(3 * DIAS)
  const manha = { ...noite, inicio: '06:00', fim: '12:00' }
  const noDia = (dataISO: string) =>
    minutosDasJanelas({
      janelas: [noite, manha],
      pontos,
      execucoes: [execucao(guardada)],
      dataISO,
      agoraMs: aos(DIAS * 1_440),
    }).map(({ pct }) => pct)
  // Each pair holds the night and the morning that follows it; the first date checks the oldest
  // stretch, the second one a week in.
  expect([noDia('2026-12-01'), noDia('2026-12-07')]).toEqual([
    [100, 100],
    [100, 100],
  ])
})
