// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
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
import type { Contrato } from '@/faturamento/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Posto } from '../tipos'
import { JanelaDoPosto } from './JanelaDoPosto'

/**
 * Runs once for all the tests below, so they share one store and what one writes is still there
 * for the next. The session starts as RH; the last test signs in as Admin.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Reads from the server's store, not through the window, so the assertions are about what was
 * saved.
 */
const lerPosto = (id: string) => servidor.banco.ler<Posto>(`${RAIZ}/postos/${id}`)
// Without unmounting, a window left over from one test would give the next one several matches for
// the same role or label.
afterEach(cleanup)

const enderecoFiscal = { logradouro: 'Av. Brasil', numero: '500', cidade: 'Campinas', uf: 'SP', cep: '13000-000' }
const CLIENTE = { id: 'c', nome: 'Bosque', enderecoFiscal } as Cliente
const OUTRO = { id: 'outro', nome: 'Aurora' } as Cliente
/**
 * The first creation case expects these same values back as the new posto's previstos, so a change
 * here changes that expectation too.
 */
const FUNCOES = [{ funcao: 'Vigilante', quantidade: 8, escala: '12x36', horaInicio: '', horaFim: '', horario: '' }]
/**
 * The single active contract of this client, which is what lets choosing Bosque fill in the
 * contract by itself.
 */
const CONTRATO = { id: 'k', numero: 'CT-1', clienteId: 'c', status: 'Ativo', funcoes: FUNCOES } as Contrato

/**
 * Returns the aoFechar spy, which the tests wait on as the sign that saving succeeded, since the
 * window closes only then. A null posto opens the window for creation.
 */
function abrir(posto: Posto | null, postos: readonly Posto[] = []) {
  const aoFechar = vi.fn()
  const cadastros = { clientes: [CLIENTE, OUTRO], contratos: [CONTRATO], postos }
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
  // Created at the moment of the run, so the posto is in its first month on whatever day the test
  // runs.
  const dados = { nome: 'Portaria', clienteId: 'c', status: 'Ativo', criadoEm: Instante.deData(new Date()) }
  await servidor.banco.gravar(`${RAIZ}/postos/p`, dados)
  const aoFechar = abrir({ ...dados, id: 'p' } as Posto)
  fireEvent.click(await screen.findByRole('combobox', { name: 'Situação' }))
  fireEvent.click(screen.getByRole('option', { name: 'Inativo' }))
  const salvar = await screen.findByRole('button', { name: 'Salvar' })
  // The button is disabled until the session is there and has permission. A click before that
  // would do nothing, and the message awaited below would never appear.
  await waitFor(() => expect(salvar).toHaveProperty('disabled', false))
  // This first click must not save: no date has been given yet, so the window has to ask for one.
  fireEvent.click(salvar)
  await screen.findAllByText('Diga se isto mudou, e a partir de quando, ou se sempre foi assim.')
  fireEvent.change(screen.getByLabelText('Mudou a partir de', { selector: 'input[type=text]' }), {
    target: { value: diaBr(hoje()) },
  })
  fireEvent.click(salvar)
  await waitFor(() => expect(aoFechar).toHaveBeenCalled())
  const posto = (await lerPosto('p'))!
  // Both halves matter: the posto is closed now, yet a reading for 2020 still says Ativo, so the
  // change took effect from its date and left the past alone.
  expect([posto.status, naData(posto, '2020-01-01').status]).toEqual(['Inativo', 'Ativo'])
})

// The cases differ only in whether contract k already has a posto. Alone on it, the new posto
// takes over all 8 Vigilantes; next to another one, its previstos stay undefined.
test.each([
  ['o único do contrato espera toda a gente dele', [], FUNCOES],
  ['o segundo espera que se diga quem fica nele', [{ id: 'p', nome: 'P', clienteId: 'c', contratoId: 'k' }], undefined],
])('um posto novo: %s; o endereço do cliente só se usa a pedido', async (nome, postos, previstos) => {
  const aoFechar = abrir(null, postos)
  fireEvent.change(await screen.findByLabelText(/^Nome do posto/), { target: { value: nome } })
  fireEvent.click(screen.getByRole('combobox', { name: /^Cliente/ }))
  fireEvent.click(screen.getByRole('option', { name: 'Bosque' }))
  // Checked between picking the client and pressing the button, the one moment that tells an
  // offered address from one filled in unasked.
  expect(screen.getByLabelText('Cidade')).toHaveProperty('value', '')
  fireEvent.click(screen.getByRole('button', { name: 'Usar o do cliente: Av. Brasil, 500, Campinas' }))
  fireEvent.click(screen.getByRole('button', { name: 'Criar posto' }))
  await waitFor(() => expect(aoFechar).toHaveBeenCalled())
  // Found by name because the id is not known here; the name differs per case, and the shared
  // store also holds postos from earlier tests.
  const [posto] = await servidor.banco.buscar<Posto>(`${RAIZ}/postos`, { filtros: [['nome', '==', nome]] })
  // No step above picked the contract: k comes from the client having just one that is active.
  expect(posto).toMatchObject({ contratoId: 'k', municipio: 'Campinas', endereco: { logradouro: 'Av. Brasil' } })
  expect(posto!.previstos).toEqual(previstos)
})

test('dito tarde que o posto passou a outro cliente, o que já se cobrou a mais por ele diz-se antes de salvar', async () => {
  const aMais = { postoId: 'passou', clienteId: 'c', contratoId: 'k', adicional: true, status: 'Emitida' }
  // Only depois should be reported. Each of the others differs in one respect: antes is for the
  // month in which the change falls, porEmitir is only planned, doMes is not an extra charge and
  // deOutro belongs to another client.
  const faturas = {
    antes: { ...aMais, competencia: '2026-04' },
    depois: { ...aMais, competencia: '2026-05' },
    porEmitir: { ...aMais, competencia: '2026-06', status: 'Prevista' },
    doMes: { ...aMais, competencia: '2026-07', adicional: false },
    deOutro: { ...aMais, competencia: '2026-08', clienteId: 'outro' },
  }
  for (const [id, fatura] of Object.entries(faturas)) await servidor.banco.gravar(`${RAIZ}/faturas/${id}`, fatura)
  await entrarNoTeste(servidor, 'Admin')
  abrir({ id: 'passou', nome: 'Portaria', clienteId: 'c', status: 'Ativo' } as Posto)
  fireEvent.click(await screen.findByRole('combobox', { name: /^Cliente/ }))
  fireEvent.click(screen.getByRole('option', { name: 'Aurora' }))
  fireEvent.change(await screen.findByLabelText('Mudou a partir de', { selector: 'input[type=text]' }), {
    target: { value: '15/04/2026' },
  })
  // The pattern runs from the start of the sentence through 05/2026 straight to "já saiu", so
  // another month listed beside it would fail the test.
  await screen.findByText(/^O que se cobrou por este posto em 05\/2026 já saiu em nome do anterior/)
})
