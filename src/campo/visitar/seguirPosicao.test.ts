/*
 * Feeds positions to `seguirPosicao` and checks what it decides about arrivals, exits, unproved
 * time and trail points, then how the day's list is put together from routes, executions and
 * stops. Decisions depend on earlier readings kept in the object from `memoriaNova`: sharing it
 * continues the same session, and a new one acts out a reopened page. Changed visits come back
 * only when there is something to record, and the tests put them into the execution themselves.
 * Times are minutes from `INICIO`, and stop `a` has a fence of 100 m.
 */
import { expect, it } from 'vitest'
import type { Posto } from '@/escalas/tipos'
import { podeContinuar } from './cerca'
import { lerExecucaoVisita, lerRotaDeVisita } from './leitura'
import { comOsPostosDeHoje, numerosDoDia, rotasDoDia, semPostosFechados } from './rotasDoDia'
import { comAsParadasNovas, comOTempoPorProvar, fechaSozinha, memoriaNova, seguirPosicao } from './seguirPosicao'
import type { ExecucaoVisita, VisitaAoPosto } from './visitaEstado'

const METRO = 1 / 111_320
const INICIO = Date.parse('2026-11-30T12:00:00Z')
const emMinutos = (minutos: number) => INICIO + minutos * 60_000
const iso = (minutos: number) => new Date(emMinutos(minutos)).toISOString()

const rota = lerRotaDeVisita({
  id: 'r1',
  paradas: [
    { postoId: 'a', postoNome: 'Portaria', lat: 0.1, lng: 0.1, raioM: 100, ordem: 1, clienteId: 'c1' },
    { postoId: 'b', postoNome: 'Doca', lat: 0.2, lng: 0.2, raioM: 100, ordem: 2, clienteId: 'c2' },
  ],
  permanenciaMinMin: 10,
})
const vazia = (postoId: string): VisitaAoPosto => ({ postoId, chegadaEm: null, saidaEm: null, obrigacoes: [] })
const execucaoCom = (resto: object): ExecucaoVisita =>
  lerExecucaoVisita({ id: 'v', rotaId: 'r1', status: 'em_andamento', visitas: [vazia('a'), vazia('b')], ...resto })

/** A tantos metros do posto "a". */
const a = (metros: number, precisaoM = 10) => ({ lat: 0.1 + metros * METRO, lng: 0.1, precisaoM })
const noPosto = execucaoCom({ visitas: [{ ...vazia('a'), chegadaEm: iso(0) }, vazia('b')] })

/** A visita depois de cada posição, como fica gravada. */
function visitar(leituras: readonly [minuto: number, metros: number, precisaoM?: number][], execucao = noPosto) {
  // One memory for the whole list, and the visits go back in at each reading. The rest of
  // `execucao`, `ultimaPosicao` included, stays as it came.
  const memoria = memoriaNova()
  let { visitas } = execucao
  for (const [minuto, metros, precisaoM] of leituras) {
    const leitura = {
      execucao: { ...execucao, visitas },
      rota,
      posicao: a(metros, precisaoM),
      agora: emMinutos(minuto),
    }
    visitas = seguirPosicao(memoria, leitura).visitas ?? visitas
  }
  return visitas[0]!
}
const aCada = (passo: number, de: number, ate: number, metros = 10): [number, number][] =>
  Array.from({ length: Math.floor((ate - de) / passo) + 1 }, (_, i) => [de + i * passo, metros])

it('avisa da chegada uma vez em cada vinda, e a beirada da cerca não tira ninguém do posto', () => {
  const memoria = memoriaNova()
  const execucao = execucaoCom({})
  const chegou = (metros: number, minuto: number) =>
    seguirPosicao(memoria, { execucao, rota, posicao: a(metros), agora: emMinutos(minuto) }).chegouA.map(p => p.postoId)
  // The index serves as the minute. At 105 m, with a precision of 10, he may already be inside.
  // Then 130 m isn't leaving, so coming back to 20 is no news; 400 m is, and the next 20 announces
  // him again.
  const vindas = [400, 105, 20, 130, 20, 400, 20].map(chegou)
  expect(vindas).toEqual([[], ['a'], [], [], [], [], ['a']])

  const saiu = (metros: number, precisaoM?: number) =>
    !!seguirPosicao(memoria, { execucao: noPosto, rota, posicao: a(metros, precisaoM), agora: emMinutos(5) }).visitas
  // 140 m is still the edge, 300 m give or take 200 could be inside, and 170 m read to within 10
  // closes the visit.
  expect([saiu(140), saiu(300, 200), saiu(170)]).toEqual([false, false, true])
})

