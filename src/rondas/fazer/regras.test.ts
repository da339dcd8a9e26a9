/*
 * Exercises the rules of a guard round as pure functions: confirming points, closing a run,
 * stamping its rule, choosing who starts it and wording the notices. Shared builders make points,
 * rounds, passages and runs with sound defaults, and each case overrides just the fields it is
 * about. Time enters as an argument in milliseconds, so nothing here waits or reads the clock.
 * Positions are metres north of one origin, which lets the expected distances be read straight
 * from the calls. Many limits are pinned from both sides, one minute or a few metres apart, so a
 * changed tolerance shows up as a failing case.
 */
import { describe, expect, it, test } from 'vitest'
import { paraISO } from '@/data/calendario/fuso'
import type { Turno } from '@/escalas/tipos'
import type { DiaDaEscala } from '@/escalas/valendo/diasDaEscala'
import type { EquipeDaRonda, ExecucaoRonda, GuardaDaRonda, PassagemRonda, PontoDeRonda, Ronda } from '../tipos'
import { avisoDaBase } from './avisoDaBase'
import { lerQrDoPonto, passagemPelaEtiqueta, passagemPeloQr, passagensPelaPosicao } from './confirmarPonto'
import {
  conserto,
  dizerComoAcabou,
  execucaoCompleta,
  fechoNoServidor,
  fechoNoTelefone,
  passagensEmOrdem,
} from './encerrarExecucao'
import { foraDeServico } from './foraDeServico'
import { avisoSemNoticia, listarEventosDoAparelho, textoDaFilaDoCelular } from './noticiasDoAparelho'
import { quandoComecar } from './quandoComecar'
import { guardasDaRonda } from './quemPodeIniciar'
import {
  candidatosDoInicioAutomatico,
  decidirInicioAutomatico,
  guardaDoInicioAutomatico,
  textoDeInicioAutomatico,
} from './rondaInicioAutomatico'
import { avisoDeRegraAntiga, carimbarRegra, regraDaExecucao } from './rondaRegra'
import { rondasDoTelefone } from './rondasDoTelefone'

/**
 * Degrees of latitude in one metre, on a sphere where a degree is about 111,195 m. It holds for
 * longitude only after dividing by the cosine of the latitude.
 */
const METRO = 1 / 111_195
/**
 * The offset is written into the string, so the instant is the same whatever time zone the machine
 * runs in. The default day is a Monday, which the weekday cases further down depend on.
 */
const as = (hora: string, dia = '2026-11-30') => Date.parse(`${dia}T${hora}:00-03:00`)
/**
 * Gives the UTC text of the same instant: 08:00 here becomes 11:00Z. Comparing these strings with
 * toBe works only because both sides go through toISOString.
 */
const iso = (hora: string, dia?: string) => new Date(as(hora, dia)).toISOString()

/**
 * Places the point due north of the origin, so the gap between two points is the difference of
 * their metres. The spread comes last so that a case can replace the radius, the order or the way
 * of confirming.
 */
const ponto = (id: string, metros: number, resto: Partial<PontoDeRonda> = {}): PontoDeRonda => ({
  id,
  nome: `Ponto ${id}`,
  lat: -22.9 + metros * METRO,
  lng: -43.2,
  raioM: 30,
  ordem: 1,
  ...resto,
})
/**
 * Points a kilometre apart can't be confirmed from the same place. The last one asks for a tag,
 * which is why standing exactly on it, at 2,000 m, is not enough in the position test.
 */
const pontos = [ponto('a', 0), ponto('b', 1_000), ponto('c', 2_000, { confirmacao: 'nfc', nfc: '04:a2:ff' })]
const ronda = {
  id: 'r1',
  nome: 'Noite',
  tipo: 'percurso',
  clienteId: null,
  postoId: 'p1',
  funcionarioId: null,
  funcionarioNome: null,
  checkpoints: pontos,
  horarios: ['08:00', '20:00'],
  duracaoMin: 60,
} as Ronda
/**
 * The window runs past midnight, so a run begun at 22:00 ends on the following calendar day. With
 * no fixed times, its end has to come from the window and not from a start time plus a duration.
 */
const base = {
  ...ronda,
  id: 'b1',
  tipo: 'permanencia',
  horarios: [],
  janelasBase: [{ id: 'j', inicio: '22:00', fim: '06:00', pontoIds: ['a'] }],
} as Ronda
const aqui = (metros: number, precisaoM = 10) => ({ lat: -22.9 + metros * METRO, lng: -43.2, precisaoM })
const passagem = (checkpointId: string, resto: Partial<PassagemRonda> = {}): PassagemRonda => ({
  checkpointId,
  nome: checkpointId,
  em: iso('08:05'),
  lat: 0,
  lng: 0,
  distanciaM: 0,
  ...resto,
})
/**
 * Stamps the round's rule by default, as a started run would carry it. Cases about a different or
 * later edited round must pass their own stamp, otherwise the three points of the default round
 * are what counts.
 */
