// @vitest-environment happy-dom

import { Instante } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import type { Cliente } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Posto } from '../tipos'
import { JanelaDoPosto } from './JanelaDoPosto'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const lerPosto = (id: string) => servidor.banco.ler<Posto>(`${RAIZ}/postos/${id}`)
afterEach(cleanup)

function abrir(posto: Posto | null) {
  const aoFechar = vi.fn()
  const cadastros = { clientes: [{ id: 'c', nome: 'Bosque' } as Cliente], contratos: [] }
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <JanelaDoPosto posto={posto} riscos={new Map()} {...cadastros} aoFechar={aoFechar} aoCriar={() => {}} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  return aoFechar
}

test('fechar um posto no primeiro mês dele pede o dia: "sempre foi assim" daria faltas a quem lá trabalhou', async () => {
  const dados = { nome: 'Portaria', clienteId: 'c', status: 'Ativo', criadoEm: Instante.deData(new Date()) }
  await servidor.banco.gravar(`${RAIZ}/postos/p`, dados)
  const aoFechar = abrir({ ...dados, id: 'p' } as Posto)
  fireEvent.click(await screen.findByRole('combobox', { name: 'Situação' }))
  fireEvent.click(screen.getByRole('option', { name: 'Inativo' }))
  const salvar = await screen.findByRole('button', { name: 'Salvar' })
  await waitFor(() => expect(salvar).toHaveProperty('disabled', false))
  fireEvent.click(salvar)
  await screen.findAllByText('Diga se isto mudou, e a partir de quando, ou se sempre foi assim.')
  fireEvent.change(screen.getByLabelText('Mudou a partir de', { selector: 'input[type=text]' }), {
    target: { value: diaBr(hoje()) },
  })
  fireEvent.click(salvar)
  await waitFor(() => expect(aoFechar).toHaveBeenCalled())
  const posto = (await lerPosto('p'))!
  expect([posto.status, naData(posto, '2020-01-01').status]).toEqual(['Inativo', 'Ativo'])
})
