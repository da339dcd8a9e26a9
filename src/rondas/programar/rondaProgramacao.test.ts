/*
 * Checks how a round's programme and its executions become the status of each turn, and what
 * follows from that: reminders, justifications, delays and daily summaries. Small builders make a
 * round, a base window or an execution, and the clock is nearly always passed in as a fixed
 * instant, so results do not depend on when the tests run. Most cases sit right on a limit, such
 * as the last minute of tolerance, midnight or the moment a programme changed. Some also go
 * through quandoComecar and decidirInicioAutomatico, so that what the board shows and what the
 * phone lets someone start stay in agreement.
 */
import { describe, expect, it } from 'vitest'
import { quandoComecar } from '../fazer/quandoComecar'
import { decidirInicioAutomatico } from '../fazer/rondaInicioAutomatico'
import type { ExecucaoRonda, Ronda } from '../tipos'
import * as regras from './rondaProgramacao'

/**
 * The offset is written out, so the machine's time zone has no effect: as('08:00') is 11:00 UTC on
 * 5 March 2026.
 */
const as = (hora: string, dia = '2026-03-05') => Date.parse(`${dia}T${hora}:00-03:00`)

/**
 * The times are out of order here, and horariosDoDia sorts them: index 0 of the result is the
 * 08:00 turn.
 */
const percurso = { id: 'r1', nome: 'Perímetro', tipo: 'percurso', horarios: ['20:00', '08:00'], checkpoints: [] }
const ronda = (mudancas: Partial<Ronda> = {}) => ({ ...percurso, ...mudancas }) as Ronda
/**
 * An end at or before the start means the window closes on the next day, as in 22:00 to 06:00.
 */
const base = (inicio: string, fim: string) =>
  ronda({ tipo: 'permanencia', janelasBase: [{ id: 'j', inicio, fim, pontoIds: ['p'] }] })

/**
 * The date stays 5 March whatever the start instant. A route matches executions by this date, so a
 * case on another day must pass its own; a base window goes by the instants alone.
 */
const execucao = (id: string, inicio: number, mudancas: Partial<ExecucaoRonda> = {}) =>
  ({
    id,
    rondaId: 'r1',
    data: '2026-03-05',
    iniciadaEm: new Date(inicio).toISOString(),
    finalizadaEm: null,
    status: 'em_andamento',
    passagens: [],
    totalCheckpoints: 5,
    ...mudancas,
  }) as ExecucaoRonda

/**
 * Just the length matters: the status and the choice between doubled executions both count
 * passages without reading them.
 */
const passagens = (n: number) => Array.from({ length: n }, (_, i) => ({ checkpointId: `p${i}` })) as never
const status = (voltas: readonly regras.VoltaDoDia[]) => voltas.map(volta => `${volta.hora} ${volta.status}`)

