/*
 * Checks the live presence as a whole: lotações, punches, published turns and vacancies go in for
 * a fixed instant, and rows, totals and labels come out. The default request has Ana alone,
 * expected from 08:00 to 17:00 with no punch, so she is missing unless a test changes something.
 * Earlier tests rely on lotações and punches; later ones add turns built by publicado and combined
 * with the constants beside it. Several expected figures hang on the hour chosen, because a turn
 * that has ended no longer leaves a place empty.
 */
import { expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { ordenarLinhas } from '@/data/ui/listas/tabela'
import type { Lotacao, Posto, ResumoDasVagas, Turno } from '@/escalas/tipos'
import { batidasDoTexto } from '../../frequencia/paraTestes'
import type { AjusteDeFrequencia } from '../../tipos'
import { ORDENS_DA_PRESENCA, seloDaPresenca, trechosDeHoje } from './linhaDaPresenca'
import { noPostoAgora } from './noPostoAgora'
import { type PedidoDaPresenca, presencaAoVivo } from './presencaAoVivo'
import { estadoDaPresencaNoPosto, faixasDaPresenca, pedeCobertura, resumoDaPresenca } from './resumoDaPresenca'

/**
 * The id defaults to the person's own, so the tests with two postos give one of the lotações a
 * different id. The cast allows fields to be left out, and code that starts reading another one
 * will find undefined here.
 */
const lotar = (funcionarioId: string, resto: Partial<Lotacao> = {}) =>
  ({
    id: funcionarioId,
    funcionarioId,
    postoId: 'p1',
    status: 'Ativo',
    tipoJornada: '6x1',
    horaEntrada: '08:00',
    horaSaida: '17:00',
    ...resto,
  }) as Lotacao

const TARDE = { postoId: 'p2', horaEntrada: '13:00', horaSaida: '17:00' }
/**
 * The 9th is the last day on which the posto was still active; on the 10th its current status,
 * Inativo, already holds.
 */
const ABERTO_ATE_ONTEM = { campo: 'status', ate: '2026-03-09', valor: 'Ativo' }

/**
 * The hour is read at -03:00 whatever the machine's own zone, and hoje stays on the 10th, so
 * "00:40" is the small hours after the night of the 9th. Overrides replace whole lists: a test
 * that passes escalas loses Ana's default one.
 */
const pedidoAs = (hora: string, pedido: Partial<PedidoDaPresenca>) => ({
  hoje: '2026-03-10',
  agora: new Date(`2026-03-10T${hora}-03:00`),
  clientes: [{ id: 'c', nome: 'Hospital' }],
  postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'c' } as Posto],
  funcionarios: ['ana', 'bia', 'caio', 'davi'].map(id => ({
    id,
    nome: id,
    admissao: '2026-01-05',
    status: id === 'davi' ? 'Desligado' : 'Ativo',
  })) as never,
  escalas: [lotar('ana')],
  pontos: [],
  ocorrencias: [],
  ajustes: [],
  ...pedido,
})

const presencaAs = (hora: string, pedido: Partial<PedidoDaPresenca>) => presencaAoVivo(pedidoAs(hora, pedido))

test.each([
  ['com a véspera', 'E22:00 +A02:00 +R03:00 +S06:00 +E22:00'],
  ['só com as batidas de hoje', '+A02:00 +R03:00 +S06:00 +E22:00'],
])('quem voltou para outra noite não aparece como se já tivesse saído: %s', (_, batidas) => {
  // A "+" puts the punch on the day after the given date. The 02:00 to 06:00 punches therefore
  // fall on the 10th, but close the night begun on the 9th, and must not fill the row of the turn
  // that starts at 22:00.
  const escalas = [lotar('ana', { horaEntrada: '22:00', horaSaida: '06:00' })]
  const [ana] = presencaAs('23:00', { escalas, pontos: batidasDoTexto(batidas, '2026-03-09') }).pessoas
  expect(ana).toMatchObject({ status: 'presente', horaEntrada: '22:00', saidaAlmoco: '', retornoAlmoco: '', saida: '' })
  // 22:00 is 22 × 60 = 1320, and the end is null because saida is still empty.
  expect(trechosDeHoje(ana!)).toEqual([{ inicioMin: 1320, fimMin: null, titulo: 'Desde 22:00', tom: 'ok' }])
})

