/*
 * Checks `copiarQuandoChegar` against a fake clipboard that either takes promises or refuses them.
 * What was copied ends up in one list, whichever way it got there.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { copiarQuandoChegar } from './copiar'

afterEach(() => vi.unstubAllGlobals())

function areaDeTransferencia(aceitaPromessa: boolean) {
  const copiados: string[] = []
  class Item {
    constructor(readonly partes: Record<string, Promise<Blob>>) {
      // Throwing here means `write` is never reached, so the text can only arrive through
      // `writeText`.
      if (!aceitaPromessa) throw new TypeError('só Blob')
    }
  }
  // Waits for the content as a browser would, so a rejected promise makes the write fail too.
  const write = vi.fn(async ([item]: Item[]) => void copiados.push(await (await item!.partes['text/plain']!).text()))
  const writeText = vi.fn(async (texto: string) => void copiados.push(texto))
  vi.stubGlobal('ClipboardItem', Item)
  vi.stubGlobal('navigator', { clipboard: { write, writeText } })
  return { copiados, write }
}

test('o que vem do servidor se entrega à área de transferência dentro do toque', async () => {
  const { copiados, write } = areaDeTransferencia(true)
  const copia = copiarQuandoChegar(Promise.resolve('convite'))
  // Antes de qualquer espera: depois dela, o Safari já não conta o toque.
  expect(write).toHaveBeenCalledOnce()
  await copia
  expect(copiados).toEqual(['convite'])
})

test('o navegador que não aceita promessas copia no fim; a falha do servidor diz-se com as palavras dele', async () => {
  const { copiados } = areaDeTransferencia(false)
  await copiarQuandoChegar(Promise.resolve('convite'))
  expect(copiados).toEqual(['convite'])
  // Replaces the earlier stubs, so the rejected text is tried on the path that accepts promises.
  areaDeTransferencia(true)
  await expect(copiarQuandoChegar(Promise.reject(new Error('A noite foi cancelada.')))).rejects.toThrow('cancelada')
})
