// @vitest-environment happy-dom

import { usarNuvem } from '@nuvem/cliente/nuvem'
import { entrarComo } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { acompanharQuemEntrou, type Entrada } from './quemEntrou'

const servidor = await abrirServidorDosTestes()

test('a página reaberta num wi-fi sem internet abre com o que o aparelho guarda', async () => {
  const pagina = await entrarComo(servidor, 'RH')
  const saberQuemEntrou = async () => {
    const aoMudar = vi.fn<(entrada: Entrada) => void>()
    const { parar } = acompanharQuemEntrou(aoMudar)
    await vi.waitFor(() => expect(aoMudar.mock.lastCall?.[0]?.ator.role).toBe('RH'))
    parar()
  }
  await saberQuemEntrou()
  // A página que sai da frente guarda no aparelho o que leu.
  Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
  pagina.semRede()
  await pagina.recarregar()
  usarNuvem(pagina.nuvem)
  expect(navigator.onLine).toBe(true)
  await saberQuemEntrou()
  await pagina.fechar()
})

test('quem é liberado com a página aberta entra com os limites do grupo', async () => {
  const perfil = `orgs/alfa/usuarios/${servidor.uids.Operacional}`
  await servidor.banco.gravar('orgs/alfa/grupos/portaria', { nome: 'Portaria', permissoes: { modulos: ['rondas'] } })
  await servidor.banco.atualizar(perfil, { ativo: false, gruposIds: ['portaria'] })
  const pagina = await entrarComo(servidor, 'Operacional')
  const aoMudar = vi.fn<(entrada: Entrada) => void>()
  const { parar } = acompanharQuemEntrou(aoMudar)
  await vi.waitFor(() => expect(aoMudar.mock.lastCall?.[0]?.ator).toMatchObject({ nome: 'Operacional', role: null }))
  await servidor.banco.atualizar(perfil, { ativo: true })
  await vi.waitFor(() => expect(aoMudar.mock.lastCall?.[0]?.ator.role).toBe('Operacional'))
  const liberado = aoMudar.mock.calls.map(([entrada]) => entrada?.ator).filter(ator => ator?.role)
  expect(liberado.map(ator => ator?.permissoes?.modulos)).toEqual([['rondas']])
  parar()
  await pagina.fechar()
})
