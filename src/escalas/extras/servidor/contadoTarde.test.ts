/*
 * Plays out one week of five day shifts on the test server and checks which days a freelancer is
 * paid for when facts about the Wednesday are told late. The helpers build lists of writes, gravar
 * applies them in order and waits for the triggers, and diasPagos turns the resulting extras into
 * short strings to compare with where the clock saw the person. The faked date is part of the
 * input, so in the main table it moves from before the week to the Friday night and then to ten
 * days later. The tests share one database, which is why people and posts get ids of their own.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { horasDoTurno, idDoTurno } from '../../agenda/turno'
import type { Extra } from '../../tipos'
import { porConferir } from '../extra'

/*
 * O que aconteceu a um freelancer lotado numa quarta-feira só se conta quase duas semanas depois: no fim, recebe os dias em que
 * trabalhou, e só eles, como se se tivesse contado a tempo.
 */

vi.useFakeTimers({ toFake: ['Date'] })
const em = (dia: Dia, hora = '12:00') => vi.setSystemTime(new Date(`${dia}T${hora}:00-03:00`))
// Set before the server opens, so that it starts from the faked date. Noon at -03:00 is 15:00 UTC,
// the same calendar day in both zones.
em('2026-12-11')
const { banco, gatilhos, rotinas } = await abrirServidorDosTestes()
afterAll(() => void vi.useRealTimers())
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

const [SEGUNDA, QUARTA] = ['2026-12-14', '2026-12-16']
const DIAS = [0, 1, 2, 3, 4].map(n => somarDias(SEGUNDA, n))

type Escrita = [caminho: string, dados: object]
type Contar = (quem: string) => Escrita[]

/**
 * Merges, so a field left out keeps its old value and has to be undone with a null or an empty
 * list, as voltar and deDia do. The triggers are awaited once, after the last write.
 */
async function gravar(...escritas: Escrita[]) {
  for (const [caminho, dados] of escritas) await banco.mesclar(`${RAIZ}/${caminho}`, dados)
  await gatilhos.esperar()
}

const estarEm =
  (posto: 'A' | 'B' | 'C'): Contar =>
  quem => [[`escalas/${quem}`, { postoId: `${posto}-${quem}`, postoNome: posto, valeDesde: QUARTA }]]
const noPosto =
  (mudanca: object): Contar =>
  quem => [[`postos/A-${quem}`, mudanca]]
/**
 * Applies to the whole organisation, whoever is passed. Called with no days it writes an empty
 * list, which is how each case below clears the holiday an earlier one left.
 */
const feriados =
  (...feriadosExtras: Dia[]): Contar =>
  () => [['config/dp', { feriadosExtras }]]
const FECHA = noPosto({ fechaNoFeriado: true, valeDesde: 'sempre' })
const DE_DIA = { horaEntrada: '07:00', horaSaida: '19:00' }
/**
 * The new hours carry no start date of their own. The earlier 07:00–19:00 is kept in
 * jornadasAnteriores up to the Tuesday, so the night hours apply from the Wednesday on.
 */
const deNoite: Contar = quem => {
  const jornadasAnteriores = [{ ate: somarDias(QUARTA, -1), tipoJornada: 'Freelancer', ...DE_DIA }]
  return [[`escalas/${quem}`, { horaEntrada: '19:00', horaSaida: '07:00', jornadasAnteriores }]]
}
const deDia: Contar = quem => [[`escalas/${quem}`, { ...DE_DIA, jornadasAnteriores: [] }]]

const sairDaqui: Contar = quem => [
  [`escalas/${quem}`, { status: 'Inativo', alteracaoDaEscala: { encerradaEm: QUARTA } }],
]
const voltar: Contar = quem => [[`escalas/${quem}`, { status: 'Ativo', alteracaoDaEscala: { encerradaEm: null } }]]

const lotar: Contar = quem => [
  ...['A', 'B', 'C'].map((nome): Escrita => [`postos/${nome}-${quem}`, { nome, status: 'Ativo' }]),
  [`funcionarios/${quem}`, { nome: quem, vinculo: 'Freelancer', cargo: 'Porteiro', status: 'Ativo' }],
  [
    `escalas/${quem}`,
    { funcionarioId: quem, postoId: `A-${quem}`, status: 'Ativo', tipoJornada: 'Freelancer', ...DE_DIA },
  ],
]
const publicar = (quem: string, estado: string) =>
  DIAS.map((data): Escrita => {
    const postoId = `A-${quem}`
    const turno = { postoId, data, funcionarioId: quem, horario: '07:00–19:00', estado }
    return [`turnos/${idDoTurno(postoId, data, quem)}`, turno]
  })
