// @vitest-environment happy-dom

import { ErroDaNuvem } from '@nuvem/comum/erros'
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { lerCaminho } from './caminhos'
import { usePortal } from './contexto'
import { destinoDaPendencia } from './destinoDaPendencia'
import type { FonteDoPortal } from './fonteDoPortal'
import { limitesDoAparelho, marcarAtividade } from './inatividade'
import { itemDoContracheque, itemDoDocumento } from './itemPublicado'
import { menuDoPortal, nomeDaTela } from './menu'
import { PreferenciasDeLeitura } from './PreferenciasDeLeitura'
import { ProvedorDoPortal } from './ProvedorDoPortal'
import { memoriaVazia } from './parteDoPortal'
import { usePortalMeu } from './usePortalMeu'
import { useSaidaPorInatividade } from './useSaidaPorInatividade'

/**
 * These mocks are shared by the tests that mount the portal, so call counts are only meaningful
 * because beforeEach resets them.
 */
const ler = vi.fn<FonteDoPortal['ler']>()
const renovar = vi.fn(async () => {})
const fonte = { ler, renovar } as unknown as FonteDoPortal
const perdeuAcesso = vi.fn()
const navegar = vi.fn()

beforeEach(() => {
  // The reset also drops ler's implementation and any queued one-time answers, so the default is
  // set again right after it. That default echoes action and month, which lets a test tell which
  // request filled which part.
  vi.resetAllMocks()
  ler.mockImplementation(async (acao, mes) => ({ ok: true, dados: { acao, mes } }))
  localStorage.clear()
})
afterEach(() => {
  cleanup()
  // The inactivity test installs fake timers; real ones must return before waitFor is used
  // elsewhere.
  vi.useRealTimers()
})

function dentroDoPortal({ compartilhado = false, caminho = '' } = {}) {
  // Created once per call and outside the wrapper component, so re-renders keep the same answers,
  // while each test that calls this function starts with nothing cached.
  const guardado = memoriaVazia()
  return ({ children }: { children: ReactNode }) => (
    <ProvedorDoPortal
      fonte={fonte}
      guardado={guardado}
      caminho={caminho}
      compartilhado={compartilhado}
      navegar={navegar}
      perdeuAcesso={perdeuAcesso}
      base="/portal/alfa"
      consulta=""
      sair={() => {}}
    >
      {children}
    </ProvedorDoPortal>
  )
}

// Covers the sharing in pedirParte and the expiry in esquecerPartes, seen through the hook.
test('duas telas dividem um pedido; esquecer uma parte pede só ela de novo', async () => {
  const { result } = renderHook(
    () => ({
      portal: usePortal(),
      partes: [usePortalMeu('resumo'), usePortalMeu('resumo'), usePortalMeu('ponto', '2026-03')],
    }),
    { wrapper: dentroDoPortal() },
  )
  expect(result.current.partes.map(({ carregando }) => carregando)).toEqual([true, true, true])
  await waitFor(() => expect(result.current.partes[2]!.dados).toEqual({ acao: 'ponto', mes: '2026-03' }))
  // Three hooks, two requests: both 'resumo' hooks have the key 'resumo|' and join the same
  // promise, while 'ponto|2026-03' has its own.
  expect(ler).toHaveBeenCalledTimes(2)
  ler.mockResolvedValue({ ok: false, motivo: { codigo: 'sem-ficha' } })
  act(() => result.current.portal.esquecer('resumo'))
  // Forgetting sets the stored time to 0 but keeps the answer, so the old data stays on screen
  // until the new answer replaces it.
  expect(result.current.partes[0]!.dados).not.toBeNull()
  await waitFor(() => expect(result.current.partes[1]!.motivo).toEqual({ codigo: 'sem-ficha' }))
  // 'ponto' appears once: its answer was still fresh, and forgetting 'resumo' does not touch it.
  expect(ler.mock.calls.map(([acao]) => acao)).toEqual(['resumo', 'ponto', 'resumo'])
})

