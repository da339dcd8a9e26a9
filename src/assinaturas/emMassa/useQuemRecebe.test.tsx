// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { ContextoDaEmpresa, useEmpresa } from '@/sessao/empresa'
import type { useBaseDaFicha } from '../modelos/useBaseDaFicha'
import { FILTROS_PADRAO_DO_LOTE } from './escolherFichas'
import { useQuemRecebe } from './useQuemRecebe'

const ficha = (id: string, empresaId: string) =>
  ({ id, nome: id, empresaId, vinculo: 'CLT - Prazo Indeterminado', status: 'Ativo' }) as Funcionario

test('com uma empresa escolhida no cabeçalho, o documento não vai aos colaboradores das outras', () => {
  // The two fichas differ only in name, id and company, so it is the company that keeps ana out.
  // Three lists are enough for base because the test does not call destinatarios, where valoresDe
  // is needed.
  const base = { fichas: [ficha('ana', 'norte'), ficha('bia', 'sul')], escalas: [], postos: [] }
  const escolha = {
    fonte: 'colaboradores',
    filtro: FILTROS_PADRAO_DO_LOTE,
    tirados: new Set<string>(),
    grupoId: '',
    planilha: '',
  } as const
  const { result } = renderHook(
    () => useQuemRecebe(escolha, base as unknown as ReturnType<typeof useBaseDaFicha>, []),
    {
      // useEmpresa runs here outside the provider, so it gives the default context, of which only
      // pertenceEmpresa is replaced.
      wrapper: ({ children }) => (
        <ContextoDaEmpresa value={{ ...useEmpresa(), pertenceEmpresa: id => id === 'sul' }}>
          {children}
        </ContextoDaEmpresa>
      ),
    },
  )
  expect(result.current.escolhidos.map(({ id }) => id)).toEqual(['bia'])
})