it('uma hora no posto: a leitura ruim não o tira de lá, e só com leituras ruins ainda se sabe que ele foi embora', () => {
  // Even less their precision, the two poor readings fall outside the fence (222 − 64 = 158, 971 −
  // 800 = 171), but each stands alone between good ones and closes nothing.
  const noPredio = [...aCada(1, 0, 60), [60.5, 222, 64], [61, 10], [61.5, 971, 800], [62, 10]] as [number, number][]
  expect(visitar(noPredio).saidaEm).toBeNull()
  // De longe, só com antenas: a segunda confirma, salvo se alguma pelo meio disser que ele pode lá estar.
  expect(visitar([...noPredio, [63, 900, 100], [63.2, 900, 100]]).saidaEm).toBeNull()
  expect(visitar([...noPredio, [63, 900, 100], [63.2, 300, 700], [63.3, 900, 100]]).saidaEm).toBeNull()
  // The exit takes the time of the confirming reading, 15 s after the first; the last proof of
  // presence stays at minute 62.
  expect(visitar([...noPredio, [63, 900, 100], [63.25, 1_400, 100]])).toMatchObject({
    saidaEm: iso(63.25),
    ultimoSinalNoLocalEm: iso(62),
  })
  // Calado o GPS, o aparelho repete a última que leu: uma só, dita quatro vezes, não se confirma a si mesma.
  const repetida = [63, 63.35, 63.7, 64.1].map((minuto): [number, number, number] => [minuto, 900, 100])
  expect(visitar([...noPredio, ...repetida]).saidaEm).toBeNull()
  // The four repeats span 66 s and confirm nothing; the fifth, 84 s after the first, does.
  expect(visitar([...noPredio, ...repetida, [64.4, 900, 100]]).saidaEm).toBe(iso(64.4))
})

it('quem acaba os passos em casa, só com uma antena, não prova o tempo que diz ter ficado no posto', () => {
  const memoria = memoriaNova()
  let execucao = noPosto
  const ler = (minuto: number, metros: number, precisaoM?: number) => {
    const leitura = { execucao, rota, posicao: a(metros, precisaoM), agora: emMinutos(minuto) }
    const { visitas } = seguirPosicao(memoria, leitura)
    if (visitas) execucao = { ...execucao, visitas }
  }
  const registrar = (minuto: number) => {
    const [visita, ...outras] = execucao.visitas
    const pedido = { execucao, parada: rota.paradas[0]!, agora: emMinutos(minuto) }
    execucao = { ...execucao, visitas: [comOTempoPorProvar(memoria, visita!, pedido), ...outras] }
    return execucao.visitas[0]!.semSinalMin
  }
  ler(5, 10)
  // Nine minutes since the reading at 5 are still tolerated.
  expect(registrar(14)).toBeUndefined()
  // 1,500 m with an error of 2,000 proves neither presence nor exit, so the last proof stays at
  // minute 5: 30 − 5 = 25, then 40 − 5 = 35. The new figure replaces the old one; they don't add
  // up.
  for (let minuto = 10; minuto <= 40; minuto++) ler(minuto, 1_500, 2_000)
  expect([registrar(30), registrar(40)]).toEqual([25, 35])
  // Se afinal lá estava, o mesmo tempo não se conta outra vez.
  ler(42, 10)
  expect(execucao.visitas[0]).toMatchObject({ saidaEm: null, semSinalMin: 37 })
})

// Tighter than the rule for an exit: 140 m read to within 6 stops the steps, though 140 m to
// within 10 doesn't close a visit. At 310 m with 700 of error he may be inside, and goes on.
it.each([
  ['dentro da cerca', 20, 10, true],
  ['só com uma antena', 310, 700, true],
  ['à porta, com uma leitura boa', 140, 6, false],
  ['longe', 900, 100, false],
])('os passos do posto, %s', (_, metros, precisaoM, pode) =>
  expect(podeContinuar(rota.paradas[0]!, a(metros, precisaoM))).toBe(pode),
)

it('quem sai antes do mínimo é avisado, e a saída fica registrada', () => {
  // One precise reading at 300 m is enough to close. None came from inside, so the arrival itself
  // is the last proof, at minute 0.
  const efeito = seguirPosicao(memoriaNova(), { execucao: noPosto, rota, posicao: a(300), agora: emMinutos(3) })
  expect(efeito.relampagos).toEqual([{ postoNome: 'Portaria', minutos: 3 }])
  expect(efeito.visitas?.[0]).toMatchObject({
    saidaEm: iso(3),
    ultimoSinalNoLocalEm: iso(0),
    saidaGeo: { distM: 300, precisaoM: 10 },
  })
})

