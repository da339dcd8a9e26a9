/*
 * Paints the SVG path into pixels and gives them to a separate reader, which must return the same
 * text.
 */
import lerQr from 'jsqr'
import { expect, test } from 'vitest'
import { desenhoDoQr } from './desenhoDoQr'

const PONTOS = 4

test.each(['https://sistema.example/parear?id=7', 'Guarita São João nº 2', '0002012636'.repeat(40)])(
  'o leitor lê o que o código diz (%#)',
  texto => {
    const { lado, tracado } = desenhoDoQr(texto)
    const largura = lado * PONTOS
    // Four bytes per pixel, all white, so only the dark modules need painting.
    const imagem = new Uint8ClampedArray(largura * largura * 4).fill(255)
    for (const [, x, y] of tracado.matchAll(/M(\d+) (\d+)/g))
      for (let linha = 0; linha < PONTOS; linha++) {
        // First byte of this pixel row of the module.
        const inicio = ((Number(y) * PONTOS + linha) * largura + Number(x) * PONTOS) * 4
        imagem.fill(0, inicio, inicio + PONTOS * 4)
      }
    expect(lerQr(imagem, largura, largura)?.data).toBe(texto)
  },
)
