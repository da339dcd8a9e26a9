// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BarrasHorizontais } from './BarrasHorizontais'
import { CartaoDeIndicador } from './CartaoDeIndicador'
import { CORES_DOS_GRAFICOS, type EstiloDoGrafico, ladoQueCabe, tomDoPercentual } from './estiloDoGrafico'
import { MedidorPercentual } from './MedidorPercentual'
import { corDaSerie } from './paleta'
import { juntarFatias, RoscaDoPainel } from './RoscaDoPainel'
import { ContextoDoSelo } from './SeloDaEmpresa'

// happy-dom does no layout, so clientWidth would read 0. Here HTML elements report 600, which
// gives code that measures its box a width to work with.
beforeEach(() => {
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(600)
})
// The getter sits on the shared HTMLElement prototype, so it has to be restored as well as the
// tree unmounted.
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

/**
 * It carries a theme but no colours of its own, so the alert colour expected further down has to
 * come from CORES_DOS_GRAFICOS.
 */
const NA_TV: EstiloDoGrafico = {
  escuro: true,
  tema: {
    texto: '#ffffff',
    texto2: '#cccccc',
    texto3: '#999999',
    trilho: '#222222',
    destaque: '#5b8def',
    cartao: '#111111',
  },
}

// Both limits belong to the better band: 90 is already bom and 60 already atencao, while a tenth
// less drops one band. NaN gives neutro, so a missing percentage is not shown as a bad one.
test.each([
  [90, 'bom'],
  [89.9, 'atencao'],
  [60, 'atencao'],
  [59.9, 'ruim'],
  [Number.NaN, 'neutro'],
])('%s%% é %s', (pct, tom) => expect(tomDoPercentual(pct)).toBe(tom))

// With a reserve of 130, a cell of 200 leaves 70. A cell of 150 would leave only 20, so the side
// stops at 64. A width of 120.7 is rounded down to 120, and with no height and no width known the
// side stays at the largest, 270.
test.each([
  ['a célula da TV', { alturaDaCelula: 200, largura: 900 }, 70],
  ['uma célula baixa demais', { alturaDaCelula: 150, largura: 900 }, 64],
  ['uma caixa estreita', { alturaDaCelula: Number.NaN, largura: 120.7 }, 120],
  ['nada ainda medido', { alturaDaCelula: Number.NaN, largura: 0 }, 270],
])('o desenho cabe em %s', (_, espaco, lado) => expect(ladoQueCabe({ maior: 270, reserva: 130, ...espaco })).toBe(lado))

// The percentage is held between 0 and 100, and NaN counts as 0. At 0 the arc element is absent
// altogether, not merely drawn with no length.
test.each([
  [130, '100%', true],
  [-5, '0%', false],
  [Number.NaN, '0%', false],
])('o medidor de %s mostra %s', (pct, texto, temArco) => {
  const { container } = render(<MedidorPercentual pct={pct} rotulo="Presença" estilo={{}} />)
  expect(screen.getByRole('img', { name: `Presença: ${texto}` })).toBeTruthy()
  expect(container.querySelector('[data-valor]') !== null).toBe(temArco)
})

// Zero, NaN and -2 are dropped, which leaves 9, 7, 5, 3, 2 and 1. The first four keep their labels
// in falling order, and 2 + 1 become "outros (2)" with value 3 in the neutral colour. The style
// has a single series colour, so the four named slices repeat it.
test('a rosca mostra as quatro maiores fatias e soma as outras', () => {
  const fatias = [3, 0, 9, 1, Number.NaN, 5, 7, -2, 2].map((valor, i) => ({ rotulo: `f${i}`, valor }))
  expect(juntarFatias(fatias, { cores: { neutro: '#000001', serie: ['#000002'] } })).toEqual([
    { rotulo: 'f2', valor: 9, cor: '#000002' },
    { rotulo: 'f6', valor: 7, cor: '#000002' },
    { rotulo: 'f5', valor: 5, cor: '#000002' },
    { rotulo: 'f0', valor: 3, cor: '#000002' },
    { rotulo: 'outros (2)', valor: 3, cor: '#000001' },
  ])
  // The accessible name counts the grouped slice as one, hence 5, and the total is 24 + 3 = 27.
  render(<RoscaDoPainel fatias={fatias} estilo={{}} />)
  expect(screen.getByRole('img', { name: '5 fatias, total 27' })).toBeTruthy()
  // Takes the first ring away, so the next query sees only the one whose single slice is worth
  // nothing.
  cleanup()
  render(<RoscaDoPainel fatias={[{ rotulo: 'a', valor: 0 }]} estilo={{}} />)
  expect(screen.getByText('Nada a mostrar ainda')).toBeTruthy()
})

