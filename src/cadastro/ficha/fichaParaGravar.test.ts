/*
 * Checks what fichaParaGravar writes for an existing record when nothing, or only the name, has
 * changed.
 */
import { expect, test } from 'vitest'
import { fichaParaGravar } from './fichaParaGravar'
import type { FormularioDaFicha } from './tipos'

const form = { nome: 'Ana', cidade: 'Niterói', salario: '2.000,00' } as FormularioDaFicha
const SEM_MUDANCA = {
  nova: false,
  form,
  mudaram: [],
  salarioDoCargo: false,
  vale: {},
  mudouOVale: false,
  esocial: null,
  vigencias: null,
  quem: 'rh',
  em: '2026-11-30T12:00:00.000Z',
}

test('só vai o que mudou, e o salário do cargo entra com a primeira mudança', () => {
  expect(fichaParaGravar({ ...SEM_MUDANCA, salarioDoCargo: true })).toEqual({})
  expect(fichaParaGravar({ ...SEM_MUDANCA, mudaram: ['nome'] })).toEqual({ nome: 'Ana' })
  // The two keys are the name and the salary, which is written although it isn't listed in
  // mudaram.
  expect(Object.keys(fichaParaGravar({ ...SEM_MUDANCA, mudaram: ['nome'], salarioDoCargo: true }))).toHaveLength(2)
})
