// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { type ComponentProps, useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { CampoDeAssinatura } from '../tipos'
import { EditorDeCampos } from './EditorDeCampos'
import type { PaginasDoPdf } from './PaginasDoPdf'

/**
 * Round numbers keep the fractions easy to check: 60 pixels across is 0.1 of the page.
 */
const PAGINA = { w: 600, h: 800 }

// Stands in for PDF rendering. The "abrir" button plays the moment the file finishes loading,
// which enables the palette, and page 1 gets its layer at a fixed size.
vi.mock('./PaginasDoPdf', () => ({
  PaginasDoPdf: ({ sobreposicao, aoCarregar }: ComponentProps<typeof PaginasDoPdf>) => (
    <>
      <button type="button" onClick={() => aoCarregar?.({ paginas: 1, proporcoes: [4 / 3] })}>
        abrir
      </button>
      {sobreposicao?.(1, PAGINA)}
    </>
  ),
}))
// One marker in PDF coordinates, where y grows upwards. The view matrix flips it: 400 from the
// bottom becomes 800 - 400 = 400 from the top.
vi.mock('./textoDasPaginas', () => ({
  textoDasPaginas: async () => [
    {
      pagina: 1,
      itens: [{ str: '{{assinatura_1}}', transform: [10, 0, 0, 10, 60, 400], width: 80, height: 10 }],
      vista: { ...PAGINA, transform: [1, 0, 0, -1, 0, PAGINA.h] },
    },
  ],
}))

const DADOS = new Uint8Array([1])
const PESSOAS = [
  { id: 'ana', nome: 'Ana Moura' },
  { id: 'rui', nome: 'Rui Prado' },
]
/**
 * Belongs to another file of the same envelope. It must never appear on this page, yet it counts
 * in the legend.
 */
const DE_OUTRO_ARQUIVO = { id: 'x', documentoId: 'outro', signatarioId: 'rui', tipo: 'nome' } as CampoDeAssinatura

let campos: CampoDeAssinatura[]
const aoPosicionar = vi.fn()

/**
 * Holds the state a real parent would hold, and copies this document's fields to the outer
 * variable on each render, so that tests can read them.
 */
function Tela() {
  const [valor, setValor] = useState([DE_OUTRO_ARQUIVO])
  campos = valor.filter(({ documentoId }) => documentoId === 'doc')
  return (
    <ProvedorDeAvisos>
      <EditorDeCampos
        dados={DADOS}
        documentoId="doc"
        pessoas={PESSOAS}
        campos={valor}
        aoMudar={setValor}
        aoPosicionar={aoPosicionar}
      />
    </ProvedorDeAvisos>
  )
}

function abrir() {
  render(<Tela />)
  fireEvent.click(screen.getByText('abrir'))
}

const botao = (name: string) => screen.getByRole('button', { name })
const camada = () => document.querySelector<HTMLElement>('[data-camada-pagina="1"]')!

/** O navegador manda um clique no fim, se o dedo não saiu do botão. */
function apertar(alvo: Element, ate: { x: number; y: number }, clica = true) {
  fireEvent.pointerDown(alvo, { button: 0, clientX: 10, clientY: 10 })
  fireEvent.pointerMove(alvo, { clientX: ate.x, clientY: ate.y })
  fireEvent.pointerUp(alvo, { clientX: ate.x, clientY: ate.y })
  if (clica) fireEvent.click(alvo, { detail: 1 })
}

beforeEach(() => {
  HTMLElement.prototype.setPointerCapture = () => {}
  // Each element claims to be the whole page at the origin, so clientX and clientY are already
  // page pixels.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, PAGINA.w, PAGINA.h))
})
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
  // The mock is shared by the whole file; calls left over from one test would show up in the next.
  aoPosicionar.mockClear()
})

test('um tremor no botão ainda é um toque: escolhe o campo, e o toque na página o põe ali', () => {
  abrir()
  // From (10, 10) to (13, 14) is a distance of 5 pixels, still short enough to count as a tap.
  apertar(botao('Visto'), { x: 13, y: 14 })
  expect(botao('Visto').getAttribute('aria-pressed')).toBe('true')
  fireEvent.click(camada(), { clientX: 300, clientY: 400 })
  const [campo] = campos
  expect(campo).toMatchObject({ tipo: 'visto', signatarioId: 'ana', pagina: 1, rotulo: null, obrigatorio: true })
  // The field is centred on the click: 300 of 600 and 400 of 800 are both 0.5.
  expect([campo!.x + campo!.w / 2, campo!.y + campo!.h / 2]).toEqual([0.5, 0.5])
})

