/*
 * Checks how base-post windows are judged: which nights a round owes, how the minutes of each are
 * counted, what is said about them and how the month is projected. The tests build rounds and
 * executions, feed them to noitesDaRonda, minutosDasJanelas or aderenciaDoBaseamento, and compare
 * the result or the wording drawn from it. The shared window runs from 20:00 to 06:00 with a goal
 * of 80%, so 480 of its 600 minutes are required. Local time is three hours behind UTC, which
 * decides the night to which an instant ending in Z belongs.
 */
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { carimbarRegra } from '../fazer/rondaRegra'
import type { ExecucaoRonda, JanelaBase, PontoDeRonda, Ronda } from '../tipos'
import { aderenciaDoBaseamento, type NoiteDeBaseamento, riscoDoMes, textoDoRisco } from './aderencia'
import { limitesDaJanela } from './janelas'
import { minutosDasJanelas } from './minutosDasJanelas'
import { noitesDaRonda } from './noitesDaRonda'
import { coberturaDosPontos, tempoPorPonto, vereditoDaJanela } from './vereditoDaJanela'

const MINUTO = 60_000
const ponto = (id: string, lat: number): PontoDeRonda => ({
  id,
  nome: `Ponto ${id}`,
  lat,
  lng: -43,
  raioM: 30,
  ordem: 1,
})
/**
 * The points are about 5.5 km apart with a radius of 30 m, so no reading can belong to both.
 */
const pontos = [ponto('a', -22), ponto('b', -22.05)]
const janela: JanelaBase = { id: 'j', inicio: '20:00', fim: '06:00', pontoIds: ['a', 'b'], metaPct: 80 }
const ronda = {
  id: 'r',
  nome: 'Praça',
  tipo: 'permanencia',
  clienteId: 'c',
  postoId: 'p',
  funcionarioId: null,
  funcionarioNome: null,
  checkpoints: pontos,
  janelasBase: [janela],
} satisfies Ronda

/** No ponto do começo da janela até este minuto (a última leitura vale cinco); depois, ninguém. */
function noite(data: string, minutos: number, resto: Partial<ExecucaoRonda> = {}, de: Ronda = ronda): ExecucaoRonda {
  // The times come from the first window of de, and the same round is stamped as the rule. An
  // execution can therefore carry an older rule than the round handed to the calculation.
  const { deMs } = limitesDaJanela(data, de.janelasBase![0]!)
  const aos = (minuto: number) => new Date(deMs + minuto * MINUTO).toISOString()
  // Expects a multiple of five: 500 gives 100 readings, from minute 0 to minute 495. Zero gives an
  // empty track.
  const trilha = Array.from({ length: minutos / 5 }, (_, i) => ({ lat: -22, lng: -43, em: aos(i * 5) }))
  return {
    id: data,
    rondaId: de.id,
    rondaNome: de.nome,
    clienteId: 'c',
    data,
    iniciadaEm: aos(0),
    finalizadaEm: aos(minutos),
    trilha,
    ultimaPosicao: null,
    passagens: [],
    status: 'concluida',
    regra: carimbarRegra(de, aos(0)),
    ...resto,
  } as ExecucaoRonda
}
/**
 * At noon the night before has closed at 06:00 and the next has not opened, so nothing is in
 * progress with the shared window.
 */
const meioDia = (dia: string) => Date.parse(`${dia}T12:00:00-03:00`)
const resumo = (execucoes: ExecucaoRonda[], agoraMs: number, qual = janela) =>
  minutosDasJanelas({ janelas: [qual], pontos, execucoes, dataISO: '2026-11-02', agoraMs })[0]!

