// @vitest-environment happy-dom

import { lerDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter, useLocation } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { CaixaDeBuscaDoSistema } from '@/paineis/procurar/CaixaDeBuscaDoSistema'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { ContextoDasSalas } from '@/shell/inicio/salas'
import { salas } from '@/telas'
import { DOCUMENTO_DO_ROTEIRO } from '../tipos'
import { CentralDeAjudaPage } from './CentralDeAjudaPage'

/**
 * Root of the paths the tests read and write directly on the server; the client builds its own
 * through docDoAmbiente.
 */
const RAIZ = 'orgs/alfa'
/**
 * One server, opened once, serves all the tests in the file.
 */
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

/**
 * MemoryRouter does not touch the browser's address, so the route is written into the page for the
 * tests to read.
 */
function Endereco() {
  const { pathname, search } = useLocation()
  return <output data-testid="endereco">{pathname + search}</output>
}

/**
 * Signs in before rendering, so that the page starts out with the role under test. The system's
 * search box is mounted beside the help page because several tests type into it. A test that
 * enters with a second role must call cleanup first, or both screens would be in the document.
 */
async function abrir(papel: PapelDeTeste, endereco = '/app/central-ajuda') {
  await entrarNoTeste(servidor, papel)
  render(
    <ContextoDasSalas value={salas}>
      <MemoryRouter initialEntries={[endereco]}>
        <AuthProvider>
          <ProvedorDeAvisos>
            <CaixaDeBuscaDoSistema />
            <CentralDeAjudaPage />
            <Endereco />
          </ProvedorDeAvisos>
        </AuthProvider>
      </MemoryRouter>
    </ContextoDasSalas>,
  )
}

test('o Admin marca e desmarca etapas do roteiro, uma atrás da outra; os outros nem o abrem', async () => {
  await abrir('Admin', '/app/central-ajuda?ver=roteiro')
  // Both clicks go out without waiting for the first save, which is what checks that one step does
  // not erase the other.
  for (const botao of await screen.findAllByRole('button', { name: /^Marcar a etapa [12] como feita$/ }))
    fireEvent.click(botao)
  await screen.findAllByText(/^Quem faz: Administrador · No primeiro dia · feita por .+ em \d\d\/\d\d\/\d{4}$/)
  // Reads straight from the server's database, so the check does not rest on what the screen
  // shows. The ids are sorted because the order of the two saves does not matter.
  const guardadas = async () => {
    const roteiro = await servidor.banco.ler<{ feitas: object }>(`${RAIZ}/config/${DOCUMENTO_DO_ROTEIRO}`)
    return Object.keys(roteiro?.feitas ?? {}).sort()
  }
  await waitFor(async () => expect(await guardadas()).toEqual(['empresas', 'identidade']))
  fireEvent.click(await screen.findByRole('button', { name: 'Desmarcar a etapa 1' }))
  // Only the first step's key goes away; the second one's must survive the unmarking.
  await waitFor(async () => expect(await guardadas()).toEqual(['identidade']))

  cleanup()
  await abrir('RH', '/app/central-ajuda?ver=roteiro')
  await screen.findByText('Por assunto')
  expect(screen.queryByText('Roteiro de implantação')).toBeNull()
  // This read goes through the client signed in as RH, unlike guardadas. The document must appear
  // not to exist for that role, so hiding the roadmap on the screen is not enough to pass.
  expect((await lerDocumento(docDoAmbiente('config', DOCUMENTO_DO_ROTEIRO))).exists()).toBe(false)
})