describe('os horários de um percurso', () => {
  // With the defaults of 10 minutes early and 15 late, the turn is open from 07:50 to 08:15, both
  // included. The comparison with the limit is strict, so it is lost from 08:16.
  it.each([
    ['07:49', 'futura'],
    ['07:50', 'aguardando'],
    ['08:15', 'aguardando'],
    ['08:16', 'perdida'],
  ])('às %s, sem ninguém, a das 08:00 está %s', (hora, esperado) => {
    expect(regras.voltasDeHoje(ronda(), [], as(hora))[0]?.status).toBe(esperado)
  })

  it('cada execução toma o seu horário ou o próximo livre, e a que sobra não conta', () => {
    // All three start after the 07:50 opening and before the 19:50 one, so all point at 08:00. The
    // first takes it, the second moves on to 20:00 and the third finds no slot. Reversing the
    // input shows that the start time decides, not the order received.
    const feitas = ['07:55', '07:58', '08:01'].map((hora, i) => execucao(`e${i}`, as(hora)))
    const voltas = regras.voltasDeHoje(ronda(), feitas.toReversed(), as('08:02'))
    expect(voltas.map(({ execId }) => execId)).toEqual(['e0', 'e1'])
  })

  // Both executions belong to 08:00, so one must go, or it would occupy 09:00 and nobody could
  // start that turn. The manual one stays when it has at least as many points (5 against 0 or 1).
  // With 3 against 2 the automatic one stays, and 3 of 5 points reads as incomplete.
  it.each([
    ['parado', 0, 5, 'concluida'],
    ['deixado ao pé de um ponto', 1, 5, 'concluida'],
    ['que foi a mais pontos', 3, 2, 'incompleta'],
  ])('a que começou sozinha num telefone %s, e que alguém fez com outro, é uma volta só', (_, pontos, aPe, como) => {
    const daqui = ronda({ horarios: ['08:00', '09:00'] })
    const doPosto = { inicioAutomatico: true, hora: '08:00', passagens: passagens(pontos) } as const
    const sozinha = execucao('auto', as('07:50'), { status: 'concluida', ...doPosto })
    const aMao = execucao('a-mao', as('07:56'), { status: 'concluida', passagens: passagens(aPe) })
    expect(status(regras.voltasDeHoje(daqui, [sozinha, aMao], as('08:55')))).toEqual([
      `08:00 ${como}`,
      '09:00 aguardando',
    ])
    expect(quandoComecar(daqui, [sozinha, aMao], as('08:55'))).toMatchObject({ pode: true, volta: { hora: '09:00' } })
  })

  it('a que começou sozinha e se concluiu não some por alguém já estar a fazer a seguinte, que abre antes de ela fechar', () => {
    // The 08:30 turn opens at 08:20, while 08:00 can still be started until 08:30. A start at
    // 08:22 counts for the last turn opened, 08:30, so it is no double of the automatic one from
    // 08:00.
    const daqui = ronda({ horarios: ['08:00', '08:30'], alertas: { atrasoMin: 30 } })
    const feita = { status: 'concluida', passagens: passagens(5) } as const
    const sozinha = execucao('auto', as('08:00'), {
      ...feita,
      inicioAutomatico: true,
      finalizadaEm: new Date(as('08:12')).toISOString(),
    })
    const seguinte = execucao('a-mao', as('08:22'), feita)
    const voltas = regras.voltasDeHoje(daqui, [sozinha, seguinte], as('08:50'))
    expect(status(voltas)).toEqual(['08:00 concluida', '08:30 concluida'])
  })

  it('quem perdeu a hora, e já fez as do dia em que julga estar, começa a primeira do seguinte', () => {
    const daNoite = ronda({ horarios: ['03:00', '22:00'] })
    // A das 22:00 começou com o telefone nas 16:08.
    const feitas = ['03:02', '16:08'].map(hora => execucao(hora, as(hora), { status: 'concluida' }))
    // Both turns of the 5th are taken: the 16:08 start points at 03:00, already filled, and moves
    // on to 22:00. What is left is 03:00 on the 6th, still hours from opening, which is offered
    // just when semHora is true.
    const comecar = (semHora: boolean) => quandoComecar(daNoite, feitas, as('21:10'), semHora)
    expect(comecar(true)).toMatchObject({ pode: true, volta: { hora: '03:00', data: '2026-03-06' } })
    expect(comecar(false)).toMatchObject({ pode: false, dica: 'Sem volta programada agora' })
  })

  // Zero of zero is incomplete too: without a single passage, nothing shows that the round was
  // walked. The 08:20 start is past the 08:15 limit, hence late in all three rows.
  it.each([
    [4, 5, 'incompleta'],
    [5, 5, 'concluida'],
    [0, 0, 'incompleta'],
  ])('a concluída com %i de %i pontos lê-se %s', (feitos, totalCheckpoints, esperado) => {
    const feita = execucao('e', as('08:20'), { status: 'concluida', passagens: passagens(feitos), totalCheckpoints })
    expect(regras.voltasDeHoje(ronda(), [feita], as('09:00'))[0]).toMatchObject({ status: esperado, atrasada: true })
  })

  it('só roda nos seus dias; sem dias, em todos', () => {
    // 8 March 2026 is a Sunday. No clock is passed in here, which does no harm because the
    // assertions look at how many turns there are, not at their status.
    const domingo = '2026-03-08'
    expect(regras.statusDasVoltas(ronda({ diasSemana: [1, 2, 3, 4, 5] }), [], domingo)).toEqual([])
    expect(regras.statusDasVoltas(ronda({ diasSemana: [] }), [], domingo)).toHaveLength(2)
  })
})