// 80% of 600 is 480 minutes, or 8h00. With 500 the goal is met; with 400, or 6h40, 80 minutes are
// missing, which is the 1h20 in the text.
test.each([
  ['cumprida', 500, janela, 'CUMPRIU', 'O combinado é no mínimo 8h00 no ponto. A viatura ficou 8h20.'],
  ['curta', 400, janela, 'NÃO CUMPRIU', 'O combinado é no mínimo 8h00 no ponto. A viatura ficou 6h40 — faltaram 1h20.'],
  ['sem meta', 500, { ...janela, metaPct: 0 }, 'SEM COMBINADO CADASTRADO', /^A viatura ficou 8h20 no ponto, de 10h00/],
])('a janela %s diz o que houve', (_, minutos, qual, veredito, explicacao) => {
  const dito = vereditoDaJanela(qual, resumo([noite('2026-11-02', minutos)], meioDia('2026-11-03'), qual))
  expect(dito).toMatchObject({ veredito, explicacao: expect.stringMatching(explicacao) })
  // The rest of the window after the track is a failure even when the goal was met or there is
  // none: 600 − 500 leaves 100 minutes without a round.
  expect(dito.falhas).toMatchObject([{ tipo: 'sem-ronda', minutos: 600 - minutos, grave: true }])
})

test('com a janela aberta, só se diz se ainda dá', () => {
  const aos = (minuto: number) => limitesDaJanela('2026-11-02', janela).deMs + minuto * MINUTO
  const aberta = (minuto: number) => vereditoDaJanela(janela, resumo([noite('2026-11-02', 60)], aos(minuto)))
  // At minute 120, 60 of the 480 are done: 420 are missing and 480 remain, so it still fits. At
  // minute 240 the same 420 no longer fit in the 360 that remain.
  expect(aberta(120)).toMatchObject({
    veredito: 'EM ANDAMENTO',
    aindaDa: 'Ainda dá: faltam 7h00 no ponto e restam 8h00 de período.',
  })
  expect(aberta(240).aindaDa).toBe('NÃO ALCANÇA MAIS o combinado de 80%: faltam 7h00 no ponto e só restam 6h00.')
})

test('quem ficou num ponto cobre os outros só da janela compartilhada', () => {
  const cobertura = (modo: JanelaBase['modo']) =>
    Object.fromEntries(
      coberturaDosPontos(
        [resumo([noite('2026-11-02', 500)], meioDia('2026-11-03'), { ...janela, modo })],
        [...pontos, ponto('c', -21)],
      ),
    )
  // Nobody was at b. In the shared mode the presence at a covers it; in the fixed mode each point
  // answers for itself. Point c is in no window's pontoIds.
  expect(cobertura('compartilhado')).toEqual({ a: 'no-ponto', b: 'alternativa-coberta', c: 'sem-janela' })
  expect(cobertura('fixo')).toEqual({ a: 'no-ponto', b: 'nao-coberto', c: 'sem-janela' })
  // Each stretch lasts 10 min 29 s. Together they make 20 min 58 s, which must count as 20 minutes
  // and not 21, in two separate visits.
  const trecho = { deMs: 0, ateMs: 629_000, situacao: 'no-ponto', pontoNome: 'A' } as const
  expect(tempoPorPonto([{ trechos: [trecho, { ...trecho, deMs: 700_000, ateMs: 1_329_000 }] }])).toMatchObject([
    { minutos: 20, vezes: 2, primeiraEm: 0, ultimaEm: 1_329_000 },
  ])
})