// A Ana está no plantão de ontem, a Bia já saiu do dela, o Caio chegou cedo ao da meia-noite e o Davi sai da empresa neste.
test('de madrugada, o quadro do dia não diz quem está no posto, e diz-se à parte', () => {
  // With the 9th as base day, this 12x36 works on the 9th and rests on the 10th, so Ana and Bia
  // count as folga on today's board even while a night is still running.
  const noite = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', diaBase: '2026-03-09' }
  const pontos = Object.entries({
    ana: 'E18:53',
    bia: 'E18:50 S23:55',
    caio: 'E23:57',
    davi: 'E19:02',
  }).flatMap(([funcionarioId, batidas]) =>
    batidasDoTexto(batidas, '2026-03-09').map(batida => ({ ...batida, funcionarioId })),
  )
  // Davi gets no lotação at all, so the board has no row for him and noPostoAgora has to build
  // one.
  const pedido = pedidoAs('01:40', {
    escalas: [
      lotar('ana', noite),
      lotar('bia', noite),
      lotar('caio', { tipoJornada: '7x0', horaEntrada: '00:00', horaSaida: '06:00' }),
    ],
  })
  // noPostoAgora needs the punches grouped by person, and takes from apuraveis the people whose
  // open turns it looks for.
  const daNoite = { ...pedido, apuraveis: pedido.funcionarios, pontos: agruparPor(pontos, b => b.funcionarioId) }
  const { pessoas: quadro, geral } = presencaAoVivo(daNoite)
  const { pessoas, desdeOntem } = noPostoAgora(daNoite, quadro)
  // The one who punched is Caio: his 23:57 entry is dated yesterday but belongs to the turn that
  // starts at midnight. The two folgas are Ana and Bia.
  expect(geral).toMatchObject({ bateram: 1, esperadosAteAgora: 1, folgas: 2 })
  // Bia is gone because 23:55 closed her turn. The rest come by hour of entry, 18:53, 19:02 and
  // 23:57, not in the order of funcionarios. Davi's built row has an empty postoId, hence "Sem
  // posto".
  expect(pessoas.map(({ nome, postoNome }) => [nome, postoNome])).toEqual([
    ['ana', 'Portaria'],
    ['davi', 'Sem posto'],
    ['caio', 'Portaria'],
  ])
  // Caio also entered before midnight, but his row already carries an horaEntrada for today, so
  // nothing needs to be said about yesterday.
  expect([...desdeOntem]).toEqual([
    ['ana', 'ontem, 18:53'],
    ['davi', 'ontem, 19:02'],
  ])
})

test('de quem trabalha em dois postos, o dia é um só: à tarde não está atrasada para o segundo', () => {
  // The afternoon comes first in the list on purpose of the checks below: the posto shown follows
  // the list, while the hours follow the clock.
  const escalas = [
    lotar('ana', { id: 'tarde', postoId: 'p2', tipoJornada: '5x2', horaEntrada: '13:00', horaSaida: '17:00' }),
    lotar('ana', { tipoJornada: '5x2', horaSaida: '12:00' }),
  ]
  const em = (hora: string, batidas: string) =>
    presencaAs(hora, { escalas, pontos: batidasDoTexto(batidas) }).pessoas[0]!
  // At 09:00 the afternoon has not begun, so the falta can only come from the morning lotação,
  // although the row shows p2, the first listed.
  expect(em('09:00', '')).toMatchObject({ status: 'falta', postoId: 'p2' })
  // 08:20 against the 08:00 entry gives 20 minutes.
  expect(em('09:00', 'E08:20')).toMatchObject({ status: 'atraso', atrasoMin: 20 })
  const naTarde = em('14:00', 'E08:00 S12:00 E13:00')
  // The two periods merge into one expected day, from the earliest entry to the latest exit.
  expect(naTarde.previsto).toEqual({ horaEntrada: '08:00', horaSaida: '17:00' })
  // toMatchObject also checks the length of an array, so this demands a single open stretch:
  // leaving at 12:00 and entering again at 13:00 neither ends the day nor splits it.
  expect(trechosDeHoje(naTarde)).toMatchObject([{ titulo: 'Desde 08:00' }])
})

