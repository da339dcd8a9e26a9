// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { Component, type PropsWithChildren } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import type { ModoDoPainel } from '../chao/usePainel'
import { noPainel } from '../paraTestes'
import { CartaoProtegido } from './CartaoProtegido'
import { CartaoSemLeitura } from './CartaoSemLeitura'
import { AlturaDoBloco, AlturaFixa, TituloProprioDoCartao } from './contextos'
import { DuasListas } from './DuasListas'
import { FaixaDosQuietos } from './FaixaDosQuietos'
import { MaisDaLista } from './MaisDaLista'
import { MolduraDoCartao } from './MolduraDoCartao'
import { segundosPorPagina } from './PaginadorDaTv'
import { useBlocosQuietos } from './useBlocosQuietos'
import { useJanelaDaLista } from './useJanelaDaLista'

// Real timers come back here, since the tests that wait for the page to change would stall on a
// clock left fake.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/**
 * The smallest card with a list: the rows are cut by the same window that the end of the list
 * receives, so both agree on what is in view.
 */
function Lista({ total }: { total: number }) {
  const janela = useJanelaDaLista(total)
  return (
    <MolduraDoCartao titulo="Postos" tom="ruim" rodape="Ontem. E antes." atalho={{ para: '/app/postos', texto: 'ver' }}>
      {Array.from({ length: total }, (_, i) => <p key={i}>{`linha ${i + 1}`}</p>).slice(janela.inicio, janela.fim)}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
/**
 * Gives the numbers of the rows in view: 'linha ' has six characters, so 'linha 12' becomes 12.
 */
const linhas = () => screen.queryAllByText(/^linha/).map(({ textContent }) => Number(textContent!.slice(6)))

// A null text means no button at all: three rows fit in the first five. Six leave one hidden and
// eight leave three, which covers both the singular and the plural wording.
test.each([
  [3, null],
  [6, 'e mais 1 — ver a última'],
  [8, 'e mais 3 — ver todas'],
])('uma lista de %s mostra as cinco primeiras e diz "%s"', (total, texto) => {
  render(noPainel({}, <Lista total={total} />))
  expect(linhas()).toHaveLength(Math.min(5, total))
  const botao = screen.queryByRole('button')
  expect(botao?.textContent?.trim() ?? null).toBe(texto)
  if (!botao) return
  // The button is the same element before and after the click, so its new text and state can be
  // read from it.
  fireEvent.click(botao)
  expect([linhas().length, botao.textContent?.trim(), botao.getAttribute('aria-expanded')]).toEqual([
    total,
    'mostrar menos',
    'true',
  ])
})

test('na televisão o rodapé é a primeira frase, e "art. 59" não acaba nenhuma', () => {
  // The dot of 'art.' is followed by a space and a digit, so the search goes on; the one after
  // '59)' is followed by a space and a letter, and ends the sentence.
  const rodape = 'É a jornada + 2 h (CLT, art. 59). E mais.'
  const cartao = (
    <MolduraDoCartao titulo="Turnos" rodape={rodape}>
      1
    </MolduraDoCartao>
  )
  const { container } = render(noPainel({ modo: 'tv' }, cartao))
  expect(container.querySelector('footer')?.textContent).toBe('É a jornada + 2 h (CLT, art. 59).')
})

test('num cartão de altura fixa as páginas passam sozinhas, e param para quem pede', () => {
  // Must come before the drawing, or the paginator would set its interval on the real clock.
  vi.useFakeTimers()
  const passar = () => act(() => vi.advanceTimersByTime(segundosPorPagina * 1000))
  const cartao = (
    <AlturaFixa linhas={2}>
      <Lista total={5} />
    </AlturaFixa>
  )
  render(noPainel({ modo: 'tv' }, cartao))
  // Five rows, two at a time, make three pages: 1 and 2, 3 and 4, then 5.
  expect(linhas()).toEqual([1, 2])
  passar()
  passar()
  expect(linhas()).toEqual([5])
  // The third turn goes from the last page round to the first, so the previous page asked for next
  // is the last one again.
  passar()
  fireEvent.click(screen.getByRole('button', { name: 'Página anterior' }))
  expect(linhas()).toEqual([5])
  fireEvent.click(screen.getByRole('button', { name: 'Parar de passar sozinho' }))
  // A full turn of the clock goes by with the paginator stopped, and row 5 has to stay in view.
  passar()
  expect([linhas(), screen.getByRole('button', { name: 'Passar sozinho' }).title]).toEqual([
    [5],
    'Parado nesta página — clique para voltar a passar sozinho',
  ])
})

// The hook runs without the paginator, so the test itself calls encolher, as the measuring of the
// body would.
test('a lista que muda com a segunda página à vista volta à primeira até se saber quantas linhas cabem', () => {
  const { result, rerender } = renderHook(useJanelaDaLista, {
    initialProps: 4,
    wrapper: ({ children }) =>
      noPainel(
        { modo: 'tv' },
        <AlturaFixa linhas={3}>
          <AlturaDoBloco value={300}>{children}</AlturaDoBloco>
        </AlturaFixa>,
      ),
  })
  // Calls go in separate acts because result.current is replaced on each drawing, and the next
  // call must use the new one.
  act(() => result.current.encolher())
  act(() => result.current.encolher())
  act(() => result.current.irPara(1))
  // The two cuts leave two rows a page, so page 1 of the four goes from 2 up to, but not
  // including, 4.
  expect(result.current).toMatchObject({ inicio: 2, fim: 4 })
  // With six items the old cuts and the old page are dropped: a single new cut gives five rows,
  // counted from the start.
  rerender(6)
  act(() => result.current.encolher())
  expect(result.current).toMatchObject({ inicio: 0, fim: 5 })
})

// On screen the card's own title comes first with the usual one below it, and the shortcut is a
// link. On television only the usual title remains, with no link.
test.each<[ModoDoPainel, string[], number]>([
  ['tela', ['Portarias do centro', 'Postos'], 1],
  ['tv', ['Postos'], 0],
])('na moldura da %s', (modo, titulos, atalhos) => {
  render(
    noPainel(
      { modo },
      <TituloProprioDoCartao value="Portarias do centro">{<Lista total={1} />}</TituloProprioDoCartao>,
    ),
  )
  const titulo = screen.getByRole('heading')
  // The screen heading holds two spans, read one by one; the television heading has just text, so
  // it is read whole.
  expect(titulo.childElementCount ? [...titulo.children].map(e => e.textContent) : [titulo.textContent]).toEqual(
    titulos,
  )
  expect(screen.queryAllByRole('link')).toHaveLength(atalhos)
  expect(document.querySelector('footer')!.textContent).toBe(modo === 'tv' ? 'Ontem.' : 'Ontem. E antes.')
})

/**
 * Stands in for a page of the panel, with three kinds of card: true says something, false leaves
 * its block empty, and 'espera' draws the placeholder of a card still reading.
 */
function Painel({ cartoes }: { cartoes: Record<string, boolean | 'espera'> }) {
  const quietos = useBlocosQuietos(Object.keys(cartoes))
  return (
    <>
      <div data-grade-do-painel>
        {Object.entries(cartoes).map(([id, fala]) => (
          <div key={id} data-bloco={id}>
            {fala === 'espera' && <CartaoSemLeitura titulo={id} leitura={{ carregando: true, erro: null }} />}
            {fala === true && <p>novidade</p>}
          </div>
        ))}
      </div>
      <FaixaDosQuietos
        tv={false}
        quietos={quietos}
        blocos={[
          { id: 'caixa', titulo: 'Saldo em caixa' },
          { id: 'frota', titulo: 'Frota agora' },
        ]}
      />
    </>
  )
}

// Of the four cards only 'caixa@alfa' and 'frota' are empty. 'dp' is waiting, and its placeholder
// keeps it out of the count.
test('está quieto quem não tem o que dizer, e não quem ainda espera pela leitura', async () => {
  const painel = (frota: boolean) =>
    noPainel({}, <Painel cartoes={{ 'caixa@alfa': false, frota, ponto: true, dp: 'espera' }} />)
  const { rerender } = render(painel(false))
  const faixa = await screen.findByRole('button', {
    name: /2 blocos ligados estão sem novidade agora — o sistema olhou/,
  })
  fireEvent.click(faixa)
  // The piece 'caixa@alfa' has to find the title registered under 'caixa', and the titles follow
  // the order of the blocks.
  expect(screen.getByText('Saldo em caixa · Frota agora')).toBeTruthy()
  // Once 'frota' speaks, only one is quiet; the strip is the same element, so its text is polled
  // until the count catches up.
  rerender(painel(true))
  await waitFor(() => expect(faixa.textContent).toContain('1 bloco ligado está sem novidade agora'))
})

// No reason of its own is given, so the card's general sentence is used, followed by the error.
test('a leitura que falhou diz por quê, e não mostra número nenhum', () => {
  render(noPainel({}, <CartaoSemLeitura titulo="Caixa" leitura={{ carregando: false, erro: 'Sem internet.' }} />))
  expect(screen.getByText('Não consegui ler o que este cartão mostra. Sem internet.')).toBeTruthy()
})

/**
 * An outer boundary that shows whether the card let its error through, in place of the page
 * reloading.
 */
class Pagina extends Component<PropsWithChildren, { falhou: boolean }> {
  override state = { falhou: false }
  static getDerivedStateFromError = () => ({ falhou: true })
  override render = () => (this.state.falhou ? <p>A página recarrega-se</p> : this.props.children)
}

/**
 * Takes a function and not a value, so that a retry reads the flag as it is then and not as it was
 * when the card was first drawn.
 */
function Saldo({ falha }: { falha: () => boolean }) {
  if (falha()) throw new Error('conta impossível')
  return <p>Saldo</p>
}

test('o cartão que falha ao se desenhar não leva os outros, e volta sozinho', () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  let quebrado = true
  render(
    noPainel({}, [
      <CartaoProtegido key="caixa" titulo="Caixa">
        <Saldo falha={() => quebrado} />
      </CartaoProtegido>,
      <CartaoProtegido key="frota" titulo="Frota">
        <p>Frota</p>
      </CartaoProtegido>,
    ]),
  )
  expect(screen.getByText('Este cartão falhou, e tenta de novo sozinho.')).toBeTruthy()
  expect(screen.getByText('Frota')).toBeTruthy()
  // Mended before the minute is up, so the retry finds children that can be drawn.
  quebrado = false
  act(() => vi.advanceTimersByTime(60_000))
  expect(screen.getByText('Saldo')).toBeTruthy()
})

/**
 * Throws the message a browser gives when a module loaded on demand does not arrive, so the card
 * treats it as a missing piece and not as a common failure.
 */
function Perdido(): never {
  throw new TypeError('Failed to fetch dynamically imported module: https://x/assets/Caixa-a1.js')
}

// The last two cases differ only in emMontagem: with nobody editing, the error climbs to the outer
// boundary; in the editor the card stays with its message but offers no reload button.
test.each<[ModoDoPainel, string, boolean, string, number]>([
  ['tela', 'que se lê', false, 'Este cartão não chegou inteiro.', 1],
  ['tv', 'que ninguém vigia', false, 'A página recarrega-se', 0],
  ['tv', 'que alguém monta', true, 'Este cartão não chegou inteiro.', 0],
])('o cartão que não chegou inteiro, na %s %s', (modo, _, emMontagem, texto, botoes) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  render(
    <Pagina>
      {noPainel(
        { modo, emMontagem },
        <CartaoProtegido titulo="Caixa">
          <Perdido />
        </CartaoProtegido>,
      )}
    </Pagina>,
  )
  expect(screen.getByText(texto)).toBeTruthy()
  expect(screen.queryAllByRole('button')).toHaveLength(botoes)
})

// The second page runs from 2 to 4 over both lists: row 3 ends the first, and the second gets -1
// to 1, raised to 0 to 1, which is row 4. Without that floor, slice would count -1 from the end
// and row 4 would be lost.
test('duas listas num cartão de altura fixa têm um paginador só, e nenhuma linha fica por mostrar', () => {
  const textos = (aVista: readonly number[]) => aVista.map(n => <p key={n}>{`linha ${n}`}</p>)
  render(
    noPainel(
      { modo: 'tv' },
      <AlturaFixa linhas={2}>
        <MolduraDoCartao titulo="Prazos">
          <DuasListas primeira={[1, 2, 3]} daPrimeira={textos} segunda={[4, 5]} daSegunda={textos} />
        </MolduraDoCartao>
      </AlturaFixa>,
    ),
  )
  // The rows are noted before each click. Looking the button up by name also fails if there are
  // two, which proves there is a single paginator.
  const vistas = [0, 1, 2].map(() => {
    const agora = linhas()
    fireEvent.click(screen.getByRole('button', { name: 'Próxima página' }))
    return agora
  })
  expect(vistas).toEqual([[1, 2], [3, 4], [5]])
})
