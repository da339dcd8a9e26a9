/*
 * Starts one in-memory server on a free port, shared by the tests here, and talks to it over real
 * HTTP, so routes, hooks and error replies take part as they do in use.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirServidor, type Servidor } from './servidor'

let servidor: Servidor
beforeAll(async () => {
  servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
})
afterAll(() => servidor.fechar())

const postar = async (rota: string, corpo: unknown, token?: string) => {
  const r = await fetch(servidor.endereco + rota, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...(token ? { authorization: `Bearer ${token}` } : {}) },
    body: JSON.stringify(corpo),
  })
  return { status: r.status, corpo: await r.json() }
}

test('entra', async () => {
  await servidor.contas.criar({ email: 'ana@empresa.com', senha: 'segredo1', marcas: { orgId: 'alfa' } })
  // The capital letter is deliberate: signing in must find the account created in lower case.
  const r = await postar('/api/contas/entrar', { email: 'Ana@empresa.com', senha: 'segredo1' })
  expect(r.corpo).toMatchObject({ conta: { email: 'ana@empresa.com' } })
})
