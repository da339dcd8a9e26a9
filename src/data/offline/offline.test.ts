/*
 * Exercises how a slow or failing write passes through the pending list, with promises that settle
 * at a chosen instant standing in for the server. Time is faked, so a test starts the write,
 * advances the clock and only then awaits the answer. The list lives in its module and outlasts a
 * test, so cleanup has to empty it. The last cases check the label given to a refused write.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { gravarComPendencia } from './gravarComPendencia'
import { gravarDaRua } from './gravarDaRua'
import { dispensarPendencia, pendenciasAtuais, pendenciasEsperando, pendenciasRecusadas } from './pendencias'
import { rotuloDaRecusa } from './recusasGuardadas'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => {
  for (const { id } of pendenciasAtuais()) dispensarPendencia(id)
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const demora = (ms: number, erro?: unknown) =>
  new Promise<void>((pronto, falhou) => setTimeout(() => (erro ? falhou(erro) : pronto()), ms))

// At 2,500 ms the answer is already out while the write, due at 3,000 ms, still waits; the last
// 500 ms settle it and remove the entry.
test('aceita depois da espera: a tela seguiu, e o registro sai da lista quando o servidor responde', async () => {
  const resposta = gravarComPendencia(demora(3_000), undefined, 'Visita')
  await vi.advanceTimersByTimeAsync(2_500)
  expect(await resposta).toEqual({ sincronizado: false, rejeitado: false, pendenciaId: expect.any(String) })
  expect(pendenciasEsperando(pendenciasAtuais())).toMatchObject([{ rotulo: 'Visita' }])
  await vi.advanceTimersByTimeAsync(500)
  expect(pendenciasAtuais()).toEqual([])
})

// An error without a usable message, such as a bare object with a code, still has to yield a
// readable reason.
test.each([
  [new Error('sem direito'), 'sem direito'],
  [{ code: 5 }, 'motivo não informado'],
])('recusada muito depois: passa a recusada, com o motivo %#', async (erro, motivo) => {
  const resposta = gravarComPendencia(demora(20_000, erro), undefined, 'Visita')
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await resposta).toMatchObject({ sincronizado: false, rejeitado: false })
  expect(pendenciasRecusadas(pendenciasAtuais())).toMatchObject([{ rotulo: 'Visita', motivo }])
})

test('dentro da espera, a resposta diz o que houve; sem rótulo, nada entra na lista', async () => {
  const respostas = [gravarComPendencia(demora(10)), gravarComPendencia(demora(10, new Error('não')))]
  await vi.advanceTimersByTimeAsync(10)
  expect(await Promise.all(respostas)).toEqual([
    { sincronizado: true, rejeitado: false, pendenciaId: null },
    { sincronizado: false, rejeitado: true, pendenciaId: null },
  ])
  expect(pendenciasAtuais()).toEqual([])
})

test('na rua, a recusa que vem a tempo é de quem está na tela: o pé da página não a repete', async () => {
  // The rejection expectation is attached before the clock moves, so the failure at 10 ms already
  // has a handler.
  const recusada = expect(gravarDaRua(demora(10, new Error('não')), 'Ordem')).rejects.toThrow('não')
  const guardada = gravarDaRua(demora(3_000), 'Ordem')
  await vi.advanceTimersByTimeAsync(2_500)
  await recusada
  expect(await guardada).toBe(false)
  expect(pendenciasAtuais()).toHaveLength(1)
})

// 10:32 UTC reads as 07:32 in the label. With two writes, the key document is passed over and the
// client names the record.
test.each([
  [['orgs/alfa/logs/1'], null],
  [['uso_dados/x'], null],
  [['orgs/alfa/chaves_clientes/k', 'orgs/alfa/clientes/1'], 'Cliente de 26/12/2026 às 07:32'],
  [['orgs/alfa/pontos/1'], 'Batida de ponto de 26/12/2026 às 07:32'],
])('a recusa de %j diz o que a pessoa fez', (caminhos, rotulo) =>
  expect(
    rotuloDaRecusa(
      caminhos.map(caminho => ({ op: 'apagar', caminho })),
      Date.UTC(2026, 11, 26, 10, 32),
    ),
  ).toBe(rotulo),
)