// The same records are written for every role, and only the groups expected differ. The empty list
// for Colaborador means that no group at all may appear.
test.each([
  ['Financeiro', ['Colaboradores: Zuleica Prado', 'Clientes: Zuleica Festas', 'Faturas: Fatura 77']],
  ['Operacional', ['Postos: Galpão Zuleica', 'Clientes: Zuleica Festas']],
  ['Colaborador', []],
] as const)('%s só acha os registros que pode abrir', async (papel, esperados) => {
  // The invoice does not contain the word searched for: it is found through clienteId, which
  // points to the client 'Zuleica Festas'.
  await Promise.all([
    servidor.banco.gravar(`${RAIZ}/funcionarios/zu`, { nome: 'Zuleica Prado', status: 'Ativo' }),
    servidor.banco.gravar(`${RAIZ}/clientes/zu`, { nome: 'Zuleica Festas' }),
    servidor.banco.gravar(`${RAIZ}/postos/zu`, { nome: 'Galpão Zuleica' }),
    servidor.banco.gravar(`${RAIZ}/faturas/zu`, { numero: '77', clienteId: 'zu', status: 'Emitida' }),
  ])
  await abrir(papel)
  const busca = await screen.findByRole('combobox', { name: 'Buscar no sistema' })
  fireEvent.change(busca, { target: { value: 'zuleica' } })
  await waitFor(() => {
    // Each group becomes its heading plus its first option, as in 'Postos: Galpão Zuleica';
    // further options in the same group are not compared.
    const grupos = screen.queryAllByRole('group').map(grupo => {
      const opcao = grupo.querySelector('[role=option] [title]')
      return `${grupo.querySelector('p')?.textContent}: ${opcao?.textContent}`
    })
    expect(grupos).toEqual(esperados)
    // While this notice is up the search is not over, and an empty list would pass too early for
    // Colaborador.
    expect(screen.queryByText('Procurando também nos cadastros…')).toBeNull()
  })
})

test('quem não tem as fichas das pessoas procura-as na agenda, e o campo não lhe promete mais', async () => {
  await abrir('Operacional')
  const semFichas = await screen.findByPlaceholderText('Tela, tarefa, cliente, posto…')
  fireEvent.change(semFichas, { target: { value: 'Helena Miranda' } })
  await screen.findByRole('option', { name: 'Procurar na Agenda da Escala' })
  expect(screen.getByText('Nada encontrado para "Helena Miranda".')).toBeTruthy()
  // Há tarefas que falam de dias, e nenhuma é ela.
  fireEvent.change(semFichas, { target: { value: 'Helena Dias' } })
  // More than one option shows that tasks matched as well, which gives meaning to the check that
  // the agenda comes last.
  await waitFor(() => expect(screen.getAllByRole('option').length).toBeGreaterThan(1))
  const ultima = screen.getAllByRole('option').at(-1)!
  expect(ultima.textContent).toBe('Procurar na Agenda da Escala')
  fireEvent.click(ultima)
  // The typed name travels in the address, with its space encoded as %20.
  await waitFor(() => expect(screen.getByTestId('endereco').textContent).toBe('/app/agenda-escala?busca=Helena%20Dias'))

  cleanup()
  await abrir('Admin')
  const comFichas = await screen.findByPlaceholderText('Tela, tarefa, pessoa, cliente…')
  fireEvent.change(comFichas, { target: { value: 'Helena Miranda' } })
  await screen.findByText('Nada encontrado para "Helena Miranda".')
  // For a role whose search includes people's records, not finding the name ends there: the agenda
  // is not offered.
  expect(screen.queryByRole('option')).toBeNull()
})

test('enquanto os nomes não chegam, Enter não leva a uma tela só parecida com o de alguém', async () => {
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ma`, { nome: 'Maria Prado', status: 'Ativo' })
  await abrir('Admin')
  await screen.findByText('Por assunto')
  const busca = screen.getByRole('combobox', { name: 'Buscar no sistema' })
  fireEvent.change(busca, { target: { value: 'maria' } })
  // Pressed right after typing, before the option with the person's name is awaited. The text
  // still in the field shows that Enter chose nothing.
  fireEvent.keyDown(busca, { key: 'Enter' })
  expect(busca).toHaveProperty('value', 'maria')
  await screen.findByRole('option', { name: 'Maria Prado' })
})

test('Ctrl+K leva à busca, mas não a quem tem uma janela aberta', async () => {
  await abrir('RH')
  const busca = await screen.findByRole('combobox', { name: 'Buscar no sistema' })
  const apertar = () => fireEvent.keyDown(document.body, { key: 'k', ctrlKey: true })
  // An empty element is enough, since only its role and aria-modal matter here.
  const janela = render(<div role="dialog" aria-modal="true" />)
  apertar()
  expect(document.activeElement).not.toBe(busca)
  janela.unmount()
  // The same keys now work, which proves that it was the open dialog that held them back.
  apertar()
  expect(document.activeElement).toBe(busca)
})
