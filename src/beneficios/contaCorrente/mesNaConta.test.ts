/*
 * Checks how frequenciaNaConta judges a day on which the roster is zeroed for the whole post while
 * the person did clock in. Both cases have an absence in the occurrences and clock-ins from 10:10
 * to 17:00; only the second also has an absence among the adjustments, and that one must stand.
 */
import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { frequenciaNaConta } from './mesNaConta'

test.each([
  ['a falta lançada antes de a pessoa chegar não lhe tira o vale', [], 'presente'],
  ['a que o DP digitou no dia fica', [{ funcionarioId: 'ana', data: '2026-06-11', status: 'falta' }], 'falta'],
])('no dia zerado para o posto inteiro, %s', (_, ajustes, status) => {
  const escala = { postoId: 'p', funcionarioId: 'ana', status: 'Ativo', tipoJornada: '5x2', horaEntrada: '08:00' }
  const zerado = { id: 'z', inicio: '2026-06-11', fim: '2026-06-11', motivo: 'outro' }
  // The absence sits in ocorrPorPessoa in both cases, so the adjustments alone decide the result.
  const base = {
    config: PARAMETROS_DO_DP_PADRAO,
    escalas: new Map([['ana', [{ ...escala, escalaZerada: [zerado] }]]]),
    calendarios: calendariosDosPostos([], null),
    ocorrPorPessoa: new Map([['ana', [{ funcionarioId: 'ana', data: '2026-06-11', status: 'Falta' }]]]),
    feriasPorPessoa: new Map(),
  } as never
  const ponto = {
    pontos: new Map([['ana', batidasDoTexto('E10:10 S17:00', '2026-06-11')]]),
    ajustes: new Map([['ana', ajustes]]),
  } as never
  const ana = { id: 'ana', status: 'Ativo', admissao: '2026-01-01' } as Funcionario
  // The clock is set in July, when the whole of June is already past.
  const { dias } = frequenciaNaConta(base, ponto, ana, '2026-06', new Date('2026-07-10T12:00:00Z'))
  expect(dias?.find(({ data }) => data === '2026-06-11')?.status).toBe(status)
})