test('cada noite é julgada pela regra dela, e o que mudou se diz', () => {
  // From 21:00 to 06:00 there are 540 minutes, and half of them, 270, are required.
  const nova = { ...ronda, janelasBase: [{ ...janela, inicio: '21:00', metaPct: 50 }] }
  const { linhas, totais, motivoSemRisco } = aderenciaDoBaseamento({
    periodo: { de: '2026-11-02', ate: '2026-11-04' },
    rondas: [nova],
    execucoes: [
      noite('2026-11-02', 450, { justificativasBase: [{ em: '2026-11-03T05:00:00Z', texto: 'Apoio', por: 'Rui' }] }),
      noite('2026-11-03', 300, {}, nova),
      noite('2026-11-04', 60, { finalizadaEm: null, status: 'em_andamento' }, nova),
    ],
    agoraMs: Date.parse('2026-11-04T22:00:00-03:00'),
  })
  // The first night keeps the old rule: 450 is below 480, so it fails. The second meets the new
  // one with 300 against 270. The third is still running and stays out of the sums, which gives
  // 750 of 1,140 minutes, or 66%. The start and goal shown are the new ones, with flags saying
  // that they varied.
  expect(linhas).toMatchObject([
    {
      inicio: '21:00',
      horarioVariou: true,
      metaPct: 50,
      metaVariou: true,
      noites: 2,
      emAndamento: 1,
      cumpridas: 1,
      descumpridas: 1,
      exigidoMin: 480 + 270,
      noPonto: 750,
      minutosJanela: 600 + 540,
      pct: 66,
      excecoes: 1,
      excecoesSemJustificativa: 0,
      risco: null,
      noitesDoPeriodo: [{ veredito: 'descumprida', justificativas: 1 }, { veredito: 'cumprida' }, { noPonto: 60 }],
    },
  ])
  // The goal is met as a whole although one night failed: the 30 minutes missing on the first are
  // made up by the 30 to spare on the second, and 750 equals what was required.
  expect(totais).toMatchObject({ linhas: 1, noPonto: 750, atingeMeta: true })
  expect(motivoSemRisco).toBe('o período não começa no dia 1 do mês')
})

test('só se cobra a noite em que a ronda roda, existia e estava ativa', () => {
  // Gives only the day numbers of the first line, or undefined when there is no line.
  const dias = (de: Ronda, execucoes: ExecucaoRonda[] = []) =>
    aderenciaDoBaseamento({
      periodo: { de: '2026-11-02', ate: '2026-11-08' },
      rondas: [de],
      execucoes,
      agoraMs: meioDia('2026-11-20'),
    }).linhas[0]?.noitesDoPeriodo.map(({ dia }) => dia.slice(-2))
  // 2/11/2026 é uma segunda-feira. Quem ficou num dia em que não se pedia também conta.
  expect(dias({ ...ronda, diasSemana: [1, 2] }, [noite('2026-11-05', 300)])).toEqual(['02', '03', '05'])
  // Created at 12:00 local time on the 7th, before that day's window opens, so the 7th is already
  // owed.
  expect(dias({ ...ronda, criadoEm: '2026-11-07T15:00:00Z' } as Ronda)).toEqual(['07', '08'])
  // An inactive round owes nothing; the 3rd appears only because someone was there.
  expect(dias({ ...ronda, status: 'Inativo' }, [noite('2026-11-03', 300)])).toEqual(['03'])
  // Suspensa e retomada: pelas noites do meio ninguém responde.
  const pausas = [{ de: '2026-11-04T12:00:00Z', ate: '2026-11-07T12:00:00Z' }]
  // The pause runs from 09:00 on the 4th to 09:00 on the 7th, local time. The night of the 7th
  // opens at 20:00, after the return, so it counts again.
  expect(dias({ ...ronda, pausas })).toEqual(['02', '03', '07', '08'])
  const semServico = [{ de: '2026-11-03', ate: '2026-11-08' }]
  const veio = [noite('2026-11-05', 300)]
  // Both ends of the period without service are left out. The 5th comes back because of the
  // execution.
  expect(dias({ ...ronda, semServico }, veio)).toEqual(['02', '05'])
  // Quem foi para casa com a ronda aberta não faltou a nada.
  const aberta = noite('2026-11-05', 300, { finalizadaEm: '2026-11-06T08:59:00Z' })
  // The track stops at 01:00, but the round is closed only at 05:59 local time. Unlike the
  // execution closed at 01:00, this one does not bring the night into the account.
  expect(dias({ ...ronda, semServico }, [aberta])).toEqual(['02'])
  // De quem veio sem ser esperado só se conta o tempo em que lá esteve.
  const [feita] = noitesDaRonda({ ...ronda, semServico }, ['2026-11-05'], veio, meioDia('2026-11-20'))
  // The window shrinks to the 300 minutes of the visit, hence 100% rather than 300 of 600.
  expect(feita?.x).toMatchObject({ minutosJanela: 300, pct: 100 })
})

