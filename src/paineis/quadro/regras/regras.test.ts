/*
 * Checks the panel's calculation rules on fixed data: vacancies and their summaries, arrivals, and
 * the entries of a day. Instants are written in UTC while the expected days and hours are local,
 * which is what exercises the turn of the day.
 */
import { expect, test } from 'vitest'
import { resumosAGuardar } from '@/escalas/agenda/vagasDoQuadro'
import type { ResumoDasVagas } from '@/escalas/tipos'
import type { Ponto } from '@/ponto/tipos'
import { type ChegadaDaPessoa, resumoDaChegada } from './chegada'
import { entradasDoDia } from './entradasDoDia'
import { juntarResumos, resumoDasVagas, textoDaApuracao } from './vagas'

/**
 * Posts are out of order, with a tie and a zero, to show sorting and filtering at once. Doca comes
 * first with 3, Portaria and Jardim keep their input order at 1 each, and Garagem drops out. The
 * total of 5 is 1 + 3 + 0 + 1.
 */
const RESUMO: ResumoDasVagas = {
  id: '2026-03-11',
  data: '2026-03-11',
  porPosto: [
    { postoId: 'a', nome: 'Portaria', vagos: 1, horarios: [] },
    { postoId: 'b', nome: 'Doca', vagos: 3, horarios: [] },
    { postoId: 'c', nome: 'Garagem', vagos: 0, horarios: [] },
    { postoId: 'd', nome: 'Jardim', vagos: 1, horarios: [] },
  ],
  totalVagos: 5,
  em: '2026-03-10T21:00:00Z',
  email: { ok: false, motivo: 'sem-email' },
}

test('as vagas de amanhã: o total do servidor, ou o dos postos de uma empresa', () => {
  const todas = resumoDasVagas([RESUMO], '2026-03-11')
  expect([todas.vagas, todas.postos.map(({ nome }) => nome)]).toEqual([5, ['Doca', 'Portaria', 'Jardim']])
  // With a predicate the server's total is ignored and the remaining posts are summed: without
  // 'b', 1 + 1 = 2.
  expect(resumoDasVagas([RESUMO], '2026-03-11', ({ postoId }) => postoId !== 'b').vagas).toBe(2)
  expect(resumoDasVagas([RESUMO], '2026-03-12')).toMatchObject({ mostrar: false, vagas: 0, apuradoEm: null })
})

test('o resumo de cada posto só conta para quem não recebe o de todos', () => {
  const porPosto = resumosAGuardar(RESUMO)
  expect(juntarResumos(porPosto)).toEqual([RESUMO])
  // The slice leaves out the whole-day summary, so the two single-post ones are merged and their
  // total is recomputed: 1 + 3 = 4.
  expect(juntarResumos(porPosto.slice(1, 3))).toMatchObject([{ totalVagos: 4, porPosto: RESUMO.porPosto.slice(0, 2) }])
  expect(juntarResumos([])).toEqual([])
})

test.each([
  [{ ok: true }, null],
  [
    { ok: false, motivo: 'sem-email' },
    'Este resumo não foi enviado a ninguém — falta cadastrar o endereço em Escalas.',
  ],
  [{ ok: false }, 'O e-mail deste resumo não saiu (motivo não registrado).'],
])('do e-mail %o diz-se %s', (email, aviso) =>
  expect(resumoDasVagas([{ ...RESUMO, email }], RESUMO.data).avisoDeEmail).toBe(aviso),
)

// 01:00 em UTC ainda é a noite da véspera em São Paulo.
test.each([
  ['2026-03-11T01:00:00Z', 'apurado hoje às 22:00'],
  ['2026-03-10T02:00:00Z', 'apurado ontem às 23:00'],
  ['2026-03-08T15:05:00Z', 'apurado em 08/03/2026 às 12:05'],
  ['', null],
  ['um dia destes', null],
])('%s: %s', (instante, texto) => expect(textoDaApuracao(instante, Date.parse('2026-03-11T02:30:00Z'))).toBe(texto))

/**
 * The id repeats the status, so two people may share one; the summary counts rows and doesn't
 * merge them.
 */
const pessoa = (status: ChegadaDaPessoa['status'], resto: Partial<ChegadaDaPessoa> = {}): ChegadaDaPessoa => ({
  funcionarioId: status,
  nome: status,
  posto: 'Portaria',
  atrasoMin: 0,
  temHorario: true,
  trabalhaHoje: true,
  status,
  ...resto,
})

