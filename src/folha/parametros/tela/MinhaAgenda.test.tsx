// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { MinhaAgenda } from './MinhaAgenda'

/**
 * MinhaAgenda keeps no list of its own, so this wrapper stores what mudar sends and returns the
 * included holidays as props.
 */
function Agenda({ ano }: { ano: number }) {
  const [form, setForm] = useState<ParametrosDoDp>(PARAMETROS_DO_DP_PADRAO)
  const mudar = (mudanca: Partial<ParametrosDoDp>) => setForm({ ...form, ...mudanca })
  return <MinhaAgenda form={form} mudar={mudar} ano={ano} repetidos={[]} avisosDosDias={new Map()} />
}

test('o Corpus Christi escrito com "Repete todo ano" diz que muda com a Páscoa, e em que dia cai em cada ano', () => {
  const { rerender } = render(<Agenda ano={2027} />)
  const escrever = (rotulo: string, value: string) =>
    fireEvent.change(screen.getByLabelText(rotulo), { target: { value } })
  // The button is disabled until the date is valid and the name is filled, so the click comes
  // last.
  const incluir = (dia: string, nome: string) => {
    escrever('Dia', dia)
    escrever('Nome do feriado', nome)
    fireEvent.click(screen.getByRole('button', { name: 'Incluir o feriado' }))
  }
  // Easter 2027 falls on 28 March, and 60 days later is 27 May, the day typed here. The next
  // holiday has a fixed date, for contrast.
  incluir('27/05/2027', 'Corpus Christi')
  incluir('14/07/2027', 'Aniversário da cidade')
  expect(screen.getByText('27/05 em 2027, muda com a Páscoa · em todo lugar')).toBeTruthy()
  expect(screen.getByText('14/07, todo ano · em todo lugar')).toBeTruthy()
  // Only the year changes and the state is kept: Easter 2028 is 16 April, so 60 days later gives
  // 15 June.
  rerender(<Agenda ano={2028} />)
  expect(screen.getByText('15/06 em 2028, muda com a Páscoa · em todo lugar')).toBeTruthy()
})
