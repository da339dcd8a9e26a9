/*
 * Checks which part each piece of the body and cabin belongs to, and that a strip which misses the
 * body gives no mesh.
 */
import { expect, test } from 'vitest'
import { IDS_DAS_PARTES } from '../../regras/partesDoVeiculo'
import { faixaNaLataria, malhaDaCabine, malhaDaLataria, parteDaCabine } from './malha'

test('o corpo e a cabine se repartem pelas partes do catálogo, e por mais nada', () => {
  // Kept as a list, not a set: a part present in both meshes would appear twice and fail.
  const ids = [malhaDaLataria(), malhaDaCabine()].flatMap(({ partes }) => [...partes.keys()])
  const doCatalogo = IDS_DAS_PARTES.filter(id => !/^(roda|farol|lanterna|retrovisor)_/.test(id))
  expect(ids.filter(id => !id.startsWith('enfeite_')).sort()).toEqual([...doCatalogo].sort())
})

test.each([
  [[0.5, 1.2, -0.7], 0.1, 'vidro_dianteiro_esquerdo'],
  [[-0.5, 1.2, 0.7], 0.9, 'vidro_traseiro_direito'],
  [[-0.05, 1.2, -0.7], 0.1, 'enfeite_coluna'],
  [[0.8, 1.2, 0], 0.5, 'parabrisa'],
] as const)('na cabine, %j é %s', (ponto, t, parte) => expect(parteDaCabine([...ponto], t)).toBe(parte))

test('um farol fora do corpo não se desenha', () => {
  const farol = { x: [1.8, 2.2], z: [0.4, 1], lado: -1 } as const
  expect(faixaNaLataria({ ...farol, y: [0.58, 0.7] })?.posicoes.every(Number.isFinite)).toBe(true)
  // Both heights lie above the body, so both searches end at the same `t` and no strip is left.
  expect(faixaNaLataria({ ...farol, y: [3, 4] })).toBeNull()
})
