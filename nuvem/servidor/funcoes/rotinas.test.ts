/*
 * Checks, over an in-memory SQLite store, that a scheduled hour is taken by one process only and
 * that routines fire at the right local time. The clock is passed in as a number, so nothing waits
 * for real time.
 */
import { expect, test } from 'vitest'
import { abrirSqlite } from '../armazem/sqlite'
import { Banco } from '../banco'
import { PRAZO_DA_VEZ_MS } from '../vez'
import type { Meios, Rotina } from './funcao'
import { Rotinas, tomarAVez } from './rotinas'

test('de vários processos na mesma hora marcada, um só roda; um que morreu só segura os outros por instantes', async () => {
  const armazem = abrirSqlite({ arquivo: ':memory:' })
  const dia = 86_400_000
  // Three `Banco` objects over the same store stand for three processes; the result holds only the
  // winners.
  const tentar = async (marcada: number, agora: number) =>
    (await Promise.all([1, 2, 3].map(() => tomarAVez(new Banco(armazem), 'vezes/a', marcada, agora)))).filter(Boolean)
  expect(await tentar(dia, dia)).toHaveLength(1)
  // Nobody marked the first turn as finished, so it still holds at half its term and can be taken
  // again at the full term.
  expect(await tentar(dia, dia + PRAZO_DA_VEZ_MS / 2)).toHaveLength(0)
  expect(await tentar(dia, dia + PRAZO_DA_VEZ_MS)).toHaveLength(1)
  expect(await tentar(2 * dia, 2 * dia)).toHaveLength(1)
  // O relógio do servidor esteve adiantado um ano, e alguém o acertou.
  expect(await tentar(367 * dia, 367 * dia)).toHaveLength(1)
  // The turn left at day 367 must not block day 3, though it is an earlier hour.
  expect(await tentar(3 * dia, 3 * dia)).toHaveLength(1)
  await armazem.fechar()
})

test('na virada do ano, a rotina do mês e a da semana rodam uma vez cada, à hora de São Paulo', async () => {
  const armazem = abrirSqlite({ arquivo: ':memory:' })
  const rodadas: string[] = []
  const anotar = (quando: string): Rotina => ({
    quando,
    porAmbiente: false,
    executar: async ({ marcada }) => void rodadas.push(`${quando} em ${marcada.toISOString()}`),
  })
  const meios = {
    banco: new Banco(armazem),
    uso: { medir: (_: string, fazer: () => unknown) => fazer() },
    alertas: { resolver: async () => {} },
    registro: console,
  }
  const todas = [['mes', anotar('0 0 1 * *')] as const, ['semana', anotar('20 3 * * 0')] as const]
  const rotinas = new Rotinas(
    () => meios as unknown as Meios,
    async () => todas,
  )
  // O primeiro de janeiro de 2034 é um domingo.
  for (const agora of ['2033-12-31T23:59:59', '2034-01-01T00:00:00', '2034-01-01T00:01:00', '2034-01-01T03:20:00'])
    await rotinas.porEmDia(Date.parse(`${agora}-03:00`))
  // Midnight at -03:00 is 03:00 UTC, and 03:20 is 06:20 UTC. The calls at 23:59:59 and 00:01 add
  // nothing.
  expect(rodadas).toEqual(['0 0 1 * * em 2034-01-01T03:00:00.000Z', '20 3 * * 0 em 2034-01-01T06:20:00.000Z'])
  await armazem.fechar()
})