test('de quem está em dois postos, o que fechou não dispensa do outro', () => {
  const postos = [
    { id: 'p1', nome: 'Portaria', clienteId: 'c', status: 'Inativo', anteriores: [ABERTO_ATE_ONTEM] },
    { id: 'p2', nome: 'Recepção', clienteId: 'c' },
  ] as Posto[]
  const tipoJornada = '5x2'
  const escalas = [lotar('ana', { tipoJornada, horaSaida: '12:00' }), lotar('ana', { id: 'b', tipoJornada, ...TARDE })]
  // At 13:30 the p2 turn has been running for half an hour without a punch, so she is missing
  // there even though p1 closed. With the p1 lotação alone, nobody is expected and nobody is
  // missing.
  expect(presencaAs('13:30', { postos, escalas }).geral).toMatchObject({ faltando: 1 })
  expect(presencaAs('13:30', { postos, escalas: escalas.slice(0, 1) }).geral).toMatchObject({ faltando: 0 })
})

test('quem não bateu, e começou uma ronda com o rosto no seu posto, não está faltando nem por confirmar', () => {
  const rondas = (autenticacao: string, postoId = 'p1') => [
    { funcionarioId: 'ana', postoId, autenticacao, iniciadaEm: '2026-03-10T08:05:00-03:00' },
  ]
  // No punch exists, so Ana would be falta; the 08:05 round falls inside her turn, turns her row
  // to presente and fills the place, which also takes the posto out of postosComLacuna.
  const estaLa = presencaAs('09:00', { rondas: rondas('facial') })
  expect([estaLa.geral, estaLa.postosComLacuna]).toMatchObject([{ bateram: 1, faltando: 0 }, []])
  expect(seloDaPresenca(estaLa.pessoas[0]!)).toEqual({ rotulo: 'Começou uma ronda às 08:05', tom: 'ok' })
  // The same round settles the doubtful case: a row marked porSaber becomes presente and leaves
  // the count of those without confirmation.
  const semFonte = presencaAs('09:00', { rondas: rondas('facial'), turnos: [publicado('ana', SEM_FONTE)] })
  expect(semFonte.geral).toMatchObject({ bateram: 1, semComoConfirmar: 0 })
  const lancada = { funcionarioId: 'ana', data: '2026-03-10', status: 'falta' } as AjusteDeFrequencia
  // Three things keep the round from counting: another kind of authentication, a round at another
  // posto, and a falta already entered for the day, which outweighs the round.
  for (const pedido of [
    { rondas: rondas('rubrica') },
    { rondas: rondas('facial', 'outro') },
    { rondas: rondas('facial'), ajustes: [lancada] },
  ])
    expect(presencaAs('09:00', pedido).geral).toMatchObject({ bateram: 0, faltando: 1 })
})

test('quem está de férias não está faltando', () => {
  const ferias = [
    {
      id: 'f',
      funcionarioId: 'ana',
      inicio: '2026-03-02',
      fim: '2026-03-21',
      dias: 20,
      status: 'Aprovada',
    } as unknown as Ferias,
  ]
  // The same hour is checked without and with the férias, so that the difference comes from them
  // alone. Once Ana is justified nobody is expected, and pct reads 100 instead of dividing by
  // zero.
  expect(presencaAs('10:00', {}).geral).toMatchObject({ faltando: 1, pct: 0 })
  expect(presencaAs('10:00', { ferias }).geral).toMatchObject({ faltando: 0, justificados: 1, pct: 100 })
})

