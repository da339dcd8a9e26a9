// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { CampoDoIntervalo } from './CampoDoIntervalo'
import { CampoValeAPartirDe } from './CampoValeAPartirDe'

// Unmounts what the test rendered; leftovers would make the single-element role queries of the
// next test find two.
afterEach(cleanup)

/**
 * Plays the parent that owns the value. The output element has the implicit role "status", which
 * lets a test read the ISO day the parent holds beside the Brazilian form in the field.
 */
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
  // getByRole fails if there are two alerts, so this also proves that no future-day warning
  // appears for a past day.
  expect(screen.getByRole('alert').textContent).toContain('A folha de 02/2027 já está fechada')
})

// Typing passes through an incomplete date before the full one, while pasting arrives in one step;
// both must end the same way.
test.each([
  ['digitado', ['09/11/202', '09/11/2026']],
  ['colado', ['09/11/2026']],
])('o dia que ainda não chegou, %s, passa a hoje à vista de quem o escreveu', (_, passos) => {
  // The value starts out as today on purpose: falling back to today then leaves the parent's value
  // unchanged, and the field must still drop the refused text.
  render(<Vale inicial="2026-11-05" hoje="2026-11-05" />)
  const campo = screen.getByLabelText<HTMLInputElement>('A jornada nova vale a partir de')
  for (const value of passos) fireEvent.change(campo, { target: { value } })
  expect([campo.value, screen.getByRole('status').textContent]).toEqual(['05/11/2026', '2026-11-05'])
  expect(screen.getByRole('alert').textContent).toBe(
    'Uma mudança não se marca para a frente: esta vale desde hoje, 05/11/2026. Para começar em 09/11/2026, salve-a nesse dia, ou use "Remanejar" para os primeiros dias.',
  )
  // A day already reached goes through and takes the warning with it.
  fireEvent.click(screen.getByText('Início do mês (01/11)'))
  expect([campo.value, screen.queryByRole('alert')]).toEqual(['01/11/2026', null])
})

test('apagar o intervalo é deixá-lo por declarar, e não zerá-lo', () => {
  const aoMudar = vi.fn()
  // The mock does not feed the value back, so the field still holds 30 at both events: emptying it
  // reports null, the shortcut reports 0.
  render(<CampoDoIntervalo valor={30} aoMudar={aoMudar} />)
  fireEvent.change(screen.getByLabelText('Intervalo (minutos)'), { target: { value: '' } })
  fireEvent.click(screen.getByText('sem intervalo'))
  expect(aoMudar.mock.calls).toEqual([[null], [0]])
})

/**
 * Twelve hours across midnight. With 15 minutes declared, 705 are left as work, and 60 - 15 = 45
 * are missing.
 */
const PLANTAO = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00' }
/**
 * 375 minutes on site less the 15 declared leave exactly 360, which does not go over six hours, so
 * nothing is missing.
 */
const SEIS_HORAS = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '14:15' }
const devidos = (quantos: string) =>
  `${quantos} minutos no intervalo que a lei pede (CLT, art. 71): são devidos em cada turno como hora extra, e lançam-se à mão na folha.`
// The last row has no schedule, so the default load is used and the sentence opens with the
// condition instead of stating a fact about the shift.
test.each([
  ['sem intervalo, num plantão', 0, PLANTAO, devidos('Faltam 60')],
  ['15 minutos, num plantão', 15, PLANTAO, devidos('Faltam 45')],
  ['meia hora, que um acordo pode combinar', 30, PLANTAO, undefined],
  ['nada declarado, e conta-se o da lei', null, PLANTAO, undefined],
  ['15 minutos em seis horas de trabalho', 15, SEIS_HORAS, undefined],
  ['sem intervalo, por diária', 0, { ...PLANTAO, tipoJornada: 'Freelancer' }, undefined],
  ['sem intervalo, a muita gente de uma vez', 0, undefined, devidos('Num turno de mais de seis horas, faltam 60')],
])('diz-se que é devido o intervalo que a escala não dá: %s', (_, valor, escala, texto) => {
  render(<CampoDoIntervalo valor={valor} escala={escala} aoMudar={() => {}} />)
  // With no notice the optional chain gives undefined, so the rows expecting undefined check that
  // nothing is shown.
  expect(screen.queryByRole('status')?.textContent).toBe(texto)
})
