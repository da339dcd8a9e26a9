// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import type { Cliente } from '@/cadastro/tipos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { lerServicosFiscais } from '../fiscal/lerServicosFiscais'
import { EmissaoDaNota } from './EmissaoDaNota'
import { CLIENTE, CONTRATO, EMPRESA, FATURA, FISCAIS } from './paraTestes'

/**
 * One server serves the whole file; the top-level await has it ready before the test is
 * registered.
 */
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

/**
 * A fully written address whose city the fiscal table of the fixtures lacks, which is the case
 * that separates "written" from "usable by the nota".
 */
const EM_CAMPINAS = { ...CLIENTE.enderecoFiscal!, cidade: 'Campinas', uf: 'SP' }

/**
 * Only the address varies between renders; the fixed hoje keeps the draft independent of the day
 * the test runs.
 */
function abrir(enderecoFiscal: Cliente['enderecoFiscal']) {
  const listas = {
    contratos: [CONTRATO],
    empresas: [EMPRESA],
    clientes: [{ ...CLIENTE, enderecoFiscal }],
    postos: [],
    config: lerServicosFiscais(FISCAIS),
    hoje: '2026-11-20',
  }
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <EmissaoDaNota fatura={FATURA} listas={listas} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
}

test('o endereço só se pede enquanto falta escrevê-lo, esteja ou não a cidade na tabela fiscal', async () => {
  // The stored client starts with just a name, so an enderecoFiscal found at the end can only have
  // come from the form.
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/clientes/${CLIENTE.id}`, { nome: CLIENTE.nome })
  await entrarNoTeste(servidor, 'Financeiro')
  abrir(EM_CAMPINAS)
  const aviso = (await screen.findByText(/A nota vai sem o endereço do tomador/)).closest('li')!
  expect(aviso.querySelector('a')?.getAttribute('href')).toBe('/app/configuracao-fiscal')
  // The address is already written, so the form stays away and the notice points to the fiscal
  // configuration instead.
  expect(screen.queryByLabelText('CEP')).toBeNull()
  // Queries read the whole document, so the first render has to go before the second one starts.
  cleanup()

  // An empty bairro is enough to bring the form back, with saving disabled.
  abrir({ ...EM_CAMPINAS, bairro: '' })
  const gravar = await screen.findByRole('button', { name: 'Gravar endereço' })
  expect(gravar).toHaveProperty('disabled', true)
  // Filling the one gap makes the address complete although Campinas is still unknown to the
  // table, so the button can be clicked.
  fireEvent.change(screen.getByLabelText('Bairro'), { target: { value: 'Cambuí' } })
  expect(screen.queryByText(/^Faltam CEP/)).toBeNull()
  fireEvent.click(gravar)
  await screen.findByText(/acrescente Campinas em Configuração fiscal/)
  // Reads the database again until the save shows there, since the toast alone does not prove what
  // was stored.
  await waitFor(async () =>
    expect(await servidor.banco.ler(`orgs/${AMBIENTE_DE_TESTE}/clientes/${CLIENTE.id}`)).toMatchObject({
      enderecoFiscal: { cidade: 'Campinas', bairro: 'Cambuí' },
    }),
  )
})
