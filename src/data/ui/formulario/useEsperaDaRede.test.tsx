// @vitest-environment happy-dom
import { type Nuvem, usarNuvem } from '@nuvem/cliente/nuvem'
import { renderHook } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useEsperaDaRede } from './useEsperaDaRede'

// `usarNuvem` replaces the cloud for the whole module, so the fake is removed before the next
// case.
afterEach(() => usarNuvem(undefined))

test.each([
  ['ainda a caminho do disco', { esperaGuardado: false }, ''],
  ['guardada', { esperaGuardado: true }, 'Sem internet: a gravação espera neste aparelho. Deixe esta página aberta.'],
  [
    'que o aparelho não quis guardar',
    { esperaGuardado: true, perderiaAoFechar: true },
    'Sem internet: a gravação só existe nesta página. Não a feche até o sinal voltar.',
  ],
])('sem internet, da gravação %s diz-se onde está', (_, fila, frase) => {
  // `useSyncExternalStore` needs an unsubscribe function back, even from a source that never
  // changes.
  const ouvir = () => () => {}
  // `fila` is spread last so that the third case can turn `perderiaAoFechar` on over the default.
  const semRede: Partial<Nuvem> = {
    temServidor: false,
    perderiaAoFechar: false,
    aoMudarConexao: ouvir,
    aoMudarEspera: ouvir,
    ...fila,
  }
  usarNuvem(semRede as Nuvem)
  expect(renderHook(() => useEsperaDaRede(true)).result.current).toBe(frase)
})
