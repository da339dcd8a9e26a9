/*
 * Checks the live night summary against two fixed clocks: two in the morning, when yesterday's
 * events are still running, and eleven at night, when today's event has begun and part of its team
 * has refused. Small builders make the events and attendance records, so each case states only
 * what changes.
 */
import { expect, test } from 'vitest'
import { indexarPresencasPorEvento } from '@/eventos/noite/contasDaNoite'
import type { Evento } from '@/eventos/tipos'
import type { PresencaDeEvento } from '@/eventos/tiposDaNoite'
import { noiteAoVivo } from './noiteAoVivo'

test('a noite de ontem ainda aberta conta depois da meia-noite, e só quem está escalado conta como chegado', () => {
  const evento = (id: string, data: string, escalados: string[], status = 'Ativo') =>
    ({
      id,
      data,
      status,
      nome: id,
      localNome: `Casa ${id}`,
      horaInicio: '22:00',
      vagas: [{ funcao: 'Segurança', quantidade: 3 }],
      escalados: escalados.map(prestadorId => ({ prestadorId, funcao: 'Segurança' })),
    }) as Evento
  // 01:00 UTC is 22:00 of the 9th at -03:00, just when the event starts.
  const presenca = (eventoId: string, prestadorId: string) =>
    ({
      id: `${eventoId} ${prestadorId}`,
      eventoId,
      prestadorId,
      funcao: 'Segurança',
      entradaEm: '2026-03-10T01:00:00Z',
      saidaEm: null,
    }) as PresencaDeEvento
  const { casas, dentroAgora } = noiteAoVivo(
    [
      evento('sem equipe', '2026-03-09', []),
      evento('ontem', '2026-03-09', ['a', 'b']),
      evento('cancelada', '2026-03-09', ['a'], 'Cancelado'),
      evento('hoje', '2026-03-10', ['a']),
    ],
    indexarPresencasPorEvento([presenca('ontem', 'a'), presenca('ontem', 'de fora')]),
    Date.parse('2026-03-10T02:00:00-03:00'),
    '2026-03-10',
  )
  // Both people with an open entry count here, including the one who is not on the roster; in the
  // list below that person does not raise the arrivals, which stay at 1.
  expect(dentroAgora).toBe(2)
  // The first house still waits for one person (2 - 1) and the second for none (0 - 0), which sets
  // the order. The cancelled event and the one starting at 22:00 today stay out.
  expect(casas.map(({ id, chegaram, esperados, vagas }) => [id, chegaram, esperados, vagas])).toEqual([
    ['ontem', 1, 2, 3],
    ['sem equipe', 0, 0, 3],
  ])

  const convidados = ['a', 'b', 'c', 'd', 'e'].map((prestadorId, i) => ({
    prestadorId,
    nome: prestadorId,
    funcao: 'Segurança',
    confirmacao: i < 2 ? ('recusado' as const) : ('confirmado' as const),
  }))
  // Two of the five refused, so 3 are expected.
  const comRecusas = { ...evento('hoje', '2026-03-10', []), escalados: convidados }
  const aMeiaNoite = Date.parse('2026-03-10T23:00:00-03:00')
  expect(noiteAoVivo([comRecusas], new Map(), aMeiaNoite, '2026-03-10').casas).toMatchObject([
    { chegaram: 0, esperados: 3 },
  ])
})