test('a janela que muda às 21:00 vale dali em diante, e as noites de antes ficam com a que tinham', () => {
  // The old programme ends at 21:00 on the 3rd, local time, one hour after that night began. Each
  // result gives the day, the start of the window and the hours owed.
  const noites = (...janelasBase: JanelaBase[]) =>
    noitesDaRonda(
      {
        ...ronda,
        janelasBase,
        programasAnteriores: [{ janelasBase: [janela], diasSemana: [1, 2], ate: '2026-11-04T00:00:00Z' }],
      },
      ['2026-11-01', '2026-11-02', '2026-11-03', '2026-11-04'],
      [],
      meioDia('2026-11-06'),
    ).map(({ dia, x }) => [dia.slice(-2), x.janela.inicio, x.minutosJanela / 60])
  // Domingo não se pedia. A de terça é uma só, já com o fim novo.
  expect(noites({ ...janela, fim: '08:00' })).toEqual([
    ['02', '20:00', 10],
    ['03', '20:00', 12],
    ['04', '20:00', 12],
  ])
  // On the 3rd the new start of 18:00 is shown, but the change came at 21:00, so the night still
  // owes the ten hours from 20:00 to 06:00. The twelve hours apply from the 4th.
  expect(noites({ ...janela, inicio: '18:00' })).toEqual([
    ['02', '20:00', 10],
    ['03', '18:00', 10],
    ['04', '18:00', 12],
  ])
  // With no window left after the change, the 3rd owes only the hour from 20:00 to 21:00, and the
  // 4th disappears.
  expect(noites()).toEqual([
    ['02', '20:00', 10],
    ['03', '20:00', 1],
  ])
  // Desligada das 21:00 às 23:00, é uma noite só.
  const desligada = { janelasBase: [{ ...janela, ativa: false }], ate: '2026-11-03T02:00:00Z' }
  // The programmes go from oldest to newest, each valid until its ate: on until 21:00, off until
  // 23:00, then the current one of the round.
  const programasAnteriores = [{ janelasBase: [janela], ate: '2026-11-03T00:00:00Z' }, desligada]
  const ligadas = noitesDaRonda({ ...ronda, programasAnteriores }, ['2026-11-02'], [], meioDia('2026-11-06'))
  expect(ligadas.map(({ x }) => vereditoDaJanela(janela, x).periodo)).toEqual([
    'Das 20:00 às 21:00 e das 23:00 às 06:00',
  ])
})

// The last column is the period still owed. Shortening moves the end to midnight, deleting cuts it
// at the moment of the change, and a new goal leaves the hours alone.
test.each<[string, JanelaBase[], string[]]>([
  ['se encurta às 22:00', [{ ...janela, fim: '00:00' }], ['Das 20:00 às 00:00']],
  ['se apaga às 22:00', [], ['Das 20:00 às 22:00']],
  ['só muda de meta', [{ ...janela, metaPct: 10 }], ['Das 20:00 às 06:00']],
])('a janela que %s com alguém nela só se deve até à hora nova', (_, janelasBase, periodos) => {
  const mudou = { ...ronda, janelasBase, programasAnteriores: [{ janelasBase: [janela], ate: '2026-11-03T01:00:00Z' }] }
  // The execution lasts from 20:00 to midnight, so it is under way when the programme changes at
  // 22:00. Its stamped rule must not keep the old end of the window alive.
  const noites = noitesDaRonda(mudou, ['2026-11-02'], [noite('2026-11-02', 240)], meioDia('2026-11-06'))
  expect(noites.map(({ x }) => vereditoDaJanela(x.janela, x).periodo)).toEqual(periodos)
})

