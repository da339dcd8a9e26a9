/*
 * Pins down the day and hour check, the label read back from a stored moment, and the phone links
 * built from typed numbers. The device clock is a fixed object passed in, so the answers of the
 * first table do not depend on when the tests run.
 */
import { expect, test } from 'vitest'
import { linkDeLigacao, linkDeWhatsApp, quandoAconteceu, rotuloDoQuando } from './quando'

/**
 * The offset is in minutes, negative west of UTC: -180 comes out as "-03:00" in the last row
 * below.
 */
const APARELHO = { hoje: '2027-01-10', hora: '15:00', deslocamento: () => -180 }

test.each([
  ['', '', { erro: 'Escolha o dia.' }],
  ['2027-01-11', '', { erro: 'A data não pode ser no futuro.' }],
  ['2027-01-09', '', { em: '2027-01-09' }],
  ['2027-01-09', '24:00', { erro: 'Hora inválida: use 14:30, por exemplo.' }],
  ['2027-01-10', '15:01', { erro: 'Essa hora ainda não chegou.' }],
  ['2027-01-09', '15:01', { em: '2027-01-09T15:01:00-03:00' }],
])('aconteceu em "%s", às "%s"', (dia, hora, esperado) =>
  expect(quandoAconteceu({ dia, hora }, APARELHO)).toEqual(esperado),
)

test.each([
  ['2027-01-10T17:30:00.000Z', 'hoje 14:30'],
  ['2027-01-10T01:30:00.000Z', 'ontem 22:30'],
  ['2027-01-02', '02/01'],
  ['2026-12-31T12:00:00.000Z', '31/12/2026'],
  ['nada', ''],
])('%s se lê "%s"', (em, rotulo) => expect(rotuloDoQuando(em, APARELHO.hoje)).toBe(rotulo))

test.each([
  ['(21) 99876-5432', 'tel:+5521998765432', '/5521998765432'],
  ['+55 21 99876-5432', 'tel:+5521998765432', '/5521998765432'],
  ['3333-4444', 'tel:33334444', ''],
  ['351912345678', '', ''],
  ['+1 212 555 0123', '', ''],
])('o telefone %s', (telefone, ligacao, conversa) => {
  expect(linkDeLigacao(telefone)).toBe(ligacao)
  expect(linkDeWhatsApp(telefone)).toMatch(new RegExp(`${conversa}$`))
  // An empty `conversa` makes the pattern above just `$`, which matches any text, so this line is
  // what proves the link is empty.
  expect(!linkDeWhatsApp(telefone)).toBe(!conversa)
})
