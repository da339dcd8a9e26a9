/*
 * Checks the pure rules behind the on-screen help: the side and size of the mark on a photo, the
 * place of the guide's card, what is accepted from the address and the wording of the help label.
 * Nothing is rendered; each case calls a function and compares the result.
 */
import { expect, test } from 'vitest'
import { marcaSobreAFoto, type RetratoDaTela } from './foto/retratoDaTela'
import { lugarDoCartao } from './guia/lugarDoCartao'
import { pedidoNoEndereco } from './pedidoNoEndereco'
import { rotuloDaAjuda } from './rotuloDaAjuda'

/**
 * Without `base` it counts as 390 units wide, so its 1600px of height become 800 units.
 */
const noCelular: RetratoDaTela = { arquivo: 'a.webp', largura: 780, altura: 1600 }
const noComputador: RetratoDaTela = { arquivo: 'b.webp', largura: 1280, altura: 760, base: 1280 }

// On the phone, x = 200 passes the limit of 70 and the label goes left. At x = 20 and y = 730 it
// would need 730 + 40 + 4 + 80 = 854 of 800 units, so it goes above. On the computer the label
// needs about 143 units: from y = 600 it would reach 787 of 760, from 550 only 737.
test.each([
  ['perto da borda esquerda', noCelular, { x: 20, y: 100 }, 'abaixo'],
  ['mais à direita', noCelular, { x: 200, y: 100 }, 'esquerda'],
  ['no pé da foto', noCelular, { x: 20, y: 730 }, 'acima'],
  ['num computador, com o lugar que ele pede', noComputador, { x: 20, y: 600 }, 'acima'],
  ['num computador, com lugar', noComputador, { x: 20, y: 550 }, 'abaixo'],
] as const)('a etiqueta de uma marca %s', (_, retrato, lugar, lado) => {
  expect(marcaSobreAFoto({ ...retrato, botao: { ...lugar, w: 100, h: 40 } })?.lado).toBe(lado)
})

test('a moldura fica em volta da marca, nas medidas da tela; o botão vale mais do que o realce', () => {
  const marca = { x: 43, y: 79, w: 72, h: 34 }
  // With 1520px the photo is 760 units high. The frame adds 3 on each side: the top is 76 / 760 =
  // 10% and the width 78 / 390 = 20%.
  expect(marcaSobreAFoto({ ...noCelular, altura: 1520, botao: marca, realce: { ...marca, x: 0 } })).toMatchObject({
    moldura: { left: `${(40 / 390) * 100}%`, top: '10%', width: '20%', height: `${(40 / 760) * 100}%` },
    texto: 'Clique aqui',
  })
  expect(marcaSobreAFoto({ ...noCelular, realce: marca })?.texto).toBe('Olhe aqui')
  expect(marcaSobreAFoto(noCelular)).toBeNull()
})

test.each([
  ['embaixo do alvo', { top: 100, left: 50, width: 80, height: 40 }, { top: 152, left: 50 }],
  ['em cima, se embaixo não cabe', { top: 700, left: 900, width: 80, height: 40 }, { top: 528, left: 668 }],
  ['no meio da tela, sem alvo', null, { top: 320, left: 340 }],
])('o cartão do guia fica %s', (_, foco, lugar) => {
  // The last case centres the card: 800 / 2 - 80 = 320 and 1000 / 2 - 160 = 340.
  expect(lugarDoCartao(foco, 160, { largura: 1000, altura: 800 })).toEqual({ ...lugar, width: 320 })
})

test('do endereço só se aceita uma tarefa, e uma busca curta', () => {
  const pedido = (endereco: string) => pedidoNoEndereco(new URLSearchParams(endereco))
  expect(pedido('ajudaArtigo=ferias&ajudaFoco=tarefa-1')).toEqual({ artigo: 'ferias', foco: 'tarefa-1' })
  // A malformed part is dropped, but the article is still opened.
  expect(pedido('ajudaArtigo=ferias&ajudaFoco=tarefa-x')?.foco).toBeUndefined()
  expect(pedido(`ajudaArtigo=ferias&ajudaBusca=${'a'.repeat(200)}`)?.busca).toHaveLength(120)
  expect(pedido('ajudaFoco=tarefa-1')).toBeNull()
})

test.each([
  ['empresa', 0, 'Ajuda e suporte'],
  ['empresa', 1, 'Ajuda e suporte: 1 resposta nova'],
  ['empresa', 2, 'Ajuda e suporte: 2 respostas novas'],
  ['tarvo', 0, 'Ajuda'],
  ['tarvo', 1, 'Ajuda — 1 pedido de cliente esperando resposta'],
  ['tarvo', 3, 'Ajuda — 3 pedidos de clientes esperando resposta'],
] as const)('%s com %i: %s', (lado, quantos, rotulo) => {
  expect(rotuloDaAjuda(lado, quantos)).toBe(rotulo)
})
