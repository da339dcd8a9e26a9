// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { TrabalhoRemotoDaFicha } from './TrabalhoRemotoDaFicha'

// The rest of the session module stays real; only useAuth is replaced, so the component runs
// without a signed-in user and the author of the change is saved as null.
vi.mock('@/sessao/contexto', async original => ({ ...(await original<object>()), useAuth: () => ({ user: null }) }))
afterEach(cleanup)

test('o dia de ficar em casa em que a pessoa veio ao posto grava-se na ficha, e volta a dar vale', async () => {
  const gravarAgora = vi.fn(async () => {})
  // One day is already stored, so that adding it again below exercises the removal of repeats.
  const trabalhoRemoto = { regime: 'hibrido', diasDaSemana: [1], de: '2026-06-01', presencialEm: ['2026-06-15'] }
  // Carries just the members that the component reads, hence the cast where it is rendered.
  const ficha = { id: 'ana', guardada: { trabalhoRemoto }, pode: { editar: true }, gravarAgora }
  render(
    <ProvedorDeAvisos>
      <TrabalhoRemotoDaFicha ficha={ficha as unknown as FichaAberta} />
    </ProvedorDeAvisos>,
  )
  fireEvent.click(screen.getByRole('button', { name: 'Mudar' }))
  // Adds an earlier day, a repeated day and a row left blank. The last textbox is taken as the new
  // one, which relies on additions going to the end of the list.
  for (const dia of ['08/06/2026', '15/06/2026', '']) {
    fireEvent.click(screen.getByRole('button', { name: 'Dia no posto' }))
    const campos = screen.getAllByRole('textbox', { name: /^Dia no posto \d/ })
    if (dia) fireEvent.change(campos.at(-1)!, { target: { value: dia } })
  }
  fireEvent.click(screen.getByRole('button', { name: 'Gravar' }))
  await waitFor(() => expect(gravarAgora).toHaveBeenCalled())
  // The blank and the repeat are gone and the days are in order. The value 'sempre' arrives
  // without any question being answered, so this kind of change must not open the dialog about
  // dates.
  expect(gravarAgora.mock.calls[0]).toMatchObject([
    { trabalhoRemoto: { presencialEm: ['2026-06-08', '2026-06-15'] }, valeDesde: 'sempre' },
    expect.any(String),
  ])
})
