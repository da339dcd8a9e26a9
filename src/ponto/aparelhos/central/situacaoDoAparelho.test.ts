/*
 * Checks the boundaries of device status, relative time text, outdated-version detection and
 * clean-up against a fixed clock, so results do not depend on when the tests run.
 */
import { expect, test } from 'vitest'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { haQuantoTempo } from '../tempo'
import { cascaAtrasada, estaSumido, situacaoDoAparelho } from './situacaoDoAparelho'

const AGORA = Date.parse('2026-03-10T22:30:00-03:00')
const ha = (minutos: number) => new Date(AGORA - minutos * 60_000).toISOString()

// An exit at the same instant as the last access counts as an exit; an access one minute later
// overrides it. Ten minutes is still connected, 10.1 is not.
test.each<[Partial<Aparelho>, string]>([
  [{ bloqueado: true, ultimoAcesso: ha(0) }, 'Bloqueado'],
  [{ ultimoAcesso: ha(5), sessaoEncerradaEm: ha(5), sessaoEncerradaPor: 'saiu' }, 'Saiu'],
  [{ sessaoEncerradaEm: ha(5), sessaoEncerradaPor: 'fechou' }, 'Fechou o navegador'],
  [{ ultimoAcesso: ha(10), sessaoEncerradaEm: ha(11) }, 'Conectado'],
  [{ ultimoAcesso: ha(10.1) }, 'Sem sinal'],
  [{}, 'Sem sinal'],
])('%o está "%s"', (aparelho, rotulo) => expect(situacaoDoAparelho(aparelho, AGORA).rotulo).toBe(rotulo))

// Back from 22:30, 22 hours reach 00:30 the same day and 23 hours reach 23:30 the day before: the
// calendar day decides the wording, not a 24-hour span.
test.each([
  [1, 'agora'],
  [59, 'há 59 min'],
  [22 * 60, 'há 22 h'],
  [23 * 60, 'ontem 23:30'],
  [3 * 1440, '07/03 22:30'],
  [70 * 1440, '30/12/2025'],
])('%i minutos atrás: %s', (minutos, texto) => expect(haQuantoTempo(ha(minutos), AGORA)).toBe(texto))

test.each([
  ['2.4 (57)', false],
  ['2.3 (56)', true],
  ['app (versão antiga)', true],
  ['navegador', false],
])('"%s" diante da compilação 57: atrasado? %s', (versaoApp, atrasada) => {
  expect(cascaAtrasada({ versaoApp }, { versionCode: 57 })).toBe(atrasada)
  expect(cascaAtrasada({ versaoApp }, null)).toBe(false)
})

test('a limpeza poupa o bloqueado e o que deu qualquer notícia no último mês', () => {
  const antigo = { ultimoAcesso: ha(31 * 1440) }
  // The third device was last used 31 days ago but signed out 29 days ago, and the newer date
  // spares it.
  const casos = [antigo, { ...antigo, bloqueado: true }, { ...antigo, sessaoEncerradaEm: ha(29 * 1440) }]
  expect(casos.map(aparelho => estaSumido(aparelho, AGORA))).toEqual([true, false, false])
})
