/*
 * Checks the pure list operations by writing lists as short text, an id and an optional subject,
 * and comparing the text that comes back. One shared list serves several tests, which works
 * because the operations return new lists and leave their input untouched.
 */
import { expect, test } from 'vitest'
import type { PecaDoPainel } from '../quadro/tipos'
import {
  andarNaLista,
  aplicarModelo,
  assuntosDe,
  comALista,
  larguraVizinha,
  moverAssunto,
  pecasDaLista,
  porAoLado,
  renomearAssunto,
  semPainelProprio,
  separarPorAssunto,
  trocarPeca,
} from './pecas'

/** "a/Hoje": o id e o assunto. */
const lista = (...pecas: string[]): PecaDoPainel[] =>
  pecas.map(peca => {
    // Without a slash the second part is undefined, and the key is then left out rather than set
    // to undefined.
    const [id, secao] = peca.split('/')
    return { id: id!, largura: 'metade', altura: 'auto', ...(secao && { secao }) }
  })
const emTexto = (pecas: readonly PecaDoPainel[]) =>
  pecas.map(({ id, secao }) => (secao ? `${id}/${secao}` : id)).join(' ')

/**
 * Three subjects in order: Hoje with two pieces, the unnamed one with c, and Mês.
 */
const PECAS = lista('a/Hoje', 'b/Hoje', 'c', 'd/Mês')

test('a peça movida entra no assunto da vizinha: nenhum assunto se parte em dois', () => {
  expect(emTexto(porAoLado(PECAS, 'd', 'a', 'depois'))).toBe('a/Hoje d/Hoje b/Hoje c')
  // Next to a piece without a subject, the moved one loses its own: a/Hoje becomes plain a.
  expect(emTexto(porAoLado(PECAS, 'a', 'c', 'antes'))).toBe('b/Hoje a c d/Mês')
  expect(emTexto(andarNaLista(PECAS, 'b', 1))).toBe('a/Hoje c b d/Mês')
  // The first piece has no neighbour before it, so the list stays as it was.
  expect(emTexto(andarNaLista(PECAS, 'a', -1))).toBe(emTexto(PECAS))
  expect(porAoLado(PECAS, 'a', 'a', 'antes')).toEqual(PECAS)
})

test('um assunto anda inteiro, também quando estava espalhado', () => {
  // Hoje is split around Mês here; grouping has to gather a and c before anything moves.
  const espalhado = lista('a/Hoje', 'b/Mês', 'c/Hoje')
  expect(assuntosDe(espalhado).map(({ nome, pecas }) => [nome, pecas.length])).toEqual([
    ['Hoje', 2],
    ['Mês', 1],
  ])
  expect(emTexto(moverAssunto(espalhado, 'Mês', -1))).toBe('b/Mês a/Hoje c/Hoje')
  expect(emTexto(moverAssunto(espalhado, 'Mês', 1))).toBe(emTexto(espalhado))
  // The empty name selects the pieces without a subject, and the new name is trimmed. A blank new
  // name, as in the next check, removes the subject.
  expect(emTexto(renomearAssunto(PECAS, '', ' Depois '))).toBe('a/Hoje b/Hoje c/Depois d/Mês')
  expect(emTexto(renomearAssunto(PECAS, 'Hoje', ' '))).toBe('a b c d/Mês')
  const separadas = separarPorAssunto(lista('saldo-em-caixa', 'presenca-agora', 'quem-cobrar'))
  // The order of subjects comes from the catalogue groups, not from the list, so presenca-agora
  // passes ahead of saldo-em-caixa.
  expect(emTexto(separadas)).toBe('presenca-agora/Operação saldo-em-caixa/Financeiro quem-cobrar/Financeiro')
})

test('a largura para nas pontas, e um cartão não entra duas vezes para a mesma empresa', () => {
  expect([larguraVizinha('quarto', -1), larguraVizinha('quarto', 1), larguraVizinha('inteira', 1)]).toEqual([
    'quarto',
    'terco',
    'inteira',
  ])
  const [a, b] = lista('a', 'a@limpa')
  // Refused because a@limpa is already in the list; keeping the same id and changing just the
  // title is accepted.
  expect(trocarPeca([a!, b!], 'a', { ...a!, id: 'a@limpa' })).toBeNull()
  expect(trocarPeca([a!, b!], 'a', { ...a!, titulo: 'Ana' })).toEqual([{ ...a, titulo: 'Ana' }, b])
})

test('um modelo toma o lugar do que havia, ou só acrescenta o que falta', () => {
  const modelo = { id: 'm', nome: 'M', paraQuem: '', pecas: lista('b', 'z') }
  expect(emTexto(aplicarModelo(PECAS, modelo, 'substituir'))).toBe('b z')
  // The existing b stays where it is, with its subject, and z alone is added at the end.
  expect(emTexto(aplicarModelo(PECAS, modelo, 'acrescentar'))).toBe('a/Hoje b/Hoje c d/Mês z')
})

test('o painel próprio de um papel não mexe no dos outros, e tirado ele volta ao geral', () => {
  const proprio = comALista({ geral: PECAS, papeis: {} }, 'RH', lista('z'))
  expect([pecasDaLista(proprio, 'RH'), pecasDaLista(proprio, 'Financeiro')]).toEqual([lista('z'), PECAS])
  expect(semPainelProprio(proprio, 'RH')).toEqual({ geral: PECAS, papeis: {} })
})