test('na chegada só conta quem já devia ter chegado e hoje se espera: nem a quem cobrem, nem quem é da noite de ontem', () => {
  const resumo = resumoDaChegada([
    pessoa('presente', { horaEntrada: '08:00' }),
    pessoa('neutro'),
    pessoa('atestado'),
    pessoa('abono'),
    pessoa('folga', { trabalhaHoje: false }),
    pessoa('atraso', { atrasoMin: 9.6, horaEntrada: '08:10' }),
    pessoa('atraso', { atrasoMin: 40 }),
    pessoa('falta', { atrasoMin: 120 }),
    pessoa('neutro', { lugar: { postoId: null, nota: 'Coberto por Rosa' } }),
    pessoa('falta', { atrasoMin: 300, lugar: { postoId: 'p', ocupado: false, deOntem: true } }),
    pessoa('neutro', { lugar: { postoId: 'p', porSaber: true, ocupado: null } }),
    pessoa('neutro', { lugar: { postoId: 'p', porSaber: true, ocupado: null, deOntem: true } }),
    // Está lá desde ontem, e volta hoje à noite.
    pessoa('neutro', { lugar: { postoId: 'p', ocupado: true, deOntem: true } }),
  ])
  // Seven people remain after the exclusions. Two of them have neither an entry time nor a doubt
  // about their place, so they are still to come, which leaves five due. On time is what is left
  // over: 5 - 2 late - 1 absent - 1 unconfirmed = 1.
  expect(resumo).toMatchObject({ esperados: 5, noHorario: 1, semComoConfirmar: 1, porChegar: 2, semHorario: 0 })
  // Longest delay first, after rounding 9.6 to 10.
  expect(resumo.atrasados.map(({ atrasoMin }) => atrasoMin)).toEqual([40, 10])
  expect(resumo.faltando).toMatchObject([{ estado: 'nao-apareceu' }])
})

test('a lista da chegada se corta sem mudar a conta, e diz quem ficou fora dela', () => {
  const semHora = { temHorario: false }
  const resumo = resumoDaChegada(
    [
      pessoa('atraso', { atrasoMin: 5 }),
      pessoa('atraso', { atrasoMin: 30 }),
      ...Array.from({ length: 3 }, () => pessoa('presente', semHora)),
    ],
    1,
  )
  // The counts are taken before the cut: 2 expected - 2 late = 0 on time, even though the limit
  // lists one of them. The three without a schedule stay out of both numbers.
  expect(resumo).toMatchObject({ atrasados: [{ atrasoMin: 30 }], noHorario: 0, esperados: 2 })
  expect(resumo.textoDaCobertura).toBe('3 pessoas não têm horário de entrada cadastrado e não entra nesta conta')
})

test('as entradas do dia, com as das nove da noite em diante e sem as da véspera', () => {
  const bater = (id: string, data: string, resto: Partial<Ponto> = {}): Ponto => ({
    id,
    funcionarioId: id,
    tipo: 'Entrada',
    data,
    ...resto,
  })
  // In local time 'ontem' falls at 23:59 on the 9th and is dropped, while 'a' and 'b' fall at
  // 22:00 on the 10th and stay. 'alheia' goes because its id is not among the visible ones.
  const entradas = entradasDoDia(
    [
      bater('ontem', '2026-03-10T02:59:00Z'),
      bater('b', '2026-03-11T01:00:00Z', { geolocalizacao: 'Fora do Raio', postoId: 'p' }),
      bater('a', '2026-03-11T01:00:00Z', { funcionarioNome: 'Ana' }),
      bater('cedo', '2026-03-10T11:00:00Z', { foraDoLocal: true }),
      bater('saida', '2026-03-10T11:00:00Z', { tipo: 'Saída' }),
      bater('tirada', '2026-03-10T11:00:00Z', { desconsiderada: { por: 'x', em: 'x' } }),
      bater('alheia', '2026-03-10T11:00:00Z'),
    ],
    '2026-03-10',
    {
      idsVisiveis: new Set(['ontem', 'a', 'b', 'cedo', 'saida', 'tirada']),
      nomeDe: id => (id === 'b' ? 'Bia' : undefined),
      postoDe: id => `Posto ${id}`,
    },
  )
  // Ana precedes Bia although she was given later: the instants tie and 'a' sorts before 'b'. The
  // last row has neither a stored name nor one from the lookup, so it gets the fallback text.
  expect(entradas.map(({ nome, hora, posto, foraDaCerca }) => [nome, hora, posto, foraDaCerca])).toEqual([
    ['Ana', '22:00', '', false],
    ['Bia', '22:00', 'Posto p', true],
    ['colaborador removido', '08:00', '', true],
  ])
})
