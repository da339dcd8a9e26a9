/*
 * Checks the limits that Estranhos puts on requests from people without an account, by leaving
 * streams unfinished so that their places stay taken. One test fills the places and frees one; the
 * other repeats wrong proofs until the network is refused.
 */
import { PassThrough } from 'node:stream'
import { expect, test } from 'vitest'
import type { ContextoPublico } from '../funcoes/funcao'
import { Estranhos } from './estranhos'

const KB = 1_024

/** Um pedido de 17 kB que fica por acabar. */
function mandar(estranhos: Estranhos, quemManda: 'pelos-bytes' | (() => Promise<unknown>), origem = '203.0.113.7') {
  // At 17 KB the body passes the 16 KB allowed without proof, so quemManda comes into play; not
  // ending the stream keeps the request pending.
  const fluxo = new PassThrough()
  fluxo.write(Buffer.alloc(17 * KB))
  const contexto = { origem } as ContextoPublico
  const pedido = { fluxo, corpoMaximo: 64 * KB, quemManda, prova: 'link', contexto }
  const chegou = estranhos.receber(pedido, async corpo => corpo.length)
  return { fluxo, chegou }
}

const umInstante = () => new Promise(pronto => setImmediate(pronto))

test.each([
  ['que só se provam inteiros', new Estranhos(), 8, 'pelos-bytes', 'unavailable'],
  ['todos juntos, na memória', new Estranhos(150 * KB), 4, async () => true, 'resource-exhausted'],
] as const)(
  'dos pedidos %s há um limite, uma rede não passa de metade, e o que acaba dá a vez a outro',
  async (_, estranhos, cabem, quemManda, code) => {
    // With eight places, one network opens four and its fifth is refused; a second network takes
    // the other four, and a third is refused though it holds none.
    const metade = (origem?: string) => Array.from({ length: cabem / 2 }, () => mandar(estranhos, quemManda, origem))
    const abertos = metade()
    await umInstante()
    await expect(mandar(estranhos, quemManda).chegou).rejects.toMatchObject({ code })
    abertos.push(...metade('203.0.113.8'))
    await umInstante()
    await expect(mandar(estranhos, quemManda, '203.0.113.9').chegou).rejects.toMatchObject({ code })
    abertos[0]!.fluxo.end()
    expect(await abertos[0]!.chegou).toBe(17 * KB)
    const outro = mandar(estranhos, quemManda)
    outro.fluxo.end()
    expect(await outro.chegou).toBe(17 * KB)
    for (const { fluxo } of abertos) fluxo.end()
  },
)

test('quem tenta provas erradas cansa, e só ele', async () => {
  const estranhos = new Estranhos()
  const errar = (origem?: string) => mandar(estranhos, async () => false, origem).chegou
  // Awaited one by one, so all sixty errors are counted before the next attempt, which is refused
  // for insisting and not for its proof.
  for (let i = 0; i < 60; i++) await expect(errar()).rejects.toMatchObject({ code: 'permission-denied' })
  await expect(errar()).rejects.toMatchObject({ code: 'resource-exhausted' })
  await expect(errar('203.0.113.8')).rejects.toMatchObject({ code: 'permission-denied' })
})
