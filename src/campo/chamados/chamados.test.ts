/*
 * Checks the write rules of chamados against a real test server, with one page each for a client,
 * operations and RH. The setup writes through the server's own banco, while the attempts under
 * test go through the pages and so meet the rules. The test runs in order: chamado a is created
 * first, the refused creations follow, and the later updates all act on a.
 */
import { atualizarDocumento, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { Chamado } from './chamado'

const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const NEGADO = { code: 'permission-denied' }
// This profile ties the account to c1 and supplies the name expected in abertoPorNome. Below, p1
// belongs to the same client and p2 to another.
await banco.mesclar(`${RAIZ}/usuarios/${uids.Cliente}`, { clienteId: 'c1', nome: 'Síndica' })
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })
await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Garagem', clienteId: 'c2' })
const [cliente, central, rh] = [
  await abrirPagina(servidor, 'Cliente'),
  await abrirPagina(servidor, 'Operacional'),
  await abrirPagina(servidor, 'RH'),
]
afterAll(() => Promise.all([cliente, central, rh].map(pagina => pagina.fechar())))

const em = (pagina: typeof cliente, id: string) => documentoPorCaminho(pagina.banco, `${RAIZ}/chamados/${id}`)
const CHAMADO = { titulo: 'Portão', descricao: 'Não fecha.', status: 'Aberto', postoId: 'p1', clienteId: 'c1' }

test('o cliente abre o chamado do posto dele, a equipe o atende, e ninguém muda o que ele escreveu', async () => {
  // The page sends a false author name on purpose; the stored document must carry the account's
  // name instead.
  await gravarDocumento(em(cliente, 'a'), { ...CHAMADO, abertoPorNome: 'Outro' })
  expect(await banco.ler<Chamado>(`${RAIZ}/chamados/a`)).toMatchObject({ abertoPorNome: 'Síndica' })
  // Each change is laid over a CHAMADO that the client could create, so the change alone explains
  // the refusal. The first pairs p2 with the wrong client, the second is consistent but belongs to
  // c2, and the last changes nothing: there it is the role that is refused.
  const recusados: [typeof cliente, Record<string, unknown>][] = [
    [cliente, { postoId: 'p2' }],
    [cliente, { postoId: 'p2', clienteId: 'c2' }],
    [cliente, { status: 'Concluído' }],
    [cliente, { descricao: ' ' }],
    [cliente, { resposta: 'Pronto' }],
    [central, {}],
  ]
  // As no attempt succeeds, id b stays free and each one is judged as a creation, not as an
  // update.
  for (const [pagina, mudanca] of recusados)
    await expect(gravarDocumento(em(pagina, 'b'), { ...CHAMADO, ...mudanca })).rejects.toMatchObject(NEGADO)

  await atualizarDocumento(em(central, 'a'), { status: 'Concluído', resposta: 'Trocado o motor.' })
  expect(await banco.ler<Chamado>(`${RAIZ}/chamados/a`)).toMatchObject({
    status: 'Concluído',
    atendidoPorNome: expect.any(String),
  })
  await expect(atualizarDocumento(em(central, 'a'), { descricao: 'Outra' })).rejects.toMatchObject(NEGADO)
  // Sumiu is not a key of STATUS_DO_CHAMADO, so even the team that may change the status is
  // refused.
  await expect(atualizarDocumento(em(central, 'a'), { status: 'Sumiu' })).rejects.toMatchObject(NEGADO)
  // Neither the client who opened it nor RH may change the status afterwards.
  for (const pagina of [cliente, rh])
    await expect(atualizarDocumento(em(pagina, 'a'), { status: 'Aberto' })).rejects.toMatchObject(NEGADO)
})
