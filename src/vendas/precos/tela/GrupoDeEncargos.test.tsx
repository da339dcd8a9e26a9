// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { Botao } from '@/data/ui/pagina/Botao'
import { GrupoDeEncargos } from './GrupoDeEncargos'

// Unmounts the rendered tree so that role and label queries in another test would not match
// leftovers.
afterEach(cleanup)

test('um percentual mal escrito segura o "Salvar" também com a caixa fechada, e ela se abre nele', () => {
  const salvar = vi.fn()
  render(
    <>
      <GrupoDeEncargos
        titulo="Grupo B"
        pct={8.33}
        natureza="provisao"
        linhas={[{ id: 'gb-decimo', rotulo: '13º salário', pct: 8.33 }]}
        aoMudar={vi.fn()}
      />
      <Botao onClick={salvar}>Salvar</Botao>
    </>,
  )
  const caixa = screen.getByRole('button', { name: /Grupo B/ })
  // The rows are mounted on the first opening, so this click has to come before the field is
  // looked up.
  fireEvent.click(caixa)
  const campo = screen.getByLabelText('13º salário')
  fireEvent.change(campo, { target: { value: '8,3x' } })
  // Closing hides the field but keeps it mounted with the bad text, which is the situation being
  // tested.
  fireEvent.click(caixa)
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  expect(salvar).not.toHaveBeenCalled()
  // Blocking the save is not enough: the box must reopen and focus must land on the faulty field.
  expect(caixa.getAttribute('aria-expanded')).toBe('true')
  expect(document.activeElement).toBe(campo)
})
