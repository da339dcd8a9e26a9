// @vitest-environment happy-dom

import { waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

test('o que se espera chega, ainda que cada tentativa mude a página', async () => {
  let chegou = false
  setTimeout(() => {
    chegou = true
  }, 20)
  await waitFor(() => {
    // Each append wakes the observer inside waitFor and causes another attempt, so the 20 ms timer
    // fires only if attempts yield to the event loop.
    document.body.append('.')
    expect(chegou).toBe(true)
  })
})

test('quem deixa de observar não ouve o que já tinha mudado', async () => {
  const aoMudar = vi.fn()
  const observador = new MutationObserver(aoMudar)
  observador.observe(document.body, { childList: true })
  document.body.append('a', 'b')
  await vi.waitFor(() => expect(aoMudar).toHaveBeenCalledOnce())
  document.body.append('c')
  // One microtask turn delivers the record for 'c' to the observer, so disconnect has to drop a
  // record already taken but not yet passed on.
  await Promise.resolve()
  observador.disconnect()
  await new Promise(r => setTimeout(r, 20))
  expect(aoMudar).toHaveBeenCalledOnce()
})
