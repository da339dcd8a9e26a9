/*
 * Checks which post a person's option shows and which rows of the staff list become options at
 * all. The first table varies only the lotações of one person; the second test mixes real names
 * with spreadsheet leftovers.
 */
import { expect, test } from 'vitest'
import type { Lotacao } from '@/escalas/tipos'
import { pessoaOpcoes } from './pessoaOpcoes'

/**
 * Only 'p1' is known here, so a lotação in 'p9' has no name to show.
 */
const postos = [{ id: 'p1', nome: 'Portaria' }]
const lotacao = (postoId: string, status?: Lotacao['status']): Lotacao => ({
  id: postoId,
  funcionarioId: 'ana',
  postoId,
  status,
})

test.each([
  ['ativa', [lotacao('p1', 'Ativo')], 'Portaria'],
  ['sem situação', [lotacao('p1')], undefined],
  ['num posto que não se conhece', [lotacao('p9', 'Ativo')], undefined],
  ['a segunda, num posto conhecido', [lotacao('p9', 'Ativo'), lotacao('p1', 'Ativo')], 'Portaria'],
])('o posto vem da lotação %s', (_, escalas, posto) => {
  const [ana] = pessoaOpcoes([{ id: 'ana', nome: 'Ana', cargo: 'ASG' }], { escalas, postos })
  expect([ana?.posto, ana?.detalhe]).toEqual([posto, posto ? 'ASG · Portaria' : 'ASG'])
})

// 'Álvaro' must come before 'Zé' despite the accent, and is marked inactive rather than dropped
// unless incluirInativos is false.
test('linhas de planilha não são pessoas; quem saiu fica marcado, ou fora se se pede', () => {
  const quadro = [
    { id: 'z', nome: 'Zé' },
    { id: 'n', nome: '1045' },
    { id: 't', nome: 'Total de colaboradores' },
    { id: 'a', nome: 'Álvaro', status: 'Desligado' as const },
  ]
  expect(pessoaOpcoes(quadro).map(({ id, inativo }) => [id, inativo])).toEqual([
    ['a', true],
    ['z', false],
  ])
  expect(pessoaOpcoes(quadro, { incluirInativos: false }).map(o => o.id)).toEqual(['z'])
})
