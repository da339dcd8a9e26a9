// @vitest-environment happy-dom

import { colecaoPorCaminho, documentoPorCaminho, gravarDocumento, lerConsulta } from '@nuvem/cliente/banco'
import { Disco } from '@nuvem/cliente/disco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { entrarComo, novoAparelho } from '@nuvem/cliente/paraTestes'
import { chaveDaConsulta } from '@nuvem/comum/consulta'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { acompanharQuemEntrou, type Entrada } from './quemEntrou'

/**
 * One server for all the tests: what one of them changes in it is there for the next.
 */
const servidor = await abrirServidorDosTestes()

test('a página reaberta num wi-fi sem internet abre com o que o aparelho guarda', async () => {
  const pagina = await entrarComo(servidor, 'RH')
  // Follows until the latest notice brings the RH role, then stops. The first notice is
  // `undefined`, while the account is still being resolved, hence the optional chaining.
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
  // The browser still says it is online, so `onLine` cannot be what tells the page that the server
  // is out of reach.
  expect(navigator.onLine).toBe(true)
  await saberQuemEntrou()
  await pagina.fechar()
})

test('de quem perde o acesso não fica no aparelho o que leu em telas que já fechou; o que fez sem sinal, e não chegou a mandar, fica', async () => {
  const aparelho = novoAparelho()
  const pagina = await entrarComo(servidor, 'RH', { aparelho })
  await servidor.banco.gravar('orgs/alfa/funcionarios/ana', { nome: 'Ana', status: 'Ativo' })
  const fichas = colecaoPorCaminho(pagina.banco, 'orgs', 'alfa', 'funcionarios')
  await lerConsulta(fichas)
  // Opens this person's storage on the device anew at each call and closes it after counting. A
  // copy that is not there counts as zero documents read.
  const noAparelho = async () => {
    const disco = await Disco.abrir(`${aparelho.nome}:${servidor.uids.RH}`)
    const [copia, fila] = await Promise.all([disco!.lerCopia(chaveDaConsulta(fichas.crua)), disco!.lerFila()])
    disco!.fechar()
    return { lidas: copia?.docs.length ?? 0, porMandar: fila.length }
  }
  pagina.semRede()
  const ana = documentoPorCaminho(pagina.banco, 'orgs/alfa/funcionarios/ana')
  // Not awaited: there is no network, and the test needs this change still waiting to be sent.
  void gravarDocumento(ana, { tel: '21987654321' }, { merge: true }).catch(() => {})
  // Both must be on the device before the reload, or the zero expected at the end would prove
  // nothing.
  await vi.waitFor(async () => expect(await noAparelho()).toEqual({ lidas: 1, porMandar: 1 }))
  await pagina.recarregar()
  usarNuvem(pagina.nuvem)
  const { parar } = acompanharQuemEntrou(() => {})
  const perfil = `orgs/alfa/usuarios/${servidor.uids.RH}`
  // Access is taken away while the page has no network, so it only learns of it on reconnecting.
  // An actor left without a role is what makes `acompanharPessoa` ask for what is not open to be
  // forgotten.
  await servidor.banco.atualizar(perfil, { ativo: false })
  pagina.voltarRede()
  // The wait is longer than the 3 seconds the followed code lets pass before it tries again after
  // a failure.
  await vi.waitFor(async () => expect(await noAparelho()).toEqual({ lidas: 0, porMandar: 1 }), 10_000)
  parar()
  await pagina.fechar()
  // Gives the access back, since the server is shared with the other tests.
  await servidor.banco.atualizar(perfil, { ativo: true })
})

test('quem é liberado com a página aberta entra com os limites do grupo', async () => {
  const perfil = `orgs/alfa/usuarios/${servidor.uids.Operacional}`
  await servidor.banco.gravar('orgs/alfa/grupos/portaria', { nome: 'Portaria', permissoes: { modulos: ['rondas'] } })
  await servidor.banco.atualizar(perfil, { ativo: false, gruposIds: ['portaria'] })
  const pagina = await entrarComo(servidor, 'Operacional')
  const aoMudar = vi.fn<(entrada: Entrada) => void>()
  const { parar } = acompanharQuemEntrou(aoMudar)
  // The blocked state has to be seen first; otherwise the test would not go through the release
  // with the page open.
  await vi.waitFor(() => expect(aoMudar.mock.lastCall?.[0]?.ator).toMatchObject({ nome: 'Operacional', role: null }))
  await servidor.banco.atualizar(perfil, { ativo: true })
  await vi.waitFor(() => expect(aoMudar.mock.lastCall?.[0]?.ator.role).toBe('Operacional'))
  // Looks at every notice with a role, not just the last. A single `['rondas']` means that the
  // role never arrived ahead of the group's limits: `contar` stays silent until each group has
  // been read.
  const liberado = aoMudar.mock.calls.map(([entrada]) => entrada?.ator).filter(ator => ator?.role)
  expect(liberado.map(ator => ator?.permissoes?.modulos)).toEqual([['rondas']])
  parar()
  await pagina.fechar()
})
