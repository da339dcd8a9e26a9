/*
 * Checks the pure functions behind the page: choosing a tab from the address, building a tab's
 * address, reading codes without the server, and wording the result of the migration. No case
 * needs a screen or a database.
 */
import { expect, test } from 'vitest'
import { type AbaDoAlmox, abaDoEndereco, enderecoDaAba } from './abas'
import { lerNoAlmox } from './lerNoAlmox'
import { frasesDaMigracao } from './trazerEstoqueAntigo'

/**
 * Tabs whose content draws nothing. The cast is needed because mapping over the texts widens `id`
 * to a plain string.
 */
const ABAS = ['painel', 'itens'].map(id => ({ id, rotulo: id, Conteudo: () => null })) as AbaDoAlmox[]

// 'nada' matches no tab, so the initial one is chosen. In the address, `ano` and `posto` disappear
// because empty and null values are filtered out.
test('um endereço que não existe abre a primeira tela; ir a uma aba larga o que era da outra', () => {
  expect(abaDoEndereco('itens', 'painel', ABAS).id).toBe('itens')
  expect(abaDoEndereco('nada', 'painel', ABAS).id).toBe('painel')
  expect(enderecoDaAba('epi', { pessoa: 'ana', ano: '', posto: null })).toEqual({ aba: 'epi', pessoa: 'ana' })
})

// The rows leave out `codigo`, which the assertion adds already trimmed: ' 789 ' must come back as
// '789'. 'MAT-00012' carries no label prefix, so it stays at 'procurando'.
test.each([
  ['a etiqueta com o tamanho', 'ALMOX-ITEM|luva|GG', { tipo: 'item', itemId: 'luva', tamanho: 'GG' }],
  ['o código de barras', ' 789 ', { tipo: 'item', itemId: 'luva', tamanho: null }],
  ['um comprovante', 'ALMOX-DOC|d1', { tipo: 'documento', documentoId: 'd1' }],
  ['a etiqueta de um bem', 'ZOLT-ATIVO|b1', { tipo: 'bem', ativoId: 'b1' }],
  [
    'a etiqueta de um item apagado',
    'ALMOX-ITEM|velho',
    {
      tipo: 'nao-achou',
      motivo: 'É uma etiqueta do almoxarifado, mas o item dela não está mais no cadastro (foi apagado).',
    },
  ],
  ['outro texto', 'MAT-00012', { tipo: 'procurando' }],
])('%s se lê sem perguntar ao servidor', (_, codigo, lido) =>
  expect(lerNoAlmox(codigo, [{ id: 'luva', nome: 'Luva', codigoBarras: '789' }])).toEqual({
    ...lido,
    codigo: codigo.trim(),
  }),
)

// Six items against a limit of four names: Item 0 to Item 3 are listed and the ellipsis covers the
// rest, while the count still says 6.
test('depois de trazer o estoque antigo, diz-se o que veio e o que ficou', () => {
  const naoTrazidos = Array.from({ length: 6 }, (_, i) => ({ nome: `Item ${i}`, motivo: 'sem nome' }))
  expect(frasesDaMigracao({ itens: 3, documentos: [{ numero: 'MAT-00001' }], naoTrazidos })).toEqual([
    {
      texto:
        '3 itens trazidos para o almoxarifado — entrada de abertura MAT-00001. Confira a categoria e as fotos de cada um.',
      tipo: 'success',
    },
    {
      texto: '6 itens ficaram de fora: Item 0 (sem nome); Item 1 (sem nome); Item 2 (sem nome); Item 3 (sem nome)….',
      tipo: 'error',
    },
  ])
  expect(frasesDaMigracao({ itens: 0, documentos: [], naoTrazidos: [] })).toEqual([
    { texto: 'O estoque antigo já estava todo no almoxarifado.', tipo: 'success' },
  ])
})