const execucao = (resto: Partial<ExecucaoRonda>) =>
  ({
    id: 'e',
    rondaId: 'r1',
    data: '2026-11-30',
    status: 'em_andamento',
    iniciadaEm: iso('08:00'),
    finalizadaEm: null,
    passagens: [],
    totalCheckpoints: 3,
    justificativa: null,
    regra: carimbarRegra(ronda),
    ...resto,
  }) as ExecucaoRonda

test('o ponto se confirma pela posição de quem está nele, e a posição ruim não confirma nada', () => {
  const passou = (metros: number, precisao?: number, feitos: string[] = []) =>
    passagensPelaPosicao(pontos, new Set(feitos), aqui(metros, precisao), 'x').map(p => p.checkpointId)
  // With a 30 m radius, a 10 m accuracy lets 35 m through but not 45 m. Poor accuracy doesn't
  // widen the circle without limit: 55 m at 40 m accuracy fails although 30 + 40 would cover it,
  // and an 80 m accuracy fails even 10 m away. The last two are a point already done and the point
  // that wants its tag.
  expect([passou(35), passou(45), passou(55, 40), passou(10, 80), passou(0, 10, ['a']), passou(2_000)]).toEqual([
    ['a'],
    [],
    [],
    [],
    [],
    [],
  ])
})

test('da cadeira da portaria não se faz a ronda: os pontos à volta só se confirmam indo a cada um', () => {
  // Eight points on a circle 40 m from the centre, about 31 m from their neighbours. Adding the
  // whole 20 m accuracy to the 25 m radius would reach 45 m and confirm all of them from the
  // middle, and the neighbours from any point. The longitude is divided by the cosine so that the
  // ring stays round on the ground.
  const emRoda = Array.from({ length: 8 }, (_, i) => ({
    ...pontos[0]!,
    id: `p${i}`,
    raioM: 25,
    lat: -22.9 + 40 * METRO * Math.cos((i * Math.PI) / 4),
    lng: -43.2 + (40 * METRO * Math.sin((i * Math.PI) / 4)) / Math.cos((22.9 * Math.PI) / 180),
  }))
  const passou = (onde: { lat: number; lng: number }) =>
    passagensPelaPosicao(emRoda, new Set(), { ...onde, precisaoM: 20 }, 'x').map(p => p.checkpointId)
  expect(passou(aqui(0))).toEqual([])
  // Visiting each point must yield that point alone: a neighbour confirmed as well would put extra
  // ids in the flattened list and break the equality.
  expect(emRoda.flatMap(passou)).toEqual(emRoda.map(({ id }) => id))
})

test('o QR só vale no local, nesta ronda e num ponto que o aceita', () => {
  // A null distance stands for having no GPS fix, which is a different refusal from being far
  // away. Point b is already done in every reading, so scanning it reports a repeat and not a new
  // passage.
  const ler = (texto: string, metros: number | null, precisao = 20, leEtiquetas = true) =>
    passagemPeloQr({
      texto,
      rondaId: 'r1',
      pontos,
      feitos: new Set(['b']),
      em: 'x',
      leEtiquetas,
      posicao: metros === null ? null : aqui(metros, precisao),
    })
  expect(ler('ZOLT-RONDA|r1|a', 120).recusa).toBe(
    'QR recusado: você está a 120 m de "Ponto a" — precisa estar no local.',
  )
  expect(ler('ZOLT-RONDA|r1|a', 1_240).recusa).toContain('a 1.2 km de')
  // The same 120 m that was refused at 20 m accuracy passes at 400 m, because so loose a fix can't
  // show that the person is elsewhere. The measured distance is still kept in the passage.
  expect(ler('ZOLT-RONDA|r1|a', 120, 400)).toMatchObject({
    passagem: { checkpointId: 'a', via: 'qr', distanciaM: 120 },
  })
  // A code with one field too many is rejected whole; reading only the first three fields would
  // let malformed text count as point a.
  expect(lerQrDoPonto('ZOLT-RONDA|r1|a|b')).toBeNull()
  expect(ler('ZOLT-RONDA|r2|a', 0).recusa).toBe('Este QR é de OUTRA ronda.')
  expect(ler('ZOLT-RONDA|r1|b', 0)).toMatchObject({ jaFeito: true })
  expect(ler('ZOLT-RONDA|r1|a', null).recusa).toMatch(/^Sem posição do GPS/)
  // O ponto de etiqueta aceita o QR só de quem não a lê, e fica a dever a foto.
  expect(ler('ZOLT-RONDA|r1|c', 2_000).recusa).toContain('etiqueta')
  expect(ler('ZOLT-RONDA|r1|c', 2_000, 20, false)).toMatchObject({ passagem: { semEtiqueta: true } })
})

