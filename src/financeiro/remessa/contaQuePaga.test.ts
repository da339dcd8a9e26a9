/*
 * Checks which account is proposed for a set of bills: that of the company that owes them,
 * ignoring bills with no company, and none when two companies owe.
 */
import { expect, test } from 'vitest'
import { contaDeQuemDeve } from './contaQuePaga'

const empresas = [
  { id: 'a', nome: 'A', cnpj: '11.222.333/0001-81' },
  { id: 'b', nome: 'B', cnpj: '12.ABC.345/01DE-35' },
]
const contas = empresas.map(({ nome, cnpj }) => ({
  nomeEmpresa: nome,
  cnpj,
  bancoCodigo: '341',
  agencia: '1',
  conta: '2',
}))

test.each([
  [['b', 'b'], 'B'],
  [['b', ''], 'B'],
  [['a', 'b'], undefined],
])('as contas das empresas %j saem pela conta de %s', (devem, nome) =>
  expect(
    contaDeQuemDeve(
      contas,
      devem.map(empresaId => ({ empresaId })),
      empresas,
    )?.nomeEmpresa,
  ).toBe(nome),
)
