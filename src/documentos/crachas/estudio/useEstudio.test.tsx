// @vitest-environment happy-dom

import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { normalizarModelo } from '../modelo/normalizarModelo'
import { useEstudio } from './useEstudio'

test('um colega salva o modelo que se está mudando: diz-se, e quem desfaz o seu passa a ver o dele', () => {
  const salvoEm = (atualizadoEm: string, nome: string) => normalizarModelo({ id: 'm', nome, atualizadoEm })
  const meu = salvoEm('2026-10-01T10:00:00.000Z', 'Portaria')
  const { result, rerender } = renderHook(({ modelos }) => useEstudio(modelos), { initialProps: { modelos: [meu] } })
  const tela = () => [result.current.modelo?.nome, result.current.porSalvar, result.current.deOutro]
  act(() => result.current.abrir(meu))
  act(() => result.current.mudarModelo({ nome: 'Recepção' }))
  expect(tela()).toEqual(['Recepção', true, false])
  // Same id and a later `atualizadoEm`: that is how the hook notices a colleague's save, while the
  // local edit stays on screen.
  rerender({ modelos: [salvoEm('2026-10-01T10:05:00.000Z', 'Do colega')] })
  expect(tela()).toEqual(['Recepção', true, true])
  // Undoing brings back the very object held as saved, so nothing is pending and the hook opens
  // the newer model in its place.
  act(() => result.current.desfazer())
  expect(tela()).toEqual(['Do colega', false, false])
})
