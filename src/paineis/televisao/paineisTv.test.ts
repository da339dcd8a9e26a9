/*
 * These tests pin how stored TV panels are repaired, copied, created, saved and narrowed to what a
 * login may read. Raw values go through normalizarPaineisTv, and its output then feeds the
 * functions that duplicate a screen, build the saved form or pick a panel by address. Expected
 * values are written out in full, so a change to a limit, a default or the id numbering shows up
 * here.
 */
import { expect, test } from 'vitest'
import { catalogoDoPainel } from '../quadro/catalogo'
import type { ConfigDoPainel, PainelTv } from '../quadro/tipos'
import { modelosDeTv } from './modelosDeTv'
import { paineisDoPapel, painelDoEndereco } from './paineisDoPapel'
import {
  duplicarTela,
  MAXIMO_DE_PAINEIS,
  MAXIMO_DE_TELAS,
  normalizarPaineisTv,
  novoPainelTv,
  paineisTvParaGravar,
} from './paineisTv'

const peca = (id: string, x = 0) => ({ id, x, y: 0, w: 4, h: 3 })
const [modelo] = modelosDeTv

test('um registro estragado não para a televisão', () => {
  expect(['x', null, [], [null, 'x', 3]].map(normalizarPaineisTv)).toEqual([null, null, null, null])
  // Entries that are not objects vanish before numbering: the null takes no place, so the last
  // entry is the third panel and is called "Painel 3". Its id "recepcao-1" is already held by
  // "Recepção 1" once accents go, hence "recepcao-1-2".
  const paineis = normalizarPaineisTv([
    { telas: 'x' },
    null,
    { id: 'Recepção 1', nome: ' Recepção ', empresaId: ` ${'e'.repeat(200)} ` },
    {
      id: 'recepcao-1',
      telas: [
        { id: 'a', segundos: 1e9, layout: [peca('caixa'), peca('caixa'), peca('frota'), { id: 7 }, null] },
        { id: 'A', segundos: 'x', linhas: 0 },
      ],
    },
  ])!
  expect(paineis.map(({ id, nome }) => [id, nome])).toEqual([
    ['painel-1', 'Painel 1'],
    ['recepcao-1', 'Recepção'],
    ['recepcao-1-2', 'Painel 3'],
  ])
  expect(paineis[0]!.telas).toEqual([{ id: 'tela-1', nome: 'Tela 1', segundos: 20, linhas: 6, layout: [] }])
  expect(paineis[1]!.empresaId).toHaveLength(128)
  // 1e9 seconds is held at 600 and "x" falls back to 20. Missing rows follow the layout, which
  // ends at row 3, while a stored 0 is a number and is raised to 1. The repeated block goes, and
  // "frota" moves to x 4 beside the first.
  expect(paineis[2]!.telas).toEqual([
    { id: 'a', nome: 'Tela 1', segundos: 600, linhas: 3, layout: [peca('caixa'), peca('frota', 4)] },
    { id: 'a-2', nome: 'Tela 2', segundos: 20, linhas: 1, layout: [] },
  ])
})

test('a tela copiada entra ao lado da outra, e não divide com ela os blocos', () => {
  const [painel] = normalizarPaineisTv([{ id: 'p', telas: [{ id: 'a', layout: [peca('caixa')] }, { id: 'b' }] }])!
  const { paineis, telaId } = duplicarTela([painel!], 'p', 'a')
  const [original, copia] = paineis[0]!.telas
  expect(paineis[0]!.telas.map(({ id }) => id)).toEqual(['a', telaId, 'b'])
  expect(copia).toMatchObject({ nome: 'Tela 1 (cópia)', layout: [peca('caixa')] })
  // Sharing the block objects would let an edit to the copy move blocks on the original too.
  expect(copia!.layout[0]).not.toBe(original!.layout[0])
  const cheio = normalizarPaineisTv([{ id: 'p', telas: Array.from({ length: MAXIMO_DE_TELAS }, () => ({})) }])!
  // At the limit the list comes back with equal content and a null telaId, which is how the caller
  // learns nothing was added.
  expect(duplicarTela(cheio, 'p', cheio[0]!.telas[0]!.id)).toEqual({ paineis: cheio, telaId: null })
  expect(duplicarTela([painel!], 'p', 'outra').telaId).toBeNull()
})

