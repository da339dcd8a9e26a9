// @vitest-environment happy-dom

import type { PonteDoAplicativo } from '@nuvem/cliente/aparelho'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import { useVersaoDoAplicativo } from './useVersaoDoAplicativo'

// The bridge is assigned straight to globalThis, which the vi calls do not undo, so it is cleared
// by hand.
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  globalThis.ponteDoAplicativo = undefined
})

/**
 * Prepares the device before mounting, because the hook makes its first check on mount.
 * noAplicativo changes only the user agent; the bridge and the published version 42 are there
 * either way.
 */
function instalado(compilacao: string, noAplicativo = true) {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(noAplicativo ? 'Mobile TarvoApp' : 'Mobile')
  globalThis.ponteDoAplicativo = {
    versao: async () => ({ versao: '2.4', compilacao }),
  } as unknown as PonteDoAplicativo
  const pedir = vi.fn(async () => Response.json({ versionCode: 42, versionName: '2.5' }))
  vi.stubGlobal('fetch', pedir)
  return { pedir, lida: renderHook(useVersaoDoAplicativo).result }
}

// 41 is below 42, so it is behind; 42 is equal, so it is not. The empty text and 'beta' give no
// number, and atrasado keeps its initial false.
test.each([
  ['41', true],
  ['42', false],
  ['', false],
  ['beta', false],
])('com a compilação "%s" instalada e a 42 publicada, atrasado: %s', async (compilacao, atrasado) => {
  const { lida } = instalado(compilacao)
  // Waits for the published version first: atrasado starts as false, so checking it earlier would
  // prove nothing.
  await waitFor(() => expect(lida.current.publicada?.versionName).toBe('2.5'))
  expect(lida.current.atrasado).toBe(atrasado)
})

// No waiting is needed, since a check that goes ahead calls fetch before its first pause, while
// the hook is mounting. The hold on the page is released at the end so that it does not reach
// later tests.
test('fora do aplicativo, ou no meio de um trabalho, nada se pede', () => {
  expect(instalado('41', false).pedir).not.toHaveBeenCalled()
  const soltar = segurarAPagina()
  expect(instalado('41').pedir).not.toHaveBeenCalled()
  soltar()
})
