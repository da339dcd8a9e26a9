/*
 * Checks that lerDesenho keeps a PNG's pixels and nothing after them, and that it refuses one with
 * too many points. desenhoDe builds the images by patching the size in the header of a one-point
 * PNG.
 */
import { deflateSync, inflateSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { lerDesenho } from './imagemAssinada'

const ponto = lerDesenho(
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII=',
).bytes

function desenhoDe(largura: number, altura: number, depois = '') {
  const cabecalho = Buffer.from(ponto.subarray(0, 33))
  cabecalho.writeUInt32BE(largura, 16)
  cabecalho.writeUInt32BE(altura, 20)
  const pontos = Buffer.alloc(altura * (1 + 2 * largura))
  const dados = Buffer.concat([deflateSync(pontos, { level: 1 }), Buffer.from(depois)])
  const tamanho = Buffer.alloc(4)
  tamanho.writeUInt32BE(dados.length)
  const png = Buffer.concat([cabecalho, tamanho, Buffer.from('IDAT'), dados, Buffer.alloc(4), ponto.subarray(-12)])
  return { pontos, endereco: `data:image/png;base64,${png.toString('base64')}` }
}

test('de um desenho ficam os pontos, e nada do que vinha atrás deles', () => {
  const { pontos, endereco } = desenhoDe(600, 200, 'isto não é desenho')
  const { bytes } = lerDesenho(endereco)
  expect(bytes.includes('isto não')).toBe(false)
  // The compressed points start at 41 (8 of signature, 25 of IHDR, 8 of length and type) and end
  // 16 before the end (4 of CRC, 12 of IEND).
  expect(inflateSync(bytes.subarray(41, -16)).equals(pontos)).toBe(true)
  expect(lerDesenho(desenhoDe(600, 200).endereco).bytes.equals(bytes)).toBe(true)
})

test('um desenho com mais de um milhão de pontos não se abre', () => {
  // Exactly 1,000,000 points still pass; 2,000 × 501 = 1,002,000 do not.
  expect(() => lerDesenho(desenhoDe(1_000, 1_000).endereco)).not.toThrow()
  expect(() => lerDesenho(desenhoDe(2_000, 501).endereco)).toThrow('Desenhe de novo.')
})
