// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { CampoForm } from '../formulario/CampoForm'
import { CampoMes, mesesOferecidos } from './CampoMes'

afterEach(cleanup)

// Each row overrides the defaults of the call below. A number as the expected result is a list
// length: with ate 1999-12 and no de, the first month is the earlier of 2021-04 and 1999-12, so
// first and last coincide and one month comes out.
test.each([
  ['o mais novo primeiro', { de: '2026-01', ate: '2026-03' }, ['2026-03', '2026-02', '2026-01']],
  ['os que vêm, do mais perto ao mais longe', { de: '2026-04', ate: '2026-06' }, ['2026-04', '2026-05', '2026-06']],
  [
    'o gravado, ainda que fora da lista',
    { ate: '2026-03', de: '2026-02', valor: '2019-07' },
    ['2026-03', '2026-02', '2019-07'],
  ],
  ['nada que não seja um mês', { ate: '2026-03', de: '2026-03', valor: '07/20' }, ['2026-03']],
  ['até o fim pedido, por mais antigo', { ate: '1999-12', valor: '' }, 1],
])('a lista traz %s', (_, pedido, esperados) => {
  // The current month is fixed at 2026-04, so the rows do not depend on the clock; a range that
  // starts in it, like the second row, stays in ascending order.
  const meses = mesesOferecidos('2026-04', { valor: '', ...pedido })
  expect(typeof esperados === 'number' ? meses.length : meses).toEqual(esperados)
})

test('as setas param no primeiro e no último mês', () => {
  const aoMudar = vi.fn()
  const { rerender } = render(<CampoMes setas de="2026-01" ate="2026-02" valor="2026-01" aoMudar={aoMudar} />)
  const seta = (nome: string) => screen.getByRole<HTMLButtonElement>('button', { name: nome })
  // The value equals de, and the limit itself already disables the arrow.
  expect(seta('Mês anterior').disabled).toBe(true)
  fireEvent.click(seta('Próximo mês'))
  expect(aoMudar).toHaveBeenCalledExactlyOnceWith('2026-02')
  // The field is controlled: the click only reported 2026-02, and the new value has to come back
  // as a prop.
  rerender(<CampoMes setas de="2026-01" ate="2026-02" valor="2026-02" aoMudar={aoMudar} />)
  expect(seta('Próximo mês').disabled).toBe(true)
  expect(screen.getByRole('combobox', { name: 'Mês' }).textContent).toBe('02/2026')
})

test('quem anda pelas setas ouve o mês a que chegou; quem escolhe na lista já o ouviu dela', () => {
  const aoMudar = vi.fn()
  const { rerender } = render(<CampoMes setas valor="2026-10" aoMudar={aoMudar} />)
  const chegarA = (valor: string) => {
    rerender(<CampoMes setas valor={valor} aoMudar={aoMudar} />)
    return screen.getByRole('status').textContent
  }
  // No arrow has been used yet, so the status region is there but empty.
  expect(chegarA('2026-10')).toBe('')
  fireEvent.click(screen.getByRole('button', { name: 'Próximo mês' }))
  expect(chegarA('2026-11')).toBe('11/2026')
  // The arrow left 2026-11 remembered; 2026-08 arrives by prop alone, does not match it, and is
  // not announced.
  expect(chegarA('2026-08')).toBe('')
})

test('o rótulo do formulário é o nome do campo', () => {
  render(
    <CampoForm label="Competência">
      <CampoMes valor="2026-02" aoMudar={() => {}} />
    </CampoForm>,
  )
  expect(screen.getByRole('combobox', { name: 'Competência' })).toBeTruthy()
})
