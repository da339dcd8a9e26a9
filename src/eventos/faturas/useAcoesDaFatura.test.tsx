// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { montarAtor } from '@/sessao/permissoes/ator'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { useAcoesDaFatura } from './useAcoesDaFatura'
import type { CobrancaNaTela } from './useCobrancaDosEventos'

/**
 * vi.mock is lifted above the imports, so the mock it returns has to be created through vi.hoisted
 * to exist by then.
 */
const { agirNaFatura } = vi.hoisted(() => ({ agirNaFatura: vi.fn(async () => 'Feito.') }))
vi.mock('./chamada', () => ({ agirNaFatura }))

const ator = montarAtor({
  conta: { uid: 'u1', email: null, tipo: 'pessoa', daEquipe: false, funcionarioId: null },
  orgId: 'casa',
  perfil: { uid: 'u1', nome: 'Ana', role: 'Admin', ativo: true },
  grupos: [],
})
const entrou = ({ children }: { children: ReactNode }) => (
  <ContextoDeQuemEntrou value={{ ator } as ContextoDaPagina}>
    <ProvedorDeAvisos>{children}</ProvedorDeAvisos>
  </ContextoDeQuemEntrou>
)
const fatura = (id: string) => ({ id, status: 'emitida', emissor: {}, eventoIds: [] }) as unknown as FaturaDeEvento

test('o que se pede para uma fatura não se perde enquanto outra espera para se imprimir', async () => {
  // The reading never finishes in this test, so the print request stays pending for its whole
  // length.
  const lendo = { leitura: { carregando: true, erro: null } } as CobrancaNaTela
  const { result } = renderHook(() => useAcoesDaFatura(lendo, [], () => {}), { wrapper: entrou })
  // Takes acoesDa from result.current at each call, so a click uses the latest render of the hook.
  const pedir = (id: string, acao: string) =>
    result.current
      .acoesDa(fatura(id))
      .find(uma => uma.id === acao)!
      .aoClicar()
  pedir('a', 'imprimir')
  pedir('b', 'mandar')
  // The repeat for the same invoice is deliberate: the expectation is exactly one call, for b, so
  // the pending print of a must not block it and the second click must add nothing.
  pedir('b', 'mandar')
  await expect
    .poll(() => agirNaFatura.mock.calls)
    .toEqual([[expect.objectContaining({ acao: 'mandar', faturaId: 'b' })]])
})