// Positions wrap around the list: 3 in a list of two gives entry 1, and 6 in the panels' list
// gives entry 1 as long as that list has five colours. An empty list falls back to the panels'
// one, because a remainder by zero would index nothing.
test('a série é a do ambiente; com um estilo, a dele ou a dos painéis', () => {
  expect(corDaSerie(0)).toContain('marca')
  expect(corDaSerie(6, {})).toBe(CORES_DOS_GRAFICOS.serie[1])
  expect(corDaSerie(3, { cores: { serie: ['#000001', '#000002'] } })).toBe('#000002')
  expect(corDaSerie(0, { cores: { serie: [] } })).toBe(CORES_DOS_GRAFICOS.serie[0])
})

const barras = (container: HTMLElement) => [...container.querySelectorAll<HTMLElement>('[data-barra]')]

// Without a maximum the largest value fills the track, so 5 out of 10 takes 50%. Rows that are all
// zero must give 0% and not NaN%. With a maximum of 20, the value 30 stops at 100%, and -4 and NaN
// stay at 0%.
test.each([
  [[0, 5, 10], undefined, ['0%', '50%', '100%']],
  [[0, 0], undefined, ['0%', '0%']],
  [[-4, Number.NaN, 30], 20, ['0%', '0%', '100%']],
])('as barras de %j com o máximo %s ocupam %j', (valores, maximo, larguras) => {
  const linhas = valores.map((valor, i) => ({ rotulo: String(i), valor }))
  const { container } = render(<BarrasHorizontais linhas={linhas} maximo={maximo} estilo={{}} />)
  expect(barras(container).map(barra => barra.style.width)).toEqual(larguras)
})

// The same instance goes from no rows to one, so work done only at the first mount would have
// found no bar to act on.
test('as barras aparecem também quando os dados chegam depois da tela', () => {
  const { container, rerender } = render(<BarrasHorizontais linhas={[]} estilo={{}} />)
  rerender(<BarrasHorizontais linhas={[{ rotulo: 'Centro', valor: 2 }]} estilo={{}} />)
  expect(barras(container)).toHaveLength(1)
})

// The ruim row keeps the alert colour in both its bar and its number. The bom row gives its own
// colour up for the theme's highlight and text colours.
test('na TV, só o alerta guarda a cor dele', () => {
  const linhas = [
    { rotulo: 'Centro', valor: 2, tom: 'ruim' as const },
    { rotulo: 'Lapa', valor: 7, tom: 'bom' as const },
  ]
  const { container } = render(<BarrasHorizontais linhas={linhas} estilo={NA_TV} />)
  expect(barras(container).map(barra => barra.style.backgroundColor)).toEqual([
    CORES_DOS_GRAFICOS.ruim,
    NA_TV.tema!.destaque,
  ])
  expect(screen.getByText('2').style.color).toBe(CORES_DOS_GRAFICOS.ruim)
  expect(screen.getByText('7').style.color).toBe(NA_TV.tema!.texto)
})

// Eight characters get 20.00 each. Two would get 80.00 by the same proportion but are held at
// 40.00, so a short value does not grow without limit. The number 12 is measured by its digits,
// like a string.
test.each([
  ['R$ 1.234', '20.00'],
  [12, '40.00'],
])('o cartão de "%s" abre %s do espaço para cada letra, e diz de que empresa é', (valor, cabe) => {
  render(
    <ContextoDoSelo value="Ipê Portaria">
      <CartaoDeIndicador valor={valor} rotulo="Em atraso" estilo={{}} />
    </ContextoDoSelo>,
  )
  const selo = screen.getByTitle('Ipê Portaria')
  expect(selo.dataset.selo).toBeDefined()
  // Climbing from the seal to the element that sets --cabe also proves that the seal is drawn
  // inside the card.
  const cartao = selo.closest<HTMLElement>('[style*="--cabe"]')
  expect(cartao?.style.getPropertyValue('--cabe')).toBe(cabe)
})
