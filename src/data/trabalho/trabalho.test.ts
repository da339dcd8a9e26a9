// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { emFatias } from './emFatias'
import { haTrabalhoEmAndamento, vigiarDigitacao } from './trabalhoEmAndamento'
import { useTrabalhoLongo } from './useTrabalhoLongo'

/**
 * Sixty items of at least 1 ms each outlast several slices of emFatias, whether a slice is 4 or 12
 * ms, so pauses are certain to happen.
 */
const NUMEROS = Array.from({ length: 60 }, (_, i) => i)

function dobrarDevagar(numero: number): number {
  for (const fim = performance.now() + 1; performance.now() < fim; );
  return numero * 2
}

test('devolve tudo na ordem, e conta o caminho', async () => {
  const avisos: number[] = []
  const dobros = await emFatias(NUMEROS, dobrarDevagar, { aoAvancar: ({ feitos }) => avisos.push(feitos) })
  expect(dobros).toEqual(NUMEROS.map(n => n * 2))
  expect([avisos[0], avisos.length > 3, avisos.at(-1)]).toEqual([0, true, 60])
})

test('quem pede para parar é ouvido no meio, e não recebe meio resultado', async () => {
  const controle = new AbortController()
  // The timer can fire only once emFatias gives the thread back between slices; the abort is then
  // noticed before the next item is calculated.
  setTimeout(() => controle.abort())
  await expect(emFatias(NUMEROS, dobrarDevagar, { sinal: controle.signal })).rejects.toMatchObject({
    name: 'AbortError',
  })
})

test('quem não tem pressa deixa aos outros a maior parte do tempo', async () => {
  const comeco = performance.now()
  await emFatias(NUMEROS, dobrarDevagar, { semPressa: true })
  // Each slice of work is followed by a rest four slices long, so 60 ms of work takes well over
  // the 180 ms required here.
  expect(performance.now() - comeco).toBeGreaterThan(3 * NUMEROS.length)
})

test('na tela, o trabalho novo para o antigo, e uma falha não passa por parada', async () => {
  const { result } = renderHook(useTrabalhoLongo)
  const dobrar = () => result.current.rodar(acompanhamento => emFatias(NUMEROS, dobrarDevagar, acompanhamento))
  await act(async () => {
    const antigo = dobrar()
    const novo = dobrar()
    expect(haTrabalhoEmAndamento()).toBe(true)
    // The second call aborts the first, whose rejection carries its own signal's reason and so
    // becomes null. The new job still delivers its 60 results.
    expect([await antigo, (await novo)?.length]).toEqual([null, 60])
    // This error is not the signal's reason, so rodar rethrows it, and its finally block still
    // clears the progress and releases the page.
    await expect(result.current.rodar(() => Promise.reject(new Error('sem salário')))).rejects.toThrow('sem salário')
  })
  expect([result.current.andamento, haTrabalhoEmAndamento()]).toEqual([null, false])
})

test.each([
  ['a mensagem que se escreve numa conversa', 'textarea', true],
  ['o que se escolhe num filtro', 'input', false],
])('%s, num %s, segura a página: %s', (_, tipo, ha) => {
  vigiarDigitacao()
  // Replacing the body disconnects the previous case's field, so camposDigitados leaves it out and
  // the second case can expect false.
  document.body.innerHTML = `<div data-sem-aviso><${tipo}></${tipo}></div>`
  const campo = document.querySelector<HTMLInputElement>(tipo)!
  campo.value = 'Portão 3 aberto'
  const evento = new Event('input', { bubbles: true })
  // Só o que a pessoa digita conta, e num teste ninguém digita de verdade.
  Object.defineProperty(evento, 'isTrusted', { value: true })
  campo.dispatchEvent(evento)
  expect(haTrabalhoEmAndamento()).toBe(ha)
})
