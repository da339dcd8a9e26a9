// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { CampoDoIntervalo } from './CampoDoIntervalo'
import { CampoValeAPartirDe } from './CampoValeAPartirDe'

afterEach(cleanup)

const Vale = ({ inicial, hoje, mesFechado }: { inicial: string; hoje: string; mesFechado?: boolean }) => {
  const [valor, setValor] = useState(inicial)
  return (
    <>
      <CampoValeAPartirDe valor={valor} hoje={hoje} aoMudar={setValor} mesFechado={mesFechado} />
      <output>{valor}</output>
    </>
  )
}

test('a jornada nova não vale dentro de um mês já pago', () => {
  render(<Vale inicial="2027-02-20" hoje="2027-03-15" mesFechado />)
  expect(screen.getByRole('alert').textContent).toContain('A folha de 02/2027 já está fechada')
})

test.each([
  ['digitado', ['09/11/202', '09/11/2026']],
  ['colado', ['09/11/2026']],
])('o dia que ainda não chegou, %s, passa a hoje à vista de quem o escreveu', (_, passos) => {
  render(<Vale inicial="2026-11-05" hoje="2026-11-05" />)
  const campo = screen.getByLabelText<HTMLInputElement>('A jornada nova vale a partir de')
  for (const value of passos) fireEvent.change(campo, { target: { value } })
  expect([campo.value, screen.getByRole('status').textContent]).toEqual(['05/11/2026', '2026-11-05'])
  expect(screen.getByRole('alert').textContent).toBe(
    'Uma mudança não se marca para a frente: esta vale desde hoje, 05/11/2026. Para começar em 09/11/2026, salve-a nesse dia, ou use "Remanejar" para os primeiros dias.',
  )
  fireEvent.click(screen.getByText('Início do mês (01/11)'))
  expect([campo.value, screen.queryByRole('alert')]).toEqual(['01/11/2026', null])
})

test('apagar o intervalo é deixá-lo por declarar, e não zerá-lo', () => {
  const aoMudar = vi.fn()
  render(<CampoDoIntervalo valor={30} aoMudar={aoMudar} />)
  fireEvent.change(screen.getByLabelText('Intervalo (minutos)'), { target: { value: '' } })
  fireEvent.click(screen.getByText('sem intervalo'))
  expect(aoMudar.mock.calls).toEqual([[null], [0]])
})
