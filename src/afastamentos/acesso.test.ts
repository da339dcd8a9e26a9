/*
 * Checks the vacation rules against a test server: one vacation is written with its pay values,
 * and two pages, opened as 'Operacional' and as 'RH', read the same document. The first must get
 * it without `valores`, the second with them, and a status change by the first must be refused.
 * The server opens before the pages, which need it, and closes after them.
 */
import { atualizarDocumento, documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'

let servidor: ServidorDeTeste
let operacoes: PaginaDeTeste
let rh: PaginaDeTeste
beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  ;[operacoes, rh] = await Promise.all([abrirPagina(servidor, 'Operacional'), abrirPagina(servidor, 'RH')])
})
afterAll(async () => {
  await Promise.all([operacoes, rh].map(pagina => pagina.fechar()))
  await servidor.fechar()
})

test('a equipe vê quem está de férias, sem o que a pessoa recebeu', async () => {
  const ferias = { funcionarioId: 'ana', inicio: '2026-05-04', status: 'Paga' }
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/ferias/f1`, { ...ferias, valores: { liquidoCentavos: 9 } })
  const registro = (pagina: PaginaDeTeste) =>
    documentoPorCaminho(pagina.banco, `orgs/${AMBIENTE_DE_TESTE}`, 'ferias', 'f1')
  // `toEqual` refuses extra keys, so a leaked `valores` fails here; `toMatchObject` would let it
  // through.
  expect((await lerDocumento(registro(operacoes))).data()).toEqual(ferias)
  expect((await lerDocumento(registro(rh))).data()).toMatchObject({ valores: { liquidoCentavos: 9 } })
  await expect(atualizarDocumento(registro(operacoes), { status: 'Cancelada' })).rejects.toMatchObject({
    code: 'permission-denied',
  })
})
