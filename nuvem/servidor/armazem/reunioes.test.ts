/*
 * Exercises the gathered copies on an in-memory SQLite store: documents written to batidas must
 * show up as lists inside meses records. Some tests wrap the store, so that each write carries the
 * copy along in its own commit; others write to the plain store and then call refazerReunioes,
 * which builds the copy from what is already there. The last test uses comHistoricos instead and
 * checks the order of the rows that one change leaves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Instante } from '../../comum/valores'
import { Banco } from '../banco'
import { comHerancas } from './herancas'
import { comHistoricos } from './historicos'
import type { Armazem } from './porta'
import { type CopiaReunida, comReunioes, fontesDaReuniao, refazerReunioes } from './reunioes'
import { abrirSqlite } from './sqlite'

/**
 * An original { pessoa: 'ana', mes: 5, em: 1 } with id b1 goes to the record ana_5 as the item {
 * id: 'b1', em: 1 }; without pessoa it belongs to no group.
 */
const MESES: CopiaReunida = {
  de: 'batidas',
  para: 'meses',
  campos: ['em'],
  reune: { lista: 'batidas', em: ({ pessoa, mes }) => (pessoa ? { id: `${pessoa}_${mes}`, pessoa } : null) },
}
const DA_FICHA = { para: 'meses', campo: 'empresa', de: 'fichas', por: 'pessoa', valor: 'empresa' }
const batida = (id: string) => `orgs/alfa/batidas/${id}`

let armazem: Armazem
beforeEach(() => {
  armazem = abrirSqlite({ arquivo: ':memory:' })
})
afterEach(() => armazem.fechar())

test('cada original entra, muda de grupo e sai no seu próprio commit, e a cópia herda do dono', async () => {
  const banco = new Banco(comReunioes(comHerancas(armazem, [DA_FICHA]), [MESES]))
  const meses = () => banco.buscar('orgs/alfa/meses')
  await banco.gravar('orgs/alfa/fichas/ana', { empresa: 'sul' })
  // Both creations are requested at once and may share a transaction, so the second has to see the
  // ana_5 left by the first, or one item would be lost.
  await Promise.all([1, 2].map(em => banco.criar(batida(`b${em}`), { pessoa: 'ana', mes: 5, em, foto: 'x' })))
  await banco.criar(batida('sem-dono'), { em: 3 })
  const [b1, b2] = [1, 2].map(em => ({ id: `b${em}`, em }))
  const daAna = { pessoa: 'ana', empresa: 'sul' }
  expect(await meses()).toEqual([{ id: 'ana_5', ...daAna, batidas: [b1, b2] }])

  const commits: string[][] = []
  // Listening starts only now, so the list holds just the three commits below: foto is not in
  // campos and leaves the copy alone, the change of mes touches the old and the new group, and the
  // last exit removes ana_5.
  armazem.ouvir(({ mudancas }) => commits.push(mudancas.map(m => m.id)))
  await banco.atualizar(batida('b1'), { foto: 'y' })
  await banco.atualizar(batida('b2'), { mes: 6 })
  await banco.apagar(batida('b1'))
  expect(commits).toEqual([['b1'], ['b2', 'ana_5', 'ana_6'], ['b1', 'ana_5']])
  expect(await meses()).toEqual([{ id: 'ana_6', ...daAna, batidas: [b2] }])
})

test('declarada depois, a cópia é refeita do que já existe, sem as sobras da anterior', async () => {
  const banco = new Banco(armazem)
  const em = new Date(5_000)
  // refazerReunioes finds the environments by reading orgs, so orgs/alfa itself must exist.
  await banco.gravar('orgs/alfa', { nome: 'Alfa' })
  await banco.gravar('orgs/alfa/meses/sobra', { batidas: [{ id: 'velha' }] })
  await banco.gravar(batida('b1'), { pessoa: 'ana', mes: 5, em })
  await refazerReunioes(banco, [MESES])
  expect(await banco.buscar('orgs/alfa/meses')).toEqual([
    { id: 'ana_5', pessoa: 'ana', batidas: [{ id: 'b1', em: expect.any(Instante) }] },
  ])
})

