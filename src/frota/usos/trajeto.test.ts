/*
 * Checks how a vehicle use becomes a time window for its track, or a reason for having none, and
 * how location points are then filtered and labelled. Windows are built from inspection records
 * through montarUsos, so these cases also depend on its pairing.
 */
import { expect, it } from 'vitest'
import { lerVistoria } from '../regras/vistoria'
import { horaNoTrajeto, type JanelaDoTrajeto, janelaDoTrajeto, pontosDoTrajeto } from './trajeto'
import { montarUsos } from './usos'

const AGORA = Date.parse('2026-06-10T15:00:00Z')
const daAna = { veiculoId: 'c', motoristaUid: 'ana', motoristaNome: 'Ana' }
const saida = (em: string, dados = {}) => lerVistoria({ ...daAna, tipo: 'Retirada', em, ...dados }, 'r')
const volta = (em: string, dados = {}) => lerVistoria({ ...daAna, tipo: 'Devolução', em, ...dados }, 'd')
/**
 * Takes the newest use, since montarUsos sorts that way; abertas lists the pickups whose car is
 * still out.
 */
const janela = (vistorias: ReturnType<typeof saida>[], abertas: string[] = []) =>
  janelaDoTrajeto(montarUsos(vistorias, abertas)[0]!, AGORA)

it('o trajeto vai da retirada à devolução, ou até agora', () => {
  // Only 16 hours pass, yet two calendar days are touched, so the last day must be added apart
  // from the 24-hour steps.
  expect(janela([saida('2026-06-09T23:00:00Z')], ['r'])).toMatchObject({
    uid: 'ana',
    dias: ['2026-06-09', '2026-06-10'],
    fimMs: AGORA,
    aberto: true,
  })
  const longo = janela([saida('2026-05-01T12:00:00Z'), volta('2026-06-01T12:00:00Z')]) as JanelaDoTrajeto
  // A 31-day use is cut to 7 × 24 hours; counting both ends, that touches 8 days.
  expect(longo.dias).toHaveLength(8)
})

it.each([
  [[volta('2026-06-09T12:00:00Z', { retiradaId: 'x' })], 'não está no período'],
  [[saida('2026-06-09T12:00:00Z', { motoristaUid: '' })], 'não diz quem levou'],
  // A posição é a do telefone que ficou na portaria, ou de quem ronda com ele.
  [[saida('2026-06-09T12:00:00Z', { funcionarioId: '' })], 'no telefone do posto'],
  [[saida('2026-06-09T12:00:00Z')], 'ficou sem devolução'],
  [
    [saida('2026-06-09T12:00:00Z', { devolucaoId: 'd' }), volta('2026-06-08T12:00:00Z', { retiradaId: 'r' })],
    'antes da retirada',
  ],
])('sem janela, diz-se por quê (%#)', (vistorias, motivo) => {
  expect(janela(vistorias)).toEqual({ motivo: expect.stringContaining(motivo) })
})

it('só conta o que é da pessoa, do uso e de um lugar que existe', () => {
  const uso = janela([saida('2026-06-10T10:00:00Z')], ['r']) as JanelaDoTrajeto
  const ponto = (em: string, dados = {}) => ({ uid: 'ana', em: `2026-06-10T${em}:00Z`, lat: -22, lng: -43, ...dados })
  const achados = pontosDoTrajeto(
    [
      ponto('12:00'),
      ponto('10:00'),
      ponto('09:59'),
      ponto('11:00', { uid: 'bia' }),
      ponto('11:00', { lat: 91 }),
      ponto('11:00', { lat: 0, lng: 0 }),
    ],
    uso,
  )
  // Dropped are 09:59, a minute before the pickup, another person's point, latitude 91 and the 0,
  // 0 position; the rest come out in time order.
  expect(achados.map(({ em }) => em.slice(11, 16))).toEqual(['10:00', '12:00'])
})

// The expected hours are three behind the UTC input: 11:00 becomes 08:00.
it.each([
  ['09T11:00', '09T20:00', ['08:00', '17:00']],
  ['09T11:00', '10T20:00', ['09/06 08:00', '10/06 17:00']],
])('de %s a %s, a hora diz também o dia quando faz falta', (de, ate, horas) => {
  const pontos = [de, ate].map(em => ({ em: `2026-06-${em}:00Z` }))
  expect(pontos.map(({ em }) => horaNoTrajeto(pontos)(em))).toEqual(horas)
})
