/*
 * Checks that whole words, whatever their accents or case, decide the answer: "Suspensão" and a
 * pension fund are both refused.
 */
import { expect, test } from 'vitest'
import { falaDePensao } from './pensao'

test.each([
  ['Desconto avulso', 'PENSÃO alimentícia da Bia', true],
  ['Pensões (dois filhos)', null, true],
  ['Fundo de pensão', '', false],
  ['Desconto avulso', 'Suspensão de 3 dias', false],
])('"%s", com o motivo "%s", é a pensão que se deve a alguém? %s', (rotulo, motivo, ehPensao) => {
  expect(falaDePensao(rotulo, motivo)).toBe(ehPensao)
})