test('no dia em que a ronda nasceu, o combinado é do tempo que sobrou da janela', () => {
  const aberta: JanelaBase = { ...janela, inicio: '07:00', fim: '19:00', metaPct: 95 }
  // 18:00Z is 15:00 local time, which leaves 4 of the 12 hours. The goal applies to those: 95% of
  // 240 minutes is 228, or 3h48.
  const nova = { ...ronda, janelasBase: [aberta], criadoEm: '2026-11-02T18:00:00Z' }
  const aos = (minuto: number) => new Date(Date.parse(nova.criadoEm) + minuto * MINUTO).toISOString()
  const trilha = Array.from({ length: 48 }, (_, i) => ({ lat: -22, lng: -43, em: aos(i * 5) }))
  // noite would start at the opening of the window, 07:00, so the start, end and track are all
  // replaced to begin when the round was created.
  const feita = noite('2026-11-02', 0, { iniciadaEm: aos(0), finalizadaEm: aos(240), trilha }, nova)
  // The 1st is asked for as well and must yield nothing, since the round did not exist yet.
  const noites = noitesDaRonda(nova, ['2026-11-01', '2026-11-02'], [feita], meioDia('2026-11-03'))
  expect(noites.map(({ x }) => vereditoDaJanela(aberta, x))).toMatchObject([
    {
      periodo: 'Das 15:00 às 19:00',
      veredito: 'CUMPRIU',
      explicacao: 'O combinado é no mínimo 3h48 no ponto. A viatura ficou 4h00.',
      falhas: [],
    },
  ])
})

test('quem fica dias seguidos sem encerrar conta em cada um', () => {
  // From 00:00 to 23:59 there are 1,439 minutes, one less than the day.
  const inteiro = { ...ronda, janelasBase: [{ ...janela, inicio: '00:00', fim: '23:59' }] }
  const { linhas } = aderenciaDoBaseamento({
    periodo: { de: '2026-11-02', ate: '2026-11-05' },
    rondas: [inteiro],
    execucoes: [noite('2026-11-02', 3 * 1_440, {}, inteiro)],
    agoraMs: meioDia('2026-11-20'),
  })
  // A single execution dated the 2nd lasts 4,320 minutes and fills the 2nd, 3rd and 4th, so it has
  // to be found on days other than its own. By the 5th it is over, and that night has nothing.
  expect(linhas[0]?.noitesDoPeriodo.map(({ noPonto }) => noPonto)).toEqual([1_439, 1_439, 1_439, 0])
})

test('da ronda que passou a outro cliente, cada um responde pelas noites em que a teve', () => {
  // The ate of a former value is inclusive: the 3rd still belongs to c, and novo answers from the
  // 4th, where nobody came.
  const mudada = { ...ronda, clienteId: 'novo', anteriores: [{ campo: 'clienteId', ate: '2026-11-03', valor: 'c' }] }
  const { linhas, totais } = aderenciaDoBaseamento({
    periodo: { de: '2026-11-02', ate: '2026-11-04' },
    rondas: [mudada],
    execucoes: [noite('2026-11-02', 500), noite('2026-11-03', 500)],
    agoraMs: meioDia('2026-11-05'),
  })
  expect(linhas.map(({ clienteId, cumpridas, descumpridas }) => [clienteId, cumpridas, descumpridas])).toEqual([
    ['c', 2, 0],
    ['novo', 0, 1],
  ])
  // The two lines share round and window, so the key has to tell the clients apart as well.
  expect([new Set(linhas.map(({ chave }) => chave)).size, totais.cumpridas]).toEqual([2, 2])
})

