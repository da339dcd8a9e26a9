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
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
afterEach(cleanup)

test('o 13º que a empresa pagou a quem já se transferiu dela sai com os dados da pessoa', async () => {
  const daAlfa = { transferenciaId: 't', empresaId: 'alfa', ate: '2026-11' }
  await gravar('funcionarios/bia', { nome: 'Bia', cpf: '12345678909', empresaId: 'beta', empresasAnteriores: [daAlfa] })
  await gravar('esocial_transferencias/t', { situacao: 'feita', funcionarioId: 'bia', empresaOrigemId: 'alfa' })
  const fechado = { ano: 2026, parcela: 'primeira', empresaId: 'alfa', situacao: 'fechada', pagamentoEm: '2026-11-30' }
  const linhas = [{ funcionarioId: 'bia', nome: 'Bia', primeiraParcelaCentavos: 1000_00 }]
  await servidor.banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, DECIMO_COM_LINHAS, 'd', { ...fechado, linhas } as never),
  )
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['alfa'] } })
  await entrarNoTeste(servidor, 'RH')

  const cadastros = { fichas: [], empresas: [] }
  const periodo = { tipo: 'decimo1', mes: '2026-12', ano: 2026 } as const
  const { result } = renderHook(() => useListaDoMes(periodo, cadastros, false), { wrapper: AuthProvider })
  await waitFor(() => expect(result.current.lista?.linhas).toHaveLength(1))
  expect(result.current.lista!.linhas[0]!.doc.pessoa.cpf).toBeTruthy()
})