test('uma linha por pessoa do quadro, na primeira lotação ativa, e os postos descobertos primeiro', () => {
  const almoco = { almocoFixo: true, almocoSaida: '12:00', almocoVolta: '13:00' }
  // Ana's closed lotação is skipped and her first active one wins, so she counts at p1 and the
  // later "x" adds no second row. Davi is Desligado and gets no row despite his lotação. The posto
  // "x" is not in the list of postos, hence "Sem posto" and "Sem cliente".
  const escalas = [
    lotar('ana', { status: 'Encerrado' as never, postoId: 'x' }),
    lotar('ana', almoco),
    lotar('ana', { postoId: 'x' }),
    lotar('bia', { postoId: 'x', horaEntrada: '13:00' }),
    lotar('caio', { postoId: 'x' }),
    lotar('davi'),
  ]
  const { pessoas, clientes, postosComLacuna, geral } = presencaAs('14:00', {
    escalas,
    pontos: batidasDoTexto('E08:40 A12:00 R12:48'),
  })
  // At 14:00 Caio is 360 minutes past 08:00 and Bia 60 past 13:00; within falta the longer delay
  // comes first. Ana's 40 comes from entering at 08:40, and her -12 from returning at 12:48
  // instead of 13:00.
  expect(ordenarLinhas(pessoas, ORDENS_DA_PRESENCA.situacao)).toMatchObject([
    { nome: 'caio', status: 'falta', atrasoMin: 360, postoNome: 'Sem posto' },
    { nome: 'bia', status: 'falta', atrasoMin: 60 },
    {
      nome: 'ana',
      status: 'atraso',
      atrasoMin: 40,
      postoNome: 'Portaria',
      almocoFora: { tipo: 'Retorno Almoço', min: -12 },
    },
  ])
  // Arriving late still counts as having come, so the Hospital is at 100.
  expect(clientes.map(({ clienteNome, pct }) => [clienteNome, pct])).toEqual([
    ['Hospital', 100],
    ['Sem cliente', 0],
  ])
  expect(postosComLacuna).toMatchObject([{ postoId: 'x', lacuna: 2, estado: 'vazio' }])
  expect(faixasDaPresenca(geral)).toEqual({ noHorario: 0, chegaramAtrasados: 1, faltando: 2, aguardando: 0 })
})

// O asterisco é de quem bateu a entrada.
test.each([
  ['folga externo', 'completo', 100],
  ['presente* falta neutro', 'incompleto', 50],
  ['presente* presente* atraso*', 'atrasado', 100],
  ['presente* presente* neutro', 'aguardando', 100],
  ['presente* abono*', 'completo', 200],
])('o posto com %s está %s', (gente, estado, pct) => {
  // The summary needs just status and horaEntrada. Whoever is neutro is not yet due, so "presente*
  // falta neutro" is 1 of 2, or 50. An abono is not expected but may have punched, so "presente*
  // abono*" is 2 over 1, or 200.
  const resumo = resumoDaPresenca(
    gente
      .split(' ')
      .map(quem => ({ status: quem.replace('*', '') as never, horaEntrada: quem.endsWith('*') ? '08:00' : undefined })),
  )
  expect([estadoDaPresencaNoPosto(resumo), resumo.pct]).toEqual([estado, pct])
})

const ONTEM = '2026-03-09'
/**
 * Publication comes days before the turn, so by default nobody counts as called late. The surname
 * is there so that "Coberto por bia" shows that just the first name is used.
 */
const publicado = (funcionarioId: string, resto: Partial<Turno> = {}) =>
  ({
    id: funcionarioId,
    funcionarioId,
    funcionarioNome: `${funcionarioId} souza`,
    postoId: 'p1',
    data: '2026-03-10',
    horario: '08:00–17:00',
    estado: 'publicado',
    publicadoEm: '2026-03-06T12:00:00.000Z',
    ...resto,
  }) as Turno
/**
 * A turn carries the date on which it starts: this one is still running at 00:40 on the 10th and
 * is over by 07:10.
 */
const NOITE = { data: ONTEM, horario: '19:00–07:00' }
/**
 * With no chegouEm the alarm still stands, and the person counts as not having turned up.
 */
const FALTOU = { semComparecimento: { em: '2026-03-10T11:30:00.000Z' } }
const SEM_FONTE = { semFonteDePresenca: { em: '2026-03-10T11:30:00.000Z' } }
/**
 * A cover is matched by person, posto and date together, so the covering turn must share the posto
 * and date of the turn it covers; both default to the same values in publicado.
 */
const NO_LUGAR_DA_ANA = { origem: 'avulso', cobre: { funcionarioId: 'ana' } } as const
/**
 * The summary's em is earlier than the 03:20Z call in the small-hours case. That call is therefore
 * not yet in the summary and is subtracted from it: 1 open minus 1 called leaves 0.
 */
