/*
 * Checks that UTF-8 is tried first, its leading mark dropped, and that bytes invalid there are
 * read as Windows-1252.
 */
import { expect, test } from 'vitest'
import { decodificarTexto } from './decodificarTexto'

test.each([
  ['UTF-8, sem a marca do começo', [0xef, 0xbb, 0xbf, 0x53, 0xc3, 0xa9], 'Sé'],
  ['Windows-1252 que acaba num acento', [0x53, 0xe9], 'Sé'],
  ['o que o Windows-1252 tem a mais que o Latin-1', [0x93, 0x80, 0x96, 0x94], '“€–”'],
])('lê %s', (_, bytes, texto) => expect(decodificarTexto(new Uint8Array(bytes))).toBe(texto))
