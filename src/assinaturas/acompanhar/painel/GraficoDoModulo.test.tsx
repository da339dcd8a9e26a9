// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { GraficoDoModulo } from './GraficoDoModulo'

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

test.each([
  ['com o dedo, os números ficam depois de ele se levantar', 'touch', true],
  ['com o rato, vão-se quando ele sai do gráfico', 'mouse', false],
])('%s', (_, pointerType, ficam) => {
  // GraficoDoModulo draws its svg only for a width above zero, so the getter answers 360 before
  // the first render.
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(360)
  const pontos = [{ rotulo: '2026-03-10', enviados: 3, concluidos: 1 }]
  render(<GraficoDoModulo pontos={pontos} descricao="Documentos por dia" />)
  const grafico = screen.getByRole('img')
  // The transparent rect covers the whole slot of a point, and with a single point this chooses
  // index 0.
  fireEvent.pointerDown(grafico.querySelector('rect[fill="transparent"]')!, { pointerType })
  expect(screen.getByText(/3 enviados · 1 concluído/)).toBeTruthy()
  // Leaving clears the choice for a mouse but not for touch.
  fireEvent.pointerLeave(grafico, { pointerType })
  expect(!!screen.queryByText(/3 enviados/)).toBe(ficam)
})