test('um painel novo sai do modelo, com um nome que ninguém tem, e para no limite', () => {
  const nomes = (paineis: readonly PainelTv[]) => paineis.map(({ nome }) => nome)
  const um = novoPainelTv([], catalogoDoPainel, modelo!.id, ' Sala ')
  // The model id matches nothing, so the typed name is used. Names compare without case: "SALA"
  // meets "Sala", then "SALA 2" meets "sala 2", and it ends as "SALA 3".
  const tres = ['sala', 'SALA'].reduce((antes, nome) => novoPainelTv(antes, [], 'outro', nome).paineis, um.paineis)
  expect(nomes(tres)).toEqual(['Sala', 'sala 2', 'SALA 3'])
  expect(um.painelId).toBe(modelo!.id)
  expect(um.paineis[0]!.telas[0]!.layout.map(({ id }) => id)).toEqual(modelo!.telas[0]!.blocos)
  expect(tres[1]!.telas).toHaveLength(1)
  // The same panel repeated is enough, because the limit looks at the length of the list alone.
  const todos = Array.from({ length: MAXIMO_DE_PAINEIS }, () => um.paineis[0]!)
  expect(novoPainelTv(todos, [], '', '')).toEqual({ paineis: todos, painelId: null })
})

test('guarda-se também a televisão de uma tela só', () => {
  const paineis = normalizarPaineisTv([{ telas: [{ linhas: 4, layout: [{ ...peca('caixa'), outro: 1 }] }] }])!
  expect(paineisTvParaGravar(paineis)).toMatchObject({ layoutTv: [peca('caixa')], linhasTv: 4, layoutTvProprio: true })
  expect(paineisTvParaGravar([])).toEqual({ paineisTv: [], layoutTv: [], linhasTv: 6, layoutTvProprio: true })
})

const idsDe = (config: ConfigDoPainel | null, papel: 'Admin' | 'Operacional') =>
  paineisDoPapel(config, papel).flatMap(({ telas }) => telas.flatMap(({ layout }) => layout.map(({ id }) => id)))

test('na parede só fica o que o login dela pode ler', () => {
  const layout = [peca('saldo-em-caixa'), peca('presenca-agora@limpa', 4)]
  const config = { paineisTv: [{ telas: [{ layout }] }] } as unknown as ConfigDoPainel
  // The same stored layout is read under two roles: Operacional loses the cash balance and keeps
  // the presence block, whose id carries a suffix after the @.
  expect(idsDe(config, 'Admin')).toEqual(['saldo-em-caixa', 'presenca-agora@limpa'])
  expect(idsDe(config, 'Operacional')).toEqual(['presenca-agora@limpa'])
})

test('sem painéis vale a tela que se montou antes deles e, sem nada, um modelo', () => {
  expect(idsDe({ layoutTvProprio: true, layoutTv: [peca('presenca-agora')] }, 'Admin')).toEqual(['presenca-agora'])
  expect(idsDe(null, 'Operacional')).toEqual(expect.arrayContaining([...modelo!.telas[0]!.blocos]))
})

test('um endereço que já não é de painel nenhum mostra o primeiro', () => {
  const paineis = normalizarPaineisTv([{ id: 'a', empresaId: 'limpa' }, { id: 'b' }])!
  // An unknown id and a missing one both fall back to the first panel.
  expect(['b', 'c', undefined].map(id => painelDoEndereco(paineis, id)?.id)).toEqual(['b', 'a', 'a'])
})
