// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { DECIMO_COM_LINHAS } from '@/afastamentos/decimo/decimoFechado'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useListaDoMes } from './useListaDoMes'

const servidor = await abrirServidorDosTestes()
/**
 * Writes go under the test organisation with triggers off, so only the data given here is stored.
 */
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
afterEach(cleanup)

// All three people now belong to beta, and a former company paid each first instalment. The
// payment falls in the last month there for Bia (November), in the month before it for Caio (June
// against July) and in the month after it for Davi (November against October).
test('o 13º que cada empresa pagou, num mês ou noutro, a quem já se transferiu dela sai com os dados da pessoa', async () => {
  async function transferida(id: string, de: string, ate: string, pagamentoEm: string) {
    const passagem = { transferenciaId: `t-${id}`, empresaId: de, ate }
    await gravar(`funcionarios/${id}`, {
      nome: id,
      cpf: '12345678909',
      empresaId: 'beta',
      empresasAnteriores: [passagem],
    })
    await gravar(`esocial_transferencias/t-${id}`, { situacao: 'feita', funcionarioId: id, empresaOrigemId: de })
    const fechado = { ano: 2026, parcela: 'primeira', empresaId: de, situacao: 'fechada', pagamentoEm }
    // The amount is in cents: 1000_00 is R$ 1.000,00.
    const linhas = [{ funcionarioId: id, nome: id, primeiraParcelaCentavos: 1000_00 }]
    await servidor.banco.transacao(t =>
      gravarComLinhas(t, AMBIENTE_DE_TESTE, DECIMO_COM_LINHAS, de, { ...fechado, linhas } as never),
    )
  }
  await transferida('Bia', 'alfa', '2026-11', '2026-11-30')
  await transferida('Caio', 'gama', '2026-07', '2026-06-30')
  // Transferida no próprio mês, depois de paga.
  await transferida('Davi', 'delta', '2026-10', '2026-11-10')
  // The user may see the three former companies but not beta, where the fichas now are.
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['alfa', 'gama', 'delta'] } })
  await entrarNoTeste(servidor, 'RH')

  // No fichas are handed in, so the CPF checked at the end cannot come from these arguments.
  const cadastros = { fichas: [], empresas: [] }
  const periodo = { tipo: 'decimo1', mes: '2026-12', ano: 2026 } as const
  const { result } = renderHook(() => useListaDoMes(periodo, cadastros, false), { wrapper: AuthProvider })
  // The list loads asynchronously, so the test waits for the three lines before looking at the
  // people in them.
  await waitFor(() => expect(result.current.lista?.linhas).toHaveLength(3))
  // Turned into booleans, so a line without a CPF shows up as false.
  expect(result.current.lista!.linhas.map(({ doc }) => !!doc.pessoa.cpf)).toEqual([true, true, true])
})