test('a ronda apagada continua na conta; o que não se lê não a derruba', () => {
  const { linhas } = aderenciaDoBaseamento({
    periodo: { de: '2026-11-02', ate: '2026-11-03' },
    rondas: [null, 'x', { ...ronda, id: 'torta', janelasBase: [{ ...janela, inicio: '25:00' }, null] }] as never,
    execucoes: [null, noite('2026-11-02', 500, { rondaNome: '', trilha: [null, { lat: 'x' }] as never })] as never,
    agoraMs: meioDia('2026-11-05'),
  })
  // The round of the execution is not among those given, so the window comes from the stamped rule
  // and the empty name gets the replacement text. Unreadable readings turn the 500 minutes into
  // time without signal, not time on the post.
  expect(linhas).toMatchObject([{ rondaNome: 'Ronda excluída', rondaExcluida: true, noites: 1, semSinal: 500 }])
  // An invalid period gives an empty result instead of an error, and a percentage of null rather
  // than zero.
  const vazia = aderenciaDoBaseamento({ periodo: { de: 'x', ate: '' }, rondas: [ronda], execucoes: [] })
  expect(vazia).toMatchObject({ linhas: [], motivoSemRisco: 'período inválido', totais: { linhas: 0, pct: null } })
})

// Nobody comes in any case. On the 20th, even the eleven nights left in the month, 6,600 minutes,
// could not reach the 14,400 it requires. A past period that stops mid-month gives no forecast,
// and a complete past month is simply closed below the goal.
test.each([
  ['2026-11-01', '2026-11-20', '2026-11-20', null, 'nao-alcanca'],
  ['2026-11-01', '2026-11-20', '2026-12-05', 'o período termina antes do fim do mês, no passado', undefined],
  ['2026-11-01', '2026-11-30', '2026-12-05', null, 'fechou-abaixo'],
])('de %s a %s, em %s, há risco a dizer: %s', (de, ate, hoje, motivoSemRisco, situacao) => {
  const feita = aderenciaDoBaseamento({ periodo: { de, ate }, rondas: [ronda], execucoes: [], agoraMs: meioDia(hoje) })
  expect([feita.motivoSemRisco, feita.linhas[0]?.risco?.situacao]).toEqual([motivoSemRisco, situacao])
})

test('o ritmo das últimas noites diz como o mês fecha', () => {
  // Each number is a finished night of 600 minutes with 300 required; null is a night that has not
  // ended and has no minutes yet.
  const doMes = (noPontos: (number | null)[]) =>
    noPontos.map((noPonto, i) => ({
      dia: somarDias('2026-11-01', i),
      veredito: noPonto === null ? 'andamento' : 'descumprida',
      minutosJanela: 600,
      minutos: noPonto === null ? 0 : 600,
      noPonto: noPonto ?? 0,
      exigidoMin: 300,
    })) as NoiteDeBaseamento[]
  const faltam = new Array<null>(6).fill(null)
  // Ten nights require 3,000 minutes and 1,000 are done. The missing 2,000 over the 3,600 still to
  // come make 56%, while the pace of 250 in 600 would close the month at 42%. The goal is still
  // possible, but not at this pace.
  const emRisco = riscoDoMes('2026-11', doMes([250, 250, 250, 250, ...faltam]))
  expect(emRisco).toMatchObject({ situacao: 'em-risco', precisaPct: 56, projetadoPct: 42, exigidoMin: 3_000 })
  expect(textoDoRisco(emRisco).texto).toBe('Em risco: fecha em 42%, precisa de 56% no que falta')
  // Two nights of 300 in 600 are exactly the 50% required, and an equal pace is already enough.
  expect(riscoDoMes('2026-11', doMes([300, 300, ...faltam]))?.situacao).toBe('no-ritmo')
  expect(riscoDoMes('2026-11', doMes(faltam))?.situacao).toBe('sem-noite-encerrada')
  // Eight nights require 2,400 minutes, and the one left can give 600 at most.
  expect(riscoDoMes('2026-11', doMes([0, 0, 0, 0, 0, 0, 0, null]))?.situacao).toBe('nao-alcanca')
})