test('arrastado para fora das páginas, o campo não se põe, e o botão não fica escolhido', () => {
  abrir()
  document.elementFromPoint = () => document.body
  // The helper also sends the final click here. That click must not select the tool after a failed
  // drag.
  apertar(botao('Nome'), { x: 90, y: 10 })
  expect(screen.getByText('Solte o campo em cima de uma página.')).toBeTruthy()
  expect(campos).toEqual([])
  expect(botao('Nome').getAttribute('aria-pressed')).toBe('false')

  document.elementFromPoint = camada
  // Centred at (590, 790), the box would pass the corner, so it is pushed back until its far edges
  // sit exactly at 1. No click follows, because the finger left the button.
  apertar(botao('Nome'), { x: 590, y: 790 }, false)
  const { x, y, w, h } = campos[0]!
  expect([x + w, y + h]).toEqual([1, 1])
})

test('mover e redimensionar partem de onde o gesto começou, e cada gesto se desfaz de uma vez', () => {
  abrir()
  fireEvent.click(botao('Assinatura'))
  fireEvent.click(camada(), { clientX: 300, clientY: 400 })
  const posto = campos[0]!
  const caixa = botao('Assinatura de Ana Moura')

  fireEvent.pointerDown(caixa, { button: 0, clientX: 300, clientY: 400 })
  // The moves are 10, 40 and 60 pixels from the start. Only the last one counts, 60 / 600 = 0.1;
  // adding them up would give 110 pixels.
  for (const clientX of [310, 340, 360]) fireEvent.pointerMove(caixa, { clientX, clientY: 400 })
  fireEvent.pointerUp(caixa)
  expect(campos[0]!.x).toBeCloseTo(posto.x + 0.1)

  const alca = botao('Redimensionar')
  fireEvent.pointerDown(alca, { button: 0, clientX: 0, clientY: 0 })
  fireEvent.pointerMove(alca, { clientX: 5_000, clientY: 5_000 })
  expect(campos[0]!.x + campos[0]!.w).toBeCloseTo(1)
  // Back at the starting point the original size returns, even though the previous move had hit
  // the page edge.
  fireEvent.pointerMove(alca, { clientX: 0, clientY: 0 })
  fireEvent.pointerUp(alca)
  expect([campos[0]!.w, campos[0]!.h]).toEqual([posto.w, posto.h])

  // The first undo takes back the resize and the second the whole move, despite its three steps.
  // The third removes the field itself.
  fireEvent.click(botao('Desfazer'))
  fireEvent.click(botao('Desfazer'))
  expect(campos).toEqual([posto])
  fireEvent.click(botao('Desfazer'))
  expect(campos).toEqual([])
})

test('com o teclado: põe-se no meio da página, nomeia-se, anda com as setas e apaga-se', async () => {
  abrir()
  fireEvent.click(botao('Texto'))
  fireEvent.click(botao('Pôr “Texto” no meio da página 1'))
  const nome = screen.getByLabelText('Nome do campo')
  fireEvent.change(nome, { target: { value: ' M ' } })
  fireEvent.keyDown(nome, { key: 'Enter' })
  // A single letter, once trimmed, is not accepted as a name: the label stays null and the window
  // stays open for another try.
  expect(campos[0]!.rotulo).toBeNull()
  fireEvent.change(nome, { target: { value: ' Matrícula ' } })
  fireEvent.keyDown(nome, { key: 'Enter' })

  const caixa = await screen.findByRole('button', { name: 'Matrícula de Ana Moura' })
  // When the naming window closes, focus returns to the field, so the arrows work at once.
  await waitFor(() => expect(document.activeElement).toBe(caixa))
  const { x } = campos[0]!
  fireEvent.keyDown(caixa, { key: 'ArrowRight' })
  expect(campos[0]!.x).toBeGreaterThan(x)
  // O outro campo do envio também conta.
  const legenda = screen.getByRole('list', { name: 'Campos de cada pessoa' })
  expect([...legenda.children].map(linha => linha.textContent)).toEqual([
    'Ana Moura 1 campo · sem campo de assinatura',
    'Rui Prado 1 campo · sem campo de assinatura',
  ])
  fireEvent.keyDown(caixa, { key: 'Backspace' })
  expect(campos).toEqual([])
})

test('acha sozinho os lugares do documento, e diz para quem os achou', async () => {
  abrir()
  fireEvent.click(botao('Achar os lugares'))
  await screen.findByText('Encontramos 1 marca no documento ({{assinatura_1}}…) e já posicionamos o campo — confira.')
  expect(campos).toMatchObject([{ signatarioId: 'ana', tipo: 'assinatura' }])
  // The key joins the document id, the byte length of DADOS, which is 1, and the people's ids in
  // order.
  expect(aoPosicionar.mock.calls.map(([, chave]) => chave)).toEqual(['doc|1|ana,rui'])
})
