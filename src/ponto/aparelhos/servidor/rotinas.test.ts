/*
 * Runs the scheduled checks of clock health and battery at chosen hours of one fixed day, on a
 * server opened anew for each test. A test writes punches and device state, runs a routine with
 * the date set, and reads the stops, health records and letters left behind. Opening must come
 * first, because the helpers work on whatever server the shared variable holds. The checks build
 * on one another: what an earlier run recorded changes what a later one concludes.
 */
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { indiceDaHora } from '../telemetria/falhas'
import { MS_POR_DIA } from '../tempo'

/**
 * Counts back whole days from Tuesday 10 March 2026 at a fixed offset: as('17:00', 1) is 17:00 on
 * Monday the 9th.
 */
const as = (hora: string, diasAntes = 0) => Date.parse(`2026-03-10T${hora}:00-03:00`) - diasAntes * MS_POR_DIA
const iso = (ms: number) => new Date(ms).toISOString()

const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())

let servidor: ServidorDeTeste
async function abrir(variaveis = smtp.variaveis) {
  servidor = await abrirServidorDeTeste({ variaveis })
  // The mail server outlives each test, so letters from the one before are dropped here.
  smtp.cartas.length = 0
}
// Returning the promise makes the runner wait until the server has closed.
afterEach(() => {
  vi.useRealTimers()
  return servidor.fechar()
})

/**
 * Writes without triggers, so that what the tests observe comes from the routine they run.
 */
const guardar = (caminho: string, dados: object) => servidor.banco.semGatilhos().mesclar(`orgs/alfa/${caminho}`, dados)
const ler = (caminho: string) => servidor.banco.ler<Record<string, unknown>>(`orgs/alfa/${caminho}`)
const paradas = () => servidor.banco.buscar('orgs/alfa/relogios_episodios')
const bater = (ms: number) =>
  guardar(`pontos/${ms}`, { funcionarioId: 'ana', dispositivoId: 'r', tipo: 'Entrada', data: iso(ms) })

/**
 * Only Date is faked. Real timers keep running, so the server's own waiting isn't frozen.
 */
function rodar(rotina: string, hora: string) {
  vi.useFakeTimers({ now: as(hora), toFake: ['Date'] })
  return servidor.rotinas.rodar(rotina, 'alfa')
}

/** Às terças bate-se às 7h e às 12h; a última batida foi na véspera. */
async function relogioDeCostume(semanas = [1, 2, 4]) {
  await guardar('dispositivos/r', { nome: 'Doca', ativo: true })
  // By default 3 March, 24 February and 10 February: three of the last four Tuesdays, enough to
  // make a habit of both hours.
  for (const semana of semanas) for (const hora of ['07:05', '12:10']) await bater(as(hora, 7 * semana))
  await bater(as('17:00', 1))
}

test('duas horas de costume sem batida abrem uma parada, avisada uma vez; a batida a fecha', async () => {
  await abrir()
  await relogioDeCostume()
  await guardar('aparelhos/t', { dispositivoTipo: 'ponto', dispositivoPareadoId: 'r', ultimoAcesso: iso(as('12:50')) })
  // Only failures after the last punch count. The 50 from 8 March precede it, which leaves 2 + 1 =
  // 3.
  for (const [ms, camera] of [
    [as('07:00', 2), 50],
    [as('07:00'), 2],
    [as('12:00'), 1],
  ] as const)
    await guardar(`relogios_falhas/${ms}`, { dispositivoId: 'r', horaIndice: indiceDaHora(ms), contagem: { camera } })

  // At 12:55 the noon hour is still running, so just one usual hour has passed in silence. At
  // 13:00 there are two, and the stop opens.
  await rodar('saudeDosRelogios', '12:55')
  expect(await paradas()).toEqual([])
  await rodar('saudeDosRelogios', '13:00')
  expect(await paradas()).toMatchObject([
    { tipo: 'calado', desdeMs: as('17:00', 1), falhas: { camera: 3 }, avisoAbertura: { ok: true } },
  ])
  await rodar('saudeDosRelogios', '13:30')
  // The tablet last gave a sign at 12:50, so by 13:30 it is out of contact. The stop keeps the
  // type it opened with and shows the current one beside it.
  expect(await paradas()).toMatchObject([{ tipo: 'calado', tipoAtual: 'sem_sinal' }])
  expect(smtp.cartas.map(({ para }) => [...para].sort())).toEqual([
    [servidor.emailDe('Admin'), servidor.emailDe('Operacional')],
  ])

  await bater(as('13:35'))
  await rodar('saudeDosRelogios', '13:45')
  // The return is the time of the punch, 13:35; the closing is the time of the check that noticed
  // it.
  expect(await paradas()).toMatchObject([{ voltouEmMs: as('13:35'), fechadoEmMs: as('13:45') }])
  expect(await ler('relogios_saude/r')).toMatchObject({ situacao: 'normal', episodio: null })
})

