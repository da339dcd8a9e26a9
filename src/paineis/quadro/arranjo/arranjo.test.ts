/*
 * Checks how a saved dashboard becomes what each role sees: the catalogue merged with the
 * configuration, the saved pieces cleaned up, and the pieces filtered by role and screen. The
 * catalogue and its readings are replaced by five small cards, each standing for a different rule.
 * Several cases feed damaged or outdated documents, which must fall back to defaults and not
 * throw.
 */
import { expect, test, vi } from 'vitest'
import type { PapelBase } from '@/sessao/tipos'
import type { IdDoCartao } from '../../cartoes/leituras'
import { cartoesDaArea, type LinhaDoCatalogo } from '../cartao'
import { arranjoPadrao, lerArranjo, normalizarPeca, pecasDoArranjo, secoesDoArranjo } from './arranjo'
import { blocosDoPainel, blocosOrfaos, blocosVisiveis, porQueNaoAparece } from './blocos'
import { empresaDaPeca, idDaPeca, idDoCartao } from './idDaPeca'

// Os cartões de verdade mudam; as regras não.
vi.mock('../../cartoes/leituras', () => {
  // Only "caixa" reads a financial collection, so it is the one card here that depends on the
  // role. The others share the posts reading.
  const postos = ['postos']
  return {
    LEITURAS_DOS_CARTOES: { postos, caixa: ['contas_financeiras'], frota: postos, faixa: postos, chegada: postos },
  }
})
vi.mock('../catalogo', () => {
  const linha = (id: string, resto: Partial<LinhaDoCatalogo> = {}): LinhaDoCatalogo => ({
    id: id as IdDoCartao,
    titulo: id,
    oQueResponde: '',
    formato: 'lista',
    cartao: null as never,
    ...resto,
  })
  // "postos" has an old id, "caixa" takes a period, "frota" is neither split by company nor on by
  // default, "faixa" is for television only, and "chegada" is left plain for comparison.
  return {
    catalogoDoPainel: cartoesDaArea('operacao', [
      linha('postos', { idsAntigos: ['postos-velho'] }),
      linha('caixa', { aceitaPeriodo: true, formato: 'numero' }),
      linha('frota', { separaPorEmpresa: false, padraoLigado: false }),
      linha('faixa', { soNaTv: true }),
      linha('chegada'),
    ]),
  }
})

const ids = (blocos: readonly { id: string }[]) => blocos.map(({ id }) => id).join(' ')

test('sem nada guardado vale o catálogo; o que foi ordenado vem antes, também por um id antigo', () => {
  expect(ids(blocosDoPainel(null))).toBe('postos caixa frota faixa chegada')
  // The unknown id is skipped and the old one resolves to "postos"; cards left out of `ordem`
  // follow in catalogue order.
  expect(ids(blocosDoPainel({ ordem: ['sumiu', 'chegada', 'postos-velho'] }))).toBe('chegada postos caixa frota faixa')
  const [postos, caixa] = blocosDoPainel({
    blocos: [
      { id: 'postos-velho', visivel: false },
      { id: 'caixa', papeis: [] },
    ],
  })
  expect(postos).toMatchObject({ visivel: false, configurado: true })
  // An empty list of roles does not mean nobody: it falls back to the roles that can read the
  // card's data.
  expect(caixa).toMatchObject({ visivel: true, papeis: ['Admin', 'Financeiro'] })
})

test.each([
  'estragado',
  { blocos: 'x', ordem: 7, arranjo: [] },
  { blocos: [null, 3, { id: 9 }], ordem: [null, {}], arranjo: { geral: 'x' } },
])('um documento estragado (%j) vale como nenhum', valor => {
  // The cast lets a value through that the types forbid, as a stored document could bring it.
  const config = valor as never
  expect(blocosDoPainel(config)).toEqual(blocosDoPainel(null))
  expect(lerArranjo((config as { arranjo?: unknown }).arranjo)).toBeNull()
})

test('um papel estragado no "Quem vê" não para a tela', () => {
  const [postos] = blocosDoPainel({ blocos: [{ id: 'postos', papeis: [4, null, 'RH'] as never }] })
  // The number and the null are dropped and RH remains, so the reason given to Admin names only
  // RH.
  expect(porQueNaoAparece(postos!, 'Admin')?.texto).toContain('só para RH (campo')
})

test('o cartão que já não existe é ignorado, e o editor pode limpá-lo', () =>
  expect(blocosOrfaos({ blocos: [{ id: 'sumiu' }, { id: 'postos-velho' }] })).toEqual(['sumiu']))

