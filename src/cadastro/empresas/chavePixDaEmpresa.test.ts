/*
 * Runs the Pix key check over keys of several kinds, expecting null or a message that contains the
 * given piece.
 */
import { expect, test } from 'vitest'
import { conferirChavePixDaEmpresa } from './chavePixDaEmpresa'

const empresa = { nome: 'Atalaia', cnpj: '11.222.333/0001-81' }

// Both 21987654321 and 12345678901 have eleven digits; the first passes as a mobile number because
// its third digit is 9.
test.each([
  ['', empresa, null],
  ['11222333000181', empresa, null],
  ['financeiro@example.com', empresa, null],
  ['+5521999990000', empresa, null],
  ['00.000.000/0001-91', empresa, 'é de OUTRO CNPJ, não de Atalaia'],
  ['11222333000181', { nome: ' ', cnpj: '' }, 'mas a empresa que emite está sem CNPJ'],
  ['21987654321', empresa, null],
  ['529.982.247-25', empresa, 'é um CPF'],
  ['12345678901', empresa, 'é um CPF'],
  ['529.982.247-25', { nome: 'Atalaia' }, null],
])('a chave "%s" de %o', (chave, quem, aviso) => {
  const resposta = conferirChavePixDaEmpresa(chave, quem)
  if (aviso) expect(resposta).toContain(aviso)
  else expect(resposta).toBeNull()
})
