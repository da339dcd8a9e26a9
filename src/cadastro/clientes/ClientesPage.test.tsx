// @vitest-environment happy-dom

import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { entrarNoTeste, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Cliente, ContatosDoCliente } from '../tipos'
import { ClientesPage } from './ClientesPage'
import { abrirClienteParaEditar } from './formularioDoCliente'
import { JanelaDoCliente } from './JanelaDoCliente'
import type { Oportunidade } from './lead/tipos'
import { excluirCliente, salvarCliente } from './salvarCliente'
import type { ContatosDosClientes } from './useContatosDosClientes'

const RAIZ = 'orgs/alfa'
const CNPJ = '11.222.333/0001-81'
const IPE: Omit<Cliente, 'id'> = {
  nome: 'Condomínio Ipê',
  cnpj: CNPJ,
  tipoTomador: 'condominio',
  email: 'contas@ipe.com',
  cobranca: { agrupar: 'juntar' },
}
/**
 * The financial contact has the same address as `IPE.email`; the first test changes one and
 * expects the other to follow.
 */
const CONTATOS: Omit<ContatosDoCliente, 'id'> = {
  contatosPorSetor: {
    operacoes: { contatos: [{ email: 'sindico@ipe.com' }] },
    financeiro: { contatos: [{ email: 'contas@ipe.com', nome: 'Contas' }] },
  },
  podemAbrirRelatorios: ['conselho@ipe.com'],
}
const LEAD: Omit<Oportunidade, 'id'> = {
  nome: 'Frigorífico Largo',
  cnpj: '19131243000197',
  cidade: 'Niterói',
  uf: 'rj',
  etapa: 'Ganhou',
  contatos: [
    { id: 'rui', nome: 'Rui', cargo: 'Gerente', telefone: '2133334444', email: 'RUI@largo.com', principal: true },
  ],
}

const servidor = await abrirServidorDosTestes()
let pagina: PaginaDeTeste
// The server is shared by the whole file and tests change or delete these two documents, so both
// are written again before each one.
beforeEach(async () => {
  await servidor.banco.gravar(`${RAIZ}/clientes/ipe`, IPE)
  await servidor.banco.gravar(`${RAIZ}/contatos_dos_clientes/ipe`, CONTATOS)
})
// Unmounts the last screen; queries look at the whole document and would otherwise find its
// leftovers.
afterEach(cleanup)

/**
 * Signs in before rendering and keeps the session in `pagina`, which tests use later to write as
 * that user or to close the session.
 */
