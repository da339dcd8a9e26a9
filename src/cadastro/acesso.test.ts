import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import {
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  lerConsulta,
  onde,
} from '../../nuvem/cliente/banco'
import { abrirPagina, type PaginaDeTeste } from '../../nuvem/cliente/paraTestes'
import {
  AMBIENTE_DE_TESTE,
  abrirServidorDeTeste,
  type PapelDeTeste,
  type ServidorDeTeste,
} from '../../nuvem/servidor/paraTestes'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const ANA = {
  nome: 'Ana Lima',
  cargo: 'Vigilante',
  status: 'Ativo',
  empresaId: 'e1',
  cpf: '529.982.247-25',
  salarioCentavos: 250_000,
  conta: '123-4',
}

let servidor: ServidorDeTeste
const paginas = {} as Record<PapelDeTeste, PaginaDeTeste>
beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  for (const papel of ['RH', 'Financeiro', 'Operacional'] as const) paginas[papel] = await abrirPagina(servidor, papel)
})
afterAll(async () => {
  await Promise.all(Object.values(paginas).map(pagina => pagina.fechar()))
  await servidor.fechar()
})
beforeEach(() => servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, ANA))

const colecao = (papel: PapelDeTeste, nome: string) => colecaoPorCaminho(paginas[papel].banco, RAIZ, nome)
const ana = (papel: PapelDeTeste) => documentoPorCaminho(paginas[papel].banco, RAIZ, 'funcionarios', 'ana')
const RECUSADA = { code: 'permission-denied' }

test('o quadro acompanha as fichas na mesma gravação, sem documentos, salário nem conta', async () => {
  const quadro = async () => (await lerConsulta(colecao('Operacional', 'funcionarios_quadro'))).docs.map(d => d.data())
  expect(await quadro()).toEqual([{ nome: 'Ana Lima', cargo: 'Vigilante', status: 'Ativo', empresaId: 'e1' }])
  await atualizarDocumento(ana('RH'), { cargo: 'Porteira', salarioCentavos: 260_000, 'esocial.sexo': 'F' })
  expect(await quadro()).toEqual([{ nome: 'Ana Lima', cargo: 'Porteira', status: 'Ativo', empresaId: 'e1' }])
  await expect(lerConsulta(colecao('Operacional', 'funcionarios'))).rejects.toMatchObject(RECUSADA)
  await expect(
    atualizarDocumento(documentoPorCaminho(paginas.RH.banco, RAIZ, 'funcionarios_quadro', 'ana'), { nome: 'Outra' }),
  ).rejects.toMatchObject(RECUSADA)
  await servidor.banco.apagar(`${RAIZ}/funcionarios/ana`)
  expect(await quadro()).toEqual([])
})

test('a conta de quem já recebe por ela só muda com o direito próprio', async () => {
  await expect(atualizarDocumento(ana('Financeiro'), { conta: '999' })).rejects.toMatchObject(RECUSADA)
  await atualizarDocumento(ana('Financeiro'), { cargo: 'Líder', conta: ANA.conta })
  await atualizarDocumento(ana('RH'), { conta: '999' })
  await expect(atualizarDocumento(ana('RH'), { juntouFichas: ['x'] })).rejects.toMatchObject(RECUSADA)
})

test('quem só vê algumas empresas não lê nem toma as pessoas das outras', async () => {
  await servidor.banco.gravar(`${RAIZ}/funcionarios/bia`, { nome: 'Bia', empresaId: 'e2' })
  await servidor.banco.gravar(`${RAIZ}/funcionarios/caio`, { nome: 'Caio' })
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['e1'] } })
  const fichas = colecao('RH', 'funcionarios')
  await expect(lerConsulta(fichas)).rejects.toMatchObject(RECUSADA)
  const daEmpresa = consulta(fichas, onde('empresaId', 'in', ['e1', null, '']))
  expect((await lerConsulta(daEmpresa)).docs.map(d => d.id)).toEqual(['ana', 'caio'])
  await expect(atualizarDocumento(ana('RH'), { empresaId: 'e2' })).rejects.toMatchObject(RECUSADA)
})
