/*
 * Drives `Vez` over an in-memory database with a clock the test moves by hand. Taking again under
 * the same path shows what another process would get: null while the turn is held, a new `Vez`
 * once it is free.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { abrirSqlite } from './armazem/sqlite'
import { Banco } from './banco'
import { PRAZO_DA_VEZ_MS, Vez } from './vez'

function comRelogio() {
  // `setTimeout` stays real, because `passar` waits on it for the renewals' database work to
  // finish.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  const armazem = abrirSqlite({ arquivo: ':memory:' })
  onTestFinished(async () => {
    await armazem.fechar()
    vi.useRealTimers()
  })
  return {
    tomar: () => Vez.tomar(new Banco(armazem), 'vezes/a'),
    async passar(prazos: number) {
      for (let i = 0; i < prazos * 3; i++) {
        vi.advanceTimersByTime(PRAZO_DA_VEZ_MS / 3)
        await new Promise(seguir => setTimeout(seguir, 20))
      }
    },
  }
}

test('a vez se renova enquanto o dono vive; quem a perdeu sabe disso e não solta a do outro', async () => {
  const { tomar, passar } = comRelogio()
  const primeira = (await tomar())!
  // Four steps of 10 s: 40 s, longer than the 30 s term, so only a renewal can keep it valid.
  await passar(4 / 3)
  expect([primeira.vale, await tomar()]).toEqual([true, null])

  vi.setSystemTime(Date.now() + PRAZO_DA_VEZ_MS)
  const segunda = (await tomar())!
  expect([primeira.vale, segunda.vale]).toEqual([false, true])
  await primeira.soltar()
  expect(await tomar()).toBeNull()
  await segunda.soltar()
  expect(await tomar()).not.toBeNull()
})

test('a que descansa acaba sozinha, e a tempo volta ao trabalho e renova-se; acertado o relógio, só vale renovada', async () => {
  const { tomar, passar } = comRelogio()
  const vez = (await tomar())!
  vez.deixarAcabar()
  // 20 s gone leave 10 s, exactly the third that `chega` asks for.
  await passar(2 / 3)
  expect(vez.chega).toBe(true)
  vez.manter()
  await passar(1)
  expect([vez.vale, await tomar()]).toEqual([true, null])

  // Three hours back, the time left exceeds a whole term and counts as zero until renewed.
  vi.setSystemTime(Date.now() - 3 * 3_600_000)
  expect([vez.vale, await vez.renovar(), vez.vale]).toEqual([false, true, true])
  vez.deixarAcabar()
  await passar(1)
  expect([vez.vale, await tomar(), await vez.renovar()]).toEqual([false, expect.any(Vez), false])
})
