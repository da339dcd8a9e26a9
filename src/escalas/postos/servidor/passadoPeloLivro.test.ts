/*
 * Checks, on an in-memory SQLite store, that past postos are rebuilt from the transfer book only
 * when it leaves no doubt. The setup writes lotações and transfers, a single run of
 * lembrarTransferencias fills anteriores, and the final comparison covers all the lotações at
 * once.
 */
import { abrirSqlite } from '@nuvem/servidor/armazem/sqlite'
import { Banco } from '@nuvem/servidor/banco'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { lembrarTransferencias } from './passadoPeloLivro'

const armazem = abrirSqlite({ arquivo: ':memory:' })
const banco = new Banco(armazem)
// Fakes only Date, so timers keep running for real; on 5 December the window opens at 2026-11-01.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-05T12:00:00-03:00') }))
afterEach(() => void vi.useRealTimers())

const RAIZ = 'orgs/a'

async function transferir(
  funcionarioId: string,
  em: string,
  postoOrigemId: string,
  postoDestinoId: string,
  resto = {},
) {
  const comum = { tipo: 'transferencia', funcionarioId, em, postoOrigemId, postoDestinoId, ...resto }
  // Writes the transfer under both postos; the code under test keeps just the destination's copy.
  for (const postoId of [postoOrigemId, postoDestinoId])
    await banco.gravar(`${RAIZ}/postos_movimentos/${funcionarioId}-${em}-${postoId}`, { ...comum, postoId })
}

test('a lotação ganha o posto de antes, e só quando o livro diz sem dúvida que foi ela', async () => {
  await banco.gravar(RAIZ, { nome: 'A' })
  for (const [id, nome] of Object.entries({ banco: 'Banco', loja: 'Loja', feira: 'Feira' }))
    await banco.gravar(`${RAIZ}/postos/${id}`, { nome })
  const lotar = (id: string, funcionarioId: string, postoId: string) =>
    banco.gravar(`${RAIZ}/escalas/${id}`, { funcionarioId, postoId })

  await lotar('mudou', 'ana', 'feira')
  await lotar('ficou', 'ana', 'banco')
  // Falls before the window, so feira is absent from the past of mudou, and ficou gets no past at
  // all.
  await transferir('ana', '2026-10-20T12:00:00.000Z', 'feira', 'banco')
  await transferir('ana', '2026-11-16T12:00:00.000Z', 'banco', 'loja')
  // Ainda é dia 2 em São Paulo.
  await transferir('ana', '2026-12-03T01:00:00.000Z', 'loja', 'feira')
  await lotar('desfeita', 'bia', 'banco')
  await transferir('bia', '2026-12-02T12:00:00.000Z', 'banco', 'loja')
  await transferir('bia', '2026-12-03T12:00:00.000Z', 'loja', 'banco', { desfazer: true })
  await lotar('uma', 'caio', 'loja')
  // Both lotações are at loja, so the one transfer could belong to either and neither gets a past.
  await lotar('outra', 'caio', 'loja')
  await transferir('caio', '2026-12-02T12:00:00.000Z', 'banco', 'loja')

  await lembrarTransferencias(banco)
  const lotacoes = await banco.buscar<{ anteriores?: unknown }>(`${RAIZ}/escalas`)
  // toEqual ignores undefined properties, so lotações without anteriores need not be listed.
  expect(Object.fromEntries(lotacoes.map(({ id, anteriores }) => [id, anteriores]))).toEqual({
    mudou: [
      { campo: 'postoId', ate: '2026-11-15', valor: 'banco' },
      { campo: 'postoNome', ate: '2026-11-15', valor: 'Banco' },
      { campo: 'postoId', ate: '2026-12-01', valor: 'loja' },
      { campo: 'postoNome', ate: '2026-12-01', valor: 'Loja' },
    ],
  })
  await armazem.fechar()
})
