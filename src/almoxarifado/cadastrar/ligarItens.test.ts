/*
 * Checks which items are picked for a change and how the question before switching items off is
 * worded. Both functions work on plain objects, so nothing is written.
 */
import { expect, test } from 'vitest'
import { itensAMudar, perguntaDeDesativar } from './ligarItens'

const linha = (i: number, ativo: boolean | undefined, comSaldo = false) => ({
  item: { id: `i${i}`, nome: `Item ${i}`, ativo },
  locaisComSaldo: comSaldo ? ['central'] : [],
})

test('só muda quem ainda não está como se quer; sem dizer nada, o item está ativo', () => {
  const linhas = [linha(1, true), linha(2, undefined), linha(3, false)]
  // Items 1 and 2 both count as active, the second by omission, so only item 3 differs from the
  // wanted state.
  expect(itensAMudar(linhas, true).map(({ item }) => item.id)).toEqual(['i3'])
  expect(itensAMudar(linhas, false).map(({ item }) => item.id)).toEqual(['i1', 'i2'])
})

test('quem desativa nove itens vê oito nomes, e quantos ainda têm saldo', () => {
  // Nine is one more than the names shown, which forces the closing line; only indexes 0 to 2 get
  // a balance.
  const pergunta = perguntaDeDesativar(Array.from({ length: 9 }, (_, i) => linha(i, true, i < 3)))
  expect(pergunta).toMatchObject({
    titulo: 'Desativar 9 itens?',
    tom: 'atencao',
    detalhes: [
      { rotulo: 'Itens', valor: 9 },
      { rotulo: 'Ainda com saldo', valor: 3 },
    ],
    aviso: '3 deles ainda têm saldo — o material continua contado no estoque.',
    confirmar: 'Desativar os 9 itens',
  })
  expect(pergunta.mensagem?.match(/•/g)).toHaveLength(8)
  expect(pergunta.mensagem).toMatch(/…e mais 1\.$/)
})
