/*
 * Checks label reading, code lookup and the search for repeated serials against one small
 * collection. Its four assets are chosen so that their codes collide only after normalisation, and
 * each expected result depends on those collisions.
 */
import { expect, test } from 'vitest'
import type { Ativo } from '../tipos'
import { acharBemPeloCodigo, ativosComMesmaSerie, caminhoDaEtiqueta, lerEtiqueta } from './codigos'

const bem = (id: string, campos: Partial<Ativo>): Ativo => ({ id, patrimonio: id, categoria: 'Rádio HT', ...campos })
/**
 * Once normalised, b and c share the old code 77A, and the serial of a equals the IMEI of b
 * (AB12). XYZ is below the four characters a serial search needs, and d is written off.
 */
const ACERVO = [
  bem('a', { patrimonio: 'PT0012', serie: 'AB-12' }),
  bem('b', { patrimonio: 'PT0013', codigoAntigo: '77-A', imei: 'ab12' }),
  bem('c', { patrimonio: 'PT0014', codigoAntigo: '77A', serie: 'XYZ' }),
  bem('d', { patrimonio: 'PT0015', serie: 'BX900', estado: 'baixado' }),
]

const SITE = 'https://sistema.exemplo'

// The malformed percent sequence makes decodeURIComponent throw, which must come out as null. The
// old prefix is case-sensitive, so its lowercase form is refused.
test.each([
  [`${SITE}${caminhoDaEtiqueta('abc d')}`, 'abc d'],
  [`${SITE}/app/equipamentos?bem=abc&x=1`, null],
  [`${SITE}/app/equipamentos?bem=%E0%A4%A`, null],
  ['ZOLT-ATIVO|a|resto', 'a'],
  ['zolt-ativo|a', null],
  ['ZOLT-ATIVO|', null],
])('a etiqueta %s é do bem %s', (texto, id) => {
  expect(lerEtiqueta(texto)).toBe(id)
})

// PT0015 still finds the written-off d by patrimonio, while its serial BX900 finds nothing because
// serials are searched only among assets in use.
test.each([
  [' ', 'Nada foi lido.'],
  [`${SITE}${caminhoDaEtiqueta('b')}`, 'b', 'etiqueta'],
  ['ZOLT-ATIVO|z', 'Esta etiqueta não é de nenhum bem desta empresa.'],
  ['-7', '“-7” não é o número de nenhum bem.'],
  ['pt-00.12', 'a', 'patrimonio'],
  ['PT0015', 'd', 'patrimonio'],
  ['77a', '2 bens têm o código “77a”. Procure pelo tipo ou pela série.'],
  ['ab12', '2 bens têm a série “ab12”. Procure pelo número de patrimônio.'],
  ['xyz', '“xyz” não é o código de nenhum bem desta empresa.'],
  ['BX900', '“BX900” não é o código de nenhum bem desta empresa.'],
])('procurar %s dá %s', (texto, esperado, porOnde = undefined) => {
  const achado = acharBemPeloCodigo(texto, ACERVO)
  // Failures put the message in the first slot, so one table covers both outcomes.
  expect(achado.bem ? [achado.bem.id, achado.porOnde] : [achado.motivo, undefined]).toEqual([esperado, porOnde])
})

test('uma série repetida se acha também no campo do IMEI, menos num bem baixado e no próprio', () => {
  const achados = ativosComMesmaSerie(ACERVO, { serie: 'ab 12', imei: 'BX900', ignorarId: 'a' })
  expect(achados.map(({ ativo, campo }) => [ativo.id, campo])).toEqual([['b', 'série']])
  expect(ativosComMesmaSerie(ACERVO, { serie: 'XYZ' })).toEqual([])
})
