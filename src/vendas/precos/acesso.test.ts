/*
 * Checks who can read and change the commercial margin and the cost sheets, using real client
 * calls from one open page for each role. The server first stores the permissions and records,
 * then the pages try to read or write them. Server and pages are shared, and the last test takes
 * rights away from Financeiro, so the order of the tests matters.
 */
import { atualizarDocumento, documentoPorCaminho, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'

const servidor = await abrirServidorDeTeste()
const guardar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/alfa/${caminho}`, dados)
await guardar(`usuarios/${servidor.uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e1'] } })
// One record holds the margin beside an ordinary setting, so the tests can tell a hidden part from
// a refused whole.
await guardar('config/dp', { comercial: { cascata: { lucro: 23 } }, toleranciaAtrasoMin: 5 })
await guardar('planilhas_custo/alheia', { empresaId: 'e2', titulo: 'Alheia' })
const paginas = {
  Financeiro: await abrirPagina(servidor, 'Financeiro'),
  RH: await abrirPagina(servidor, 'RH'),
  Operacional: await abrirPagina(servidor, 'Operacional'),
}
// Pages close first, while the server they are connected to is still up.
afterAll(async () => {
  await Promise.all(Object.values(paginas).map(pagina => pagina.fechar()))
  await servidor.fechar()
})

const em = ({ banco }: PaginaDeTeste, caminho: string) => documentoPorCaminho(banco, `orgs/alfa/${caminho}`)
/**
 * A refused read becomes undefined, and so does a record that does not exist. Checks for undefined
 * therefore need a record known to be there.
 */
const ler = (pagina: PaginaDeTeste, caminho: string) =>
  lerDocumento(em(pagina, caminho)).then(
    lido => lido.data(),
    () => undefined,
  )
const NEGADO = { code: 'permission-denied' }

test('a margem da empresa só chega a quem vende, e só ele a muda', async () => {
  expect(await ler(paginas.Financeiro, 'config/dp')).toMatchObject({ comercial: { cascata: { lucro: 23 } } })
  // The dotted path changes one field and leaves the rest of comercial in place.
  await atualizarDocumento(em(paginas.Financeiro, 'config/dp'), { 'comercial.tributoPct': 10 })
  for (const pagina of [paginas.RH, paginas.Operacional]) {
    expect(await ler(pagina, 'config/dp')).toMatchObject({ toleranciaAtrasoMin: 5 })
    expect(await ler(pagina, 'config/dp')).not.toHaveProperty('comercial')
    const mudar = atualizarDocumento(em(pagina, 'config/dp'), { 'comercial.tributoPct': 1 })
    await expect(mudar).rejects.toMatchObject(NEGADO)
  }
})

test('a planilha de custo é de quem vende, dentro das empresas dele', async () => {
  // Allowed because e1 is among this person's companies. It also creates the record that RH must
  // fail to read below.
  await gravarDocumento(em(paginas.Financeiro, 'planilhas_custo/minha'), { empresaId: 'e1', titulo: 'Minha' })
  expect(await ler(paginas.Financeiro, 'planilhas_custo/alheia')).toBeUndefined()
  expect(await ler(paginas.RH, 'planilhas_custo/minha')).toBeUndefined()
  const alheia = { empresaId: 'e2', titulo: 'Outra' }
  await expect(gravarDocumento(em(paginas.Financeiro, 'planilhas_custo/outra'), alheia)).rejects.toMatchObject(NEGADO)
  await expect(gravarDocumento(em(paginas.RH, 'planilhas_custo/do-rh'), { titulo: 'x' })).rejects.toMatchObject(NEGADO)
})

test('quem vende mas não edita lê a margem, e não a muda', async () => {
  // Only inserting is granted, so changing an existing record must fail while reading still works.
  const permissoes = { empresasPermitidas: ['e1'], acoes: { inserir: true } }
  await guardar(`usuarios/${servidor.uids.Financeiro}`, { permissoes })
  const mudar = atualizarDocumento(em(paginas.Financeiro, 'config/dp'), { 'comercial.tributoPct': 1 })
  await expect(mudar).rejects.toMatchObject(NEGADO)
  expect(await ler(paginas.Financeiro, 'config/dp')).toHaveProperty('comercial')
})
