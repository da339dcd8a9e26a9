/*
 * Checks the small rules behind the text editor and the example proposal, all without a database:
 * writing advice, moving list items, unique model names and a complete price.
 */
import { expect, test } from 'vitest'
import { propostaDeExemplo } from './propostaDeExemplo'
import { problemaNoNome } from './salvarTextos'
import { avisosDoTexto } from './textos/avisosDoTexto'
import { moverItem } from './textos/moverItem'

// Each row pairs a text with its number of warnings. The capitals and missing accent in the second
// row check that matching ignores both; blank text gets none.
test.each([
  ['Nossa equipe é altamente qualificada', 2],
  ['Nossa EXCELENCIA em 62 postos', 1],
  ['Quem responde é a Helena, todos os dias', 0],
  ['Texto curto', 0],
  ['  ', 0],
])('"%s" recebe %i conselhos', (texto, quantos) => expect(avisosDoTexto(texto)).toHaveLength(quantos))

test('mover um item para fora da lista não a muda', () => {
  const lista = ['a', 'b', 'c']
  expect(moverItem(lista, 0, 2)).toEqual(['b', 'c', 'a'])
  // toBe asks for the very same array, not an equal copy, when the target is out of range.
  expect(moverItem(lista, 0, -1)).toBe(lista)
  expect(moverItem(lista, 2, 3)).toBe(lista)
})

test('dois modelos de textos não têm o mesmo nome', () => {
  const modelos = [{ id: 'm', nome: 'Condomínio' }]
  // Case and outer spaces do not make a name different, and the message quotes the name as typed,
  // trimmed.
  expect(problemaNoNome({ id: null, nome: ' condomínio ' }, modelos)).toBe('Já existe um modelo chamado "condomínio".')
  // A model does not clash with itself, so it can be saved again under its own name.
  expect(problemaNoNome({ id: 'm', nome: 'Condomínio' }, modelos)).toBeNull()
  expect(problemaNoNome({ id: null, nome: ' ' }, modelos)).toMatch(/^Dê um nome/)
})

test('a proposta de exemplo tem preço fechado em qualquer dia', () => {
  // Covers a start of year, the end of February and the last day of a leap year.
  for (const dia of ['2026-01-05', '2027-02-28', '2028-12-31'])
    expect(propostaDeExemplo(dia).r).toMatchObject({ completo: true, pendencias: [] })
})
