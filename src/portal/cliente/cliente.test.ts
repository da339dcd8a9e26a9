/*
 * Checks the pure functions behind the client's portal, with no screen or server involved. The
 * tables pin the limits where a text or a colour changes; the other tests pin what is left out or
 * counted once: repeated checkpoints, stays at unknown points, nights from before a change of
 * client.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { expect, test } from 'vitest'
import { diasDoCliente } from '@/rondas/programar/rondaProgramacao'
import type { Ronda } from '@/rondas/tipos'
import {
  corDaPessoa,
  corDoTempoSemNoticia,
  falhaDaMovimentacao,
  minutosSemNoticia,
  textoDoLugar,
} from './equipe/textosDaEquipe'
import { andamentoDaVolta, passagensDasEstadas } from './rondas/voltas'

test.each([
  [{ noPosto: false, distanciaM: 999 }, '999 m do posto'],
  [{ noPosto: false, distanciaM: 1000 }, '1.0 km do posto'],
  [{ noPosto: true }, 'no posto'],
  [{}, ''],
])('onde está quem tem %j', (pessoa, texto) => expect(textoDoLugar(pessoa)).toBe(texto))

// Each row sits next to a limit: 5 minutes is still green, 6 is amber, 16 is red. The -10 row is a
// position stamped ten minutes ahead of the clock, which must read as 0 and not as a negative age.
test.each([
  [-10, 0, '#059669'],
  [5, 5, '#059669'],
  [6, 6, '#d97706'],
  [16, 16, '#dc2626'],
])('uma posição de há %i minutos', (ha, minutos, cor) => {
  const agora = Date.parse('2026-11-30T12:00:00Z')
  const em = new Date(agora - ha * 60_000).toISOString()
  const lidos = minutosSemNoticia({ em }, agora)
  expect([lidos, corDoTempoSemNoticia(lidos)]).toEqual([minutos, cor])
  // At the post the colour stays green even for the 16-minute row.
  expect(corDaPessoa({ em, noPosto: true }, agora)).toBe('#059669')
})

test('a recusa do servidor se lê como ele a escreveu; a falha dele, não', () => {
  expect(falhaDaMovimentacao(new ErroDaNuvem('failed-precondition', 'Escolha até 7 dias.'))).toBe('Escolha até 7 dias.')
  for (const erro of [new ErroDaNuvem('internal', 'Quebrou.'), new Error('Deadline exceeded'), new Error(''), null])
    expect(falhaDaMovimentacao(erro)).toMatch(/^Não consegui montar a movimentação agora/)
})

test('dois registros do mesmo ponto contam um, e a ronda sem pontos não divide por zero', () => {
  const passagem = (checkpointId: string) => ({ checkpointId, nome: '', em: '', lat: 0, lng: 0, distanciaM: 0 })
  const passagens = ['a', 'a', 'b'].map(passagem)
  // The records a, a, b give two distinct points out of 4, hence 50%.
  expect(andamentoDaVolta({ passagens, totalCheckpoints: 4 }, [])).toEqual({ passados: 2, total: 4, pct: 50 })
  // With neither a total nor a list of points, the total falls back to 1.
  expect(andamentoDaVolta({ passagens: [] }, [])).toEqual({ passados: 0, total: 1, pct: 0 })
})

test('a estada num ponto que já não existe fica de fora', () => {
  const estada = { primeiraEm: Date.parse('2026-11-30T22:00:00Z'), minutos: 40 }
  const pontos = [{ id: 'p', nome: 'Praça' }]
  expect(
    passagensDasEstadas(pontos, [
      { ...estada, nome: 'Praça' },
      { ...estada, nome: 'Antigo' },
    ]),
  ).toEqual([{ checkpointId: 'p', nome: 'Praça', em: '2026-11-30T22:00:00.000Z', minutos: 40 }])
})

test('as noites de quando a ronda era de outro cliente não se mostram descobertas ao de agora', () => {
  const anteriores = [
    { campo: 'clienteId', ate: '2026-11-20', valor: null },
    { campo: 'postoId', ate: '2026-11-29', valor: null },
  ]
  // The clienteId entry runs up to the 20th, so that day drops out and the 21st stays. The postoId
  // entry covers both days and removes neither: a change of post is not a change of client.
  const dias = ['2026-11-21', '2026-11-20']
  const daRonda = (antes: object) => diasDoCliente({ clienteId: 'c', ...antes } as Ronda, 'c', dias)
  expect([{ anteriores }, {}].map(daRonda)).toEqual([['2026-11-21'], dias])
})
