// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AnelDeNota } from './aneis'
import { BatidasPorHora } from './BatidasPorHora'
import { BarraDoTeto, ReguaDeCobranca } from './barras'
import { CalendarioFinanceiroDoMes } from './CalendarioFinanceiroDoMes'
import { Indicadores } from './Indicadores'
import { GraficoDeBarras } from './series'

beforeEach(() => {
  // The test DOM does no layout and would report a width of 0, so charts that measure their
  // container are given 600 px.
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(600)
})
// Unmounts first, while the width mock is still in place, and then restores the real getter for
// the next test.
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

test('a dica da barra fala a língua do eixo', async () => {
  const grupos = [{ rotulo: 'março', valores: [123456] }]
  const series = [{ nome: 'Receita' }]
  const { container, rerender } = render(<GraficoDeBarras grupos={grupos} series={series} />)
  expect(screen.getByRole('img', { name: 'Receita em 1 períodos' })).toBeTruthy()
  // A function rather than a stored value: waitFor calls it again on each try and so sees the
  // title as it is after the latest render.
  const dica = () => container.querySelector('rect title')?.textContent
  await waitFor(() => expect(dica()).toBe('março · Receita: R$ 1.234,56'))
  // The same number, 123456, is first read as centavos and then handed untouched to the custom
  // formatter, which shows that the tooltip follows formatarY.
  rerender(<GraficoDeBarras grupos={grupos} series={series} formatarY={n => `${n} pessoas`} />)
  await waitFor(() => expect(dica()).toBe('março · Receita: 123456 pessoas'))
})

// The score is kept between 0 and 100 and rounded to a whole number, so 79.5 reads as 80.
test.each([
  [104.6, 'Nota 100 de 100'],
  [79.5, 'Nota 80 de 100'],
  [-3, 'Nota 0 de 100'],
])('a nota %s aparece como "%s"', (nota, nome) => {
  render(<AnelDeNota nota={nota} />)
  expect(screen.getByRole('img', { name: nome })).toBeTruthy()
})

test('acima do teto, a marca fica onde ele está', () => {
  const { container, rerender } = render(<BarraDoTeto pct={150} />)
  expect(screen.getByTitle('150% do teto')).toBeTruthy()
  // The first element with a width in its style is the coloured fill. At 150% it ends at 100 / 150
  // of the bar; the pattern checks only the leading digits because the fraction repeats.
  expect(container.querySelector<HTMLElement>('[style*="width"]')?.style.width).toMatch(/^66\.6/)
  rerender(<BarraDoTeto pct={-20} />)
  expect(container.querySelector<HTMLElement>('[style*="width"]')?.style.width).toBe('0%')
})

test('um dia sem batidas tem vinte e quatro tocos', () => {
  render(<BatidasPorHora porHora={[]} />)
  // An empty list still yields one titled stub per hour, each reading 0.
  expect(screen.getAllByTitle(/h — 0 marcações$/)).toHaveLength(24)
})

test('o mês começa no seu dia da semana e só os dias com dinheiro se apertam', () => {
  const aoClicar = vi.fn()
  // Day 1 gets weekday 3 and is expected in grid column 4, since CSS columns count from 1 and the
  // weekday here from 0.
  const dia = (n: number, aReceberCentavos: number) => ({
    data: `2024-05-0${n}`,
    dia: n,
    diaDaSemana: n + 2,
    aReceberCentavos,
    aPagarCentavos: 0,
  })
  const { container } = render(<CalendarioFinanceiroDoMes dias={[dia(1, 0), dia(2, 5000)]} aoClicarNoDia={aoClicar} />)
  expect(container.querySelector<HTMLElement>('[style*="grid-column-start"]')?.style.gridColumnStart).toBe('4')
  fireEvent.click(screen.getByTitle('2: entra R$ 50,00 · sai R$ 0,00'))
  // The callback receives the day's whole object, not just its number.
  expect(aoClicar).toHaveBeenCalledExactlyOnceWith(dia(2, 5000))
})

test('o degrau sem valor ainda aparece', () => {
  const { container } = render(
    <ReguaDeCobranca degraus={[{ rotulo: 'Hoje', tom: 'vencimento', faturas: 0, valorCentavos: 0 }]} />,
  )
  // With nothing to receive the scale falls back to 1 and the share is 0, so the 6% minimum
  // decides the width.
  expect(container.querySelector<HTMLElement>('[style*="width"]')?.style.width).toBe('6%')
})

test('o indicador que filtra diz se está em uso', () => {
  const aoClicar = vi.fn()
  render(<Indicadores itens={[{ id: 'faltas', rotulo: 'Faltas', valor: 3, tom: 'grave', aoClicar, ativo: true }]} />)
  // Finding the button by its pressed state proves that ativo reaches aria-pressed, and the data
  // attribute then ties it to the item's id.
  const botao = screen.getByRole('button', { pressed: true })
  expect(botao.dataset.indicador).toBe('faltas')
  fireEvent.click(botao)
  expect(aoClicar).toHaveBeenCalledOnce()
})