test('as horas em que o servidor esteve parado não são do relógio, que ainda não pôde entregar as batidas dele', async () => {
  await abrir()
  await relogioDeCostume()
  await guardar('dispositivos/calado', { nome: 'Calado', ativo: true })
  for (const semana of [1, 2, 3])
    for (const hora of ['07:05', '12:10', '18:10', '19:10'])
      await guardar(`pontos/c${semana}${hora}`, { dispositivoId: 'calado', data: iso(as(hora, 7 * semana)) })
  await rodar('saudeDosRelogios', '06:00')
  // Over seven hours after the previous check. The usual hours 7 and 12 fell inside that gap, so
  // neither clock is blamed for them.
  await rodar('saudeDosRelogios', '13:15')
  expect(await paradas()).toEqual([])
  await bater(as('12:02'))
  // Checks 45 minutes apart leave no new gap. At 19:45 only hour 18 has ended without a punch from
  // the second clock.
  for (const hora of ['13:45', '14:30', '15:15', '16:00', '16:45', '17:30', '18:15', '19:00', '19:45'])
    await rodar('saudeDosRelogios', hora)
  expect(await paradas()).toEqual([])
  // O que continua calado depois da volta está mesmo parado.
  await rodar('saudeDosRelogios', '20:00')
  // Hours 18 and 19 have now both passed. The stop dates from that clock's last punch, a week
  // earlier; the other has no habit at those hours.
  expect(await paradas()).toMatchObject([{ dispositivoNome: 'Calado', desdeMs: as('19:10', 7) }])
})

test('o relógio reativado não está parado pelas horas em que esteve desativado', async () => {
  await abrir()
  await relogioDeCostume()
  await guardar('dispositivos/r', { ativo: false })
  // A check made while the clock is off is what lets the next one know that the morning doesn't
  // count.
  await rodar('saudeDosRelogios', '12:45')
  await guardar('dispositivos/r', { ativo: true })
  await rodar('saudeDosRelogios', '13:15')
  expect(await paradas()).toEqual([])
})

test('no feriado, o relógio só está parado se deixa de registrar quem entra ou sai nesse dia', async () => {
  await abrir()
  await relogioDeCostume()
  await guardar('dispositivos/r', { postoId: 'p', postosIds: ['p'] })
  await guardar('postos/p', { nome: 'Doca', clienteId: 'c' })
  await guardar('config/dp', { feriadosExtras: ['2026-03-10'] })
  const lotar = (jornada: object) =>
    guardar('escalas/ana', { funcionarioId: 'ana', postoId: 'p', status: 'Ativo', horaEntrada: '07:00', ...jornada })
  for (const [jornada, quantas] of [
    // A limpeza folga; o porteiro que fica até a noite não bate ao meio-dia, à hora dela.
    [{ tipoJornada: '5x2', horaSaida: '12:00' }, 0],
    [{ tipoJornada: '12x36', diaBase: '2026-03-10', horaSaida: '19:00' }, 0],
    [{ tipoJornada: '12x36', diaBase: '2026-03-10', horaSaida: '12:00' }, 1],
  ] as const) {
    // Each pass overwrites the same schedule. In the last, the shift falls on the holiday and runs
    // from 7 to 12, so both hours were due and missed. That case has to come last, because a stop
    // once opened would stay in the list.
    await lotar(jornada)
    await rodar('saudeDosRelogios', '13:00')
    expect(await paradas()).toHaveLength(quantas)
  }
})

test('os relógios conferem-se numa gravação só, e cada batida conta, por mais que tarde ou que o tablet se adiante', async () => {
  await abrir()
  await relogioDeCostume([1, 2, 3, 4])
  await guardar('dispositivos/outro', { nome: 'Portaria', ativo: true })
  // Holds one number per store change that touches health records. Three runs over two clocks must
  // give [2, 2, 2]; separate writes would show up as ones.
  const conferencias: number[] = []
  servidor.armazem.ouvir(({ mudancas }) => {
    const saudes = mudancas.filter(({ colecao }) => colecao.endsWith('relogios_saude'))
    if (saudes.length) conferencias.push(saudes.length)
  })
  await rodar('saudeDosRelogios', '13:00')
  expect(await paradas()).toMatchObject([{ desdeMs: as('17:00', 1) }])
  await bater(as('13:19'))
  await rodar('saudeDosRelogios', '13:15')
  // The punch is dated four minutes ahead of this check, so it doesn't count yet. The 13:30 run
  // takes it up.
  expect(await ler('relogios_saude/r')).toMatchObject({ situacao: 'parado', ultimaBatidaMs: as('17:00', 1) })
  await rodar('saudeDosRelogios', '13:30')
  expect(await paradas()).toMatchObject([{ voltouEmMs: as('13:19') }])
  expect(conferencias).toEqual([2, 2, 2])

  // A punch from six days ago that arrives only now, long after newer ones were read, must still
  // enter the hours with punches.
  await bater(as('20:30', 6))
  await rodar('saudeDosRelogios', '13:45')
  expect((await ler('relogios_saude/r'))!.horasComBatida).toContain(indiceDaHora(as('20:30', 6)))
})

