/*
 * Opens a server in memory and tries links over HTTP, through a public function that checks a
 * token and revokes its destination in one transaction. Tokens come straight from `links`, and
 * answers are compared by status and body. The tests share the server, so each creates links for
 * its own targets, and the last one sends from other origins to keep its count of mistakes apart.
 */
import { afterAll, expect, test } from 'vitest'
import { z } from 'zod'
import { salas } from '@/servidor'
import { rotaDaFuncao } from '../comum/rotas'
import { funcaoPublica } from './funcoes/funcao'
import { abrirServidorCom } from './servidor'

const aceitarConvite = funcaoPublica({
  entrada: z.object({ token: z.string() }),
  executar: ({ token }, { banco, links, origem }) =>
    banco.transacao(async t => {
      // Both steps use `t`: revoking outside it would let two simultaneous requests find the same
      // link still valid.
      const destino = await links.conferir('convite', token, origem, t)
      await links.revogar(destino, t)
      return destino
    }),
})
const funcoes = { './convites/servidor/aceitarConvite.funcao.ts': async () => ({ default: aceitarConvite }) }
const servidor = await abrirServidorCom(
  { ...salas, modulos: { ...salas.modulos, funcoes } },
  { porta: 0, memoria: true, registro: 'calado', atrasDeProxy: true },
)
afterAll(servidor.fechar)
const { links, banco } = servidor

const convite = (alvo: string) => ({ ambiente: 'alfa', finalidade: 'convite', alvo })

async function aceitar(token: string, origem = '10.0.0.1') {
  const resposta = await fetch(servidor.endereco + rotaDaFuncao('aceitarConvite'), {
    method: 'POST',
    headers: { 'x-forwarded-for': origem },
    body: JSON.stringify({ data: { token } }),
  })
  return { status: resposta.status, corpo: await resposta.json() }
}

test('o link de uso único abre uma vez, mesmo pedido várias ao mesmo tempo, e o banco não tem o token', async () => {
  const token = await links.criar(convite('ana'), 7)
  // A 48-character token is 16 of id and 32 of secret, so its last 20 are all secret.
  expect(JSON.stringify(await banco.buscar('links_publicos'))).not.toContain(token.slice(-20))
  const respostas = await Promise.all([1, 2, 3].map(() => aceitar(token)))
  expect(respostas.filter(({ status }) => status === 200)).toEqual([{ status: 200, corpo: { data: convite('ana') } }])
})

test('errado, vencido, revogado ou de outra finalidade, a resposta é a do link que nunca existiu', async () => {
  const bom = await links.criar(convite('bia'), 7)
  const revogado = await links.criar(convite('caio'), 7)
  const deOutroAmbiente = await links.criar({ ...convite('caio'), ambiente: 'beta' }, 7)
  await links.revogar(convite('caio'))
  // In order: right id with a wrong secret, `ate` a day in the past, a deleted record, another
  // purpose, and text that fails the token format.
  const ruins = [
    bom.slice(0, -1) + (bom.endsWith('a') ? 'b' : 'a'),
    await links.criar(convite('davi'), -1),
    revogado,
    await links.criar({ ...convite('bia'), finalidade: 'atesto' }, 7),
    '../orgs/alfa',
  ]
  const desconhecido = await aceitar('x'.repeat(bom.length))
  expect(desconhecido.status).toBe(404)
  for (const token of ruins) expect(await aceitar(token)).toEqual(desconhecido)

  await servidor.rotinas.rodar('esquecerLinks')
  expect(await banco.contar('links_publicos', { filtros: [['alvo', '==', 'davi']] })).toBe(0)
  // A wrong guess at its secret does not spend `bom`, and revoking caio in alfa leaves caio in
  // beta.
  for (const token of [bom, deOutroAmbiente]) expect((await aceitar(token)).status).toBe(200)
})

test('quem erra demais espera, e quem traz o token certo entra sempre, também da mesma rede', async () => {
  const token = await links.criar(convite('eva'), 7)
  // More calls than the 60 mistakes allowed, yet none is refused: right tokens do not count.
  for (let i = 0; i < 100; i++) await links.conferir('convite', token, '10.0.0.3')
  // Sixty wrong guesses fill the quota, so the next gets 429 while the right token still passes.
  await Promise.all(Array.from({ length: 60 }, (_, i) => aceitar(`chute-${i}`, '10.0.0.2')))
  expect((await aceitar('chute', '10.0.0.2')).status).toBe(429)
  expect((await aceitar(token, '10.0.0.2')).status).toBe(200)
})