const vagaDas = (horario: string, data = '2026-03-10') =>
  ({
    data,
    em: '2026-03-09T21:00:00.000Z',
    porPosto: [{ postoId: 'p1', nome: 'Portaria', vagos: 1, horarios: [{ horario, vagos: 1 }] }],
  }) as ResumoDasVagas
/**
 * batidasDoTexto gives punches of Ana, so the person is rewritten. At 08:40 the entry is 40
 * minutes late, which is why those who use it read atraso and not presente.
 */
const entrada = (funcionarioId: string) => batidasDoTexto('E08:40').map(batida => ({ ...batida, funcionarioId }))

interface Agora {
  as?: string
  turnos?: Turno[]
  vagas?: ResumoDasVagas[]
  pontos?: ReturnType<typeof entrada>
  ocorrencias?: PedidoDaPresenca['ocorrencias']
  /** De cada um dos que a lista traz: a situação, e o que se diz em vez dela. */
  ditos: string
  /** Quem bateu dos que já deviam, e o que o posto tem a menos. */
  posto: [placar: string, emFalta: string, vagas: number]
  /**
   * Leaving it out means false, so every case without it also asserts that the day is not
   * complete.
   */
  completo?: true
}

// A Ana está lotada na portaria; os outros, em lado nenhum.
test.each<[string, Agora]>([
  ['sem turnos publicados, vale o ponto', { ditos: 'ana falta', posto: ['0/1', 'ana', 0] }],
  [
    'o lugar é de quem a cobre, presente pela batida',
    {
      turnos: [publicado('ana', FALTOU), publicado('bia', NO_LUGAR_DA_ANA)],
      pontos: entrada('bia'),
      ditos: 'ana neutro Coberto por bia, bia atraso',
      posto: ['1/1', '', 0],
      completo: true,
    },
  ],
  [
    'e em falta pelo alarme',
    {
      turnos: [publicado('ana', FALTOU), publicado('bia', { ...NO_LUGAR_DA_ANA, ...FALTOU })],
      ditos: 'ana neutro Coberto por bia, bia falta',
      posto: ['0/1', 'bia', 0],
    },
  ],
  [
    'quem se chamou há pouco não está atrasado, e o posto continua com gente a menos',
    {
      turnos: [
        publicado('ana', FALTOU),
        publicado('bia', { ...NO_LUGAR_DA_ANA, publicadoEm: '2026-03-10T12:40:00.000Z' }),
      ],
      ditos: 'ana neutro Coberto por bia, bia neutro Chamado às 09:40',
      posto: ['0/1', 'bia', 0],
    },
  ],
  [
    'a cobertura recusada não cobre',
    {
      turnos: [publicado('ana', FALTOU), publicado('bia', { ...NO_LUGAR_DA_ANA, estado: 'recusado' })],
      ditos: 'ana falta',
      posto: ['0/1', 'ana', 0],
    },
  ],
  [
    'sem nada que a pudesse ver chegar, não se acusa nem se dá por presente',
    {
      turnos: [publicado('ana', SEM_FONTE)],
      ditos: 'ana neutro Sem como confirmar a presença',
      posto: ['0/1', '', 0],
    },
  ],
  [
    'até o DP dizer que faltou',
    {
      turnos: [publicado('ana', SEM_FONTE)],
      ocorrencias: [{ id: 'o', funcionarioId: 'ana', data: '2026-03-10', status: 'Falta' }] as never,
      ditos: 'ana falta',
      posto: ['0/1', 'ana', 0],
    },
  ],
  [
    'nem depois da meia-noite, enquanto a noite dela não acaba',
    {
      as: '00:40',
      turnos: [publicado('ana', { ...NOITE, ...SEM_FONTE })],
      ditos: 'ana neutro Sem como confirmar a presença',
      posto: ['0/1', '', 0],
    },
  ],
  [
    'quem bateu no vizinho apareceu, e faz falta no seu posto',
    {
      turnos: [publicado('ana', { semComparecimento: { em: '', noutroPostoEm: '2026-03-10T11:40:00.000Z' } })],
      pontos: entrada('ana'),
      ditos: 'ana atraso Bateu noutro posto às 08:40',
      posto: ['0/1', 'ana', 0],
    },
  ],
  [
    'o lugar em aberto falta da sua hora até ao fim',
    { pontos: entrada('ana'), vagas: [vagaDas('08:00–17:00')], ditos: 'ana atraso', posto: ['1/1', '', 1] },
  ],
  [
    'o desta noite ainda não falta, e o dia não está completo',
    { pontos: entrada('ana'), vagas: [vagaDas('19:00–07:00')], ditos: 'ana atraso', posto: ['1/1', '', 0] },
  ],
  [
    'a falta já lançada e a vaga que ela abriu são o mesmo lugar',
    {
      vagas: [vagaDas('08:00–17:00')],
      ocorrencias: [{ id: 'o', funcionarioId: 'ana', data: '2026-03-10', status: 'Falta' }] as never,
      ditos: 'ana falta',
      posto: ['0/1', 'ana', 0],
    },
  ],
  [
    'o turno que já acabou não deixa nada vazio agora, e o dia não fica completo',
    { as: '18:00', turnos: [publicado('ana', FALTOU)], ditos: 'ana falta', posto: ['0/1', '', 0] },
  ],
  [
    'a noite de ontem conta até acabar',
    {
      as: '00:40',
      turnos: [publicado('ana', { ...NOITE, ...FALTOU })],
      vagas: [vagaDas('19:00–07:00', ONTEM)],
      ditos: 'ana falta',
      posto: ['0/1', 'ana', 1],
    },
  ],
  [
    'com quem nela cobre sem estar lotado em lado nenhum',
    {
      as: '00:40',
      turnos: [publicado('ana', { ...NOITE, ...FALTOU }), publicado('bia', { ...NOITE, ...NO_LUGAR_DA_ANA })],
      pontos: batidasDoTexto('E18:55', ONTEM).map(batida => ({ ...batida, funcionarioId: 'bia' })),
      ditos: 'ana neutro, bia presente',
      posto: ['1/1', '', 0],
      completo: true,
    },
  ],
  [
    'e a vaga dela, até alguém se chamar de madrugada',
    {
      as: '00:40',
      turnos: [publicado('bia', { ...NOITE, origem: 'avulso', publicadoEm: '2026-03-10T03:20:00.000Z' })],
      vagas: [vagaDas('19:00–07:00', ONTEM)],
      ditos: 'ana neutro',
      posto: ['0/0', '', 0],
      completo: true,
    },
  ],
  [
    'de quem se chamou e não veio, também não fica nada vazio depois do fim',
    {
      as: '18:00',
      turnos: [publicado('ana', FALTOU), publicado('bia', { ...NO_LUGAR_DA_ANA, ...FALTOU })],
      ditos: 'ana neutro Coberto por bia, bia falta',
      posto: ['0/1', '', 0],
    },
  ],
  [
    'e depois não',
    {
      as: '07:10',
      turnos: [publicado('ana', { ...NOITE, ...FALTOU })],
      vagas: [vagaDas('19:00–07:00', ONTEM)],
      ditos: 'ana neutro',
      posto: ['0/0', '', 0],
      completo: true,
    },
  ],
])('os lugares de agora: %s', (_, { as = '10:00', ditos, posto, completo = false, ...pedido }) => {
  // Cases run at 10:00 unless they give another hour. Bia, called at 12:40Z, reads "Chamado às
  // 09:40": she is not late, yet her place is empty and she appears in emFalta.
  const { pessoas, postos, postosComLacuna, completo: dito } = presencaAs(as, pedido)
  const [portaria] = postos
  expect(
    pessoas.map(({ nome, status, lugar }) => [nome, status, lugar?.nota].filter(Boolean).join(' ')).join(', '),
  ).toBe(ditos)
  // The vacancies come out net of absences already entered: one open place minus Ana's falta gives
  // 0, so the same place is not counted once under her name and again as a vacancy.
  const { bateram, esperadosAteAgora, emFalta, vagas, lacuna } = portaria!
  expect([`${bateram}/${esperadosAteAgora}`, emFalta.map(({ nome }) => nome).join(), vagas]).toEqual(posto)
  // Any gap, whether a person missing or an open place, must put the posto in postosComLacuna;
  // with a single posto that list has one entry or none.
  expect([postosComLacuna.length, dito]).toEqual([lacuna ? 1 : 0, completo])
})