test('a etiqueta encostada confirma o ponto dela, também sem posição', () => {
  const encostar = (identificador: string, feitos: string[] = []) =>
    passagemPelaEtiqueta({ identificador, pontos, feitos: new Set(feitos), posicao: null, em: 'x' })
  // The tag was registered as 04:a2:ff and is read as 04A2FF, so the comparison must ignore case
  // and separators. Only the last four characters go into the passage, and the distance stays null
  // because no position was given.
  expect(encostar('04A2FF')).toMatchObject({ passagem: { checkpointId: 'c', distanciaM: null, nfcFinal: 'A2FF' } })
  expect(encostar('9999').recusa).toBe('Esta etiqueta não é de nenhum ponto desta ronda.')
  expect(encostar('04A2FF', ['c'])).toMatchObject({ jaFeito: true })
})

const tres = [passagem('a'), passagem('b'), passagem('c')]

test('a volta fecha pelo tempo dez minutos depois da duração, com o motivo certo', () => {
  const fechar = (hora: string, resto: Partial<ExecucaoRonda> = {}, outra: Partial<Ronda> = {}) =>
    fechoNoTelefone({ ...ronda, ...outra }, execucao(resto), pontos, as(hora))?.fecho
  // Start 08:00 plus 60 minutes plus the ten of grace gives 09:10. That minute is still open and
  // the close comes at 09:11, so the limit is passed and not merely reached.
  expect(fechar('09:10')).toBeUndefined()
  expect(fechar('09:11')).toMatchObject({
    status: 'incompleta',
    justificativa: 'Encerrada automaticamente: a duração prevista da ronda terminou.',
  })
  expect(fechar('23:00', {}, { encerrarAutomatico: false })).toBeUndefined()
  expect(fechar('09:11', { passagens: tres })).toMatchObject({ status: 'concluida' })

  // All three points have a passage, but c was done by QR in place of its tag and carries no
  // photo. That single debt keeps the run incomplete and selects the reason that mentions the
  // photo.
  const devendo = [passagem('a'), passagem('b'), passagem('c', { via: 'qr', semEtiqueta: true })]
  const semFoto = execucao({ passagens: devendo })
  expect(execucaoCompleta(semFoto, pontos)).toBe(false)
  const fecho = fechar('09:11', { passagens: devendo })!
  expect(fecho.justificativa).toBe(
    'Encerrada automaticamente: a duração prevista terminou sem a foto obrigatória de 1 ponto.',
  )
  // The automatic reason is replaced by null. In the hand-written case below the key must be
  // absent, since toEqual tells null from a missing key and a null there would erase the guard's
  // words.
  expect(conserto({ ...semFoto, ...fecho } as ExecucaoRonda)).toEqual({ status: 'concluida', justificativa: null })
  // O que o vigilante escreveu não se apaga.
  const escrito = { ...semFoto, status: 'incompleta', justificativa: 'A câmera quebrou' } as const
  expect(conserto(escrito)).toEqual({ status: 'concluida' })
})

test('o servidor fecha a volta esquecida e o ponto base que acabou', () => {
  // The reason already on the run survives the automatic close; the standard sentence is only for
  // runs that have none.
  expect(fechoNoServidor(ronda, execucao({ justificativa: 'Chuva' }), as('09:30'))).toMatchObject({
    status: 'incompleta',
    justificativa: 'Chuva',
  })
  const noite = execucao({ iniciadaEm: iso('22:00'), totalCheckpoints: 0, regra: carimbarRegra(base) })
  const fecha = (hora: string) => !!fechoNoServidor(base, noite, as(hora, '2026-12-01'))
  // The window ends at 06:00 and the same ten minutes apply: 06:05 is still within them, 06:11 is
  // past them.
  expect([fecha('03:00'), fecha('06:05'), fecha('06:11')]).toEqual([false, false, true])
  // O telefone que ficou sem bateria só entrega de manhã: a ronda acabou quando tinha de acabar.
  const deManha = as('09:00', '2026-12-01')
  // The close is noticed at 09:00 but dated 06:11, the first minute past the grace. Using the
  // moment of the check would add almost three hours of presence that nobody worked.
  expect(fechoNoServidor(base, noite, deManha)?.finalizadaEm).toBe(iso('06:11', '2026-12-01'))
  // A base que encolheu entretanto não lhe tira as horas que ele ainda há de entregar.
  const encolheu = { ...base, janelasBase: [{ ...base.janelasBase![0]!, fim: '02:00' }] }
  // The window was cut to 02:00 after the run began, yet the end is still worked out from the
  // stamped 06:00.
  expect(fechoNoServidor(encolheu, noite, deManha)?.finalizadaEm).toBe(iso('06:11', '2026-12-01'))
  // Today's programme no longer includes Mondays, while the earlier one was in force until 08:00
  // on the Tuesday. The run started under the earlier one, so its window must still be found and
  // still end it at 06:11.
  const semSegundas = {
    ...base,
    diasSemana: [2],
    programasAnteriores: [{ ate: iso('08:00', '2026-12-01'), janelasBase: base.janelasBase }],
  }
  expect(fechoNoServidor(semSegundas, noite, deManha)?.finalizadaEm).toBe(iso('06:11', '2026-12-01'))
  expect(fechoNoTelefone(ronda, execucao({}), pontos, deManha)?.fecho.finalizadaEm).toBe(iso('09:11'))
  // Das 22:00 às 22:00, só à segunda: na terça à noite já ninguém a rende.
  const umDiaInteiro = { ...base, diasSemana: [1], janelasBase: [{ ...base.janelasBase![0]!, fim: '22:00' }] }
  const inteira = execucao({ iniciadaEm: iso('22:00'), totalCheckpoints: 0, regra: carimbarRegra(umDiaInteiro) })
  // Equal start and end mean a full day, not an empty window. One minute before 22:00 on the
  // Tuesday the run must stay open, and an hour after it the close is dated 22:11.
  expect(fechoNoServidor(umDiaInteiro, inteira, as('21:59', '2026-12-01'))).toBeNull()
  expect(fechoNoServidor(umDiaInteiro, inteira, as('23:00', '2026-12-01'))?.finalizadaEm).toBe(
    iso('22:11', '2026-12-01'),
  )
})