// Reading is judged before choice: in the first row RH fails both, and the reading reason is the
// one given. When `leColecao` is passed, its answer replaces the one drawn from the role, which is
// why Financeiro can also be refused.
test.each<[PapelBase, ((colecao: string) => boolean) | undefined, object | null]>([
  ['RH', undefined, { tipo: 'leitura', texto: 'Os dados deste cartão são só de Admin e Financeiro.' }],
  [
    'RH',
    () => true,
    { tipo: 'escolha', texto: 'Está marcado para aparecer só para Financeiro (campo "Quem vê" do cartão).' },
  ],
  ['Financeiro', undefined, null],
  ['Financeiro', () => false, { tipo: 'leitura', texto: 'Os dados deste cartão são só de Admin e Financeiro.' }],
])('por que %s não vê o cartão', (papel, leColecao, motivo) => {
  const caixa = blocosDoPainel({ blocos: [{ id: 'caixa', papeis: ['Financeiro'] }] }).find(({ id }) => id === 'caixa')!
  expect(porQueNaoAparece(caixa, papel, leColecao)).toEqual(motivo)
})

// "a@b" holds the same character that separates card from company, and must still come back whole.
test.each(['alfa', '', 'a@b'])('o id da peça se desfaz no que o fez, também com a empresa "%s"', empresa => {
  const id = idDaPeca('postos', empresa)
  expect([idDoCartao(id), empresaDaPeca(id)]).toEqual(['postos', empresa])
})

// The old id becomes the current one and keeps its company, while "frota" loses it because it
// isn't split. Unknown sizes fall back to the width of the card's format and to "auto". A title of
// 90 letters is cut to 60, a blank subject disappears, and a period stays only on a card that
// accepts one.
test.each([
  [
    { id: ' postos-velho@alfa ', largura: 'enorme', altura: 3 },
    { id: 'postos@alfa', largura: 'metade', altura: 'auto' },
  ],
  [
    { id: 'frota@alfa', altura: 'alta', periodo: 'anterior' },
    { id: 'frota', largura: 'metade', altura: 'alta' },
  ],
  [
    { id: 'caixa', titulo: `  ${'x'.repeat(90)}`, secao: ' ', periodo: 'anterior' },
    { id: 'caixa', largura: 'quarto', altura: 'auto', titulo: 'x'.repeat(60), periodo: 'anterior' },
  ],
  [{ id: 'sumiu' }, null],
  [{ id: 'faixa' }, null],
  ['postos', null],
  [null, null],
])('a peça %j se lê como %j', (valor, peca) => expect(normalizarPeca(valor)).toEqual(peca))

test('cada papel vê o painel próprio ou, sem ele, o geral; nunca o que não pode ler', () => {
  // The repeated "postos" must come out once, since the screen finds a piece by its id.
  const geral = [{ id: 'caixa' }, { id: 'frota' }, { id: 'postos' }, { id: 'postos' }]
  const arranjo = lerArranjo({ geral, papeis: { RH: [{ id: 'chegada' }], Pirata: [{ id: 'postos' }] } })!
  const doPapel = (papel: PapelBase) => ids(pecasDoArranjo({ arranjo, config: null, papel }).map(({ peca }) => peca))
  // RH has its own dashboard and sees only that. Operacional falls back to the general one but
  // loses "caixa", whose data it can't read. "frota" appears although off by default: being placed
  // in the arrangement is enough.
  expect([doPapel('RH'), doPapel('Operacional'), doPapel('Financeiro')]).toEqual([
    'chegada',
    'frota postos',
    'caixa frota postos',
  ])
  // "Pirata" is not a team role, so its dashboard is dropped on reading.
  expect(Object.keys(arranjo.papeis)).toEqual(['RH'])
})

test('sem arranjo aparecem os ligados que o papel lê; a faixa do alto, só na televisão', () => {
  const visiveis = (modo: 'tela' | 'tv') => ids(blocosVisiveis({ config: null, papel: 'Operacional', modo }))
  // "frota" is off by default and "caixa" can't be read by this role, so both are missing in the
  // two modes.
  expect([visiveis('tela'), visiveis('tv')]).toEqual(['postos chegada', 'postos faixa chegada'])
  // The starting arrangement is not filtered by role, so "caixa" is in it; each role's limits are
  // applied later, when the pieces are shown.
  expect(ids(arranjoPadrao(null).geral)).toBe('postos caixa chegada')
})

test('os assuntos se agrupam sem tirar nada do lugar', () => {
  // The first and last pieces both lack a subject but stay in separate groups, because a piece
  // joins only the group right before it.
  const pecas = [{ n: 1 }, { n: 2, secao: 'Caixa' }, { n: 3, secao: 'Caixa' }, { n: 4 }]
  expect(secoesDoArranjo(pecas).map(({ secao, pecas }) => [secao, pecas.length])).toEqual([
    [undefined, 1],
    ['Caixa', 2],
    [undefined, 1],
  ])
})
