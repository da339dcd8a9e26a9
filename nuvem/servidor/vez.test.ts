import { expect, onTestFinished, test, vi } from 'vitest'
import { abrirSqlite } from './armazem/sqlite'
import { Banco } from './banco'
import { PRAZO_DA_VEZ_MS, Vez } from './vez'

test('a vez se renova enquanto o dono vive; quem a perdeu sabe disso e não solta a do outro', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  const armazem = abrirSqlite({ arquivo: ':memory:' })
  onTestFinished(async () => {
    await armazem.fechar()
    vi.useRealTimers()
  })
  const tomar = () => Vez.tomar(new Banco(armazem), 'vezes/a')
  const primeira = (await tomar())!
  for (let i = 0; i < 4; i++) {
    vi.advanceTimersByTime(PRAZO_DA_VEZ_MS / 3)
    await new Promise(seguir => setTimeout(seguir, 20))
  }
  expect([primeira.vale, await tomar()]).toEqual([true, null])

  vi.setSystemTime(Date.now() + PRAZO_DA_VEZ_MS)
  const segunda = (await tomar())!
  expect([primeira.vale, segunda.vale]).toEqual([false, true])
  await primeira.soltar()
  expect(await tomar()).toBeNull()
  await segunda.soltar()
  expect(await tomar()).not.toBeNull()
})
