/*
 * Covers the path from a typed key to the finished code: normalising, the reason for a refusal,
 * and the exact text with its checksum.
 */
import { expect, test } from 'vitest'
import { normalizarChavePix } from './chavePix'
import { crcDoPix, montarBrCodePix, problemaDoPix } from './pixBrCode'

const PIX = { chave: '123e4567-e12b-12d1-a456-426655440000', nome: 'Serviços São João', cidade: 'Niterói' }

test.each([
  ['BC6FBA3C-b22a-44dd-a7db-c4d76ebceee0', 'bc6fba3c-b22a-44dd-a7db-c4d76ebceee0'],
  ['(21) 98765-4321', '+5521987654321'],
  ['21987654321', '+5521987654321'],
  ['55 21 98765-4321', '+5521987654321'],
  ['529.982.247-25', '52998224725'],
  ['52998224725', '52998224725'],
  ['529.982.247-26', '52998224726'],
  ['12.abc.345/01DE-35', '12ABC34501DE35'],
  [' Pix@Sol.example ', 'pix@sol.example'],
  ['  ', ''],
])('a chave "%s" é %s', (digitada, chave) => expect(normalizarChavePix(digitada)).toBe(chave))

// Each case spoils one field of a good payload. The long key has 78 characters, one over the
// limit, and the Japanese name has nothing left after the reduction to ASCII.
test.each([
  [{ chave: ' ' }, 'Falta a chave'],
  [{ chave: `${'a'.repeat(70)}@sol.com` }, 'longa demais'],
  [{ chave: '529.982.247-26' }, 'não parece válida'],
  [{ nome: '日本' }, 'Falta o nome'],
  [{ cidade: '' }, 'Falta a cidade'],
])('%j não dá código', (erro, frase) => {
  expect(problemaDoPix({ ...PIX, ...erro })).toContain(frase)
  expect(montarBrCodePix({ ...PIX, ...erro })).toBeNull()
})

test('o código leva valor, identificador e o CRC de tudo', () => {
  // The standard check value of this CRC variant.
  expect(crcDoPix('123456789')).toBe('29B1')
  const inicio = `00020126580014br.gov.bcb.pix0136${PIX.chave}520400005303986`
  // `5407` announces the seven characters of 1234.50, and `ft 20/26` shrinks to the six of FT2026.
  const corpo = `${inicio}54071234.505802BR5917SERVICOS SAO JOAO6007NITEROI62100506FT20266304`
  expect(montarBrCodePix({ ...PIX, valorCentavos: 123_450, identificador: 'ft 20/26' })).toBe(corpo + crcDoPix(corpo))
  expect(montarBrCodePix({ ...PIX, valorCentavos: 0 })).toMatch(/53039865802BR.*62070503\*\*\*6304/)
})