it('depois de uma falha de sinal, vale a última vez em que se soube que ele lá estava', () => {
  const depoisDaFalha = visitar([
    [1, 10],
    [3, 10],
    [12, 10],
    [14, 400],
  ])
  // From 3 to 12 are nine minutes, too short a gap to count, so `semSinalMin` isn't even written.
  expect(depoisDaFalha).toMatchObject({ saidaEm: iso(14), ultimoSinalNoLocalEm: iso(12) })
  expect(depoisDaFalha.semSinalMin).toBeUndefined()

  // Sentado no carro, à porta, e uma posição de antena pelo meio: só a que diz onde ele está conta.
  const aPorta = visitar([...aCada(0.25, 0, 2), ...aCada(0.25, 2.25, 8, 155), [8.25, 900, 3_000], [9, 400]])
  expect(aPorta).toMatchObject({ saidaEm: iso(9), ultimoSinalNoLocalEm: iso(8) })
})

it('o que se passou entre duas posições muito afastadas não está provado, mesmo com a página fechada', () => {
  // The two gaps, 5 to 25 and 40 to 55, count whole: 20 + 15 = 35.
  const comFalhas = [...aCada(1, 0, 5), ...aCada(1, 25, 40), ...aCada(1, 55, 60), [61, 400]] as [number, number][]
  expect(visitar(comFalhas)).toMatchObject({ semSinalMin: 35, ultimoSinalNoLocalEm: iso(60) })
  // The new memory knows nothing, so the gap is measured from `ultimaPosicao`: the 8 minutes to 58
  // pass, the 20 to 70 are counted.
  const reaberta = { ...noPosto, ultimaPosicao: { lat: 0.1, lng: 0.1, em: iso(50) } }
  expect(visitar([[58, 10]], reaberta).semSinalMin).toBeUndefined()
  expect(visitar([[70, 10]], reaberta).semSinalMin).toBe(20)
  // Antes de a página fechar só vinham posições de antena: elas não provam nada.
  const comAntena = { ...noPosto, ultimaPosicao: { lat: 0.1 + 900 * METRO, lng: 0.1, precisaoM: 3_000, em: iso(50) } }
  // With no good position saved, the count goes back to the arrival at minute 0.
  expect(visitar([[58, 10]], comAntena).semSinalMin).toBe(58)
})

it('o que o outro telefone da mesma pessoa provou não falta a este', () => {
  const memoria = memoriaNova()
  const seguir = (minuto: number, execucao = noPosto) =>
    seguirPosicao(memoria, { execucao, rota, posicao: a(10), agora: emMinutos(minuto) }).visitas
  seguir(1)
  // This phone's own memory stops at minute 1, a gap of 39; the saved position at 38 leaves only
  // 2, and nothing is recorded.
  expect(seguir(40, { ...noPosto, ultimaPosicao: { lat: 0.1, lng: 0.1, em: iso(38) } })).toBeUndefined()
})

// Each row gives the name, how many points the trail already has, the readings, and the minutes
// that earn a point.
it.each<[string, number, [minuto: number, metros: number, precisaoM?: number][], number[]]>([
  [
    'de meio em meio minuto, para quem anda',
    1,
    [
      [0.4, 400],
      [0.5, 400],
      [0.9, 800],
      [1, 800],
    ],
    [0.5, 1],
  ],
  [
    'de cinco em cinco minutos, para quem não saiu do lugar',
    1,
    [
      [1, 35],
      [2, 45, 50],
      [4.9, 0],
      [5, 0],
    ],
    [5],
  ],
  [
    'e para quem só tem uma antena',
    1,
    [
      [1, 900, 61],
      [5, 900, 61],
    ],
    [5],
  ],
  [
    'menos vezes, quando já vai longa',
    300,
    [
      [0.5, 400],
      [1.2, 900],
      [1.25, 950],
      [2, 1_800],
      [2.5, 2_000],
    ],
    [1.25, 2.5],
  ],
])('a trilha ganha um ponto %s, mesmo depois de recarregar a página', (_, pontos, leituras, ganha) => {
  const memoria = memoriaNova()
  // The last saved point falls at minute 0, and the first wait runs from it. `execucao` isn't
  // updated afterwards, so later waits run from what the memory holds. With 300 points the wait is
  // 75 s: 1.25, then 2.5.
  const trilha = Array.from({ length: pontos }, (_ponto, i) => ({ lat: 0.1, lng: 0.1, em: iso(i - pontos + 1) }))
  const execucao = execucaoCom({ trilha })
  const novos = leituras.flatMap(([minuto, metros, precisaoM]) => {
    const posicao = a(metros, precisaoM)
    return seguirPosicao(memoria, { execucao, rota, posicao, agora: emMinutos(minuto) }).ponto ?? []
  })
  expect(novos.map(({ em }) => em)).toEqual(ganha.map(iso))
  expect(novos[0]).toHaveProperty('precisaoM', leituras[0]![2] ?? 10)
})