test('refeita, a cópia só procura os originais que os filtros dela dizem', async () => {
  const banco = new Banco(armazem)
  await banco.gravar('orgs/alfa', { nome: 'Alfa' })
  for (const mes of [5, 6]) await banco.gravar(batida(`b${mes}`), { pessoa: 'ana', mes, em: mes })
  const deMaio: CopiaReunida = { ...MESES, reune: { ...MESES.reune, filtros: [['mes', '==', 5]] } }
  await refazerReunioes(banco, [deMaio])
  expect((await banco.buscar('orgs/alfa/meses')).map(({ id }) => id)).toEqual(['ana_5'])
})

test('o que vem de duas coleções muda com cada uma, e refaz-se das duas', async () => {
  const em = ({ pessoa }: { pessoa?: unknown }) => (pessoa ? { id: `${pessoa}_pagas`, pessoa } : null)
  // Both originals have the id um yet land in different records, ana_5 and ana_pagas, so deleting
  // the one in diarias must leave the other's item in place.
  const fontes = fontesDaReuniao({ ...MESES, reune: { ...MESES.reune, tambem: { colecao: 'diarias', em } } })
  const banco = new Banco(comReunioes(armazem, fontes))
  await banco.gravar('orgs/alfa', { nome: 'Alfa' })
  await banco.gravar(batida('um'), { pessoa: 'ana', mes: 5, em: 1 })
  await banco.gravar('orgs/alfa/diarias/um', { pessoa: 'ana', em: 2 })
  const meses = () => banco.buscar('orgs/alfa/meses')
  const reunidas = [
    { id: 'ana_5', pessoa: 'ana', batidas: [{ id: 'um', em: 1 }] },
    { id: 'ana_pagas', pessoa: 'ana', batidas: [{ id: 'um', em: 2 }] },
  ]
  expect(await meses()).toEqual(reunidas)
  await refazerReunioes(banco, fontes)
  expect(await meses()).toEqual(reunidas)
  await banco.apagar('orgs/alfa/diarias/um')
  expect(await meses()).toEqual([reunidas[0]])
})

test('quem desiste de refazer a cópia e volta à versão de antes acha-a inteira', async () => {
  const banco = new Banco(armazem)
  await banco.gravar('orgs/alfa', { nome: 'Alfa' })
  await banco.gravar(batida('b1'), { pessoa: 'ana', mes: 5, em: 1, foto: 'x' })
  await refazerReunioes(banco, [MESES])
  const gravou = vi.spyOn(banco, 'porAbrir').mockImplementation(async function* (colecao, ...opcoes) {
    // O que era da cópia antiga já saiu; o que é da nova não chega a entrar.
    if (colecao.endsWith('/batidas')) throw new Error('morto')
    // Called from the prototype because banco.porAbrir is now this mock and would call itself
    // again.
    yield* Banco.prototype.porAbrir.call(banco, colecao, ...opcoes)
  })
  await expect(refazerReunioes(banco, [{ ...MESES, campos: ['em', 'foto'] }])).rejects.toThrow('morto')
  gravou.mockRestore()
  // The interrupted attempt has already emptied meses, so the rule recorded by the first rebuild
  // must not pass for work still done.
  await refazerReunioes(banco, [MESES])
  expect(await banco.buscar('orgs/alfa/meses')).toMatchObject([{ id: 'ana_5', batidas: [{ id: 'b1', em: 1 }] }])
})

test('uma mudança pode deixar várias linhas no histórico, na ordem em que foram contadas', async () => {
  const contar = () => [{ o: 'saiu' }, { o: 'entrou' }]
  const banco = new Banco(comHistoricos(armazem, [{ colecao: 'batidas', para: 'livro', contar }]))
  await banco.gravar(batida('b1'), {})
  expect(await banco.buscar('orgs/alfa/livro')).toMatchObject(contar())
})
