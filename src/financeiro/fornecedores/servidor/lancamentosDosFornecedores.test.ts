/*
 * Calls the function as a client would, to check that the totals respect both the requested
 * company and the permissions of the caller.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const RAIZ = `orgs/${lerOrgIdAtual()}`
const guardar = (caminho: string, dados: object) => servidor.banco.mesclar(`${RAIZ}/${caminho}`, dados)
const somar = noServidor<typeof import('./lancamentosDosFornecedores.funcao')>('lancamentosDosFornecedores')

test('cada um soma só as contas das suas empresas, e quem só compra, nenhuma', async () => {
  const conta = { status: 'Pendente', valorCentavos: 100, fornecedorId: 'f' }
  // The expense with an empty company counts for each one: 'a' gives 100 + 100, and asking with ''
  // gives all 300.
  for (const empresaId of ['a', 'b', '']) await guardar(`despesas/de-${empresaId}`, { ...conta, empresaId })
  const total = async (empresaId: string) => (await somar({ empresaId })).resumos[0]?.totalCentavos
  expect([await total(''), await total('a')]).toEqual([300, 200])
  // Limited to 'a', the caller still sees the expense without a company: 200 in all, and only that
  // 100 when asking for 'b'.
  await guardar(`usuarios/${servidor.uids.Financeiro}`, { permissoes: { empresasPermitidas: ['a'] } })
  expect([await total(''), await total('b')]).toEqual([200, 100])
  // The extra role does not open the function, so the call is refused instead of returning zero.
  await guardar(`usuarios/${servidor.uids.Operacional}`, { permissoes: { papeisExtras: ['Suprimentos'] } })
  await entrarNoTeste(servidor, 'Operacional')
  await expect(total('')).rejects.toMatchObject({ code: 'permission-denied' })
})
