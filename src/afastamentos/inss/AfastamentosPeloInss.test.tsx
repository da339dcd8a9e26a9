// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { AfastamentosPeloInss } from './AfastamentosPeloInss'

/**
 * Opened once, before the test is registered, and used both for signing in and for writing the
 * data.
 */
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

test('de quem saiu da empresa já não se acompanha o afastamento', async () => {
  await entrarNoTeste(servidor, 'RH')
  // Ana has no status and Bia left yesterday. That is the only difference that matters, as both
  // get the same absence below.
  const fichas: Funcionario[] = [
    { id: 'ana', nome: 'Ana' },
    { id: 'bia', nome: 'Bia', status: 'Desligado', desligamentoEm: somarDias(hoje(), -1) },
  ]
  // Began 40 days ago and has no end, so the dates alone would keep both people on the list.
  const periodo = { motivo: 'inss-doenca', inicio: somarDias(hoje(), -40), fim: null, fimBusca: '9999-12-31' }
  for (const { id, nome } of fichas)
    await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/escalas_zeradas/${id}`, {
      ...periodo,
      funcionarioId: id,
      funcionarioNome: nome,
    })
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <MemoryRouter>
          <AfastamentosPeloInss fichas={fichas} />
        </MemoryRouter>
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // Waiting for Ana proves the list has loaded. queryByText does not wait, so looking for Bia
  // first would pass on a screen that is still empty.
  await screen.findByText('Ana')
  expect(screen.queryByText('Bia')).toBeNull()
})
