/*
 * Checks that slide reading times are cleaned or rejected when read from a message, and that the
 * forwarder sends a report when it brings something new.
 */
import { expect, test, vi } from 'vitest'
import { lerRelato, type RelatoDeLeitura, repassadorDeLeituras } from './relatoDeLeitura'

const relato = (ms: unknown, fim?: unknown) => ({ tkLeitura: { ms, fim } })

// Bad times become 0 without spoiling the list, while an empty list, 61 slides or a non-list
// rejects the whole report.
test.each<[string, unknown, RelatoDeLeitura | null]>([
  ['arredonda e zera o que não é tempo', relato([-5, '12', 1499.6, 300]), { ms: [0, 0, 1500, 300], fim: false }],
  ['só o "verdadeiro" acaba', relato([1000], 1), { ms: [1000], fim: false }],
  ['sem slides', relato([]), null],
  ['slides demais', relato(Array(61).fill(1000)), null],
  ['sem lista', relato('1000'), null],
  ['outra mensagem', { tkOutra: {} }, null],
])('%s', (_, mensagem, lido) => expect(lerRelato(mensagem)).toEqual(lido))

test('só vai o que diz algo novo, e o que falhou vai outra vez', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const enviar = vi.fn().mockResolvedValue(null)
  const repassar = repassadorDeLeituras(enviar)
  await repassar(relato([999]))
  await repassar(relato([20_000, 10_000]))
  await repassar(relato([20_000, 10_000]))
  expect(enviar).toHaveBeenCalledTimes(1)
  await repassar(relato([20_000, 10_000], true))
  expect(enviar).toHaveBeenLastCalledWith({ ms: [20_000, 10_000], fim: true })
  enviar.mockRejectedValueOnce(new Error('sem rede'))
  await repassar(relato([40_000]))
  await repassar(relato([40_000]))
  // The four calls are the first report, the finished one, the failed one and its retry; the
  // failure doesn't reach the caller.
  expect(enviar).toHaveBeenCalledTimes(4)
})