it('a volta que caiu com a ronda inativa não se perdeu, e ninguém a justifica', () => {
  const deHoje = ronda({ horarios: ['08:00', '12:00', '20:00'] })
  const iso = (hora: string) => new Date(as(hora)).toISOString()
  // What counts is whether the round was paused when the tolerance ran out: 12:15 falls inside the
  // pause and the turn vanishes, while 08:15 and 20:15 fall outside it.
  const suspensa = { ...deHoje, pausas: [{ de: iso('11:00'), ate: iso('15:00') }] }
  expect(status(regras.voltasDeHoje(suspensa, [], as('16:00')))).toEqual(['08:00 perdida', '20:00 futura'])
  // A pause with no end that began before the window leaves no time due, so the window is dropped
  // altogether.
  const semFim = { ...base('08:00', '18:00'), pausas: [{ de: iso('07:00'), ate: null }] }
  expect(regras.voltasDeHoje(semFim, [], as('16:00'))).toEqual([])
})

// The tolerance runs from when the base came back: 10:00 plus 15 minutes, so 10:10 still waits and
// 10:20 is lost. In the last row the pause cuts the window at 12:00, and at 13:00 the guard who
// left at noon has completed it. The label stays 08:00, the start of the window.
it.each([
  ['só se ligou às 10:00, e há pouco', '07:00', '10:00', '', '10:10', 'aguardando'],
  ['só se ligou às 10:00, e ninguém veio', '07:00', '10:00', '', '10:20', 'perdida'],
  ['fechou ao meio-dia', '12:00', '', '12:00', '13:00', 'concluida'],
])('da base que %s, o quadro diz o mesmo que o cliente lê', (_, de, ate, saiu, agora, dito) => {
  const iso = (hora: string) => new Date(as(hora)).toISOString()
  const parada = { ...base('08:00', '18:00'), pausas: [{ de: iso(de), ate: ate ? iso(ate) : null }] }
  const feitas = saiu ? [execucao('e', as('08:00'), { status: 'concluida', finalizadaEm: iso(saiu) })] : []
  expect(status(regras.voltasDeHoje(parada, feitas, as(agora)))).toEqual([`08:00 ${dito}`])
  // Quem chega não responde por ela ter estado parada.
  expect(regras.pendenciasDeJustificativa([parada], feitas, [], as(agora))).toEqual([])
})

it('num dia sem serviço nada se perdeu, e quem lá está ainda a pode fazer', () => {
  const semServico = [{ de: '2026-03-05', ate: '2026-03-05' }]
  const doNatal = { ...ronda(), semServico }
  expect(regras.voltasDeHoje(doNatal, [], as('21:00'))).toEqual([])
  expect(regras.pendenciasDeJustificativa([doNatal], [], [], as('21:00'))).toEqual([])
  // An execution brings back its own turn and no other: 20:00 stays out, and so does r2, which has
  // none.
  const feita = execucao('e', as('08:00'))
  expect(status(regras.voltasDeHoje(doNatal, [feita], as('21:00')))).toHaveLength(1)
  const comOutra = [doNatal, { ...doNatal, id: 'r2' }]
  expect(regras.resumoDasVoltas(comOutra, [feita], as('21:00'))).toMatchObject({ rondas: 1, previstas: 1 })
  expect(quandoComecar(doNatal, [], as('08:00')).pode).toBe(true)
  const daAna = { ativo: true, funcionarioId: 'f', funcionarioNome: 'Ana' }
  const sozinha = { ...doNatal, inicioAutomatico: daAna }
  expect(decidirInicioAutomatico(sozinha, [], as('08:00')).iniciar).toBe(false)
  // A janela é do dia em que abriu.
  const noite = { ...base('22:00', '06:00'), semServico }
  // At 03:00 on the 6th the open window is the one from the 5th, the day without service. At 03:00
  // on the 5th it is the one from the 4th, which was a normal day.
  expect(regras.voltasDeHoje(noite, [], as('03:00', '2026-03-06'))).toEqual([])
  expect(status(regras.voltasDeHoje(noite, [], as('03:00')))).toEqual(['22:00 perdida'])
})