test.each([
  ['a quem falta, enquanto o turno corre', '10:00', FALTOU, true],
  ['a quem não há como confirmar', '10:00', SEM_FONTE, true],
  ['nem a um nem a outro, depois do fim', '18:00', FALTOU, false],
  ['e o outro continua por confirmar', '18:00', SEM_FONTE, false],
])('manda-se cobertura %s', (_, as, carimbo, pede) => {
  const { pessoas, geral } = presencaAs(as, { turnos: [publicado('ana', carimbo)] })
  expect(pessoas.map(pedeCobertura)).toEqual([pede])
  // The comparison is by identity, so the table has to pass the FALTOU constant itself, not a copy
  // of it.
  const [faltando, semComoConfirmar] = carimbo === FALTOU ? [1, 0] : [0, 1]
  // These totals are the same at 10:00 and at 18:00: the end of the turn stops the request for
  // cover, but the day still records who was missing or unconfirmed.
  expect(geral).toMatchObject({ faltando, semComoConfirmar, bateram: 0, esperadosAteAgora: 1, pct: 0 })
})

// Entraram ontem às 19:00 quatro que hoje folgam, e três de quem nada se ouve; à meia-noite vinham dois, e veio um.
test('de madrugada, a noite de ontem e os turnos de hoje são uma conta só', () => {
  const [daNoite, semFonte, deHoje] = [
    ['a', 'b', 'c', 'd'],
    ['e', 'f', 'g'],
    ['h', 'i'],
  ] as const
  // On the 10th this scale is a rest day for the seven of the night, so they can only be counted
  // through yesterday's turns.
  const escala = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', diaBase: ONTEM }
  const bateu = (funcionarioId: string, batidas: string) =>
    batidasDoTexto(batidas, ONTEM).map(batida => ({ ...batida, funcionarioId }))
  const { geral } = presencaAs('00:40', {
    funcionarios: [...daNoite, ...semFonte, ...deHoje].map(id => ({ id, nome: id, admissao: '2026-01-05' })) as never,
    escalas: [
      ...[...daNoite, ...semFonte].map(id => lotar(id, escala)),
      ...deHoje.map(id => lotar(id, { tipoJornada: '7x0', horaEntrada: '00:00', horaSaida: '06:00' })),
    ],
    turnos: [
      ...daNoite.map(id => publicado(id, NOITE)),
      ...semFonte.map(id => publicado(id, { ...NOITE, ...SEM_FONTE })),
    ],
    pontos: [...daNoite.flatMap(id => bateu(id, 'E18:55')), ...bateu('h', 'E23:57')],
  })
  // Four from the night plus "h" make 5 who punched; 4 + 3 + 2 make 9 expected, and 5 / 9 rounds
  // to 56. Folgas is 0 because the seven who rest today count in the night instead.
  expect(geral).toMatchObject({ bateram: 5, esperadosAteAgora: 9, semComoConfirmar: 3, folgas: 0, pct: 56 })
  const fatias = Object.values(faixasDaPresenca(geral))
  // The slices must add up to everyone expected, so nobody may fall into two of them or into none.
  expect(fatias.reduce((soma, fatia) => soma + fatia)).toBe(geral.esperados)
})

test('um posto sem ninguém lotado também aparece, quando tem um lugar em aberto', () => {
  // The 07:00–19:00 place is already running at 10:00, so the posto is listed with a vacancy and
  // no people.
  const { postosComLacuna, geral } = presencaAs('10:00', { escalas: [], vagas: [vagaDas('07:00–19:00')] })
  expect(postosComLacuna).toMatchObject([{ postoNome: 'Portaria', clienteNome: 'Hospital', vagas: 1, pessoas: [] }])
  // An open place has no person in it, so it adds nothing to those expected.
  expect(geral.esperados).toBe(0)
  // A posto outside the company is left out together with its vacancies, even though the summary
  // still brings them.
  const deOutra = { escalas: [], vagas: [vagaDas('07:00–19:00')], postoNaEmpresa: () => false }
  expect(presencaAs('10:00', deOutra).postosComLacuna).toEqual([])
})
