import { expect, test } from 'vitest'
import { abrirSqlite } from '../armazem/sqlite'
import { Banco } from '../banco'
import { tomarAVez } from './rotinas'

test('de vários processos na mesma hora marcada, um só roda; um que morreu não segura os próximos dias', async () => {
  const armazem = abrirSqlite({ arquivo: ':memory:' })
  const [hora, dia] = [3_600_000, 86_400_000]
  const tentar = (marcada: number, agora: number) =>
    Promise.all([1, 2, 3].map(() => tomarAVez(new Banco(armazem), 'recontar', marcada, agora)))
  expect((await tentar(dia, dia)).filter(Boolean)).toHaveLength(1)
  expect(await tentar(dia + hora / 2, dia + hora / 2)).toEqual([false, false, false])
  expect((await tentar(2 * dia, 2 * dia)).filter(Boolean)).toHaveLength(1)
  await armazem.fechar()
})