it('duas passagens pelo mesmo ponto são uma, com a foto de qualquer delas', () => {
  const antes = passagem('a', { em: iso('08:01') })
  const depois = passagem('a', { em: iso('08:03'), fotoId: 'f' })
  // The input is deliberately out of order. The merged passage keeps the earlier time, 08:01, and
  // so comes before b at 08:02, while its photo is taken from the 08:03 one.
  expect(passagensEmOrdem([depois, passagem('b', { em: iso('08:02') }), antes])).toMatchObject([
    { checkpointId: 'a', em: antes.em, fotoId: 'f' },
    { checkpointId: 'b' },
  ])
})

test('a regra carimbada vale pela de hoje; vazia, vale a de hoje', () => {
  // The stamp holds only what is needed to judge the run later. The tag identifier and the way of
  // confirming of point c are left out, so adding a field to the stamp makes this equality fail.
  expect(carimbarRegra(ronda, 'x')).toEqual({
    carimbadaEm: 'x',
    tipo: 'percurso',
    checkpoints: pontos.map(({ id, nome, lat, lng, raioM, ordem }) => ({ id, nome, lat, lng, raioM, ordem })),
  })
  expect(carimbarRegra(base).janelasBase).toEqual(base.janelasBase)
  // An empty list is not stamped at all, because an empty stamp gives way to the current rule
  // instead of meaning that nothing was required.
  expect(carimbarRegra({ ...base, janelasBase: [] })).not.toHaveProperty('janelasBase')
  const mudada = { ...ronda, checkpoints: [] }
  expect(regraDaExecucao(execucao({}), mudada)).toMatchObject({ congelada: true, checkpoints: [{}, {}, {}] })
  expect(regraDaExecucao(execucao({ regra: carimbarRegra(mudada) }), ronda)).toMatchObject({
    congelada: false,
    checkpoints: pontos,
  })

  const antigas = [{ iniciadaEm: iso('08:00') }, { iniciadaEm: iso('20:00') }]
  // The change at 10:00 falls between the two runs, so only the first is older and no notice
  // appears. At 21:00 both are older, and the notice counts them.
  expect(avisoDeRegraAntiga(antigas, { atualizadoEm: iso('10:00') })).toBeNull()
  expect(avisoDeRegraAntiga(antigas, { atualizadoEm: iso('21:00') })).toMatch(/^2 voltas deste período são anteriores/)
})

test('a volta da ronda que a central apagou, ou passou a outro posto, acaba-se no telefone que a começou', () => {
  const aMeio = execucao({ rondaId: 'r9', rondaNome: 'Doca' })
  const feita = execucao({ id: 'f', rondaId: 'r8', rondaNome: 'Galpão', status: 'concluida' })
  // Only r1 still exists in the list of rounds. The unfinished run of r9 brings its round back as
  // active, rebuilt from the stamp with its three points; the finished run of r8 is enough to look
  // the round up by id but not to offer it for starting.
  const { ativas, porId } = rondasDoTelefone([ronda], [aMeio, feita, execucao({})])
  expect(ativas.map(({ id }) => id)).toEqual(['r9', 'r1'])
  expect([...porId.keys()].sort()).toEqual(['r1', 'r8', 'r9'])
  expect(porId.get('r9')!.checkpoints).toHaveLength(3)
  // At 12:00 this run is well past its hour and ten minutes, yet the phone doesn't close it by
  // itself when the round was rebuilt from the run.
  expect(fechoNoTelefone(porId.get('r9')!, aMeio, pontos, as('12:00'))).toBeNull()
})

