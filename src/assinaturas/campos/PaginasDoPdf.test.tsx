// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { NAO_CHEGOU_INTEIRA } from '@/sessao/erros/pedacoQueFaltou'
import { PaginasDoPdf } from './PaginasDoPdf'

/**
 * Holds the settle functions of each opening, keyed by the first byte of the data, so a test
 * decides when and in what order the files finish opening. Opening the same byte again replaces
 * the earlier entry.
 */
const abertos = new Map<number, { pronto: (pdf: object) => void; falhou: (erro: unknown) => void }>()
/**
 * First bytes of the openings that were destroyed, in order.
 */
const destruidos: number[] = []

vi.mock('@/data/pdf/leitor', () => ({
  leitorDePdfComWorker: async () => ({
    getDocument: ({ data }: { data: Uint8Array }) => {
      // The first byte is the only identity a file has here: UM is 1 and DOIS is 2.
      const qual = data[0]!
      const promise = new Promise<object>((pronto, falhou) => abertos.set(qual, { pronto, falhou }))
      return { promise, destroy: async () => destruidos.push(qual) }
    },
  }),
}))

type Imagens = [id: string, dados: object | null][]
/**
 * Builds a document whose pages all measure 100 by 150, a height-to-width ratio of 1.5. By default
 * the drawing promise never settles, so a page stays undrawn unless the test passes its own.
 */
const pdfCom = (
  numPages: number,
  desenhar: () => Promise<unknown> = () => new Promise(() => {}),
  objs: Imagens = [],
) => ({
  numPages,
  getPage: async () => ({
    getViewport: () => ({ width: 100, height: 150 }),
    render: () => ({ promise: desenhar(), cancel() {} }),
    objs,
    commonObjs: [],
  }),
})
const abrir = (paginas: ReactNode) => render(paginas, { wrapper: ProvedorDeAvisos })
const UM = new Uint8Array([1])
const DOIS = new Uint8Array([2])

beforeEach(() => {
  // Pages are mounted only when the measured width is above zero. 400 is under the default cap of
  // 900, so a sheet comes out 400 wide and 400 × 1.5 = 600 high.
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(400)
})
afterEach(() => {
  cleanup()
  abertos.clear()
  // The mocked reader keeps pushing into this same array, so it is emptied in place between tests.
  destruidos.length = 0
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test('trocado o arquivo enquanto o primeiro abria, só aparecem as páginas do segundo', async () => {
  const aoCarregar = vi.fn()
  const { rerender } = abrir(<PaginasDoPdf dados={UM} aoCarregar={aoCarregar} />)
  await waitFor(() => expect(abertos.has(1)).toBe(true))
  rerender(<PaginasDoPdf dados={DOIS} aoCarregar={aoCarregar} sobreposicao={(n, { w, h }) => `${n}: ${w} × ${h}`} />)
  await waitFor(() => expect(abertos.has(2)).toBe(true))
  // Changing the data runs the effect's cleanup, which destroys the opening still in progress.
  expect(destruidos).toEqual([1])
  // The abandoned file answers first and with five pages, so accepting its late result would show
  // in the page labels and in the calls to aoCarregar.
  abertos.get(1)!.pronto(pdfCom(5))
  abertos.get(2)!.pronto(pdfCom(2))
  await screen.findByText('2: 400 × 600')
  expect(screen.getAllByRole('img').map(pagina => pagina.getAttribute('aria-label'))).toEqual([
    'Página 1 de 2',
    'Página 2 de 2',
  ])
  // One call only: the abandoned opening reports nothing, and each ratio is 150 / 100.
  expect(aoCarregar.mock.calls).toEqual([[{ paginas: 2, proporcoes: [1.5, 1.5] }]])
  // Quem lê fica com os bytes inteiros.
  expect(DOIS.length).toBe(1)
})

// The first two rows are picked by the error's name, whatever its message; the others fall through
// to the general phrase. The message that already ends in a period must still give a phrase with
// just one.
test.each([
  ['PasswordException', 'x', 'Este PDF está protegido por senha — envie uma versão sem senha.'],
  ['InvalidPDFException', 'x', 'Este arquivo não é um PDF válido (ou está corrompido).'],
  ['Error', 'sem memória.', 'Não consegui abrir o PDF: sem memória.'],
  ['Error', '', 'Não consegui abrir o PDF: erro desconhecido.'],
  [
    'TypeError',
    'Failed to fetch dynamically imported module: https://x/assets/pdf-a1.js',
    `Não consegui abrir o PDF: ${NAO_CHEGOU_INTEIRA}`,
  ],
])('%s "%s": %s', async (name, mensagem, frase) => {
  const aoFalhar = vi.fn()
  abrir(<PaginasDoPdf dados={UM} aoFalhar={aoFalhar} />)
  await waitFor(() => expect(abertos.has(1)).toBe(true))
  // The name is overwritten on a real Error because the phrase is chosen by name only for Error
  // instances.
  abertos.get(1)!.falhou(Object.assign(new Error(mensagem), { name }))
  expect((await screen.findByRole('alert')).textContent).toBe(frase)
  expect(aoFalhar).toHaveBeenCalledWith(frase)
})

/** O que os observadores da página contam: se ela está perto, e quanto dela se vê. */
function observarPaginas() {
  // Filled in construction order, and the page creates the proximity observer before the reading
  // one. With a single page, index 0 is therefore proximity and index 1 is reading.
  const observadores: ((vistas: object[]) => void)[] = []
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(ouvir: (vistas: object[]) => void) {
        observadores.push(ouvir)
      }
      /**
       * Observing reports nothing by itself; a page hears only what aproximar and ver send.
       */
      observe() {}
      disconnect() {}
    },
  )
  return {
    observadores,
    aproximar: () => act(async () => observadores[0]!([{ isIntersecting: true }])),
    // Simulates a sheet 1270 tall in a window of 650. Even 600 visible is a ratio of about 0.47,
    // under the 0.6 threshold, so only the window rule can accept it: 0.6 × 650 = 390 visible
    // pixels or more.
    ver: (altura: number) =>
      act(async () =>
        observadores[1]!([
          { intersectionRatio: altura / 1270, intersectionRect: { height: altura }, rootBounds: { height: 650 } },
        ]),
      ),
  }
}

