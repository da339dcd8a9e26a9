// @vitest-environment happy-dom
import { entrarComo } from '@nuvem/cliente/paraTestes'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { SeletorPessoa } from '../pessoas/SeletorPessoa'
import { SEM_CADASTRO } from './semCadastro'

/**
 * One server serves both tests, so data and session carry over from one step to the next.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Admin')
afterEach(cleanup)

test('só se diz que um cadastro está vazio a quem o leu e o viu vazio', async () => {
  const ver = () => render(SEM_CADASTRO.cliente, { wrapper: AuthProvider })
  ver()
  expect(await screen.findByText('Nenhum cliente ainda: cadastre o primeiro em Clientes.')).toBeTruthy()
  // The view is still mounted, so the new phrase must arrive by live update. The inactive client
  // is enough to make the collection not empty.
  await servidor.banco.gravar('orgs/alfa/clientes/c1', { nome: 'Aurora', status: 'Inativo' })
  expect(await screen.findByText('Não há aqui nada que você possa escolher.')).toBeTruthy()
  // The next step expects this same phrase; left on screen, the old view could satisfy it or make
  // the search find two.
  cleanup()

  // With the collection empty again, the phrase can only come from RH being limited to certain
  // clients, not from a row found.
  await servidor.banco.apagar('orgs/alfa/clientes/c1')
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, {
    permissoes: { clientesPermitidos: ['c9'] },
  })
  await entrarComo(servidor, 'RH')
  ver()
  expect(await screen.findByText('Não há aqui nada que você possa escolher.')).toBeTruthy()
  cleanup()

  // Lê os clientes, e quem os cadastra são outros.
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, {
    permissoes: { modulos: ['funcionarios'] },
  })
  // Enters again after the permissions change; the ending that says where to register must now be
  // missing.
  await entrarComo(servidor, 'RH')
  ver()
  expect(await screen.findByText('Nenhum cliente ainda.')).toBeTruthy()
  cleanup()

  await entrarComo(servidor, 'Colaborador')
  ver()
  expect(await screen.findByText(/O seu acesso não inclui/)).toBeTruthy()
})

// The previous test ends as Colaborador, so this one must enter as Admin to be told where to
// register.
test('quem procura uma pessoa antes de haver alguma lê onde se cadastra a primeira', async () => {
  await entrarComo(servidor, 'Admin')
  render(<SeletorPessoa opcoes={[]} valor="" aoMudar={() => {}} rotulo="Pessoa" />, { wrapper: AuthProvider })
  fireEvent.focus(screen.getByRole('combobox', { name: 'Pessoa' }))
  fireEvent.click(screen.getByRole('combobox', { name: 'Pessoa' }))
  expect(await screen.findByText('Nenhum colaborador ainda: cadastre o primeiro em Colaboradores.')).toBeTruthy()
})
