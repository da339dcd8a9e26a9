/*
 * Seeds a test server with one restricted user, two proposals and five leads, then opens a page as
 * that user and checks which leads can be read. The permissions are written before the page opens,
 * and the server stays up until afterAll closes it.
 */
import { atualizarDocumento, documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'

const servidor = await abrirServidorDeTeste()
afterAll(() => servidor.fechar())

test('quem só cuida de algumas empresas e clientes vê os leads deles e os que ainda não são de ninguém', async () => {
  const gravar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/alfa/${caminho}`, dados)
  await gravar(`usuarios/${servidor.uids.Financeiro}`, {
    permissoes: { empresasPermitidas: ['e1'], clientesPermitidos: ['c1'] },
  })
  await gravar('propostas/p1', { empresaId: 'e1' })
  await gravar('propostas/p2', { empresaId: 'e2' })
  const leads = {
    novo: {},
    daEmpresa: { propostaId: 'p1' },
    doCliente: { clienteId: 'c1' },
    deOutraEmpresa: { propostaId: 'p2' },
    deOutroCliente: { clienteId: 'c2' },
  }
  for (const [id, dados] of Object.entries(leads))
    await gravar(`oportunidades/${id}`, { nome: id, etapa: 'Lead', ...dados })

  const pagina = await abrirPagina(servidor, 'Financeiro')
  const alcancados = []
  for (const id of Object.keys(leads)) {
    const lead = documentoPorCaminho(pagina.banco, `orgs/alfa/oportunidades/${id}`)
    // A lead that does not show up must also refuse an update, so hiding it from reads while
    // leaving it writable would fail here.
    if ((await lerDocumento(lead)).exists()) alcancados.push(id)
    else await expect(atualizarDocumento(lead, { nome: 'x' })).rejects.toMatchObject({ code: 'permission-denied' })
  }
  await pagina.fechar()
  // Relies on Object.keys returning the ids in the order they were written above.
  expect(alcancados).toEqual(['novo', 'daEmpresa', 'doCliente'])
})
