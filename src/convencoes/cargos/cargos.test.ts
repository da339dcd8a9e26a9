import { expect, test } from 'vitest'
import { adicionaisDoCargo } from './catalogoDeAdicionais'
import { definirCategoriaPorEmpresa, empresasComOutraCategoria } from './categoriaPorEmpresa'
import { divergenciasDeCategoria, explicarCategoriaDoCargo } from './explicarCategoria'

const PORTEIRO = {
  nome: 'Porteiro',
  categoriaSindical: 'Asseio e conservação',
  categoriaPorEmpresa: { e1: 'Condomínios' },
}
const config = {
  cargos: [PORTEIRO, { nome: 'Vigia' }],
  categoriaDosCargos: { porteiro: 'vigilancia', vigia: 'asseio' },
}

test.each([
  ['porteiro', 'e1', 'empresa', 'Condomínios', null],
  ['porteiro', 'e2', 'funcao', 'Asseio e conservação', 'asseio'],
  ['Vigia', 'e1', 'resposta', 'Asseio e conservação', 'asseio'],
  ['Vigilante', 'e1', 'palpite', 'Vigilância patrimonial', 'vigilancia'],
  ['Gerente', 'e1', 'nenhuma', null, null],
])('a categoria de %s na empresa %s vem de: %s', (cargo, empresaId, origem, nome, chave) =>
  expect(explicarCategoriaDoCargo(config, cargo, empresaId)).toMatchObject({ origem, nome, chave }),
)

test('a função que diz uma categoria e recebe o vale de outra aparece uma vez', () =>
  expect(divergenciasDeCategoria(config, ['PORTEIRO', 'Vigilante'])).toEqual([
    { cargo: 'Porteiro', funcao: 'Asseio e conservação', resposta: 'Vigilância patrimonial' },
  ]))

const definir = (cargo: string, ...linhas: [string, string][]) =>
  definirCategoriaPorEmpresa(
    config,
    cargo,
    linhas.map(([empresaId, categoria]) => ({ empresaId, categoria })),
  )

test('a linha por empresa só se guarda quando diz outra categoria', () => {
  expect(definir('Porteiro', ['e2', ' Shopping  centers '], ['e1', 'asseio e conservacao'], ['e3', ' '])).toEqual({
    patch: { cargos: [{ ...PORTEIRO, categoriaPorEmpresa: { e2: 'Shopping centers' } }, { nome: 'Vigia' }] },
    mudancas: [
      { empresaId: 'e1', de: 'Condomínios', para: null },
      { empresaId: 'e2', de: null, para: 'Shopping centers' },
    ],
    iguaisAFuncao: ['e1'],
  })
  expect(definir('Porteiro', ['e1', 'Condomínios'])).toEqual({ patch: {}, mudancas: [], iguaisAFuncao: [] })
  expect(definir('Gerente')).toEqual({ erro: expect.stringContaining('não está cadastrado') })
  expect(definir('Porteiro', ['', 'A'])).toEqual({ erro: expect.stringContaining('Escolha a empresa') })
  expect(definir('Porteiro', ['e1', 'A'], ['e1', 'B'])).toEqual({ erro: expect.stringContaining('duas linhas') })
  expect([PORTEIRO, undefined].map(empresasComOutraCategoria)).toEqual([1, 0])
})

test('o catálogo acha o cargo que contém um nome dele', () =>
  expect(['Vigilante Noturno', ' ', 'Porteiro', 'Vigia'].map(cargo => adicionaisDoCargo(cargo)?.cargos[0])).toEqual([
    'vigilante',
    undefined,
    undefined,
    undefined,
  ]))
