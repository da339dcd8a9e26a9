// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { EVENTO_LOTACAO_GRAVADA } from '../lotar/gravarLotacao'
import { AvisoDaJornadaNaTroca } from './AvisoDaJornadaNaTroca'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
afterEach(cleanup)

test('do 12x36 para a semana, pergunta as horas do contrato, e propõe as da escala', async () => {
  const jornada = { tpJornada: '2', qtdHrsSem: 42, horNoturno: false }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', esocial: { jornada } })
  await servidor.banco.gravar(`${RAIZ}/escalas/l`, { funcionarioId: 'ana', postoId: 'p' })
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <AvisoDaJornadaNaTroca />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  const dados = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:30', intervaloMin: 60 }
  const campo = await waitFor(() => {
    globalThis.dispatchEvent(new CustomEvent(EVENTO_LOTACAO_GRAVADA, { detail: { escalaId: 'l', dados } }))
    return screen.getByLabelText<HTMLInputElement>('Horas por semana')
  })
  expect(campo.value).toBe('42,5')
  const salvar = () => fireEvent.click(screen.getByRole('button', { name: 'Atualizar a jornada' }))
  fireEvent.change(campo, { target: { value: '' } })
  salvar()
  await screen.findByText('As horas por semana precisam ser um número entre 1 e 70.')
  fireEvent.change(campo, { target: { value: '40' } })
  salvar()
  await waitFor(async () => {
    const ficha = await servidor.banco.ler<Funcionario>(`${RAIZ}/funcionarios/ana`)
    expect(ficha?.esocial?.jornada).toMatchObject({ tpJornada: '4', qtdHrsSem: 40 })
    expect(ficha?.vigenciasContratuais).toMatchObject([{ muda: { jornada: { qtdHrsSem: 40 } } }])
  })
})
