// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import type { Vista } from '@nuvem/cliente/vista'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useLugares } from './useLugares'

/**
 * One server serves the whole file, opened before the test is declared.
 */
const servidor = await abrirServidorDosTestes()

test('o posto que falta na cópia do aparelho só se dá por apagado quando o servidor a confirma', async () => {
  const pagina = await entrarNoTeste(servidor, 'Admin')
  const assinar = pagina.nuvem.assinar.bind(pagina.nuvem)
  // Stays empty throughout, so the post `novo` is missing from both answers and only `daCopia`
  // differs between them.
  const docs: Vista['docs'] = []
  const ouvintes: ((daCopia: boolean) => void)[] = []
  // Only the posts subscription is intercepted; the others go to the real `assinar`, bound
  // beforehand so that the spy does not call itself. Each listener is kept so the test decides
  // when an answer arrives.
  vi.spyOn(pagina.nuvem, 'assinar').mockImplementation((consulta, assinante) => {
    if (!consulta.colecao.endsWith('/postos')) return assinar(consulta, assinante)
    ouvintes.push(daCopia => assinante.aoVer({ docs, temPendencias: false, daCopia, atrasada: false })?.())
    return () => {}
  })
  const dizer = (daCopia: boolean) => act(() => ouvintes.forEach(ouvir => void ouvir(daCopia)))
  const { result } = renderHook(useLugares, { wrapper: AuthProvider })
  await waitFor(() => expect(ouvintes).not.toHaveLength(0))
  // The local copy alone does not prove a deletion; the same empty list does once the server
  // confirms it.
  dizer(true)
  expect(result.current.foiApagado('novo')).toBe(false)
  dizer(false)
  expect(result.current.foiApagado('novo')).toBe(true)
})
