/*
 * Checks recortarVisitas against a December in which posts close, change client and change
 * company. `ver` turns each covered post into a line with its client and its number of days, so
 * one comparison proves both the trimmed executions and the list of posts.
 */
import { expect, test } from 'vitest'
import type { Dia } from '@/data/calendario/dias'
import type { VisitaAoPosto } from '../../visitar/tipos'
import { recortarVisitas } from './recorteDasVisitas'

const ATE = '2026-12-31'
const dia = (n: number): Dia => `2026-12-${String(n).padStart(2, '0')}`
const visita = (postoId: string, chegou = true): VisitaAoPosto => ({
  postoId,
  chegadaEm: chegou ? '2026-12-01T12:00:00Z' : null,
  saidaEm: null,
  obrigacoes: [],
})
/** Todos os dias de dezembro, os mesmos postos; ao portão, até ao dia em que fechou. */
const execucoes = Array.from({ length: 31 }, (_, i) => ({
  data: dia(i + 1),
  visitas: [visita('passou'), visita('fica'), ...(i < 22 ? [visita('portao')] : []), visita('nunca', false)],
}))
/**
 * `ate` is the last day on which the old value held: client 'a' until day 14 leaves 14 visits to
 * 'a' and 17 to the next client.
 */
const passaram = (campo: string, ate: number, valor: unknown) => [{ campo, ate: dia(ate), valor }]
/**
 * 'nunca' is inactive and has no arrival, so it must be missing from the covered posts even with
 * no filter.
 */
const postos = [
  { id: 'portao', nome: 'Portão', clienteId: 'a', status: 'Inativo', anteriores: passaram('status', 22, 'Ativo') },
  { id: 'passou', nome: 'Doca', clienteId: 'b', contratoId: 'k', anteriores: passaram('clienteId', 14, 'a') },
  { id: 'fica', nome: 'Pátio', clienteId: 'c' },
  { id: 'nunca', nome: 'Guarita', clienteId: 'c', status: 'Inativo' },
]
/**
 * 'k' belonged to 'e1' until day 9, but its post only reached client 'b' on day 15. Asking for
 * both therefore matches no day.
 */
const contratos = [
  { id: 'k', clienteId: 'b', empresaId: 'e2', anteriores: passaram('empresaId', 9, 'e1') },
  { id: 'kc', clienteId: 'c', empresaId: 'e1' },
]

function ver(recorte: { clienteId?: string; empresaId?: string }, seus: typeof postos = postos) {
  const doMes = { postos: seus, contratos, clienteId: '', empresaId: '', ate: ATE, ...recorte }
  const { execucoes: feitas, cobertos } = recortarVisitas(execucoes, doMes)
  // Each execution is one day, so this counts days with the post, not arrivals.
  const visitas = (postoId: string) =>
    feitas.filter(({ visitas: delas }) => delas.some(dela => dela.postoId === postoId)).length
  return cobertos.map(({ id, clienteId }) => `${id} de ${clienteId}: ${visitas(id)}`)
}

test.each([
  ['todos', {}, ['portao de a: 22', 'passou de b: 31', 'fica de c: 31']],
  [
    'o cliente do portão que fechou, e da doca até ao dia 14',
    { clienteId: 'a' },
    ['portao de a: 22', 'passou de a: 14'],
  ],
  ['o cliente que tem a doca desde o dia 15', { clienteId: 'b' }, ['passou de b: 17']],
  ['a empresa que teve o contrato da doca até ao dia 9', { empresaId: 'e1', clienteId: 'b' }, []],
  ['a empresa que o tem agora', { empresaId: 'e2', clienteId: 'b' }, ['passou de b: 17']],
] as const)('as visitas de dezembro são de quem tinha o posto em cada dia: %s', (_, recorte, esperadas) => {
  expect(ver(recorte)).toEqual(esperadas)
})

test('quem só cuida do cliente de antes não vê como dele os dias que já são de outro', () => {
  // There is no current clienteId here, so the post matches 'a' only until day 14 and must be
  // covered through its last visit, not through the end of the period.
  const deAntes = {
    id: 'passou',
    nome: 'Doca',
    status: 'Inativo',
    anteriores: [...passaram('clienteId', 14, 'a'), ...passaram('status', 14, 'Ativo')],
  }
  expect(ver({ clienteId: 'a' }, [deAntes] as never)).toEqual(['passou de a: 14'])
})
