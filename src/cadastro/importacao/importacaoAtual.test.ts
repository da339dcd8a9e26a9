// @vitest-environment happy-dom
import { autenticacao } from '@nuvem/cliente/contas'
import { SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { haTrabalhoEmAndamento } from '@/data/trabalho/trabalhoEmAndamento'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { comecarImportacao, useImportacaoAtual } from './importacaoAtual'
import { importarPessoas, type PedidoDeImportacao, type ResultadoDaImportacao } from './importarPessoas'

// The whole module becomes a mock, so no row is really imported and each case decides how the call
// ends.
vi.mock('./importarPessoas')

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const pedido = { planilha: { linhas: [['Ana']] } } as unknown as PedidoDeImportacao
const feita: ResultadoDaImportacao = { relatorio: null, aviso: { texto: 'feita', tipo: 'success' } }

test.each([
  ['acabada', () => Promise.resolve(feita)],
  ['a meio, que as gravações dela já não deixam acabar', () => new Promise<never>(() => {})],
])('quem entra a seguir nesta página não encontra a importação do colega (%s)', async (_, importar) => {
  await autenticacao().entrar(servidor.emailDe('RH'), SENHA_DE_TESTE)
  const { result } = renderHook(useImportacaoAtual)
  vi.mocked(importarPessoas).mockImplementation(importar)
  // Not awaited: in the second case the promise never settles, and waiting here would hang the
  // test.
  void comecarImportacao(pedido, 'pessoas.xlsx', () => {})
  await waitFor(() => expect(result.current).toMatchObject({ arquivo: 'pessoas.xlsx' }))
  await autenticacao().sair()
  await autenticacao().entrar(servidor.emailDe('Admin'), SENHA_DE_TESTE)
  // A finished import and a stuck one must both vanish when the account changes, though the stuck
  // one never reaches its finally block.
  await waitFor(() => expect(result.current).toBeNull())
  // The hold on the page has to be released as well, or the next person would inherit a
  // colleague's unfinished work.
  expect(haTrabalhoEmAndamento()).toBe(false)
})
