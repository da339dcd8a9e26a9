/*
 * Cross-checks the tables that describe collections: what the access rules let a page write must
 * have a name and a sector if it is audited, and a parent that COLECOES names must be a collection
 * it contains.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { expect, test } from 'vitest'
import { ehAuditada } from '@/data/trilha/oQueSeConta'
import { COLECOES, nomeDoTipo, setorDaColecao } from './colecoes'

const salas = import.meta.glob<{ acesso: TabelaDeAcesso<unknown> }>('../../*/acesso.ts', { eager: true })

test('o que uma página grava tem nome e setor: são eles que a trilha e o que espera sem sinal mostram', () => {
  const gravadas = Object.values(salas).flatMap(({ acesso }) =>
    Object.entries(acesso)
      // A regra que não pergunta nada recusa sempre: só o servidor grava ali. As de "/" não são de um ambiente.
      .filter(([colecao, { escreve }]) => escreve.length && !colecao.startsWith('/'))
      .map(([colecao]) => colecao),
  )
  // Without a floor, a glob that matched nothing would leave the list empty, and the check below
  // would pass without testing anything.
  expect(gravadas.length).toBeGreaterThan(150)
  const semNome = gravadas.filter(colecao => nomeDoTipo(colecao) === colecao || setorDaColecao(colecao) === 'Outros')
  expect(semNome.filter(colecao => ehAuditada(colecao, 'Admin', 'criacao'))).toEqual([])
})

test('o registro de que outro depende é de uma coleção que existe', () => {
  const dependem = Object.values(COLECOES)
    .flatMap(({ de }) => Object.values(de ?? {}).flat())
    .flatMap(dono => (typeof dono === 'string' ? [] : [dono.de]))
  // Shows that owners were really gathered, so an empty list cannot satisfy the next line.
  expect(dependem).toContain('veiculos')
  expect(dependem.filter(nome => !Object.hasOwn(COLECOES, nome))).toEqual([])
})
