/*
 * Checks which months' meal vouchers were ordered without the vacation days, through a base case
 * that matches and rows that each alter one condition. The functions under test get the day as an
 * argument, so the result does not depend on the clock.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { Ferias } from '../tipos'
import { mesesPedidosSemEles } from './valesJaPedidos'

/**
 * Recorded on 1 September and running into November; the order below was frozen on 25 September,
 * after it, and so already left the days out.
 */
const FERIAS = {
  funcionarioId: 'ana',
  inicio: '2026-10-19',
  fim: '2026-11-17',
  criadoEm: '2026-09-01T12:00:00Z',
} as unknown as Ferias
const ANA = {
  id: 'ana',
  nome: 'Ana',
  empresaId: 'e',
  status: 'Ativo',
  admissao: '2024-01-10',
  usaVR: true,
} as Funcionario
const PEDIDO = {
  competencia: '2026-10',
  empresaId: 'e',
  beneficio: 'VR',
  estado: 'creditado',
  congeladoEm: '2026-09-25T12:00:00Z',
  recorte: 'todos',
  pessoasIds: [] as string[],
} as const

// November never shows up in the expected lists because the only order is for October. In the last
// row, 2 November leaves just November to look at, hence the empty result.
test.each<[string, object, Partial<Funcionario>, string, string[]]>([
  ['o de outubro', {}, {}, '2026-10-01', ['2026-10']],
  ['o que ainda se prepara faz-se de novo com os dias', { estado: 'conferencia' }, {}, '2026-10-01', []],
  ['o que se fez antes de haver férias já os tem', { congeladoEm: '2026-08-25T12:00:00Z' }, {}, '2026-10-01', []],
  ['quem não recebe vale-refeição', {}, { usaVR: false }, '2026-10-01', []],
  ['outubro já passou', {}, {}, '2026-11-02', []],
])('canceladas as férias, ficou sem os dias delas: %s', (_, pedido, ficha, noDia, meses) =>
  expect(mesesPedidosSemEles(FERIAS, { ...ANA, ...ficha }, [{ ...PEDIDO, ...pedido }], noDia)).toEqual(meses),
)