test('conta como lida a folha já desenhada que enche a janela, ainda que mais alta do que ela', async () => {
  const { observadores, aproximar, ver } = observarPaginas()
  const aoVerPagina = vi.fn()
  abrir(<PaginasDoPdf dados={UM} aoVerPagina={aoVerPagina} />)
  await waitFor(() => expect(abertos.has(1)).toBe(true))
  let acabar = () => {}
  // Keeps the resolver so that the drawing ends only when the test calls acabar.
  abertos.get(1)!.pronto(pdfCom(1, () => new Promise<void>(pronto => (acabar = pronto))))
  await waitFor(() => expect(observadores).toHaveLength(2))
  // Drawing starts only after the page is reported near.
  await aproximar()
  // 600 passes the 390 needed, but the drawing is still pending, so nothing may count yet.
  await ver(600)
  expect(aoVerPagina).not.toHaveBeenCalled()
  // 300 is below 390, so the sheet is out of reading view when the drawing finishes. Being drawn
  // is not enough without being in view.
  await ver(300)
  await act(async () => acabar())
  expect(aoVerPagina).not.toHaveBeenCalled()
  await ver(600)
  // Still in view, so the reading state does not change and the page is not reported a second
  // time.
  await ver(650)
  expect(aoVerPagina.mock.calls).toEqual([[1]])
})

test('o texto de todas as folhas está na página sem que nenhuma chegue perto; a que não o tem abre-se à parte a quem assina', async () => {
  const linhas = [
    { str: 'Cláusula', hasEOL: false },
    { str: ' 1', hasEOL: true },
    { str: 'O prazo é de um ano.', hasEOL: false },
  ]
  const pdf = {
    numPages: 3,
    getPage: async (numero: number) => ({
      getViewport: () => ({ width: 100, height: 150 }),
      getTextContent: async () => {
        // A page whose text fails to load ends up with empty text, like page 2, whose single blank
        // is trimmed away. That is why two buttons are expected from three pages.
        if (numero === 3) throw new Error('letras que não se leem')
        return { items: numero === 1 ? linhas : [{ str: ' ', hasEOL: true }] }
      },
    }),
  }
  const { container, rerender } = abrir(<PaginasDoPdf dados={UM} aoAbrirArquivo={() => {}} />)
  await waitFor(() => expect(abertos.has(1)).toBe(true))
  abertos.get(1)!.pronto(pdf)
  await waitFor(() => expect(screen.getAllByRole('button', { name: 'Abrir o arquivo' })).toHaveLength(2))
  expect(container.textContent).toContain('Cláusula 1\nO prazo é de um ano.')
  // Without aoAbrirArquivo nobody is signing, so the buttons for textless pages go away.
  rerender(<PaginasDoPdf dados={UM} />)
  expect(screen.queryByRole('button')).toBeNull()
})

// Two ways to end up incomplete: the drawing rejects, or it resolves but an object whose id
// contains "img_" has no data.
test.each([
  ['que não se desenhou', pdfCom(1, () => Promise.reject(new Error('sem memória')))],
  ['com uma imagem que não se leu', pdfCom(1, async () => {}, [['img_p0_1', null]])],
])('a folha %s nunca conta como lida, e o arquivo se abre à parte', async (_, pdf) => {
  const { observadores, aproximar, ver } = observarPaginas()
  const ouvintes = { aoVerPagina: vi.fn(), aoDesenhar: vi.fn(), aoAbrirArquivo: vi.fn() }
  abrir(<PaginasDoPdf dados={UM} nome="Contrato" {...ouvintes} />)
  await waitFor(() => expect(abertos.has(1)).toBe(true))
  abertos.get(1)!.pronto(pdf)
  await waitFor(() => expect(observadores).toHaveLength(2))
  await aproximar()
  // 650 is well past the 390 needed, so the incomplete drawing is the only thing keeping the page
  // from counting as read.
  await ver(650)
  expect(screen.getByRole('alert').textContent).toContain(
    'Não consegui mostrar esta página. Abra o arquivo para a ler.',
  )
  expect(ouvintes.aoVerPagina).not.toHaveBeenCalled()
  expect(ouvintes.aoDesenhar.mock.calls).toEqual([[1, false]])
  fireEvent.click(screen.getByRole('button', { name: 'Abrir o arquivo' }))
  // The callback comes after the file delivery has been awaited, not in the click itself, hence
  // the wait.
  await waitFor(() => expect(ouvintes.aoAbrirArquivo).toHaveBeenCalled())
})
