/*
 * Checks how a licence turns into a situation and how the form's helpers behave. The situation
 * cases go through lerCnhDoCondutor first, as the screen does, and share a fixed day, so the
 * results do not depend on the real calendar.
 */
import { expect, it } from 'vitest'
import { lerCnhDoCondutor } from '../regras/cnh'
import { pendenciasDaCnh, situacaoDoCondutor, trocarCategoria } from './condutor'

const liberadaAte = (ate: string) => ({ liberacao: { ate, motivo: 'Documento novo a caminho' } })

// Against 2026-06-10, the expiry 2026-05-31 is 10 days past and 2026-05-10 is 31. The release pair
// pins its last day as inclusive.
it.each([
  ['sem categoria', { validade: '2027-01-01' }, 'sem'],
  ['em dia', { categorias: 'AB', validade: '2027-01-01' }, 'emDia'],
  // Julgada como motociclista: como motorista de carro, estaria na categoria errada.
  ['só de moto', { categorias: 'A', validade: '2027-01-01' }, 'emDia'],
  ['a vencer', { categorias: 'B', validade: '2026-06-30' }, 'venceLogo'],
  ['vencida há 10 dias', { categorias: 'B', validade: '2026-05-31' }, 'tolerancia'],
  ['vencida há 31 dias', { categorias: 'B', validade: '2026-05-10' }, 'vencida'],
  ['liberada até hoje', { categorias: 'B', validade: '2026-05-10', ...liberadaAte('2026-06-10') }, 'liberada'],
  ['liberada até ontem', { categorias: 'B', validade: '2026-05-10', ...liberadaAte('2026-06-09') }, 'vencida'],
])('%s: %s', (_, dados, situacao) => {
  expect(situacaoDoCondutor(lerCnhDoCondutor(dados, 'ana'), '2026-06-10').situacao).toBe(situacao)
})

it('a CNH se salva inteira, com as categorias na ordem delas', () => {
  // 'D' plus A gives 'AD'; toggling D again leaves 'A'.
  expect(trocarCategoria(trocarCategoria('D', 'A'), 'D')).toBe('A')
  expect(trocarCategoria('B', 'A')).toBe('AB')
  expect(pendenciasDaCnh({ numero: '123', categorias: '', validade: '' })).toHaveLength(3)
  expect(pendenciasDaCnh({ numero: '01234567890', categorias: 'B', validade: '2027-01-01' })).toEqual([])
})
