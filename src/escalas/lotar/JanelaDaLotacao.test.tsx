// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Lotacao } from '../tipos'
import { JanelaDaLotacao } from './JanelaDaLotacao'
import { lotacaoDeTeste } from './paraTestes'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

test('quem passa do dia inteiro a meio deixa o intervalo que fazia, ainda que antes se toque num dia', async () => {
  const diaInteiro = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  const lotacao = lotacaoDeTeste('ana', diaInteiro)
  const { id, ...dados } = lotacao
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
  const tocarNumSabado = () => fireEvent.click(screen.getAllByRole('button', { name: /^sábado/ })[0]!)
  tocarNumSabado()
  tocarNumSabado()
  fireEvent.change(screen.getByLabelText('Saída'), { target: { value: '12:00' } })
  const salvar = screen.getByRole<HTMLButtonElement>('button', { name: 'Salvar' })
  await waitFor(() => expect(salvar.disabled).toBe(false))
  fireEvent.click(salvar)
  await waitFor(async () =>
    expect(await servidor.banco.ler<Lotacao>(`${RAIZ}/escalas/${id}`)).toMatchObject({
      horaSaida: '12:00',
      intervaloMin: null,
    }),
  )
})
