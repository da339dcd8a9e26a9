/*
 * Exercises copies of chosen fields kept in a second collection, against an in-memory SQLite store
 * opened anew for each test. The first two tests wrap the store in comCopias, so a write to fichas
 * also changes quadro in the same commit. The last two write through a bare Banco, which leaves
 * quadro untouched until refazerCopias or porEmDia rebuilds it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { Banco } from '../banco'
import { type Copia, comCopias, refazerCopias } from './copias'
import { porEmDia } from './derivados'
import type { Armazem } from './porta'
import { abrirSqlite } from './sqlite'

const COPIAS: Copia[] = [{ de: 'fichas', para: 'quadro', campos: ['nome', 'cargo'] }]
let armazem: Armazem
beforeEach(() => {
  armazem = abrirSqlite({ arquivo: ':memory:' })
})
afterEach(() => armazem.fechar())

const quadro = (banco: Banco) => banco.buscar('orgs/alfa/quadro')

test('a cópia acompanha cada tipo de escrita e só guarda os seus campos', async () => {
  const banco = new Banco(comCopias(armazem, COPIAS))
  await banco.criar('orgs/alfa/fichas/a', { nome: 'Ana', cargo: 'ASG', salario: 1 })
  await banco.atualizar('orgs/alfa/fichas/a', { cargo: 'Líder', 'banco.conta': '1' })
  await banco.mesclar('orgs/alfa/fichas/b', { nome: 'Bia', cargo: { nome: 'ASG' }, salario: 2 })
  // The path reaches inside cargo, but campos names whole top-level fields, so the copy gets the
  // merged object, nome and nivel together.
  await banco.atualizar('orgs/alfa/fichas/b', { 'cargo.nivel': 2 })
  expect(await quadro(banco)).toEqual([
    { id: 'a', nome: 'Ana', cargo: 'Líder' },
    { id: 'b', nome: 'Bia', cargo: { nome: 'ASG', nivel: 2 } },
  ])
  // A full write without cargo must also drop it from the copy, leaving only nome.
  await banco.gravar('orgs/alfa/fichas/a', { nome: 'Ana', salario: 3 })
  await banco.apagar('orgs/alfa/fichas/b')
  expect(await quadro(banco)).toEqual([{ id: 'a', nome: 'Ana' }])
})

test('quem pede para gravar a cópia passa pela conferência, mesmo gravando junto o original', async () => {
  const conferidas: string[] = []
  await comCopias(armazem, COPIAS).gravar(
    {
      id: 'uma-gravacao',
      escritas: [
        { op: 'gravar', caminho: 'orgs/alfa/fichas/a', dados: { nome: 'Ana' } },
        { op: 'gravar', caminho: 'orgs/alfa/fichas/b', dados: { nome: 'Bia' } },
        { op: 'gravar', caminho: 'orgs/alfa/quadro/b', dados: { nome: 'Outra' } },
      ],
    },
    {
      // quadro/a also changes here, but only as a consequence of fichas/a, so the caller's check
      // must not see it; quadro/b was asked for explicitly.
      conferir: commits => {
        for (const { mudancas } of commits) conferidas.push(...mudancas.map(m => `${m.colecao}/${m.id}`))
      },
    },
  )
  expect(conferidas.sort()).toEqual(['fichas/a', 'fichas/b', 'quadro/b'])
})

test('uma cópia declarada depois, ou com mais campos, é refeita a partir do que já existe', async () => {
  const banco = new Banco(armazem)
  // The rebuild finds its environments by listing orgs, so without this document no ficha would be
  // copied.
  await banco.gravar('orgs/alfa', { nome: 'Alfa' })
  await banco.gravar('orgs/alfa/fichas/a', { nome: 'Ana', cargo: 'ASG' })
  await refazerCopias(banco, [{ ...COPIAS[0]!, campos: ['nome'] }])
  expect(await quadro(banco)).toEqual([{ id: 'a', nome: 'Ana' }])
  await refazerCopias(banco, COPIAS)
  expect(await quadro(banco)).toEqual([{ id: 'a', nome: 'Ana', cargo: 'ASG' }])
})

test('o que se gravou numa versão que não tinha a cópia está nela quando se volta à que a tem', async () => {
  const banco = new Banco(armazem)
  const nova = { copias: COPIAS, reunioes: [], herancas: [] }
  await banco.gravar('orgs/alfa', { nome: 'Alfa' })
  await banco.gravar('orgs/alfa/fichas/a', { nome: 'Ana' })
  await porEmDia(banco, nova)
  // Keeping no copies deletes the note for quadro, which is what makes the next call rebuild it.
  await porEmDia(banco, { copias: [], reunioes: [], herancas: [] })
  await banco.apagar('orgs/alfa/fichas/a')
  await banco.gravar('orgs/alfa/fichas/b', { nome: 'Bia' })
  // The rebuild adds b, counts two rows in quadro against one original, and so removes the stale
  // a.
  await porEmDia(banco, nova)
  expect(await quadro(banco)).toEqual([{ id: 'b', nome: 'Bia' }])
})
