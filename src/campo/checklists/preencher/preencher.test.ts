// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { linhasDoCarimbo } from '../camera/carimbo'
import { emPaisagem } from '../camera/emPaisagem'
import { textoDoQrDoLocal } from '../qrDoLocal'
import { recusaDoQr } from './ConfirmarLocal'
import { abrirRascunho, chaveDoRascunho, guardarRascunho } from './rascunho'
import { fraseDasFotosPendentes } from './usePreenchimento'

// Drafts live in localStorage, and one left by an earlier test would break the count of zero
// below.
beforeEach(() => localStorage.clear())

const HORA = 3_600_000
/**
 * 11:00 UTC, which the stamp tests expect to read as 08:00 local time.
 */
const INICIO = Date.parse('2026-09-14T11:00:00Z')
const AQUI = { orgId: 'alfa', modeloId: 'm1', uid: 'ana', postoId: 'p1', visitaExecId: 'rota' }
const rascunho = {
  execId: 'e1',
  inicioEm: new Date(INICIO).toISOString(),
  respostas: { a: { marca: 'conforme' as const } },
}

test('o que ficou a meio volta só a quem o começou, no mesmo posto e na mesma rota, por 18 horas', () => {
  const chave = chaveDoRascunho(AQUI)
  guardarRascunho(chave, rascunho)
  // One hour inside the 18-hour limit, so the draft comes back whole.
  expect(abrirRascunho(chave, INICIO + 17 * HORA)).toEqual(rascunho)
  // Each case changes a single part of the key, showing that every one of those parts separates
  // drafts.
  for (const outro of [{ postoId: 'p2' }, { uid: 'bia' }, { visitaExecId: 'outra' }, { modeloId: 'm2' }])
    expect(abrirRascunho(chaveDoRascunho({ ...AQUI, ...outro }), INICIO)).toBeNull()
  // Também ao abrir outro checklist, o vencido sai do aparelho.
  expect(abrirRascunho(chaveDoRascunho({ ...AQUI, modeloId: 'm2' }), INICIO + 19 * HORA)).toBeNull()
  // Opening the draft of m2 at 19 hours also swept away the expired one of m1, although its own
  // key was never asked for.
  expect(localStorage).toHaveLength(0)
})

// Three ways to be unusable: an execId that is not text, no map of answers, and text that is not
// JSON. Each must give null instead of throwing.
test.each([['{"execId":3,"respostas":{}}'], ['{"execId":"e"}'], ['x']])(
  'o rascunho estragado %s não vale',
  guardado => {
    // Written directly, with the same prefix rascunho.ts uses; if the prefixes differed, the test
    // would pass without reading the damaged text.
    localStorage.setItem(`tarvo-checklist-rascunho:${chaveDoRascunho(AQUI)}`, guardado)
    expect(abrirRascunho(chaveDoRascunho(AQUI), INICIO)).toBeNull()
  },
)

test.each([
  ['https://frota.example/carro', 'Este QR não é de um checklist. Procure a placa do local.'],
  [textoDoQrDoLocal({ orgId: 'beta', modeloId: 'm1', prova: 'x' }), 'Este QR é de outra empresa.'],
  [
    textoDoQrDoLocal({ orgId: 'alfa', modeloId: 'm2', prova: 'x' }),
    'Este QR é de outro checklist — confira se está no local certo.',
  ],
  [textoDoQrDoLocal({ orgId: 'alfa', modeloId: 'm1', prova: 'x' }), ''],
])('o QR "%s" responde "%s"', (texto, resposta) => {
  // An empty answer means the QR is accepted. The organisation and the model must both match.
  expect(recusaDoQr(texto, { orgId: 'alfa', modeloId: 'm1' })).toBe(resposta)
})

test('o carimbo diz quando, onde e a posição que se conhece', () => {
  const geo = { lat: -22.9068, lng: -43.17289, precisaoM: 11.6 }
  // The place is trimmed, coordinates get five decimals with a comma, and the precision of 11.6 is
  // rounded to 12.
  expect(linhasDoCarimbo(INICIO, ' Portaria ', geo)).toEqual([
    '14/09/2026 08:00 · Portaria',
    '-22,90680  -43,17289 (±12 m)',
  ])
  // An unreadable time and a latitude that is not a number are left out, and the rest of the stamp
  // still appears.
  expect(linhasDoCarimbo('ilegível', 'Portaria', { lat: Number.NaN, lng: 1 })).toEqual(['Portaria'])
  expect(linhasDoCarimbo(INICIO, '', null)).toEqual(['14/09/2026 08:00'])
  expect(linhasDoCarimbo(INICIO, 'Muro', null, true)).toEqual(['14/09/2026 08:00:00 · Muro'])
})

test('o telefone só muda de posição quando está claro que mudou', () => {
  // Close to 45 degrees, 6 against 5.5, neither position clearly wins, so the previous answer
  // stands in both directions. At 9.8 against 0 it changes.
  const a45Graus = { deLado: -6, emPe: 5.5 }
  expect(emPaisagem(false, a45Graus)).toBe(false)
  expect(emPaisagem(true, a45Graus)).toBe(true)
  expect(emPaisagem(false, { deLado: 9.8, emPe: 0 })).toBe(true)
})

test('as fotos que esperam se contam no singular e no plural', () => {
  expect([1, 2].map(fraseDasFotosPendentes)).toEqual([
    '1 foto ainda no aparelho — sobe sozinha quando houver internet.',
    '2 fotos ainda no aparelho — sobem sozinhas quando houver internet.',
  ])
})
