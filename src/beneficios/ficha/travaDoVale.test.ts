/*
 * Checks that unticking the voucher is offered exactly once: the first reason has two steps and
 * gains a third, while the second already mentions unticking and keeps its two.
 */
import { expect, test } from 'vitest'
import { travaDoVale } from './travaDoVale'

test.each([
  ['sem perfil. Para resolver: escolha o perfil; ou ligue a convenção.', 3],
  ['não prevê VA. Para resolver: preencha o perfil; ou desmarque "Recebe vale-alimentação" na ficha.', 2],
])('desmarcar o vale é sempre uma saída, dita uma vez só: %s', (foraPorque, passos) => {
  const trava = travaDoVale('VA', foraPorque)
  expect(trava?.passos).toHaveLength(passos)
  expect(trava?.passos.at(-1)).toContain('desmarque "Recebe vale-alimentação"')
})