/** O que o relógio do posto sabe de cada dia. */
const trabalhar = (quem: string, esteve: readonly string[]) =>
  esteve.flatMap((onde, i): Escrita[] => {
    // 'A 07:00' splits into post A and the hour. An empty string gives no hour, so the date below
    // is invalid, and it must not reach toISOString, which would throw; the check on hora sees to
    // that.
    const [posto, hora] = onde.split(' ')
    const data = new Date(`${DIAS[i]}T${hora}:00-03:00`)
    const batida = { funcionarioId: quem, tipo: 'Entrada', metodo: 'facial', postoId: `${posto}-${quem}` }
    return hora ? [[`pontos/${quem}-${i}`, { ...batida, data: data.toISOString() }]] : []
  })
/**
 * Whatever is not cancelled counts as paid, also an extra still without a value, since no prices
 * are set here. A day comes out as date, first letter of the post id and entry time, sorted
 * because the query promises no order.
 */
async function diasPagos(quem: string) {
  const extras = await banco.buscar<Extra>(`${RAIZ}/extras`, { filtros: [['funcionarioId', '==', quem]] })
  const pagos = extras.filter(({ status }) => status !== 'cancelado')
  return pagos.map(({ data, postoId, horario }) => `${data} ${postoId[0]} ${horasDoTurno(horario).entrada}`).sort()
}
const emCadaDia = (esteve: readonly string[]) => esteve.flatMap((onde, i) => (onde ? `${DIAS[i]} ${onde}` : []))

const SEMPRE_EM_A = ['A 07:00', 'A 07:00', 'A 07:00', 'A 07:00', 'A 07:00']
const EM_B = ['A 07:00', 'A 07:00', 'B 07:00', 'B 07:00', 'B 07:00']
const ATE_TERCA = ['A 07:00', 'A 07:00', '', '', '']
const PONTE = ['A 07:00', 'A 07:00', '', 'A 07:00', 'A 07:00']

// The last column plays two parts: it is where the clock saw the person and also the days that
// must be paid. The middle one is what gets told afterwards, in that order.
test.each<[string, Contar[], string[]]>([
  ['passou a outro posto', [estarEm('B')], EM_B],
  ['passou a outro posto, e primeiro disse-se um errado', [estarEm('C'), estarEm('B')], EM_B],
  ['não passou, afinal', [estarEm('B'), estarEm('A')], SEMPRE_EM_A],
  ['disse-se que não passou, mas o relógio do outro posto diz que sim', [estarEm('B'), estarEm('A')], EM_B],
  ['foi ponte, e o posto fecha', [FECHA, feriados(QUARTA)], PONTE],
  ['foi ponte, e só depois se corrigiu que o posto fecha', [feriados(QUARTA), FECHA], PONTE],
  ['não foi ponte, afinal', [FECHA, feriados(QUARTA), feriados()], SEMPRE_EM_A],
  ['o posto fechou com o contrato', [noPosto({ fechaEm: QUARTA })], ATE_TERCA],
  ['voltou-se atrás no fim do contrato', [QUARTA, null].map(fechaEm => noPosto({ fechaEm })), SEMPRE_EM_A],
  ['o posto fechou', [noPosto({ status: 'Inativo', valeDesde: QUARTA })], ATE_TERCA],
  ['não fechou, afinal', ['Inativo', 'Ativo'].map(status => noPosto({ status, valeDesde: QUARTA })), SEMPRE_EM_A],
  [
    'passou à noite de outro posto',
    [quem => [[`escalas/${quem}`, { ...estarEm('B')(quem)[0]![1], ...deNoite(quem)[0]![1] }]]],
    ['A 07:00', 'A 07:00', 'B 19:00', 'B 19:00', 'B 19:00'],
  ],
  ['não passou à noite, afinal', [deNoite, deDia], SEMPRE_EM_A],
  ['passou à noite', [deNoite], ['A 07:00', 'A 07:00', 'A 19:00', 'A 19:00', 'A 19:00']],
])('%s', async (caso, acontece, esteve) => {
  // Each case runs for someone who never answered and for someone who confirmed, and both must end
  // up with the same pay. The ids drop spaces, punctuation and accented letters: 'não passou,
  // afinal' gives 'nopassouafinal'.
  const pessoas = ['publicado', 'confirmado'].map(estado => [`${estado}-${caso.replace(/\W/g, '')}`, estado] as const)
  em('2026-12-11')
  for (const [quem, estado] of pessoas)
    await gravar(...feriados()(quem), ...lotar(quem), ...publicar(quem, estado), ...trabalhar(quem, esteve))
  // Late enough on the Friday for the last punch of the week, at 19:00 in the night cases, to have
  // happened already.
  em('2026-12-18', '23:00')
  await rotinas.rodar('extrasDeQuemAfinalVeio', AMBIENTE_DE_TESTE, new Date())
  em('2026-12-28')
  for (const contar of acontece) for (const [quem] of pessoas) await gravar(...contar(quem))
  for (const [quem] of pessoas) expect(await diasPagos(quem), quem).toEqual(emCadaDia(esteve))
})

