/*
 * Counts calls to the wrapped reader to tell remembered answers from fresh ones.
 */
import { expect, test, vi } from 'vitest'
import { lembrando } from './lembrando'

test('lê uma vez cada texto, e esquece os compridos antes que encham a memória', () => {
  const ler = vi.fn((texto: string) => texto.length)
  const tamanho = lembrando(ler)
  const compridos = ['a', 'b', 'c'].map(letra => letra.repeat(900_000))
  for (const texto of ['Vigia', 'Vigia', compridos[0]!, compridos[1]!, compridos[0]!, 'Vigia']) tamanho(texto)
  expect(ler).toHaveBeenCalledTimes(3)
  // The third long text would bring the total to 2,700,005 characters, over the 2,000,000 limit,
  // so everything is forgotten and the first one is read again.
  for (const texto of [compridos[2]!, compridos[2]!, compridos[0]!]) expect(tamanho(texto)).toBe(900_000)
  expect(ler).toHaveBeenCalledTimes(5)
})
