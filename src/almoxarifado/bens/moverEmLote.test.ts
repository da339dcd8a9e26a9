/*
 * Checks the batch move without a server: which goods an action may take, what happens when one
 * write fails midway, and how a second attempt joins the first. The goods are plain objects, and
 * the write is a function supplied by the test.
 */
import { expect, test } from 'vitest'
import type { Ativo } from '../tipos'
import type { DadosDoEvento } from './montarEvento'
import { fraseDasFalhas, gravarLote, juntarAoFeito, type LinhaDoLote, linhaDoLote, repartirLote } from './moverEmLote'

/**
 * All five start at the same post and with no person, so a test that needs a holder overrides
 * posseTipo, posseId and posseNome.
 */
const bens = [1, 2, 3, 4, 5].map(
  (n): Ativo => ({
    id: `b${n}`,
    patrimonio: `PAT-${n}`,
    categoria: 'Rádio HT',
    posseTipo: 'posto',
    posseNome: 'Portaria',
  }),
)
const ANA = { id: 'ana', nome: 'Ana' }

test('o que a ação não pode mover fica na lista com a frase', () => {
  const comAna: Ativo = { ...bens[0]!, posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' }
  const { podem, recusas } = repartirLote([comAna, ...bens.slice(1, 3)], 'recolher', null)
  expect(podem).toHaveLength(2)
  expect(recusas.get('b1')).toBe('Está com Ana. Use Devolver, para fechar o termo.')
})

test('o bem que entretanto passou a outra pessoa não se devolve por ela', () => {
  const com = (posseId: string): Ativo => ({ ...bens[0]!, posseTipo: 'pessoa', posseId, posseNome: posseId })
  // The good is now with bia, and the argument is how it was when it joined the list. With ana the
  // holder has changed, so 0 may move; with bia it is 1; at a post no person was noted, there is
  // nothing to compare, and it is 1 too.
  const devolver = (deAntes: Ativo) => repartirLote([com('bia')], 'devolver', null, [linhaDoLote(deAntes)]).podem.length
  expect([com('ana'), com('bia'), bens[0]!].map(devolver)).toEqual([0, 1, 1])
})

test('cinco bens, e o terceiro falha: quatro vão no mesmo lote, e ele fica com o motivo', async () => {
  const gravados: (DadosDoEvento & { de: string })[] = []
  const confirmacao = { resultado: 'confere', em: '', aparelho: '' } as const
  const linhas: LinhaDoLote[] = []
  const { resultado, falhas } = await gravarLote({
    acao: 'entregar',
    linhas: bens.map(linhaDoLote),
    podem: bens,
    formulario: { pessoa: ANA, observacao: ' turno da noite ' },
    passo: { confirmacao },
    prova: { confirmacaoFacial: confirmacao },
    autor: {},
    loteId: 'lote',
    // Stands in for the real write and fails for the third good only, so b4 and b5 prove that the
    // loop goes on.
    async gravar({ id }, dados) {
      if (id === 'b3') throw new Error('Sem permissão.')
      gravados.push({ ...dados, de: id })
    },
    aoAndar: linha => linhas.push(linha),
  })
  expect(gravados.map(({ de, loteId, assinadoPeloRosto }) => [de, loteId, assinadoPeloRosto])).toEqual(
    ['b1', 'b2', 'b4', 'b5'].map(id => [id, 'lote', true]),
  )
  // The failed line must differ from a fresh one only by its error. Building it from the id alone
  // works because these goods had no person, so comQuem is null either way.
  expect(linhas.filter(({ gravado }) => !gravado)).toEqual([{ ...linhaDoLote({ id: 'b3' }), erro: 'Sem permissão.' }])
  expect(resultado).toMatchObject({
    quantos: 4,
    termo: { pessoaId: 'ana', posto: 'Portaria', observacao: 'turno da noite' },
  })
  expect(fraseDasFalhas(falhas)).toBe('1 bem não foi gravado. Está na lista com o motivo; tente de novo.')
})

test('gravados os que tinham falhado, o termo leva também os que já tinham ido à mesma pessoa', () => {
  const feito = (de: Ativo[], pessoaId = 'ana') => ({
    quantos: de.length,
    op: 'entregar' as const,
    ids: de.map(({ id }) => id),
    termo: {
      itens: de.map(ativo => ({ ativo, condicao: 'bom' })),
      pessoaId,
      pessoaNome: pessoaId,
      posto: null,
      observacao: null,
      assinatura: null,
      confirmacao: null,
    },
  })
  // Four goods first and the last one afterwards, as in a retry; for the same person the term must
  // list 4 + 1 = 5.
  const [primeiros, ultimo] = [feito(bens.slice(0, 4)), feito(bens.slice(4))]
  expect(juntarAoFeito(primeiros, ultimo).termo?.itens).toHaveLength(5)
  // For another person the terms must stay apart, so only the new item remains.
  expect(juntarAoFeito(primeiros, feito(bens.slice(4), 'bia')).termo?.itens).toHaveLength(1)
})
