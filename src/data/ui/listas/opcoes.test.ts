/*
 * Checks how the choices of a list filter are built, applied and summed up, with plain arrays and
 * no rendering. Options derived from the items carry trimmed ids, and filtering trims the item's
 * side too, so one test passes an option's id straight back as a criterion. The other cases pin
 * how equal names are told apart, when a filter is worth showing and how the filters in use read
 * as text.
 */
import { expect, test } from 'vitest'
import {
  filtrarPorValores,
  filtrosVisiveis,
  listaDasOpcoes,
  opcoesDistintas,
  opcoesDosValores,
  resumoDosFiltros,
} from './opcoes'

test('uma opção por id, com os nomes iguais numerados', () => {
  const itens = [
    { id: 'a', nome: 'Maria' },
    { id: 'b', nome: 'mária' },
    { id: 'a', nome: 'Outra' },
    { id: ' ', nome: 'Sem id' },
    { id: 'c', nome: ' ' },
  ]
  // The first name given to an id wins, so 'Outra' is dropped, and a blank id trims to nothing and
  // is skipped. Accents and case don't count when names are compared: 'mária' repeats 'Maria' and
  // takes the number.
  expect(
    opcoesDistintas(
      itens,
      item => item.id,
      (_, item) => item.nome,
    ),
  ).toEqual([
    { id: 'a', nome: 'Maria' },
    { id: 'b', nome: 'mária (2)' },
    { id: 'c', nome: 'sem nome' },
  ])
})

test('a matriz e a filial, que têm o mesmo nome, escolhem-se pelo CNPJ', () => {
  const clientes = [
    { id: 'a', nome: 'Porto', cnpj: '11.444.777/0001-61' },
    { id: 'b', nome: 'Porto', cnpj: '11.444.777/0002-42' },
    { id: 'c', nome: 'Aurora', cnpj: '11.222.333/0001-81' },
  ]
  // The CNPJ is added where a name repeats; Aurora has one too but stays bare. The order of the
  // input is kept.
  expect(listaDasOpcoes(clientes).map(({ nome }) => nome)).toEqual([
    'Porto · 11.444.777/0001-61',
    'Porto · 11.444.777/0002-42',
    'Aurora',
  ])
})

test('os valores escritos viram opções sem repetir nem deixar vazios', () =>
  expect(opcoesDosValores(['Niterói', '', ' Niterói', undefined, 'Campinas'], valor => valor).map(o => o.id)).toEqual([
    'Campinas',
    'Niterói',
  ]))

test('cada critério preenchido precisa valer; numa lista, basta conter', () => {
  const pessoas = [
    { nome: 'Ana', cargo: 'Porteiro', postos: ['p1', 'p2'] },
    { nome: 'Bia', cargo: 'Porteiro', postos: ['p3'] },
    { nome: 'Caio', cargo: 'Vigilante', postos: ['p2'] },
    { nome: 'Davi', cargo: 'Copeiro ', postos: [] },
  ]
  const filtrar = (cargo: string, posto: string) =>
    filtrarPorValores(pessoas, [
      { valor: cargo, de: p => p.cargo },
      { valor: posto, de: p => p.postos },
    ]).map(p => p.nome)
  expect(filtrar('', '')).toEqual(['Ana', 'Bia', 'Caio', 'Davi'])
  expect(filtrar('Porteiro', 'p2')).toEqual(['Ana'])
  // Options come sorted, so the first is 'Copeiro', trimmed, while Davi's own value still ends in
  // a space.
  const [copeiro] = opcoesDosValores(pessoas, p => p.cargo)
  expect(filtrar(copeiro!.id, '')).toEqual(['Davi'])
})

test('o filtro de uma opção só aparece quando está em uso', () => {
  const opcoes = [{ id: 'a', nome: 'A' }]
  expect(filtrosVisiveis([{ valor: '', opcoes }])).toEqual([])
  expect(filtrosVisiveis([{ valor: 'a', opcoes }])).toHaveLength(1)
  expect(filtrosVisiveis([{ valor: '', opcoes: { a: 'A' } }])).toEqual([])
  // A table is counted by its keys: two choices are enough to show an unused filter.
  expect(filtrosVisiveis([{ valor: '', opcoes: { a: 'A', b: 'B' } }])).toHaveLength(1)
})

test('o papel diz os filtros em uso pelo nome, e pelo valor o que já não está na lista', () => {
  // 'velho' has no entry in the table, so its raw value is printed; the empty value is left out.
  const filtro = { rotulo: 'Turno', aoMudar: () => {}, opcoes: { dia: { rotulo: 'Diurno' } } }
  expect(resumoDosFiltros(['', 'dia', 'velho'].map(valor => ({ ...filtro, valor })))).toBe('turno Diurno · turno velho')
})
