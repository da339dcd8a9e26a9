// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Lotacao } from '../tipos'
import { JanelaDaLotacao } from './JanelaDaLotacao'
import { lotacaoDeTeste } from './paraTestes'

/**
 * Runs before the test is registered, so the window finds a signed-in session when it mounts.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

test('quem passa do dia inteiro a meio deixa o intervalo que fazia, ainda que antes se toque num dia', async () => {
  // A twelve-hour shift with today as its base day, so the cell touched below belongs to a known
  // pattern.
  const plantao = { tipoJornada: '12x36', diaBase: hoje(), horaEntrada: '07:00', horaSaida: '19:00' }
  const lotacao = lotacaoDeTeste('ana', plantao)
  const { id, ...dados } = lotacao
  // The window receives only the assignment as a prop, so the post and the person have to be on
  // the server for it to read.
  await servidor.banco.gravar(`${RAIZ}/postos/${lotacao.postoId}`, { nome: 'Hall' })
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', status: 'Ativo' })
  await servidor.banco.gravar(`${RAIZ}/escalas/${id}`, dados)
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <JanelaDaLotacao lotacao={lotacao} aoFechar={() => {}} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  fireEvent.click(await screen.findByRole('radio', { name: /^Mover a escala/ }))
  // The touch comes before the change of hours on purpose: it alters the draft first, and the
  // break must still be dropped afterwards.
  fireEvent.click(screen.getByRole('button', { name: /\(hoje\)$/ }))
  // Cuts the shift from twelve hours to four, 07:00 to 11:00.
  fireEvent.change(screen.getByLabelText('Saída'), { target: { value: '11:00' } })
  const salvar = screen.getByRole<HTMLButtonElement>('button', { name: 'Salvar' })
  // A click on a disabled button does nothing, so the test waits until saving is allowed.
  await waitFor(() => expect(salvar.disabled).toBe(false))
  fireEvent.click(salvar)
  // Reads the stored record until it matches. The break must be saved as an explicit null; the
  // other fields are not compared.
  await waitFor(async () =>
    expect(await servidor.banco.ler<Lotacao>(`${RAIZ}/escalas/${id}`)).toMatchObject({
      horaSaida: '11:00',
      intervaloMin: null,
    }),
  )
})
