import { expect, test } from 'vitest'
import { abrirSqlite } from '../armazem/sqlite'
import { Banco } from '../banco'
import { PRAZO_DA_VEZ_MS } from '../vez'
import { tomarAVez } from './rotinas'

test('de vários processos na mesma hora marcada, um só roda; um que morreu só segura os outros por instantes', async () => {
  const armazem = abrirSqlite({ arquivo: ':memory:' })
  const dia = 86_400_000
  const tentar = async (marcada: number, agora: number) =>
    (await Promise.all([1, 2, 3].map(() => tomarAVez(new Banco(armazem), 'vezes/a', marcada, agora)))).filter(Boolean)
  expect(await tentar(dia, dia)).toHaveLength(1)
  expect(await tentar(dia, dia + PRAZO_DA_VEZ_MS / 2)).toHaveLength(0)
  expect(await tentar(dia, dia + PRAZO_DA_VEZ_MS)).toHaveLength(1)
  expect(await tentar(2 * dia, 2 * dia)).toHaveLength(1)
  // O relógio do servidor esteve adiantado um ano, e alguém o acertou.
  expect(await tentar(367 * dia, 367 * dia)).toHaveLength(1)
  expect(await tentar(3 * dia, 3 * dia)).toHaveLength(1)
  await armazem.fechar()
})