it('da ronda criada às 15:00 só se cobra o que ainda se podia fazer', () => {
  const criada = (qual: Ronda) => ({ ...qual, criadoEm: new Date(as('15:00')).toISOString() })
  // A turn is dropped when its limit is not after the creation: 08:15 is before 15:00, but 14:50
  // could be started until 15:05.
  const percursoNovo = criada(ronda({ horarios: ['08:00', '14:50', '20:00'] }))
  expect(status(regras.voltasDeHoje(percursoNovo, [], as('16:00')))).toEqual(['14:50 perdida', '20:00 futura'])
  // For a base the tolerance counts from the creation, not from 07:00: 15:00 plus 15 minutes. A
  // window that closed at 15:00 owes nothing.
  const daBase = (fim: string, hora: string) => regras.voltasDeHoje(criada(base('07:00', fim)), [], as(hora))
  expect([daBase('15:00', '15:10'), daBase('19:00', '15:15'), daBase('19:00', '15:16')].map(status)).toEqual([
    [],
    ['07:00 aguardando'],
    ['07:00 perdida'],
  ])
  expect(regras.voltasAtrasadas([criada(base('07:00', '19:00'))], [], as('15:16'))).toMatchObject([{ minutos: 16 }])
})

describe('à meia-noite', () => {
  const daNoite = ronda({ horarios: ['00:00', '23:50'] })

  it('a volta das 00:00 já se começa às 23:52, e guarda o dia dela', () => {
    // At 23:52 two turns are open, 23:50 and the next day's 00:00, which opened at 23:50. The
    // earlier day is searched first, so 00:00 comes up once 23:50 is taken.
    expect(regras.proximaVolta(daNoite, [], as('23:52'))).toMatchObject({ hora: '23:50', data: '2026-03-05' })
    const feita = execucao('e', as('23:50'))
    expect(regras.proximaVolta(daNoite, [feita], as('23:52'))).toMatchObject({ hora: '00:00', data: '2026-03-06' })
  })

  it('a das 23:50 ainda se começa à 00:01, e depois de perdida cobra-se o motivo', () => {
    // Dated the 6th, it fills that day's 00:00 and leaves the 23:50 of the 5th free. That one can
    // be started until 00:05, so at 00:06 it is lost and a reason is due under the day before.
    const feita = execucao('e', as('00:00', '2026-03-06'), { data: '2026-03-06' })
    expect(regras.proximaVolta(daNoite, [feita], as('00:01', '2026-03-06'))).toMatchObject({
      hora: '23:50',
      data: '2026-03-05',
    })
    const [pendencia] = regras.pendenciasDeJustificativa([daNoite], [feita], [], as('00:06', '2026-03-06'))
    expect(pendencia).toMatchObject({ chave: 'r1_2026-03-05_2350', tipo: 'nao_iniciada' })
  })
})