test.each<[string, Ronda]>([
  ['suspendeu, ou excluiu já com voltas feitas', { ...ronda, status: 'Inativo' }],
  ['deixou sem horários', { ...ronda, horarios: [] }],
  ['suspendeu, de um ponto base', { ...base, id: 'r1', status: 'Inativo' }],
])('volta-se da lista à que se estava a fazer quando a central a %s, sem se poder começar outra', (_, mudada) => {
  // Each altered round is listed only while its run is in progress, and even then it can't be
  // started again. Once the same run is concluded, the round leaves the active list.
  const aMeio = execucao({ regra: carimbarRegra(mudada) })
  const [naLista, ...outras] = rondasDoTelefone([mudada], [aMeio]).ativas
  expect([naLista?.id, outras]).toEqual(['r1', []])
  expect(quandoComecar(naLista!, [aMeio], as('23:00')).pode).toBe(false)
  expect(rondasDoTelefone([mudada], [{ ...aMeio, status: 'concluida' }]).ativas).toEqual([])
})

test('o início automático escolhe de quem é a ronda, e espera quem acabou de encerrar', () => {
  const ana = { funcionarioId: 'f1', nome: 'Ana' }
  const sozinha = { ...ronda, guardas: [ana], inicioAutomatico: { ativo: true } } as Ronda
  const decidir = (hora: string, outra: Partial<Ronda> = {}, feitas: Partial<ExecucaoRonda>[] = [], dia?: string) =>
    decidirInicioAutomatico({ ...sozinha, ...outra }, feitas.map(execucao), as(hora, dia))
  expect(decidir('07:55')).toEqual({
    iniciar: true,
    motivo: 'volta das 08:00 esperando',
    guarda: ana,
    hora: '08:00',
    data: '2026-11-30',
  })
  expect(decidir('07:55', { guardas: [ana, { funcionarioId: 'f2', nome: 'Bia' }] }).motivo).toMatch(/^falta escolher/)
  // At noon the 08:00 start has lapsed and the 20:00 one is not open yet, so having a guard chosen
  // is not enough.
  expect(decidir('12:00').motivo).toBe('nenhuma volta esperando para iniciar agora')
  expect(decidir('12:00', { horarios: [] }).motivo).toContain('precisa de horário')
  // Segunda-feira é 1: a volta da meia-noite dela abre ainda no domingo.
  expect(decidir('23:52', { horarios: ['00:00'], diasSemana: [1] }, [], '2026-11-29')).toMatchObject({
    iniciar: true,
    data: '2026-11-30',
  })
  const acabou = [
    { data: '2026-11-29', status: 'concluida', iniciadaEm: iso('07:00'), finalizadaEm: iso('07:50') },
  ] as const
  // The previous run ended at 07:50, and a new one waits ten minutes: at 07:59 only nine have
  // passed, at 08:00 the ten are complete.
  expect([decidir('07:59', {}, [...acabou]).iniciar, decidir('08:00', {}, [...acabou]).iniciar]).toEqual([false, true])
  // Com a que está em dobro não andou ninguém: quem fez a volta, com outro telefone, acabou-a às 08:30.
  const semGente = { status: 'incompleta', inicioAutomatico: true, hora: '08:00', finalizadaEm: iso('09:00') } as const
  const aMao = { id: 'a-mao', status: 'concluida', iniciadaEm: iso('08:02'), finalizadaEm: iso('08:30') } as const
  const asNove = (...feitas: Partial<ExecucaoRonda>[]) => decidir('09:01', { horarios: ['08:00', '09:00'] }, feitas)
  // The run that started by itself ended at 09:00, so one minute later the 09:00 round would have
  // to wait. When a manual run covers the same 08:00 round, the rest is counted from its end at
  // 08:30, and 31 minutes are enough.
  expect([asNove(semGente).iniciar, asNove(semGente, aMao).iniciar]).toEqual([false, true])

  const daBase = { ...base, guardas: [ana], inicioAutomatico: { ativo: true } } as Ronda
  expect(textoDeInicioAutomatico(daBase, [], as('23:00'))).toMatch(
    /^Pronta para iniciar sozinha \(janela do ponto base/,
  )
  expect(textoDeInicioAutomatico(daBase, [], as('12:00'))).toBe(
    'Ligado, mas não vai iniciar agora: fora das janelas do ponto base.',
  )
})

test('o telefone diz por que as posições não chegam', () => {
  const agora = as('08:10')
  const dizer = (fila: object) => textoDaFilaDoCelular(fila, agora)
  // Half a minute without internet is an ordinary gap and stays silent; the ten minutes of the
  // next case are reported, with the queue size.
  expect(dizer({ semInternetDesde: agora - 30_000 })).toBeNull()
  expect(dizer({ semInternetDesde: as('08:00'), pendentes: 1_200 })).toEqual({
    tom: 'atencao',
    texto:
      'Sem internet desde 08:00. 1.200 posições guardadas no celular — vão sozinhas para a central quando a internet voltar. Não precisa fazer nada.',
  })
  expect([dizer({ pendentes: 1 }), dizer({ pendentes: 2 })?.texto]).toEqual([
    null,
    'Enviando 2 posições guardadas sem internet…',
  ])
  // GPS and internet are both down here. The GPS problem must win, as the one with the error tone,
  // because a waiting queue is sent by itself and a switched-off GPS is not.
  expect(dizer({ gpsDesligado: true, semGpsDesde: as('08:00'), semInternetDesde: as('08:00') })?.tom).toBe('erro')
  expect(avisoSemNoticia({ falaComOVigilante: true }).texto).toContain('há ? min')

  const evento = { tipo: 'sem-gps', inicio: 10_000, fim: 20_000 } as const
  // A repeated event, one that ends before it begins and one still open. The repeat is merged, the
  // impossible one dropped, the open one kept with null minutes, and the rest sorted by start. Ten
  // seconds show as 1 minute, not 0.
  const eventos = [evento, evento, { ...evento, inicio: 5, fim: 1 }, { ...evento, inicio: 1, fim: null }]
  expect(listarEventosDoAparelho(eventos).map(({ deMs, minutos }) => [deMs, minutos])).toEqual([
    [1, null],
    [10_000, 1],
  ])
})

test('quem a fazia ouve como acabou a volta que outro encerrou', () => {
  const dizer = (fim: string, resto: Partial<ExecucaoRonda>) =>
    dizerComoAcabou(ronda, execucao({ finalizadaEm: iso(fim), ...resto }), pontos)
  // The finish time tells the cases apart: 09:11 is exactly when the automatic close would date
  // it, whereas an incomplete run ending at 08:30 must have been closed by someone else.
  expect(dizer('09:11', { status: 'incompleta' })).toBe('⏱ Ronda encerrada automaticamente: o tempo previsto acabou.')
  expect(dizer('08:30', { status: 'concluida', passagens: tres })).toMatch(/^🏁 Ronda concluída/)
  expect(dizer('08:30', { status: 'incompleta' })).toBe('A ronda foi encerrada em outro telefone.')
})

test('no telefone de uma pessoa, a ronda de um posto só a começa ela', () => {
  const ana = { funcionarioId: 'f1', nome: 'Ana', descriptor: [1] }
  const quem = (outra: Partial<Ronda>) =>
    guardasDaRonda({
      ronda: { ...ronda, ...outra },
      equipe: null,
      turnos: [],
      regime: null,
      eu: ana,
      soEu: true,
      agoraMs: as('08:00'),
    }).outros
  expect(quem({ funcionarioId: 'f1' })).toEqual([ana])
  expect(quem({ guardas: [{ funcionarioId: 'f2', nome: 'Bia' }, ana] })).toEqual([ana])
  expect(quem({ inicioManual: 'designado', funcionarioId: 'f2' })).toEqual([])
})

const equipe = (...pessoas: EquipeDaRonda['pessoas']): EquipeDaRonda => ({ id: 'p1', pessoas })
const [ana, bia, caio] = ['Ana', 'Bia', 'Caio'].map((nome, i) => ({ funcionarioId: `f${i + 1}`, nome })) as [
  GuardaDaRonda,
  GuardaDaRonda,
  GuardaDaRonda,
]
/**
 * Marks a person as belonging to the post. Someone in the team without the mark is known to it but
 * is not offered merely for being there.
 */
const doPosto = (quem: GuardaDaRonda) => ({ ...quem, lotada: true as const })

test.each<[string, Partial<Ronda>, EquipeDaRonda, string[]]>([
  ['quem cobre agora, com os do posto', {}, equipe(doPosto(ana), { ...caio, descriptor: [1] }), ['Caio', 'Ana']],
  ['só os que ela nomeia', { guardas: [ana, bia] }, equipe(doPosto(ana), bia, caio), ['Ana', 'Bia']],
  ['sem quem saiu da empresa', { guardas: [ana, bia] }, equipe(bia, caio), ['Bia']],
  ['saíram todos: os do posto', { guardas: [ana] }, equipe(doPosto(bia)), ['Caio', 'Bia']],
  ['saiu o responsável', { inicioManual: 'designado', funcionarioId: 'f1' }, equipe(doPosto(bia)), ['Caio', 'Bia']],
])('no telefone do posto começa a ronda: %s', (_, outra, daqui, nomes) => {
  const turno = { id: 't', postoId: 'p1', ...caio, funcionarioNome: 'Caio', data: '2026-11-30', horario: '07:00–19:00' }
  const quem = (regime: 'aberto' | 'escala') =>
    guardasDaRonda({
      ronda: { ...ronda, ...outra },
      equipe: daqui,
      turnos: [turno],
      regime,
      eu: null,
      agoraMs: as('08:00'),
    })
  expect(quem('aberto').outros.map(({ nome }) => nome)).toEqual(nomes)
  // Under a published schedule the person on shift is returned apart from the others. Joined in
  // that order, the two groups must give the same names as the open regime, so the split changes
  // the grouping and not who may start.
  const { escalados, outros } = quem('escala')
  expect([...escalados, ...outros].map(({ nome }) => nome)).toEqual(nomes)
})

test.each<[string, Partial<Ronda>, EquipeDaRonda | undefined, string | undefined]>([
  ['de quem se escolheu', { guardas: [ana, bia] }, equipe(ana, bia), 'Ana'],
  ['saiu: do outro', { guardas: [ana, bia] }, equipe(bia), 'Bia'],
  ['saiu, e há dois: de ninguém', { guardas: [ana, bia, caio] }, equipe(bia, caio), undefined],
  ['a ronda já não o nomeia', { guardas: [bia] }, equipe(ana, bia), 'Bia'],
  ['saíram todos: do único do posto', { guardas: [ana] }, equipe(doPosto(bia), caio), 'Bia'],
  ['saíram todos, e no posto há dois: de ninguém', { guardas: [ana] }, equipe(doPosto(bia), doPosto(caio)), undefined],
  ['sem a equipe, de quem se escolheu', { guardas: [bia] }, undefined, 'Ana'],
  ['não nomeia ninguém: de quem se escolheu no posto', {}, equipe(doPosto(ana), doPosto(bia)), 'Ana'],
])('a ronda que começa sozinha é %s', (_, outra, daqui, nome) => {
  const inicioAutomatico = { ativo: true, funcionarioId: 'f1', funcionarioNome: 'Ana' }
  // The chosen guard is f1 in every row. The choice holds while the round and the team still allow
  // it; otherwise the round passes to a sole remaining candidate, and two candidates give
  // undefined instead of an arbitrary pick.
  expect(guardaDoInicioAutomatico({ ...ronda, inicioAutomatico, ...outra }, daqui)?.nome).toBe(nome)
})

test('a ronda que não nomeia ninguém deixa escolher entre os do posto de quem ela é quando começa sozinha', () => {
  const daqui = equipe(doPosto(ana), doPosto(bia), caio)
  const nomes = (outra: Partial<Ronda>) =>
    candidatosDoInicioAutomatico({ ...ronda, ...outra }, daqui).map(({ nome }) => nome)
  expect(nomes({})).toEqual(['Ana', 'Bia'])
  expect(nomes({ guardas: [bia], funcionarioId: 'f3', funcionarioNome: 'Caio' })).toEqual(['Bia', 'Caio'])
})

const portao = { id: 'a', nome: 'Portão', lat: 0, lng: 0, distM: 0 }
// The previous point has three distinct states: undefined before any reading, null when the last
// reading was at no point, and an id otherwise. Treating undefined as null would announce an
// arrival each time the screen opens.
test.each([
  ['a primeira leitura não conta uma chegada', undefined, portao, 'no-ponto', undefined],
  ['quem ficou onde estava não ouve nada', 'a', portao, 'no-ponto', undefined],
  ['quem chega ouve que o tempo conta', null, portao, 'no-ponto', 'chegou'],
  ['quem troca de ponto ouve que a contagem continua', 'b', portao, 'no-ponto', 'trocou'],
  ['quem sai ouve para onde voltar', 'a', null, 'fora', 'saiu'],
  ['quem sai fora das janelas não ouve nada', 'a', null, 'livre', undefined],
] as const)('no ponto base, %s', (_, antes, pontoAtual, situacao, gesto) =>
  expect(avisoDaBase(antes, { situacao, pontoAtual, permitidos: [portao] })?.gesto).toBe(gesto),
)

test('quem trabalha à noite só está fora depois de largar o serviço, e até perto de entrar outra vez', () => {
  const dia = (data: string, tipo: DiaDaEscala['tipo']) =>
    ({ dia: `2026-11-${data}`, tipo, ...(tipo === 'trabalha' && { entrada: '19:00', saida: '07:00' }) }) as DiaDaEscala
  // Takes three hours off before cutting out day and time, so the results read in local time.
  const horas = (...dias: DiaDaEscala[]) =>
    foraDeServico(dias).map(({ deMs, ateMs }) => [deMs, ateMs].map(ms => paraISO(ms - 3 * 3_600_000).slice(8, 16)))
  // Work ends at 07:00 on the 11th and restarts at 19:00 on the 12th, with four hours of margin at
  // both ends: 11:00 to 15:00. In the next case no shift precedes the absence, so it begins at
  // midnight of the first holiday.
  expect(horas(dia('10', 'trabalha'), dia('11', 'folga'), dia('12', 'trabalha'), dia('13', 'folga'))).toEqual([
    ['11T11:00', '12T15:00'],
  ])
  expect(horas(dia('10', 'folga'), dia('11', 'ferias'), dia('12', 'ausencia'), dia('13', 'trabalha'))).toEqual([
    ['11T00:00', '13T15:00'],
  ])
})

describe('no dia em que quem a ronda nomeia está de férias', () => {
  const turnoDe = ({ funcionarioId, nome }: GuardaDaRonda): Turno => ({
    id: funcionarioId,
    postoId: 'p1',
    funcionarioId,
    funcionarioNome: nome,
    data: '2026-11-30',
    horario: '07:00–19:00',
  })
  const deFerias = { ...doPosto(ana), fora: [{ deMs: as('00:00', '2026-11-25'), ateMs: as('03:00', '2026-12-05') }] }
  const daqui = equipe(deFerias, doPosto(bia), caio)
  const soADaAna = { inicioManual: 'designado', funcionarioId: 'f1', funcionarioNome: 'Ana' } as const
  const daAna = { inicioAutomatico: { ativo: true, funcionarioId: 'f1', funcionarioNome: 'Ana' } }

  it.each<[string, Partial<Ronda>, string[]]>([
    ['só a responsável', soADaAna, ['Caio', 'Ana', 'Bia']],
    ['só a lista dela', { guardas: [ana] }, ['Caio', 'Ana', 'Bia']],
    ['a lista tem mais alguém', { guardas: [ana, bia] }, ['Caio', 'Ana', 'Bia']],
  ])('quem está no turno também a começa: %s', (_, outra, nomes) => {
    const quem = (dia: string) => {
      const turnos = [{ ...turnoDe(caio), data: dia }]
      const agoraMs = as('08:00', dia)
      const { escalados, outros } = guardasDaRonda({
        ...{ ronda: { ...ronda, ...outra }, equipe: daqui, turnos, regime: 'escala', eu: null, agoraMs },
      })
      return [...escalados, ...outros].map(({ nome }) => nome)
    }
    // The same data is asked about a day inside the holiday and a day after it. On the second, the
    // colleague is on shift just the same but may no longer start the round, so the opening lasts
    // only as long as the absence.
    expect(quem('2026-11-30')).toEqual(nomes)
    expect(quem('2026-12-07')).not.toContain('Caio')
  })

  it.each<[string, Partial<Ronda>, Turno[], string]>([
    ['do colega que está no turno', daAna, [turnoDe(caio)], 'Caio'],
    ['do outro que ela nomeia, sem turnos publicados', { ...daAna, guardas: [ana, bia] }, [], 'Bia'],
    ['dela, se não se sabe de quem está lá', daAna, [], 'Ana'],
    ['dela, se há dois no turno', daAna, [turnoDe(bia), turnoDe(caio)], 'Ana'],
  ])('a que começa sozinha é %s', (_, outra, turnos, nome) => {
    const noPosto = { ...ronda, guardas: [ana], ...outra }
    // The team and the shifts are passed along with the round, since without them the absence
    // can't be seen and the chosen guard would stand.
    const as8 = (dia: string) => decidirInicioAutomatico(noPosto, [], as('08:00', dia), daqui, turnos).guarda?.nome
    expect(as8('2026-11-30')).toBe(nome)
    expect(as8('2026-12-07')).toBe('Ana')
  })

  it('a que começa sozinha à noite não é de quem só esteve de dia', () => {
    const dia = '2026-12-07'
    const deDia = { ...turnoDe(ana), data: dia }
    const deNoite = { ...turnoDe(caio), data: dia, horario: '19:00–07:00' }
    const noPosto = { ...ronda, horarios: ['08:00', '22:00'], ...daAna }
    const quem = (hora: string, ...turnos: Turno[]) =>
      decidirInicioAutomatico(noPosto, [], as(hora, dia), daqui, turnos).guarda?.nome
    // With a day shift of their own, the chosen guard gets the 08:00 round but not the 22:00 one,
    // which goes to whoever is on the night shift. When no shift of theirs is published, nothing
    // shows that they are off, and the choice stands.
    expect([quem('08:00', deDia, deNoite), quem('22:00', deDia, deNoite), quem('22:00', deNoite)]).toEqual([
      'Ana',
      'Caio',
      'Ana',
    ])
    // Com a escala publicada só até essa noite, os turnos da Ana já ficaram para trás.
    const com = equipe({ ...doPosto(ana), horaEntrada: '07:00', horaSaida: '19:00' }, doPosto(caio))
    // Three in the morning still belongs to the 19:00–07:00 shift dated the day before. The chosen
    // guard's usual hours, 07:00 to 19:00, are what rules them out here, as no shift of theirs is
    // in the list.
    const as3 = as('03:00', '2026-12-08')
    expect(decidirInicioAutomatico({ ...noPosto, horarios: ['03:00'] }, [], as3, com, [deNoite]).guarda?.nome).toBe(
      'Caio',
    )
  })
})
