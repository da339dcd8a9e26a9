/*
 * Checks that someone limited to one company gets the identification of the people that company
 * paid in the month, even when their record now names another company. Payments are written as
 * payroll lines, and the limit is changed between requests.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'

const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const pedir = noServidor<typeof import('./fichasDeQuemMudou.funcao')>('fichasDeQuemMudou')

test('quem cuida da empresa antiga identifica quem ela pagou, transferido ou com a empresa trocada na ficha, e mais nada', async () => {
  // The salary is there to show that it does not come back: the exact comparison below would fail
  // on an extra field.
  const pessoa = { cpf: '12345678909', salarioCentavos: 9000_00, empresaId: 'beta', admissao: '2024-03-01' }
  const daAlfa = { transferenciaId: 't', empresaId: 'alfa', ate: '2026-10' }
  await gravar('funcionarios/bia', { ...pessoa, nome: 'Bia', empresasAnteriores: [daAlfa] })
  await gravar('funcionarios/caio', { ...pessoa, nome: 'Caio' })
  await gravar('funcionarios/davi', { ...pessoa, nome: 'Davi' })
  const pagou = (colecao: string, empresaId: string, funcionarioId: string, competencia: string) =>
    gravar(`${colecao}_linhas/${empresaId}-${funcionarioId}-${competencia}`, { empresaId, funcionarioId, competencia })
  await pagou('folhas_fechadas', 'alfa', 'bia', '2026-10')
  await pagou('folhas_complementares', 'alfa', 'caio', '2026-10')
  await pagou('folhas_fechadas', 'beta', 'davi', '2026-10')
  await pagou('folhas_fechadas', 'beta', 'bia', '2026-11')
  const de = async (empresa: string, competencia: string) => {
    // The limit is stored before signing in, so the new session starts with it.
    await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: [empresa] } })
    await entrarNoTeste(servidor, 'RH')
    return pedir({ competencia, pessoas: ['bia', 'caio', 'davi'] })
  }
  const noPapel = { empresaId: 'alfa', cpf: '12345678909', matricula: '', cargo: '', admissao: '2024-03-01' }
  // Bia comes from the closed payroll and Caio from the complementary one; Davi was paid only by
  // 'beta'.
  expect(await de('alfa', '2026-10')).toEqual([
    { id: 'bia', nome: 'Bia', ...noPapel },
    { id: 'caio', nome: 'Caio', ...noPapel },
  ])
  // In November only 'beta' paid, and 'gama' paid nobody.
  expect([await de('alfa', '2026-11'), await de('gama', '2026-10')]).toEqual([[], []])
})