async function abrirTela(papel: PapelDeTeste, endereco = '/app/clientes') {
  pagina = await entrarNoTeste(servidor, papel)
  render(
    <MemoryRouter initialEntries={[endereco]}>
      <AuthProvider>
        <ProvedorDeAvisos>
          <ClientesPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
}

/** A tela recusa abrir enquanto os contatos não chegam. */
async function abrirCliente(nome: string) {
  const linha = await screen.findByRole('button', { name: nome })
  // Each retry clicks only while no dialog is open. `getByRole` throws until one appears, and that
  // is what makes `waitFor` try again.
  return waitFor(() => {
    if (!screen.queryByRole('dialog')) fireEvent.click(linha)
    return within(screen.getByRole('dialog'))
  })
}

/**
 * Looks the element up at each call, so a re-render cannot leave a stale one. The cast hides a
 * null, so the field must already be on screen.
 */
const campo = (id: string) => document.getElementById(id) as HTMLInputElement
const escrever = (id: string, value: string) => fireEvent.change(campo(id), { target: { value } })
/**
 * The button has one label when editing and another when creating; the anchored pattern accepts
 * either and nothing longer.
 */
const salvar = () => fireEvent.click(screen.getByText(/^(Salvar|Cadastrar cliente)$/))
const cliente = (id = 'ipe') => servidor.banco.ler<Cliente>(`${RAIZ}/clientes/${id}`)
const contatos = (id = 'ipe') => servidor.banco.ler<ContatosDoCliente>(`${RAIZ}/contatos_dos_clientes/${id}`)

test('quem cuida do dinheiro muda quem recebe a fatura, e o e-mail da nota acompanha; campo vazio some', async () => {
  await abrirTela('Financeiro')
  const janela = await abrirCliente(IPE.nome)
  fireEvent.change(janela.getByLabelText('Tipo de tomador'), { target: { value: '' } })
  fireEvent.click(janela.getAllByTitle('Tirar contas@ipe.com')[0]!)
  // One good address and one with a doubled @. Saving is stopped first because the text was never
  // added; Enter then refuses it, naming only the bad address. Retyping the good one alone lets
  // both steps through.
  escrever('cliente-email-financeiro', 'novo@ipe.com outro@@ipe.com')
  salvar()
  await screen.findByText(/Há um e-mail digitado e não adicionado em Financeiro/)
  fireEvent.keyDown(campo('cliente-email-financeiro'), { key: 'Enter' })
  await screen.findByText('Não é um e-mail válido: outro@@ipe.com')
  escrever('cliente-email-financeiro', 'novo@ipe.com')
  fireEvent.keyDown(campo('cliente-email-financeiro'), { key: 'Enter' })
  salvar()
  await screen.findByText('Cliente atualizado!')
  expect(await cliente()).toMatchObject({ email: 'novo@ipe.com', cobranca: IPE.cobranca })
  // Compared in full: the operations sector is intact, and the removed contact's name did not pass
  // to the new address.
  expect((await contatos())?.contatosPorSetor).toEqual({
    ...CONTATOS.contatosPorSetor,
    financeiro: { contatos: [{ email: 'novo@ipe.com' }] },
  })
})

test('a operação muda o que é dela; o que é do dinheiro fica como está, e o servidor o garante', async () => {
  await abrirTela('Operacional')
  const janela = await abrirCliente(IPE.nome)
  fireEvent.click(janela.getByTitle('Tirar sindico@ipe.com'))
  // O financeiro muda o dele com esta janela aberta.
  const financeiro = { contatos: [{ email: 'z@ipe.com' }], doFuturo: 1 }
  // The dotted key replaces just the financial sector. `doFuturo` is an extra key the later check
  // expects to find again, so a save that rebuilt this sector from known fields would fail.
  await servidor.banco.atualizar(`${RAIZ}/contatos_dos_clientes/ipe`, { 'contatosPorSetor.financeiro': financeiro })
  await servidor.banco.atualizar(`${RAIZ}/clientes/ipe`, { telefone: '(21) 2222-1111' })
  // Waits for the other person's change to reach the open window, so the save below happens with
  // that change already received.
  await screen.findAllByText(/z@ipe.com/)
  salvar()
  await screen.findByText('Cliente atualizado!')
  expect(await cliente()).toMatchObject({ email: IPE.email, cobranca: IPE.cobranca, telefone: '(21) 2222-1111' })
  expect(await contatos()).toMatchObject({
    contatosPorSetor: { financeiro },
    podemAbrirRelatorios: ['conselho@ipe.com'],
  })

  // Goes through the signed-in user's connection, unlike `servidor.banco`, so the server applies
  // the Operacional permissions and its refusal is tested apart from the screen.
  const mudar = (caminho: string, dados: Record<string, unknown>) =>
    atualizarDocumento(documentoPorCaminho(pagina.banco, RAIZ, caminho), dados)
  const recusada = { code: 'permission-denied' }
  await expect(mudar('clientes/ipe', { 'cobranca.agrupar': 'separado' })).rejects.toMatchObject(recusada)
  await expect(
    mudar('contatos_dos_clientes/ipe', { 'contatosPorSetor.financeiro.contatos': [] }),
  ).rejects.toMatchObject(recusada)
})

test('para onde vai a fatura diz também os endereços escritos nos contratos do cliente', async () => {
  const contrato = (numero: string, clienteId: string) => ({
    numero,
    clienteId,
    faturamento: { email: `${numero}@a.com` },
  })
  await servidor.banco.gravar(`${RAIZ}/contratos/k`, contrato('CT-1', 'ipe'))
  // Belongs to another client; it is there to show that contracts are filtered by `clienteId`.
  await servidor.banco.gravar(`${RAIZ}/contratos/alheio`, contrato('CT-2', 'outro'))
  await abrirTela('Financeiro')
  const janela = await abrirCliente(IPE.nome)
  const linhas = await janela.findAllByText('Contrato CT-1:')
  // The same contract address is listed twice, once for the invoice and once for the measurement;
  // the `dt` of the enclosing block tells which is which.
  expect(linhas.map(linha => linha.closest('div')?.querySelector('dt')?.textContent)).toEqual(['Fatura', 'Medição'])
  expect(linhas[0]?.parentElement?.textContent).toBe('Contrato CT-1: ct-1@a.com')
  expect(janela.queryByText('Contrato CT-2:')).toBeNull()
})

test('quem só atende alguns clientes não cadastra outro, que não veria', async () => {
  const limitar = (clientesPermitidos: string[]) =>
    servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Operacional}`, { permissoes: { clientesPermitidos } })
  await limitar(['ipe'])
  await abrirTela('Operacional')
  // The client must be listed first; otherwise the missing button could just mean the page had not
  // loaded.
  await screen.findByRole('button', { name: IPE.nome })
  expect(screen.queryByText('Novo cliente')).toBeNull()
  // An empty list means no restriction. The button appears in the screen already open, without
  // signing in again.
  await limitar([])
  await screen.findByText('Novo cliente')
})

/**
 * The state of a failed read: the user may see contacts, nothing is loading, and the map is empty
 * because of the error, not because there are no contacts.
 */
const QUE_CAIU = { porId: new Map(), pode: true, carregando: false, erro: new Error('Caiu.') }
/**
 * Mounts the window without the page around it, so a test can dictate the state of the contacts.
 * With a lead there is no client, which makes it a new registration.
 */
const janela = (contatos: ContatosDosClientes, lead: Oportunidade | null = null) => (
  <MemoryRouter>
    <AuthProvider>
      <ProvedorDeAvisos>
        <JanelaDoCliente
          cliente={lead ? null : { ...IPE, id: 'ipe' }}
          lead={lead}
          clientes={[]}
          contatos={contatos}
          aoAbrir={() => {}}
          aoFechar={() => {}}
        />
      </ProvedorDeAvisos>
    </AuthProvider>
  </MemoryRouter>
)
test.each([
  ['sem conseguir ler os contatos', QUE_CAIU],
  ['enquanto se tenta lê-los outra vez', { ...QUE_CAIU, carregando: true, erro: null }],
  [
    'com os contatos lidos só depois de aberta a janela',
    { ...QUE_CAIU, porId: new Map([['ipe', { ...CONTATOS, id: 'ipe' }]]), erro: null },
  ],
])('%s, o cadastro se salva e eles ficam como estão', async (_, depois) => {
  pagina = await entrarNoTeste(servidor, 'Admin')
  const { rerender } = render(janela(QUE_CAIU))
  // Updates the same mounted window instead of opening another. What counts is that it opened
  // without contacts: even when they arrive later, the form was not filled from them and must not
  // overwrite them.
  rerender(janela(depois))
  await waitFor(() => expect(screen.getByText<HTMLButtonElement>('Salvar').disabled).toBe(false))
  // `getByText` throws when nothing matches, so this line is itself a check that the notice is
  // shown.
  screen.getByText(/quem recebe fica como está/)
  escrever('cliente-nome', 'Condomínio Ipê Roxo')
  salvar()
  await screen.findByText('Cliente atualizado!')
  expect(await cliente()).toMatchObject({ nome: 'Condomínio Ipê Roxo', email: IPE.email })
  // The whole document is compared, so a save that emptied or rewrote any sector would fail here.
  expect(await contatos()).toEqual({ ...CONTATOS, id: 'ipe' })
})

test('ao cliente novo não se cobra quem recebe, e o foco vai ao e-mail que ficou por adicionar', async () => {
  await abrirTela('Admin')
  fireEvent.click(await screen.findByText('Novo cliente'))
  const janela = within(await screen.findByRole('dialog'))
  await waitFor(() => expect(campo('cliente-email-financeiro')).toBeTruthy())
  // Checked before anything is typed: a blank new client has no recipients, yet the warning must
  // not appear.
  expect(janela.queryByText(/não tem ninguém para receber/)).toBeNull()
  escrever('cliente-nome', 'Clínica Sol')
  escrever('cliente-documento', '19.131.243/0001-97')
  escrever('cliente-email-financeiro', 'contas@sol.com')
  salvar()
  await screen.findAllByText(/Há um e-mail digitado e não adicionado em Financeiro/)
  // The error alone is not enough: focus has to land on the field holding the text that was not
  // added.
  expect(document.activeElement).toBe(campo('cliente-email-financeiro'))
  fireEvent.keyDown(campo('cliente-email-financeiro'), { key: 'Enter' })
  await janela.findByText('Fatura', { selector: 'dt' })
  expect(janela.queryByText(/não tem ninguém para receber/)).toBeNull()
})

test('sem conseguir ler os contatos dos outros, o cliente novo nasce com os seus', async () => {
  pagina = await entrarNoTeste(servidor, 'Admin')
  // The number differs from the one in `LEAD`, because a lead whose document already has a client
  // is linked to it instead of creating one.
  const lead = { ...LEAD, cnpj: '12345678000195' }
  await servidor.banco.gravar(`${RAIZ}/oportunidades/l0`, lead)
  render(janela(QUE_CAIU, { ...lead, id: 'l0' }))
  await waitFor(() => expect(screen.getByText<HTMLButtonElement>('Cadastrar cliente').disabled).toBe(false))
  salvar()
  await screen.findByText('Cliente cadastrado!')
  // The id is only known after saving, so it is read from the lead, which also shows that the lead
  // was linked.
  const { clienteId } = (await servidor.banco.ler<Oportunidade>(`${RAIZ}/oportunidades/l0`))!
  expect((await cliente(clienteId))?.email).toBe('rui@largo.com')
  expect((await contatos(clienteId))?.contatosPorSetor.financeiro?.contatos).toMatchObject([{ email: 'rui@largo.com' }])
})

test('um lead vira cliente uma vez só: o segundo com o mesmo documento se liga ao que já existe', async () => {
  const lead = (id: string) => servidor.banco.ler<Oportunidade>(`${RAIZ}/oportunidades/${id}`)
  await servidor.banco.gravar(`${RAIZ}/oportunidades/l1`, LEAD)
  await servidor.banco.gravar(`${RAIZ}/oportunidades/l2`, { ...LEAD, nome: 'Largo, de novo' })
  await abrirTela('Admin', '/app/clientes?doLead=l1')
  await screen.findByRole('dialog')
  expect(campo('cliente-documento').value).toBe('19.131.243/0001-97')
  salvar()
  await screen.findByText('Cliente cadastrado!')
  const { clienteId, atividades } = (await lead('l1'))!
  expect(atividades).toMatchObject([{ tipo: 'Anotação', texto: 'Cadastrado como o cliente Frigorífico Largo.' }])
  expect(await cliente(clienteId)).toMatchObject({
    nome: LEAD.nome,
    email: 'rui@largo.com',
    contatoCargo: 'Gerente',
    enderecoFiscal: { cidade: 'Niterói', uf: 'RJ' },
  })
  // The lead's single contact fills both sectors, so the new client starts with recipients for
  // operations and finance.
  expect(Object.keys((await contatos(clienteId))!.contatosPorSetor)).toEqual(['operacoes', 'financeiro'])

  cleanup()
  // The first session is closed before `abrirTela` replaces `pagina`, after which there would be
  // no reference left to close it with.
  await pagina.fechar()
  await abrirTela('Admin', '/app/clientes?doLead=l2')
  await screen.findByRole('dialog')
  salvar()
  await screen.findByText('Este documento já é o cliente Frigorífico Largo. O lead foi ligado a ele, sem criar outro.')
  // Both leads carry the same document, so the second must end with the id created for the first.
  expect((await lead('l2'))?.clienteId).toBe(clienteId)
})

test.each<PapelDeTeste>(['Admin', 'RH'])(
  '%s exclui, e os contatos vão junto, depois de ler o que ficaria sem cliente',
  async papel => {
    // Written under the same id in both runs, so the warning counts one post for either role.
    await servidor.banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'ipe' })
    await abrirTela(papel)
    fireEvent.click((await abrirCliente(IPE.nome)).getByText('Excluir'))
    await screen.findByText(/Ficariam sem cliente: posto \(1\)/)
    // The client window has its own Excluir button, still on screen; the last match is the one in
    // the confirmation.
    fireEvent.click(screen.getAllByText('Excluir').at(-1)!)
    await screen.findByText('Cliente excluído.')
    expect([await cliente(), await contatos()]).toEqual([null, null])
  },
)

test('dois mudam quem recebe o quê ao mesmo tempo, cada um no seu setor, e as duas mudanças ficam', async () => {
  pagina = await entrarNoTeste(servidor, 'Admin')
  const guardado = { ...IPE, id: 'ipe' }
  const antes = abrirClienteParaEditar(guardado, { ...CONTATOS, id: 'ipe' })
  const salvarCom = (setor: 'operacoes' | 'financeiro', email: string) => {
    // Only the chosen sector changes; the other goes along as it was when the form opened.
    const contatos = { ...antes.contatos, [setor]: { ...antes.contatos[setor], contatos: [{ email }] } }
    const edicao = { aoAbrir: { form: antes, guardados: CONTATOS }, guardados: CONTATOS, veDinheiro: true }
    const pedido = { form: { ...antes, contatos }, antes, guardado, clientes: [], contatos: edicao }
    return salvarCliente({ ...pedido, veDinheiro: true, lead: null, por: 'Ana' })
  }
  // Both saves start from the same `antes` and neither waits for the other. If each wrote all the
  // sectors it holds, the later one would restore the old address in the other's sector.
  await Promise.all([salvarCom('operacoes', 'novo@ipe.com'), salvarCom('financeiro', 'outra@ipe.com')])
  expect((await contatos())?.contatosPorSetor).toMatchObject({
    operacoes: { contatos: [{ email: 'novo@ipe.com' }] },
    financeiro: { contatos: [{ email: 'outra@ipe.com' }] },
  })
})

test('os contatos de um cliente excluído enquanto se liam também vão com ele', async () => {
  pagina = await entrarNoTeste(servidor, 'Admin')
  // The map is empty because reading is still under way, so nothing here says that contacts exist.
  // The deletion has to remove them without relying on that map.
  await excluirCliente('ipe', { ...QUE_CAIU, carregando: true, erro: null })
  expect(await contatos()).toBeNull()
})
