import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'

const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const pedir = noServidor<typeof import('./fichasDeQuemMudou.funcao')>('fichasDeQuemMudou')

test('quem cuida da empresa antiga identifica quem ela pagou, nos meses em que a pagou, e mais nada', async () => {
  const daAlfa = { transferenciaId: 't', empresaId: 'alfa', ate: '2026-10' }
  const bia = {
    nome: 'Bia',
    cpf: '12345678909',
    salarioCentavos: 9000_00,
    empresaId: 'beta',
    empresasAnteriores: [daAlfa],
  }
  await gravar('funcionarios/bia', bia)
  await gravar('funcionarios/sempre-da-beta', { nome: 'Davi', empresaId: 'beta' })
  await gravar('esocial_transferencias/t', { situacao: 'feita', funcionarioId: 'bia', empresaOrigemId: 'alfa' })
  const de = async (empresa: string, competencia: string) => {
    await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: [empresa] } })
    await entrarNoTeste(servidor, 'RH')
    return pedir({ competencia })
  }
  expect(await de('alfa', '2026-10')).toEqual([
    { id: 'bia', empresaId: 'alfa', nome: 'Bia', cpf: '12345678909', matricula: '', cargo: '', admissao: '' },
  ])
  expect([await de('alfa', '2026-11'), await de('beta', '2026-10'), await de('gama', '2026-10')]).toEqual([[], [], []])
})
