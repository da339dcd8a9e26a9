/*
 * Checks the pure parts of the client link: the WhatsApp address, the token and the summary of
 * readings. Nothing here needs a server or a browser.
 */
import { expect, test } from 'vitest'
import type { LeituraDaProposta } from '../propostas/tipos'
import { conversaDaProposta, novoTokenDoLink } from './linkDaProposta'
import { resumirLeituras } from './resumoDasLeituras'

const endereco = 'https://casa.example/proposta/a/b/c'

// An empty phone gives an address with no number, not an error.
test.each([
  ['(21) 98765-4321', '/5521987654321?'],
  // Guardado com o código do país, não ganha outro.
  ['+55 21 98765-4321', '/5521987654321?'],
  ['', '/?'],
])('a conversa com %j é em %s', (telefone, lugar) => {
  const link = conversaDaProposta({ endereco, numero: '2026/0001', empresa: 'Atalaia', telefone })
  expect(link).toContain(`${lugar}text=`)
  expect(decodeURIComponent(link)).toContain(`Segue a proposta 2026/0001 da Atalaia. Pelo link`)
})

test('cada link é outro', () => {
  // Forty hexadecimal digits, that is, 20 random bytes at two digits each.
  expect(novoTokenDoLink()).toMatch(/^[0-9a-f]{40}$/)
  expect(novoTokenDoLink()).not.toBe(novoTokenDoLink())
})

const leitura = (id: string, ms: number[], inicioEm: string): LeituraDaProposta => ({
  id,
  propostaId: 'p',
  ms,
  totalMs: ms.reduce((soma, um) => soma + um, 0),
  inicioEm,
})

test('as leituras somam por slide, a mais nova primeiro, sem as de menos de um segundo', () => {
  const lidas = [
    leitura('a', [4_000, 0, 2_000], '2026-12-01T10:00:00Z'),
    leitura('b', [1_000, 5_000], '2026-12-02T10:00:00Z'),
    leitura('c', [900], '2026-12-03T10:00:00Z'),
  ]
  const resumo = resumirLeituras(lidas, 4)
  expect(resumo.aberturas.map(({ id }) => id)).toEqual(['b', 'a'])
  // Reading "c" has 900 ms and is dropped. The first slide adds 4,000 and 1,000, the second 0 and
  // 5,000; the tie at 5,000 goes to the earlier slide. The fourth, read by nobody, still gets its
  // zero.
  expect(resumo).toMatchObject({ totalMs: 12_000, porSlide: [5_000, 5_000, 2_000, 0], maisLido: 0 })
  expect(resumirLeituras([], 2)).toMatchObject({ porSlide: [0, 0], maisLido: -1 })
})

test('depois de um envio com outros slides, o tempo dos de antes não passa para os de agora', () => {
  const lidas = [
    leitura('antes', [1_000, 9_000], '2026-12-01T10:00:00Z'),
    leitura('depois', [1_000, 2_000, 3_000], '2026-12-03T10:00:00Z'),
  ]
  const resumo = resumirLeituras(lidas, 3, '2026-12-02T10:00:00Z')
  // The total keeps both readings, 10,000 plus 6,000, while the slides show only the one made
  // after the send.
  expect(resumo).toMatchObject({ totalMs: 16_000, porSlide: [1_000, 2_000, 3_000], maisLido: 2 })
  expect(resumo.aberturas).toHaveLength(2)
})
