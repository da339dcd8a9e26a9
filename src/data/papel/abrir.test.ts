// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import type { Entrega } from '../pdf/entrega'
import { ouvirOVoltar } from '../ui/janelas/voltarFechaJanela'
import { abrirPapel } from './abrir'
import { abrirPreviaNoApp } from './previa'

/**
 * vi.mock is hoisted above the imports, so the function its factory returns has to be hoisted too.
 */
const exportarPdf = vi.hoisted(() => vi.fn<(html: string, nome: string) => Promise<Entrega>>())
vi.mock('../pdf/pdfDoDocumento', () => ({ exportarPdf }))

afterEach(() => {
  vi.restoreAllMocks()
  document.body.replaceChildren()
})

test('sem janela, diz o que fazer; com ela fechada, também', () => {
  // A null return is how a browser reports a blocked pop-up. The second call passes its own closed
  // window, so open is not asked again.
  vi.spyOn(window, 'open').mockReturnValue(null)
  expect(abrirPapel('<p>', 'a fatura')).toMatch(/Libere os pop-ups deste site para abrir a fatura/)
  expect(abrirPapel('<p>', 'a fatura', { closed: true } as Window)).toMatch(/Peça a fatura de novo/)
})

test.each([
  ['baixado', 'salvo nos downloads', null],
  ['compartilhado', '⤴ Compartilhar', null],
  ['cancelado', '⤴ Compartilhar', null],
  [new Error('sem memória'), '✗ não deu', 'Não consegui gerar o PDF: sem memória'],
  [new Error(), '✗ não deu', 'Não consegui gerar o PDF: erro desconhecido'],
] as const)('compartilhar que termina em %s', async (fim, rotulo, aviso) => {
  // Being async, the throw reaches the caller as a rejected promise, not as a synchronous error.
  exportarPdf.mockImplementation(async () => {
    if (fim instanceof Error) throw fim
    return fim
  })
  abrirPreviaNoApp('<p>papel</p>', 'Recibo nº 4/2024 — Ana')
  const [voltar, compartilhar] = document.querySelectorAll('dialog button') as NodeListOf<HTMLButtonElement>
  compartilhar!.click()
  // Checked in the same tick as the click, before the export can settle.
  expect([compartilhar!.textContent, compartilhar!.disabled]).toEqual(['gerando…', true])
  await vi.waitFor(() => expect(compartilhar!.disabled).toBe(false))
  expect(compartilhar!.textContent).toBe(rotulo)
  const banner = document.querySelector<HTMLElement>('[role=alert]')!
  // The alert element is expected even without an error, only hidden; a hidden one counts as null
  // in the table.
  expect(banner.hidden ? null : banner.textContent).toBe(aviso)
  // The title becomes the file name: lower case, with the slash, the spaces and the dash turned
  // into single hyphens, and "º" kept.
  expect(exportarPdf).toHaveBeenLastCalledWith('<p>papel</p>', 'recibo-nº-4-2024-ana.pdf')
  voltar!.click()
  expect(document.querySelector('dialog')).toBeNull()
})

test('o voltar do navegador fecha o papel, em vez de trocar a tela por baixo dele', () => {
  ouvirOVoltar()
  abrirPreviaNoApp('<p>papel</p>', 'Recibo')
  expect(history.state).toMatchObject({ janelaDoApp: true })
  // replaceState fires no popstate, so the test swaps in an entry without the mark and dispatches
  // the event itself.
  history.replaceState({}, '')
  dispatchEvent(new PopStateEvent('popstate'))
  expect(document.querySelector('dialog')).toBeNull()
})
