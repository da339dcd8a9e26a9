/*
 * Pins down the rules of the text search: what counts as a match, which matches come first and how
 * ties are ordered. The list tests compare whole arrays, so a wrong order fails just as a missing
 * name does. The score and the yes-or-no match are also tested directly, apart from the sorting.
 */
import { describe, expect, test } from 'vitest'
import { compararTexto } from '../../texto/basico'
import { buscarEOrdenar, notaDaBusca, sugestoesDaBusca, textoCasa } from './busca'

const buscar = (nomes: string[], busca: string, opcoes = {}) => buscarEOrdenar(nomes, busca, nome => nome, opcoes)

describe('buscarEOrdenar', () => {
  const PESSOAS = ['Mariana Alves', 'José Ana', 'Ana Souza', 'Adriana Lima', 'Ana Abreu']

  test('sem busca, por nome ou na ordem em que veio', () => {
    // A search made only of spaces counts as no search.
    expect(buscar(PESSOAS, '  ')).toEqual(['Adriana Lima', 'Ana Abreu', 'Ana Souza', 'José Ana', 'Mariana Alves'])
    expect(buscar(PESSOAS, '', { manterOrdemSemBusca: true })).toEqual(PESSOAS)
  })

  // Ana Abreu and Ana Souza start with it, José Ana has it as a later word, and Adriana and
  // Mariana only contain it. Within each group the order is by name.
  test('quem começa pela busca vem antes; o meio da palavra, por último', () =>
    expect(buscar(PESSOAS, 'ANA')).toEqual(['Ana Abreu', 'Ana Souza', 'José Ana', 'Adriana Lima', 'Mariana Alves']))

  test('todas as palavras precisam aparecer, em qualquer ordem e sem acento', () => {
    const nomes = ['João da Silva', 'João Pereira', 'Ana Silva']
    expect(buscar(nomes, 'silva joao')).toEqual(['João da Silva'])
    expect(buscar(nomes, 'joao souza')).toEqual([])
  })

  test('o texto extra também vale, abaixo do nome', () => {
    // Portaria matches by its name and Ana only by her extra text, so Ana comes second although
    // alphabetical order would put her first.
    const extras: Record<string, string> = { Ana: 'mat. 120 Portaria', Portaria: '' }
    expect(buscar(['Ana', 'Portaria'], 'port', { extraDe: (nome: string) => extras[nome] })).toEqual([
      'Portaria',
      'Ana',
    ])
  })

  test('a frase inteira é a segunda tentativa', () => {
    const inteiros = new Set(['rh'])
    // As a whole word "rh" is not in "Sobrhum"; it is found only by looking for the phrase
    // anywhere in the name, which `semContem` turns off.
    expect(buscar(['Sobrhum'], 'rh', { inteiros })).toEqual(['Sobrhum'])
    expect(buscar(['Sobrhum'], 'rh', { inteiros, semContem: true })).toEqual([])
  })

  test('uma placa ou um CPF acha-se com pontos ou sem eles, no nome e no extra', () => {
    const carros = ['ABC-1D23', 'ABC2E34', 'Van 12']
    expect(buscar(carros, 'abc1d23')).toEqual(['ABC-1D23'])
    expect(buscar(carros, 'ABC-2E34')).toEqual(['ABC2E34'])
    expect(buscar(['Ana', 'Bia'], '12345678900', { extraDe: () => '123.456.789-00' })).toEqual(['Ana', 'Bia'])
    // Ignoring punctuation does not loosen the rest: one different digit is enough to find
    // nothing.
    expect(buscar(carros, '1d24')).toEqual([])
  })

  test('a ordem é a do idioma, também com acento, número e pontuação', () => {
    const nomes = [
      'Posto 10',
      'Posto 9',
      'ana b',
      'Ana-Bela',
      'Anabela',
      'Ána a',
      'ana',
      'Zé',
      'Élcio',
      'D’Ávila',
      'Da Vila',
      '',
    ]
    // Sorted on a copy, since `sort` changes the array in place. The expected order comes from
    // `compararTexto` itself, so the two must agree, the empty name included.
    expect(buscar(nomes, '')).toEqual([...nomes].sort(compararTexto))
  })

  test('as sugestões param no teto e esperam a primeira letra', () => {
    // Three names start with "a", and the limit of 2 cuts off Ana Souza. A blank search gives no
    // suggestions, whereas `buscarEOrdenar` returns everything.
    expect(sugestoesDaBusca(PESSOAS, 'a', nome => nome, 2)).toEqual(['Adriana Lima', 'Ana Abreu'])
    expect(sugestoesDaBusca(PESSOAS, ' ', nome => nome, 2)).toEqual([])
  })
})

// A score of 0 means no match. "Dpto." starts with "dp", which counts only while "dp" is not in
// the set of whole words.
test('uma palavra marcada como inteira não vale pelo começo', () => {
  expect(notaDaBusca('Férias do DP', '', ['dp'], new Set(['dp']))).toBeGreaterThan(0)
  expect(notaDaBusca('Dpto. pessoal', '', ['dp'], new Set(['dp']))).toBe(0)
  expect(notaDaBusca('Dpto. pessoal', '', ['dp'])).toBeGreaterThan(0)
})

// Each word of the search must be found in some field, but not all in the same one: "jo" comes
// from João and "sa" from Santos. Null fields are skipped, and an empty search matches even with
// no fields.
test.each([
  ['joao silva', ['João', 'Silva Santos'], true],
  ['jo sa', ['João', 'Silva Santos'], true],
  ['joao lima', ['João', null, undefined, 'Silva'], false],
  ['', [], true],
  ['ABC-1D23', ['Fiorino', 'ABC1D23'], true],
  ['abc1d23 fiorino', ['Fiorino', 'ABC-1D23'], true],
  ['123.456.', ['Ana', '12345678900'], true],
  ['11222333000181', ['11.222.333/0001-81'], true],
  // Só o que tem números: as palavras continuam a ser as que se escreveram.
  ['guardachuva', ['Guarda-chuva'], false],
])('textoCasa %j em %j: %s', (busca, campos, casa) => expect(textoCasa(busca, ...campos)).toBe(casa))