test('o token vencido se renova sem ninguém notar; a recusa do servidor fecha o portal', async () => {
  // Only the first read fails. lerInsistindo renews and reads again, so the hook receives data and
  // never sees this error.
  ler.mockRejectedValueOnce(new ErroDaNuvem('unauthenticated', ''))
  const { result, rerender } = renderHook(({ mes }) => usePortalMeu('ponto', mes), {
    wrapper: dentroDoPortal(),
    initialProps: { mes: '2026-03' },
  })
  await waitFor(() => expect(result.current.dados).not.toBeNull())
  expect(renovar).toHaveBeenCalledOnce()

  // usePortalMeu logs the timeout through console.error; the spy keeps that expected message out
  // of the test output.
  const dito = vi.spyOn(console, 'error').mockImplementation(() => {})
  ler.mockRejectedValueOnce(new ErroDaNuvem('deadline-exceeded', ''))
  rerender({ mes: '2026-02' })
  // The new month has another key with nothing stored, so March's data disappears at once instead
  // of standing in for February.
  expect(result.current).toMatchObject({ dados: null, erro: '', carregando: true })
  await waitFor(() => expect(result.current.erro).toContain('Demorou demais para abrir esta parte'))
  // A refusal takes another path than the timeout: it is handed to perdeuAcesso and leaves no
  // error text in the hook.
  ler.mockRejectedValueOnce(new ErroDaNuvem('permission-denied', ''))
  act(() => result.current.recarregar())
  await waitFor(() => expect(perdeuAcesso).toHaveBeenCalledWith(expect.stringContaining('abrir o portal')))
  dito.mockRestore()
})

test('quem chegou por um link sobe para a lista; quem veio dela volta um passo', () => {
  // The router's position when the portal mounts. While idx is still 3 there is no list behind
  // this screen, so subir replaces the current address.
  history.replaceState({ idx: 3 }, '')
  const { result } = renderHook(usePortal, { wrapper: dentroDoPortal({ caminho: 'documentos/assinar%3Aenv-1' }) })
  expect(result.current).toMatchObject({ tela: 'documentos', id: 'assinar:env-1', navegou: 0 })
  act(() => result.current.subir('documentos'))
  expect(navegar).toHaveBeenLastCalledWith('/portal/alfa/documentos', { replace: true })
  // An idx above the starting one means that the person moved inside the portal, so subir goes
  // back one step.
  history.replaceState({ idx: 4 }, '')
  act(() => result.current.subir('documentos'))
  expect(navegar).toHaveBeenLastCalledWith(-1)
  expect(result.current.navegou).toBe(2)
  // The escape sequence is cut short and cannot be decoded; the screen is kept and the id comes
  // out empty instead of an exception.
  expect(lerCaminho('documentos/%E0%A4%A')).toEqual({ tela: 'documentos', id: '' })
})

test('num aparelho de todos os valores começam escondidos; a escolha fica para as próximas visitas', () => {
  const Portal = dentroDoPortal({ compartilhado: true })
  // A size set beforehand, to prove that unmounting restores the earlier value and does not merely
  // clear the style.
  document.documentElement.style.fontSize = '90%'
  const { unmount } = render(<PreferenciasDeLeitura />, { wrapper: Portal })
  const esconder = screen.getByRole('switch', { name: /Esconder valores/ })
  expect(esconder.getAttribute('aria-checked')).toBe('true')
  // Hiding values on a shared device comes from the flag alone; nothing is written until the
  // person changes a switch.
  expect(localStorage).toHaveLength(0)
  fireEvent.click(screen.getByRole('switch', { name: /Letra maior/ }))
  expect(document.documentElement.style.fontSize).toBe('120%')
  unmount()
  expect(document.documentElement.style.fontSize).toBe('90%')
  // Mounted again without the shared flag, so these states come from storage. The last one is
  // 'true' because the earlier click saved the whole set of preferences, hidden values included.
  render(<PreferenciasDeLeitura />, { wrapper: dentroDoPortal() })
  expect(screen.getAllByRole('switch').map(chave => chave.getAttribute('aria-checked'))).toEqual([
    'true',
    'false',
    'true',
  ])
})

test('o portal esquecido avisa e sai; só a resposta ao aviso o segura, e mexer noutra aba também', () => {
  vi.useFakeTimers()
  const sair = vi.fn()
  const usar = () => renderHook(() => useSaidaPorInatividade(limitesDoAparelho(true), true, sair))
  const passar = (minutos: number) => act(() => vi.advanceTimersByTime(minutos * 60_000))
  const { result, unmount } = usar()
  // The times stay on either side of the warning: 3.9 minutes idle is still quiet, and 3.9 + 0.3 =
  // 4.2 minutes after the wheel event it shows.
  passar(3.9)
  act(() => void dispatchEvent(new Event('wheel')))
  passar(3.9)
  expect(result.current.avisando).toBe(false)
  passar(0.3)
  // Once the warning is up a gesture no longer counts as activity; only continuar clears it.
  act(() => void dispatchEvent(new Event('keydown')))
  expect(result.current.avisando).toBe(true)
  act(() => result.current.continuar())
  passar(3)
  // Stands for activity in another tab: the mark is written without going through this hook. Six
  // minutes pass after continuar, but only three after the mark, so no warning appears.
  marcarAtividade(true)
  passar(3)
  expect(result.current).toMatchObject({ avisando: false, coberto: false })
  // 3 + 2.1 = 5.1 minutes after the last mark, which is past the exit limit.
  passar(2.1)
  expect(sair).toHaveBeenCalled()
  unmount()

  // Quem volta à aba depois do prazo não chega a ver nada.
  sair.mockClear()
  // The old mark is still stored, so the very first verdict is already 'sai' and the content is
  // covered from the first render.
  expect(usar().result.current.coberto).toBe(true)
  expect(sair).toHaveBeenCalledOnce()
})

