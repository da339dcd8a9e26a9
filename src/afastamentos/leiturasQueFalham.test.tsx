// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useDecimo } from './decimo/useDecimo'
import { useAcerto } from './rescisao/useAcerto'

const falha = vi.hoisted(() => ({ em: '', leitura: { data: [], carregando: false, erro: new Error('caiu') } }))
vi.mock('@/data/leituras/ganchos', async original => {
  const ganchos = await original<typeof import('@/data/leituras/ganchos')>()
  function useColecaoConferida(...pedido: Parameters<typeof ganchos.useColecaoConferida>) {
    const leitura = ganchos.useColecaoConferida(...pedido)
    return pedido[0] === falha.em ? falha.leitura : leitura
  }
  return { ...ganchos, useColecaoConferida }
})

const servidor = await abrirServidorDosTestes()
const ANA: Funcionario = { id: 'ana', nome: 'Ana', admissao: '2024-03-10', salarioCentavos: 3000_00 }
await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/funcionarios/ana`, { ...ANA })
afterEach(cleanup)

const useTermo = () => {
  const { acerto, erro } = useAcerto(ANA, '2026-10-20')
  return { conta: acerto, erro }
}
const useOAno = () => useDecimo(2025)

test.each<[string, () => { conta?: object | null; erro?: string | null }, string[]]>([
  ['o acerto', useTermo, ['escalas', 'adiantamentos_fechados_linhas', 'escalas_zeradas', 'instrumentos']],
  ['o 13º', useOAno, ['ferias', 'decimos_fechados_linhas']],
])('%s não se calcula com uma leitura que falhou, e o diz', async (_, useConta, colecoes) => {
  await entrarNoTeste(servidor, 'RH')
  falha.em = ''
  const { result, rerender } = renderHook(useConta, { wrapper: AuthProvider })
  await waitFor(() => expect(result.current.conta).toBeTruthy())
  for (const colecao of colecoes) {
    falha.em = colecao
    rerender()
    expect([colecao, !!result.current.conta, result.current.erro]).toEqual([
      colecao,
      false,
      expect.stringMatching(/^Não /),
    ])
  }
})