test('o relógio que não se consegue conferir não cala os outros, e a falha dele ouve-se', async () => {
  await abrir()
  await relogioDeCostume()
  // Nenhum posto tem um número por id.
  await guardar('dispositivos/a', { nome: 'Avariado', ativo: true, postoId: 5 })
  // Copies the good clock's punches, giving the faulty one the same habit and the same silence, so
  // its check goes as far as needing the post.
  for (const { id, data } of await servidor.banco.buscar<{ data: string }>('orgs/alfa/pontos'))
    await guardar(`pontos/a${id}`, { dispositivoId: 'a', data })
  // The run as a whole fails, yet the other clock's stop has been opened and notified, and the
  // next run closes it.
  await expect(rodar('saudeDosRelogios', '13:00')).rejects.toThrow()
  expect(await paradas()).toMatchObject([{ dispositivoNome: 'Doca', avisoAbertura: { ok: true } }])
  await bater(as('13:05'))
  await expect(rodar('saudeDosRelogios', '13:15')).rejects.toThrow()
  expect(await paradas()).toMatchObject([{ voltouEmMs: as('13:05') }])
})

test('duas semanas em quatro não fazem um costume', async () => {
  await abrir()
  await relogioDeCostume([1, 2])
  await rodar('saudeDosRelogios', '15:00')
  // Even at 15:00, with both hours long past, no stop opens: the clock is still learning.
  expect(await ler('relogios_saude/r')).toMatchObject({ situacao: 'aprendendo', episodio: null })
})

test.each([
  ['desativado', () => guardar('dispositivos/r', { ativo: false })],
  ['removido', () => servidor.banco.apagar('orgs/alfa/dispositivos/r')],
])('sem e-mail configurado a parada o diz, e se fecha com o relógio %s', async (_, desligar) => {
  // No mail settings at all. The stop opens just the same and records why nobody was told. Its
  // type is sem_sinal because no tablet was written for this clock.
  await abrir({})
  await relogioDeCostume()
  await rodar('saudeDosRelogios', '13:00')
  await desligar()
  await rodar('saudeDosRelogios', '13:15')
  expect(await paradas()).toMatchObject([
    { tipo: 'sem_sinal', avisoAbertura: { ok: false, motivo: 'não configurado' }, motivoFechamento: 'desativado' },
  ])
})

test('o alerta de bateria se repete no passo do degrau, desce com a carga e some na tomada', async () => {
  await abrir()
  const alertaAs = async (hora: string, bateria: number, carregando = false) => {
    const leitura = { bateria, carregando, bateriaEm: iso(as(hora)) }
    await guardar('aparelhos/celular', { tipo: 'campo', usuarioNome: 'Ana', ...leitura })
    // Gets the same readings as the phone but is of type navegador, and must never receive an
    // alert.
    await guardar('aparelhos/portatil', { tipo: 'navegador', ...leitura })
    await rodar('bateriaDosAparelhos', hora)
    return (await ler('aparelhos/celular'))!.alertaDeBateria
  }
  expect(await alertaAs('08:00', 31)).toBeUndefined()
  expect(await alertaAs('08:05', 30)).toMatchObject({ intensidade: 'aviso', em: iso(as('08:05')) })
  // Five minutes later and still at the first step, so the alert keeps its 08:05 time. At 15% the
  // step changes and it sounds again at once; at 9% it repeats after fifteen minutes.
  expect(await alertaAs('08:10', 20)).toMatchObject({ em: iso(as('08:05')) })
  expect(await alertaAs('08:15', 15)).toMatchObject({ intensidade: 'insistente', em: iso(as('08:15')) })
  expect(await alertaAs('08:30', 9)).toMatchObject({ pct: 9, em: iso(as('08:30')) })
  // One letter so far, sent at 15%; the alert at 30% sent none.
  expect(smtp.cartas.map(({ texto }) => texto)).toEqual([expect.stringContaining('Ana: 15%')])
  expect(await ler('aparelhos/portatil')).not.toHaveProperty('alertaDeBateria')
  // Null, where the first reading gave undefined: the alert existed and was cleared.
  expect(await alertaAs('08:35', 9, true)).toBeNull()
  // Num cabo ruim, a central não ouve outra vez o mesmo; só depois de a carga subir de verdade.
  expect(await alertaAs('08:40', 14)).toMatchObject({ pct: 14 })
  expect(smtp.cartas).toHaveLength(1)
  // Going from 9% to 14% didn't allow a second letter. Having been at 25% does, so the fall back
  // to 15% is reported anew.
  await alertaAs('08:45', 25, true)
  await alertaAs('08:50', 15)
  expect(smtp.cartas).toHaveLength(2)
})
