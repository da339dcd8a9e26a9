// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { CampoDoIntervalo } from './CampoDoIntervalo'
import { CampoValeAPartirDe } from './CampoValeAPartirDe'

test('a jornada nova não vale a partir de amanhã, nem dentro de um mês já pago', () => {
  const aoMudar = vi.fn()
  render(<CampoValeAPartirDe valor="2027-02-20" hoje="2027-03-15" aoMudar={aoMudar} mesFechado />)
  expect(screen.getByRole('alert').textContent).toContain('A folha de 02/2027 já está fechada')
  fireEvent.change(screen.getByLabelText('A jornada nova vale a partir de'), { target: { value: '16/03/2027' } })
  expect(aoMudar).toHaveBeenLastCalledWith('2027-03-15')
})

test('apagar o intervalo é deixá-lo por declarar, e não zerá-lo', () => {
  const aoMudar = vi.fn()
  render(<CampoDoIntervalo valor={30} aoMudar={aoMudar} />)
  fireEvent.change(screen.getByLabelText('Intervalo (minutos)'), { target: { value: '' } })
  fireEvent.click(screen.getByText('sem intervalo'))
  expect(aoMudar.mock.calls).toEqual([[null], [0]])
})
