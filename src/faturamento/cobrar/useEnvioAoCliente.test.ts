// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import type { Fatura } from '../tipos'
import { mandarCobrancaAgrupada, mandarFaturaAoCliente } from './envio/mandarAoCliente'
import { useEnvioAoCliente } from './useEnvioAoCliente'

/**
 * vi.mock is moved above the imports, so what its factories refer to has to be hoisted too.
 */
const enviada = vi.hoisted(() => ({ ok: true, texto: 'Enviada.' }))
vi.mock('./envio/mandarAoCliente', () => ({
  mandarFaturaAoCliente: vi.fn(async () => enviada),
  mandarCobrancaAgrupada: vi.fn(async () => enviada),
}))
vi.mock('./envio/papeis', () => {
  // The html is just the id of the first account received, so the assertions can tell which
  // registers reached the paper. Taking the last argument suits both functions, as the group one
  // also receives the map of invoices.
  const comAConta = async (...pedido: unknown[]) => ({
    html: (pedido.at(-1) as { contas: { id: string }[] }).contas[0]!.id,
  })
  return { papelDaFaturaParaEnvio: comAConta, papelDaCobrancaParaEnvio: comAConta }
})
vi.mock('@/data/leituras/ganchos', () => ({
  // What the ordinary hook would hand over. If the code under test read from it, 'da-copia' would
  // show up in the papers.
  useCollection: () => ({ data: [{ id: 'da-copia' }], carregando: false, erro: null }),
  useColecaoConferida: vi.fn(),
}))
vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ ator: { uid: 'rita' } }) }))

test('quem manda, ou imprime, a fatura mal a tela se abre não o faz sem o cliente e sem o Pix, nem com os da cópia do aparelho', async () => {
  const chegaram = (cadastros: object) =>
    vi.mocked(useColecaoConferida).mockReturnValue(cadastros as ReturnType<typeof useColecaoConferida>)
  chegaram({ data: [], carregando: true, erro: null })
  const { result, rerender } = renderHook(useEnvioAoCliente)
  // Taken from the first render and never refreshed, like a click made before the data arrives.
  const { mandarFatura, mandarCobranca, papelDaFatura, papelDaCobranca } = result.current
  // Papers and sends are started but not awaited: they must stay pending until the last registers
  // come in.
  const papeis = [papelDaFatura({ id: 'f1' } as Fatura), papelDaCobranca({ id: 'c1' } as never, new Map())]
  const envios = [mandarFatura({ id: 'f1' } as Fatura), mandarCobranca({ id: 'c1' } as never, new Map())]
  const contas = [{ id: 'conta' }]
  // The data has arrived but is still to be updated, so pronto must stay false and 'de-antes' must
  // not be used.
  chegaram({ data: [{ id: 'de-antes' }], carregando: false, erro: null, porAtualizar: true })
  rerender()
  expect(result.current.pronto).toBe(false)
  chegaram({ data: contas, carregando: false, erro: null })
  rerender()
  expect(await Promise.all(envios)).toEqual([enviada, enviada])
  expect(await Promise.all(papeis)).toEqual(['conta', 'conta'])
  const comAsDeAgora = expect.objectContaining({ contas })
  // Exactly once: the intermediate renders must not cause a second send.
  expect(mandarFaturaAoCliente).toHaveBeenCalledExactlyOnceWith({ id: 'f1' }, comAsDeAgora)
  expect(mandarCobrancaAgrupada).toHaveBeenCalledExactlyOnceWith({ id: 'c1' }, new Map(), comAsDeAgora)
  // The reading is over but access is denied. The send must resolve with the message as its
  // result, and not reject.
  chegaram({ data: contas, carregando: false, erro: null, semAcesso: 'Sem acesso às contas.' })
  rerender()
  expect(await result.current.mandarFatura({ id: 'f2' } as Fatura)).toEqual({
    ok: false,
    texto: 'Sem acesso às contas.',
  })
})
