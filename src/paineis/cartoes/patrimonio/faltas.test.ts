/*
 * Checks the order and the totals of faltasDosPostos with three small posts and a fixed day.
 */
import { expect, test } from 'vitest'
import type { LinhaDaCobertura } from '@/almoxarifado/postos/patrimonioPosto'
import type { PromessaDeFalta } from '@/almoxarifado/tipos'
import { faltasDosPostos } from './faltasDosPostos'

test('o posto com promessa vencida vem antes, e a promessa de um tipo que saiu do previsto não se perde', () => {
  const posto = (nome: string, previsto: number, real: number) => ({
    posto: { id: nome, nome },
    linhas: [{ categoria: 'Rádio', previsto, real } as LinhaDaCobertura],
  })
  const promessa = (postoId: string, categoria: string, prazo: string) =>
    ({ postoId, categoria, prazo, quantidade: 1, situacao: 'aberta' }) as PromessaDeFalta
  // Cais lacks two radios and has a promise still in time for one, leaving one unjustified. Doca
  // lacks one and its promise has expired. Sede lacks nothing, but its Lanterna promise matches no
  // line, so it counts as an overdue orphan.
  const { fila, ...totais } = faltasDosPostos(
    [posto('Cais', 3, 1), posto('Doca', 2, 1), posto('Sede', 1, 1)],
    [
      promessa('Cais', 'Rádio', '2026-03-20'),
      promessa('Doca', 'Rádio', '2026-03-01'),
      promessa('Sede', 'Lanterna', '2026-03-01'),
    ],
    '2026-03-10',
  )
  expect(fila.map(dela => dela.posto.nome)).toEqual(['Doca', 'Cais'])
  expect(totais).toEqual({ vencidos: 1, justificados: 1, semJustificativa: 1, orfas: 1, orfasVencidas: 1 })
})