describe('as janelas de um ponto base', () => {
  const noite = base('22:00', '06:00')
  const curta = execucao('e', as('22:05', '2026-03-04'), {
    data: '2026-03-04',
    status: 'concluida',
    finalizadaEm: new Date(as('23:00', '2026-03-04')).toISOString(),
  })

  // The third column is the day asked for; the clock is always on the 5th. While the window is
  // open, a guard who left makes it incomplete; once it closes at 06:00, any execution that
  // touched it makes it completed, even these 55 minutes.
  it.each([
    ['sem ninguém, às 02:00 vale a que abriu ontem', [], '2026-03-05', '02:00', 'perdida'],
    ['coberta por pouco tempo, enquanto aberta', [curta], '2026-03-04', '02:00', 'incompleta'],
    ['coberta por pouco tempo, depois de fechada', [curta], '2026-03-04', '07:00', 'concluida'],
    ['às 07:00, a de hoje é a da noite que vem', [curta], '2026-03-05', '07:00', 'futura'],
    ['com alguém lá', [execucao('a', as('01:00'))], '2026-03-05', '02:00', 'em_andamento'],
  ])('%s', (_, execucoes, dia, hora, esperado) => {
    expect(status(regras.statusDasVoltas(noite, execucoes, dia, as(hora)))).toEqual([`22:00 ${esperado}`])
  })

  it('o motivo dado de madrugada é da noite que começou ontem', () => {
    const [pendencia] = regras.pendenciasDeJustificativa([noite], [], [], as('02:00'))
    expect(pendencia?.chave).toBe('r1_2026-03-04_2200')
    const anteriores = [{ campo: 'clienteId', ate: '2026-03-04', valor: 'o de antes' }]
    // The client is looked up by the day of the turn, the 4th, and not by the day on which the
    // question is asked.
    const mudou = { ...noite, clienteId: 'o novo', anteriores }
    expect(regras.pendenciasDeJustificativa([mudou], [], [], as('02:00'))[0]?.clienteId).toBe('o de antes')
    const mapa = regras.mapaDeJustificativas([
      { id: pendencia!.chave, pendente: false, motivo: 'Chuva', detalhe: null, porNome: '' },
    ])
    // The 5th is passed in both times. At 02:00 the turn carries its own date, the 4th, and finds
    // the reason; at 23:00 it is the window of the 5th, lost since 22:15, whose key has none.
    const semMotivo = (hora: string) =>
      regras.resumoDasJustificativas(mapa, 'r1', '2026-03-05', regras.voltasDeHoje(noite, [], as(hora)))
        .semJustificativa
    expect([semMotivo('02:00'), semMotivo('23:00')]).toEqual([0, 1])
  })

  // The day of the week is checked on the day the window opens: Friday's runs into Saturday, and
  // Sunday opens none that could reach Monday.
  it.each([
    ['no sábado de madrugada corre ainda a de sexta', '2026-03-07', ['22:00 perdida']],
    ['no domingo não há nenhuma', '2026-03-08', []],
    ['na segunda de madrugada ninguém responde pela de domingo', '2026-03-09', ['22:00 futura']],
  ])('de segunda a sexta: %s', (_, dia, esperado) => {
    const deSemana = { ...noite, diasSemana: [1, 2, 3, 4, 5] }
    expect(status(regras.voltasDeHoje(deSemana, [], as('02:00', dia)))).toEqual(esperado)
  })

  it('o atraso conta desde ontem às 22:00', () => {
    // From 22:00 to 02:00 is 240 minutes; the 08:00 route is still in the future and stays out. In
    // the 24-hour window below, 07:00 to 06:55 is 1,435.
    expect(regras.voltasAtrasadas([noite, ronda()], [], as('02:00'))).toMatchObject([{ hora: '22:00', minutos: 240 }])
    // Mesmo a cinco minutos de abrir outra vez.
    expect(regras.voltasAtrasadas([base('07:00', '07:00')], [], as('06:55'))).toMatchObject([{ minutos: 1_435 }])
  })
})

it('a volta esquecida aberta vence dez minutos depois da duração, se a ronda se encerra sozinha', () => {
  // 22:00 plus the default 60 minutes and the margin of 10 gives 23:10, still within time because
  // the comparison is strict. Leaving encerrarAutomatico unset counts as on; just an explicit
  // false turns it off.
  const aberta = execucao('e', as('22:00'))
  expect(regras.execucaoVencida(ronda(), aberta, as('23:10'))).toBe(false)
  expect(regras.execucaoVencida(ronda(), aberta, as('23:11'))).toBe(true)
  expect(regras.execucaoVencida(ronda({ encerrarAutomatico: false }), aberta, as('23:11'))).toBe(false)
})

it('a aderência conta as feitas, as perdidas e as esquecidas abertas', () => {
  // At 14:00, 08:00 is done, 10:00 is lost, and the 12:00 one, due to end by 13:10, counts as
  // forgotten: one in three gives 33. The 23:00 turn is pending and is not charged. With nothing
  // to charge, adherence is 100.
  const tres = ronda({ horarios: ['08:00', '10:00', '12:00', '23:00'] })
  const feitas = [
    execucao('a', as('08:00'), { status: 'concluida', passagens: passagens(5) }),
    execucao('b', as('12:00')),
  ]
  const resumos = regras.resumoPorRonda([tres, ronda({ id: 'r2', horarios: [] })], feitas, '2026-03-05', as('14:00'))
  expect(resumos).toHaveLength(1)
  expect(resumos[0]).toMatchObject({ concluidas: 1, perdidas: 1, emAndamento: 1, cobraveis: 3, aderencia: 33 })
  expect(regras.totaisDasRondas(resumos)).toMatchObject({ previstas: 4, pendentes: 1, aderencia: 33 })
  expect(regras.totaisDasRondas([]).aderencia).toBe(100)
})