test('a semana que só se publica depois de passar também se paga a quem veio', async () => {
  em('2026-12-28')
  // The punches are in place before the shifts exist, and no routine runs here: publishing alone
  // has to find them. The Wednesday without a punch stays unpaid.
  await gravar(...lotar('esquecido'), ...trabalhar('esquecido', PONTE), ...publicar('esquecido', 'publicado'))
  expect(await diasPagos('esquecido')).toEqual(emCadaDia(PONTE))
})

const diasAConferir = async (quem: string) => {
  const extras = await banco.buscar<Extra>(`${RAIZ}/extras`, { filtros: [['funcionarioId', '==', quem]] })
  return extras.flatMap(extra => (porConferir(extra) ? extra.data : [])).sort()
}

test('entre dois postos sem relógio, o que aceitou no de antes paga-se, e pede que se confira, até algo a mostrar no novo', async () => {
  const quem = 'sem-relogio'
  em('2026-12-11')
  await gravar(...lotar(quem), ...publicar(quem, 'confirmado'))
  em('2026-12-28')
  await gravar(...estarEm('B')(quem))
  // Nothing was recorded at either post, so the confirmed days at A are still paid. Wednesday to
  // Friday are flagged because the person was by then posted to B.
  expect([await diasPagos(quem), await diasAConferir(quem)]).toEqual([emCadaDia(SEMPRE_EM_A), DIAS.slice(2)])

  // Publicado depois no posto novo, recebe-o só nesse, quando a central diz que lá esteve.
  const [, , quarta, quinta, sexta] = DIAS as [Dia, Dia, Dia, Dia, Dia]
  const noNovo = `turnos/${idDoTurno(`B-${quem}`, quarta, quem)}`
  const turno = { postoId: `B-${quem}`, data: quarta, funcionarioId: quem, horario: '07:00–19:00' }
  await gravar([noNovo, { ...turno, estado: 'publicado' }])
  expect(await diasPagos(quem)).toEqual(emCadaDia(SEMPRE_EM_A))
  // Being published at B changed nothing. A presence marked there does: the two Wednesday shifts
  // have the same hours, so the one at A is cancelled and the day is paid once.
  await gravar([noNovo, { presencaManual: 'agora' }])
  expect(await diasPagos(quem)).toEqual(emCadaDia(['A 07:00', 'A 07:00', 'B 07:00', 'A 07:00', 'A 07:00']))

  // A batida que o DP lhe digita no novo leva o dia com ela.
  const digitada = { funcionarioId: quem, tipo: 'Entrada', metodo: 'manual', postoId: `B-${quem}` }
  await gravar([`pontos/${quem}`, { ...digitada, data: `${quinta}T10:00:00.000Z` }])
  expect(await diasPagos(quem)).toEqual(emCadaDia(['A 07:00', 'A 07:00', 'B 07:00', 'B 07:00', 'A 07:00']))
  expect(await diasAConferir(quem)).toEqual([sexta])
})

test('do que aceitou para depois do último dia no posto, paga-se o que nada desmente, e pede-se que se confira; desfeita a saída, já não', async () => {
  em('2026-12-11')
  const ATE_QUARTA = ['A 07:00', 'A 07:00', 'A 07:00', '', '']
  for (const estado of ['publicado', 'confirmado'])
    await gravar(...lotar(estado), ...publicar(estado, estado), ...trabalhar(estado, ATE_QUARTA))
  em('2026-12-18', '23:00')
  await rotinas.rodar('extrasDeQuemAfinalVeio', AMBIENTE_DE_TESTE, new Date())
  em('2026-12-28')
  for (const quem of ['publicado', 'confirmado']) await gravar(...sairDaqui(quem))
  expect([await diasPagos('publicado'), await diasAConferir('publicado')]).toEqual([emCadaDia(ATE_QUARTA), []])
  // Wednesday is still within the posting. Having confirmed keeps Thursday and Friday payable but
  // flagged, while the person who never answered gets just the days with a punch.
  expect([await diasPagos('confirmado'), await diasAConferir('confirmado')]).toEqual([
    emCadaDia(SEMPRE_EM_A),
    DIAS.slice(3),
  ])
  // A falta que se lança, essa, sabe-se.
  await gravar(['ocorrencias/falta', { funcionarioId: 'confirmado', status: 'Falta', data: DIAS[4] }])
  // This absence names no post, but the person has one shift that Friday, so it can only mean that
  // one.
  expect(await diasPagos('confirmado')).toHaveLength(4)
  await gravar(...voltar('confirmado'))
  expect(await diasAConferir('confirmado')).toEqual([])
})
