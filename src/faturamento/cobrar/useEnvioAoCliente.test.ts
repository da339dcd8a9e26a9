// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { Fatura } from '../tipos'
import { mandarFaturaAoCliente } from './envio/mandarAoCliente'
import { useCadastrosDaCobranca } from './useCadastrosDaCobranca'
import { useEnvioAoCliente } from './useEnvioAoCliente'

vi.mock('./envio/mandarAoCliente', () => ({ mandarFaturaAoCliente: vi.fn() }))
vi.mock('./useCadastrosDaCobranca', () => ({ useCadastrosDaCobranca: vi.fn() }))
vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ ator: { uid: 'rita' } }) }))

test('quem manda a fatura mal a tela se abre não a manda sem o cliente e sem o Pix', async () => {
  const chegaram = (cadastros: object) =>
    vi.mocked(useCadastrosDaCobranca).mockReturnValue(cadastros as ReturnType<typeof useCadastrosDaCobranca>)
  vi.mocked(mandarFaturaAoCliente).mockResolvedValue({ ok: true, texto: 'Enviada.' })
  chegaram({ contas: [], carregando: true, erro: null })
  const { result, rerender } = renderHook(useEnvioAoCliente)
  const envio = result.current.mandarFatura({ id: 'f1' } as Fatura)
  const contas = [{ id: 'conta' }]
  chegaram({ contas, carregando: false, erro: null })
  rerender()
  expect(await envio).toEqual({ ok: true, texto: 'Enviada.' })
  expect(mandarFaturaAoCliente).toHaveBeenCalledExactlyOnceWith({ id: 'f1' }, expect.objectContaining({ contas }))
  chegaram({ contas, carregando: false, erro: 'Sem acesso às contas.' })
  rerender()
  expect(await result.current.mandarFatura({ id: 'f2' } as Fatura)).toEqual({
    ok: false,
    texto: 'Sem acesso às contas.',
  })
})