it('as justificativas: o que falta, o que se apura e a ronda estragada que não cala as outras', () => {
  // A number in place of the list of times makes the calculation throw; voltasOuNenhuma catches it
  // and that round simply yields no turns.
  const estragada = ronda({ id: 'r0', horarios: 5 as never })
  const agora = as('20:30')
  const pendencias = regras.pendenciasDeJustificativa([estragada, ronda()], [], [{ id: 'r1_2026-03-05_0800' }], agora)
  expect(pendencias.map(regras.textoDaPendencia)).toEqual(['Volta das 20:00 não foi realizada'])

  // A pending justification counts as given, so 08:00 leaves the missing list, but it is still
  // reported as a reason to find out.
  const dada = { id: 'r1_2026-03-05_0800', pendente: true, motivo: 'Emergência', detalhe: null, porNome: 'Rui' }
  const mapa = regras.mapaDeJustificativas([dada])
  const voltas = regras.voltasDeHoje(ronda(), [], agora)
  expect(regras.resumoDasJustificativas(mapa, 'r1', '2026-03-05', voltas)).toEqual({
    exigem: 2,
    semJustificativa: 1,
    aApurar: 1,
    horasSemJustificativa: ['20:00'],
    horasAApurar: ['08:00'],
  })
})

it('o período das noites começa na véspera', () => {
  // The two dates come in reversed and are sorted first; then one day is taken from the earlier, 8
  // to 7.
  expect(regras.periodoDasNoites('2026-03-10', '2026-03-08')).toEqual({ de: '2026-03-07', ate: '2026-03-10' })
})

describe('mudar o programa não muda o que já passou', () => {
  const iso = (hora: string) => new Date(as(hora)).toISOString()

  it('a véspera fica com as voltas, os dias e a tolerância que tinha', () => {
    // 5/3/2026 é uma quinta-feira.
    const mudada = ronda({
      horarios: ['08:00', '10:00', '14:00'],
      diasSemana: [4, 5],
      alertas: { atrasoMin: 5 },
      programasAnteriores: [{ horarios: ['08:00', '12:00', '20:00'], ate: iso('10:30') }],
    })
    // On the 5th the programme is chosen at the end of each tolerance. 10:00 ends at 10:15, under
    // the old one, which lacks it; 12:00 ends after 10:30, under the new one, which lacks it too.
    // On the 6th, 14:00 is already lost at 14:10 because the new tolerance is 5 minutes.
    const doDia = (dia: string) => status(regras.statusDasVoltas(mudada, [], dia, as('14:10', '2026-03-06')))
    expect(doDia('2026-03-04')).toEqual(['08:00 perdida', '12:00 perdida', '20:00 perdida'])
    expect(doDia('2026-03-05')).toEqual(['08:00 perdida', '14:00 perdida'])
    expect(doDia('2026-03-06')).toEqual(['08:00 perdida', '10:00 perdida', '14:00 perdida'])
  })

  it('quem muda a tolerância enquanto se espera por uma volta não a apaga nem a repete', () => {
    const mudada = (antes: number, depois: number) =>
      ronda({
        horarios: ['08:00'],
        alertas: { atrasoMin: depois },
        programasAnteriores: [{ horarios: ['08:00'], alertas: { atrasoMin: antes }, ate: iso('08:10') }],
      })
    // From 30 to 5, the old tolerance ends at 08:30, after the 08:10 change, so the new programme
    // rules; from 5 to 30, it ends at 08:05 and the old one does. Both list 08:00, and the Set
    // keeps it from appearing twice.
    for (const [antes, depois] of [
      [30, 5],
      [5, 30],
    ] as const)
      expect(regras.voltasDeHoje(mudada(antes, depois), [], as('09:00'))).toHaveLength(1)
  })

  it('a volta aberta tem o tempo com que começou', () => {
    const mudada = ronda({ duracaoMin: 20, programasAnteriores: [{ duracaoMin: 120, ate: iso('08:30') }] })
    // The 08:00 start keeps 120 minutes plus 10 and lasts until 10:10; the 08:40 one has 20 plus
    // 10 and expired at 09:10.
    const vencida = (inicio: string) => regras.execucaoVencida(mudada, execucao('e', as(inicio)), as('09:30'))
    expect([vencida('08:00'), vencida('08:40')]).toEqual([false, true])
  })
})
