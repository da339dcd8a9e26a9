/*
 * Checks the ZIP writer from two sides: an independent reader must open the result, and a small
 * archive must match byte for byte.
 */
import { crc32 } from 'node:zlib'
import { strFromU8, unzipSync } from 'fflate'
import { expect, test } from 'vitest'
import { montarZip } from './montarZip'

test('outro leitor abre o arquivo, e nenhum nome se repete nem sai da pasta', () => {
  // The third name is already taken by the renamed second one, so it becomes "relatorio_2_2.csv".
  const nomes = ['relatorio.csv', 'relatorio.csv', 'relatorio_2.csv', 'leia', 'leia', '../fora', '..']
  const aberto = unzipSync(montarZip(nomes.map((nome, i) => ({ nome, conteudo: `ação ${i}` }))))
  expect(Object.entries(aberto).map(([nome, bytes]) => `${nome} ${strFromU8(bytes)}`)).toEqual(
    ['relatorio.csv', 'relatorio_2.csv', 'relatorio_2_2.csv', 'leia', 'leia_2', '.._fora', 'arquivo'].map(
      (nome, i) => `${nome} ação ${i}`,
    ),
  )
})

test('os bytes de uma entrada são sempre os mesmos', () => {
  const conteudo = Uint8Array.of(0, 255, 7)
  const crc = Buffer.from(Uint32Array.of(crc32(conteudo)).buffer).toString('hex')
  // The last record's 22 hex is 34, the local entry's size (30 + 1 + 3), and 2f is 47, the index's
  // size (46 + 1).
  const comum = `1400 0008 0000 0000 215c ${crc} 03000000 03000000 0100 0000`
  const esperado = `504b0304 ${comum} 61 00ff07
    504b0102 1400 ${comum} 0000 0000 0000 00000000 00000000 61
    504b0506 0000 0000 0100 0100 2f000000 22000000 0000`
  expect(Buffer.from(montarZip([{ nome: 'a', conteudo }])).toString('hex')).toBe(esperado.replace(/\s/g, ''))
})