/**
 * Only these two subjects are open. The absence row therefore ends in 'ajuda', while the others
 * show how ids are encoded: 'env 1' becomes 'assinar%3Aenv%201', and 'trocar:bota/1' loses its
 * prefix before its slash is escaped.
 */
const aberto = new Set(['uniforme_troca', 'duvida'])
test.each([
  [{ tipo: 'ASSINAR', destino: 'documentos', documentoId: 'env 1' }, 'documentos/assinar%3Aenv%201'],
  [{ tipo: 'PEDIDO-DEVOLVIDO', destino: 'pedidos', documentoId: 'p1' }, 'pedidos/p1'],
  [{ tipo: 'CONTRACHEQUE', destino: 'documentos', documentoId: 'c1' }, 'documentos/c1'],
  [{ tipo: 'EPI-TROCAR', destino: 'pedir', id: 'trocar:bota/1' }, 'pedir/uniforme_troca?material=bota%2F1'],
  [{ tipo: 'PONTO-FALTA', destino: 'pedir' }, 'ajuda'],
  [{ tipo: 'CNV-VENCIDA', destino: 'pedir' }, 'pedir/duvida?assunto=documento&sobre=Um%20t%C3%ADtulo'],
  [{ tipo: 'OUTRA', destino: 'pedir' }, 'pedir'],
])('%j abre %s', (pendencia, caminho) =>
  expect(destinoDaPendencia({ titulo: 'Um título', ...pendencia }, aberto)).toBe(caminho),
)

test('o contracheque e o espelho, como a lista os mostra', () => {
  // Holds just the fields the converter reads. With neither acknowledgement nor opening, the state
  // must be 'novo'.
  const contracheque = { id: 'c', competencia: '2025-12', ciencia: null, abertoEm: null } as never
  expect(itemDoContracheque({ ...(contracheque as object), tipo: 'decimo2' } as never)).toMatchObject({
    tipo: 'decimo',
    competencia: '2025-12',
    situacao: 'novo',
    pedeResposta: true,
  })
  const espelho = { id: 'e', tipo: 'espelho', titulo: 'Folha manual', abertoEm: '2026-12-01' } as const
  const ciencia = { em: '2026-12-02T10:00:00.000Z', resposta: 'ressalva' } as const
  expect(itemDoDocumento({ ...espelho, referencia: '2026-11', ciencia } as never)).toMatchObject({
    titulo: 'Espelho de ponto de novembro de 2026',
    resposta: 'ressalva',
    situacao: 'respondido',
  })
  // '2026-11-30-manual' starts like a month but is not one, so the sheet keeps its own title and
  // has no month. Opened without an acknowledgement, it counts as 'lido'.
  expect(itemDoDocumento({ ...espelho, referencia: '2026-11-30-manual', ciencia: null } as never)).toMatchObject({
    titulo: 'Folha manual',
    competencia: null,
    situacao: 'lido',
  })
})

test('o menu de quem saiu, e o de quem não tem um dos assuntos', () => {
  const telas = (...resumo: Parameters<typeof menuDoPortal>) => menuDoPortal(...resumo).map(({ id }) => id)
  expect(telas({ pessoa: { situacao: 'ativa' }, assuntos: ['escala'] })).toContain('escala')
  expect(telas({ pessoa: { situacao: 'ativa' }, assuntos: ['escala'] })).not.toContain('ferias')
  // Without assuntos the subject filter lets everything through, so it is the person's departure
  // alone that hides 'escala'.
  expect(telas({ pessoa: { situacao: 'desligada' } })).not.toContain('escala')
  expect(telas(null)).toContain('documentos')
})

test('cada tela tem o seu nome; a que não está no menu é do início', () => {
  // 'fazer' has no menu entry and falls back to the first screen's name; 'mais' is found although
  // it is outside the main list.
  expect(['', 'ferias', 'mais', 'fazer'].map(nomeDaTela)).toEqual(['Início', 'Férias', 'Mais', 'Início'])
})
