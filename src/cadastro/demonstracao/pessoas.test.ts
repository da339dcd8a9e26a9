/*
 * Builds the whole example staff for a fixed day and checks that the drawn ages and admission
 * dates are legally possible.
 */
import { expect, test } from 'vitest'
import { somarMeses } from '@/data/calendario/dias'
import { ehAprendiz } from '../vinculo'
import { clientelaDeExemplo } from './clientes'
import { quadroDeExemplo } from './pessoas'

test('ninguém foi contratado antes dos 14 anos, nem é aprendiz há mais de dois', () => {
  const hoje = '2026-11-30'
  const { pessoas } = quadroDeExemplo(hoje, clientelaDeExemplo().postos)
  const impossiveis = pessoas.filter(
    ({ dataNasc = '', admissao = hoje, vinculo }) =>
      admissao < somarMeses(dataNasc, 14 * 12) || (ehAprendiz({ vinculo }) && admissao < somarMeses(hoje, -24)),
  )
  // Comparing a list of texts with an empty one makes a failure show the names and dates at fault.
  expect(impossiveis.map(({ nome, dataNasc, admissao }) => `${nome}: ${dataNasc}, ${admissao}`)).toEqual([])
})
