/*
 * Checks at two sizes that the enlarged demonstration has exact counts and no dangling references.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { Lotacao } from '@/escalas/tipos'
import { empresaGrande } from './empresaGrande'

test.each([
  [500, 50],
  [5_000, 500],
])('%i pessoas em %i postos, e o que é de cada uma aponta para ela', async (quantas, quantos) => {
  const acervo = await empresaGrande(quantas)
  const idsDe = (colecao: string) => new Set(acervo(colecao).map(({ id }) => id))
  const [pessoas, postos] = [idsDe('funcionarios'), idsDe('postos')]
  expect([pessoas.size, postos.size]).toEqual([quantas, quantos])
  const lotacoes = acervo<Lotacao>('escalas')
  expect(lotacoes.filter(l => !pessoas.has(l.funcionarioId) || !postos.has(l.postoId))).toEqual([])
  // Equal sizes mean that no id repeats.
  expect(idsDe('escalas').size).toBe(lotacoes.length)
  // Valid references are not enough: copies all pointing to a few originals would pass above, but
  // fail here.
  expect(new Set(lotacoes.map(l => l.funcionarioId)).size).toBeGreaterThan(quantas / 2)
  expect(new Set(lotacoes.map(l => l.postoId)).size).toBeGreaterThan(quantos * 0.8)
  // Copied people have ids ending like "c3"; each needs its own matricula.
  const copias = acervo<Funcionario>('funcionarios').filter(({ id }) => /c\d+$/.test(id))
  expect(new Set(copias.map(p => p.matricula)).size).toBe(copias.length)
})
