/*
 * Checks the example punches generated for one fixed date: their variety, the numbering of each
 * device and the hash of the cover.
 */
import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Ponto } from '../../tipos'
import { hashDaBatida, textoDoHash } from '../hashDaBatida'

test('as batidas de exemplo têm todo selo e todo método, uma cobertura, e cada aparelho as numera sem pular', async () => {
  const documentos = await demonstracaoDe('2026-11-30')
  // Uma sala completa as batidas que outra escreveu.
  const porId = new Map<string, object>()
  // Documents with the same id are merged in order, and a later field replaces an earlier one.
  for (const { colecao, id, dados } of documentos)
    if (colecao === 'pontos') porId.set(id, { ...porId.get(id), ...dados })
  const batidas = [...porId.values()] as Ponto[]
  // Imported and manual punches carry no nsr, so they stay out of the numbering checks.
  const numeradas = batidas.filter(({ nsr }) => nsr)
  expect(new Set(numeradas.map(({ geolocalizacao }) => geolocalizacao)).size).toBe(6)
  expect(new Set(batidas.map(({ metodo }) => metodo)).size).toBe(4)
  // Relies on document order: the first punch of a device must be 1, the second 2, and so on.
  for (const doAparelho of agruparPor(numeradas, ({ dispositivoId }) => dispositivoId).values())
    expect(doAparelho.every(({ nsr }, i) => nsr === i + 1)).toBe(true)
  const cobertura = batidas.find(batida => batida.cobertura)!
  // Recomputed from the final fields, so changing a signed field after hashing would fail here.
  expect(cobertura.hash).toBe(await hashDaBatida(textoDoHash(cobertura)))
})