it('acertado o relógio de um telefone que ia duas horas adiantado, a trilha continua', () => {
  // The last point is stamped at minute 120 and now is minute 1. Waiting for the clock to pass it
  // would leave two hours without a trail.
  const execucao = execucaoCom({ trilha: [{ lat: 0.1, lng: 0.1, em: iso(120) }] })
  expect(seguirPosicao(memoriaNova(), { execucao, rota, posicao: a(400), agora: emMinutos(1) }).ponto?.em).toBe(iso(1))
})

it('o posto que a base acrescenta segura a rota até ser visitado', () => {
  const feita = {
    ...vazia('a'),
    chegadaEm: iso(0),
    saidaEm: iso(20),
    resumo: 'Em ordem',
    assinaturaResponsavel: { nome: 'Ana', cargo: null, dataUrl: 'f', em: iso(9) },
  }
  const soUm = execucaoCom({ visitas: [feita], clientesIds: ['c1'] })
  expect(fechaSozinha(soUm, false)).toBe(true)
  expect(fechaSozinha(soUm, true)).toBe(false)
  // `c1` is already in the list and isn't repeated. The new visit has no arrival yet, and that
  // keeps the route open.
  const comOutro = comAsParadasNovas(soUm, rota)
  expect(comOutro).toMatchObject({
    visitas: [{ postoId: 'a' }, { postoId: 'b', chegadaEm: null }],
    clientesIds: ['c1', 'c2'],
  })
  expect(fechaSozinha(comOutro, false)).toBe(false)
})

it('a rota não leva ao posto que já fechou, salvo se começou com ele', () => {
  const fechar = (execucao: ExecucaoVisita | null, ...fechados: string[]) => {
    // Only closed stops go into this list; a stop missing from it counts as open.
    const postos = fechados.map(id => ({ id, nome: id, clienteId: 'c1', status: 'Inativo' }))
    return semPostosFechados([{ rota, execucao }], postos, '2026-11-30').map(da => da.rota.paradas.map(p => p.postoId))
  }
  expect(fechar(null, 'b')).toEqual([['a']])
  expect(fechar(execucaoCom({}), 'b')).toEqual([['a', 'b']])
  expect(fechar(null, 'a', 'b')).toEqual([])
})

it('a rota leva ao posto onde a cerca dele está hoje, e não onde estava quando a marcaram', () => {
  const geo = { lat: 0.2, lng: 0.3, raioM: 40, bloquearFora: false }
  const postos = [{ id: 'a', nome: 'Portaria nova', clienteId: 'c1', geo }]
  const [da] = comOsPostosDeHoje([{ rota, execucao: null }], postos)
  expect(da!.rota.paradas).toMatchObject([
    { postoNome: 'Portaria nova', lat: 0.2, lng: 0.3, raioM: 40 },
    rota.paradas[1]!,
  ])
})

// From 11:00 to 13:40 are 160 minutes. Refused on the 29th itself, the count starts at 11:00 that
// day: 26 h 40 min, or 1,600.
it.each([
  ['que a base não encerrou conta desde essa manhã', '2026-11-30T11:00:00Z', 160],
  ['que ela recusou no próprio dia conta inteira', '2026-11-29T20:00:00Z', 1600],
])('o tempo em rota: a de ontem %s', (_, decididoEm, minutos) => {
  const recusada = { decisao: 'recusada', pedidoEm: '2026-11-29T19:00:00Z', decididoEm }
  const deOntem = { data: '2026-11-29', iniciadaEm: '2026-11-29T11:00:00Z' }
  const agora = Date.parse('2026-11-30T13:40:00Z')
  expect(numerosDoDia([execucaoCom({ ...deOntem, encerramento: recusada })], agora).minutos).toBe(minutos)
  // Pedido outra vez, o de antes passa à história.
  const pendente = { decisao: 'pendente', pedidoEm: '2026-11-30T13:00:00Z' }
  const outraVez = { ...deOntem, encerramento: pendente, encerramentosAnteriores: [recusada] }
  expect(numerosDoDia([execucaoCom(outraVez)], agora).minutos).toBe(minutos)
})

