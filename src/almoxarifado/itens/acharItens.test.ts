/*
 * Checks the item search and the splitting of a name for highlighting, on a small fixed list that
 * mixes codes, a brand, a barcode and an inactive item.
 */
import { expect, test } from 'vitest'
import { acharItens, partesDoNome } from './acharItens'

const ITENS = [
  { nome: 'Luva nitrílica', codigo: 'EPI-010', marca: 'Danny' },
  { nome: 'Bota de PVC', codigo: 'EPI-002', codigoBarras: '7891234567895' },
  { nome: 'Álcool em gel', codigo: 'LIM-1' },
  { nome: 'Luva de raspa', ativo: false },
]
const nomes = (digitado: string, soAtivos?: boolean) => acharItens(ITENS, digitado, soAtivos).map(({ nome }) => nome)

// "epi-0" matches two items and expects Bota first, which proves the sorting by name, since the
// list has Luva first. "a de p" crosses word limits, so it can only be found by the substring
// pass.
test.each([
  ['o começo de uma palavra', 'nitri', ['Luva nitrílica']],
  ['a marca', 'dan', ['Luva nitrílica']],
  ['o código', 'epi-0', ['Bota de PVC', 'Luva nitrílica']],
  ['o código de barras', ' 7891234567895 ', ['Bota de PVC']],
  ['um trecho com espaço', 'a de p', ['Bota de PVC']],
  ['sem acento', 'alcool', ['Álcool em gel']],
  ['nada', '  ', []],
  ['o que não há', 'capacete', []],
])('a busca acha por %s', (_, digitado, achados) => expect(nomes(digitado)).toEqual(achados))

// Leaving soAtivos out hides the inactive item; passing false brings it back.
test('os desativados só aparecem a quem os pede, e nunca mais de oito', () => {
  expect(nomes('luva')).toEqual(['Luva nitrílica'])
  expect(nomes('luva', false)).toEqual(['Luva de raspa', 'Luva nitrílica'])
  expect(
    acharItens(
      Array.from({ length: 20 }, (_, i) => ({ nome: `Bota ${i}` })),
      'bota',
    ),
  ).toHaveLength(8)
})

test('o que se procurou fica em destaque no nome, com os acentos dele', () =>
  expect(partesDoNome('Óculos de proteção', 'protecao')).toEqual(['Óculos de ', 'proteção', '']))