it('a rota que passou da meia-noite continua à vista, ao lado da de hoje', () => {
  // The start is already the 30th in UTC, but it is `data` that says which day the route belongs
  // to.
  const deOntem = execucaoCom({ id: 'ontem', data: '2026-11-29', iniciadaEm: '2026-11-30T01:00:00Z' })
  const fechada = execucaoCom({ id: 'velha', data: '2026-11-28', status: 'concluida' })
  const toda = { ...rota, data: '2026-11-01', diasSemana: [0, 1, 2, 3, 4, 5, 6] }
  const ids = (dia: string) =>
    rotasDoDia([toda], [fechada, deOntem], dia).map(({ rota: { id }, execucao }) => [id, execucao?.id ?? null])
  expect(ids('2026-11-29')).toEqual([['r1', 'ontem']])
  expect(ids('2026-11-30')).toEqual([
    ['r1', 'ontem'],
    ['r1', null],
  ])
  // A rota foi apagada: o que se começou ainda se encerra, e se acaba onde a execução diz os postos.
  expect(rotasDoDia([], [deOntem], '2026-11-30')).toMatchObject([{ execucao: { id: 'ontem' }, rota: { paradas: [] } }])
  // With the route gone, its stops come from the execution: none in the case before, the two saved
  // ones here.
  const { paradas } = rota
  expect(rotasDoDia([], [{ ...deOntem, paradas }], '2026-11-30')).toMatchObject([{ rota: { paradas } }])
  // O mínimo que a base subiu entretanto não vale para a que já começou.
  const com15 = execucaoCom({ data: '2026-11-30', permanenciaMinMin: 15 })
  expect(rotasDoDia([{ ...toda, permanenciaMinMin: 30 }], [com15], '2026-11-30')).toMatchObject([
    { rota: { permanenciaMinMin: 15 } },
  ])
  // O posto que a base tirou depois de ela começar continua à vista: sem ele, a rota nunca se concluía.
  const comTodos = execucaoCom({ data: '2026-11-30', paradas })
  // A removed stop that still has a visit goes to the end, after those the route keeps.
  expect(rotasDoDia([{ ...toda, paradas: paradas.slice(1) }], [comTodos], '2026-11-30')).toMatchObject([
    { rota: { paradas: [...paradas.slice(1), paradas[0]] } },
  ])
  // O que ela acrescentou a meio, e tirou depois de ele lá ir, também; o que acrescenta depois do fim não é dessa vez.
  const { visitas } = comTodos
  // Stop `a` has a visit but is in neither list of stops, so only `comOsPostosDeHoje` can bring it
  // back, from the register.
  const soUm = execucaoCom({ data: '2026-11-30', paradas: paradas.slice(1), visitas })
  const cadastro = [{ id: 'a', nome: 'Portaria', clienteId: 'c1', geo: { lat: 0.1, lng: 0.1, raioM: 100 } }] as Posto[]
  const semOPrimeiro = rotasDoDia([{ ...toda, paradas: paradas.slice(1) }], [soUm], '2026-11-30')
  expect(comOsPostosDeHoje(semOPrimeiro, cadastro)).toMatchObject([
    { rota: { paradas: [paradas[1], { postoId: 'a', postoNome: 'Portaria', clienteId: 'c1', lat: 0.1 }] } },
  ])
  const acabada = { ...soUm, status: 'concluida', visitas: visitas.slice(1) } as const
  expect(rotasDoDia([toda], [acabada], '2026-11-30')).toMatchObject([{ rota: { paradas: [paradas[1]] } }])
  // Começada de novo noutro telefone, a primeira não desaparece.
  const outraVez = execucaoCom({ id: 'de novo', data: '2026-11-29', iniciadaEm: '2026-11-30T02:00:00Z' })
  // Given in reverse, since the start time sets the order. The later one is the day's; the earlier
  // enters as still open, ahead of it.
  const doDia = rotasDoDia([toda], [outraVez, deOntem], '2026-11-29')
  expect(doDia.map(({ execucao }) => execucao?.id)).toEqual(['ontem', 'de novo'])
})
