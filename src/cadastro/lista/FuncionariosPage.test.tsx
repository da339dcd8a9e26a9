// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { type ReactNode, useState } from 'react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { ContextoDaEmpresa, useEmpresa } from '@/sessao/empresa'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Funcionario } from '../tipos'
import { gravarSalariosDoCargo } from './acoesEmMassa'
import { FuncionariosPage } from './FuncionariosPage'

const RAIZ = 'orgs/alfa'
/**
 * One server serves all the tests below. The setup before each test writes the base records again
 * but deletes nothing itself, so a test that adds people should also take them away.
 */
const servidor = await abrirServidorDosTestes()

beforeEach(async () => {
  const lote = servidor.banco.lote()
  const gravar = (caminho: string, dados: object) => lote.gravar(`${RAIZ}/${caminho}`, dados)
  gravar('funcionarios/ana', { nome: 'Ana Lima', cargo: 'Vigilante', salarioCentavos: 314_159 })
  // Bia's leaving date is two days past, yet nothing marks her as Desligado. She therefore still
  // counts in the team, with her exit waiting to be concluded.
  gravar('funcionarios/bia', { nome: 'Bia Reis', cargo: 'ASG', tel: '1', desligamentoEm: somarDias(hoje(), -2) })
  gravar('escalas/a', { funcionarioId: 'ana', status: 'Ativo', postoId: 'p' })
  gravar('escalas/b', { funcionarioId: 'bia', status: 'Ativo', postoId: 'p' })
  gravar('biometria/b', { funcionarioId: 'bia', ativo: true })
  // From here on the records tie Bia to the rest of the system. Ana has only her ficha and an
  // escala, which is why bulk deletion can remove her and must keep Bia.
  gravar('ocorrencias/o', { funcionarioId: 'bia', status: 'Falta', data: '2024-03-01' })
  gravar('ativos/r', { patrimonio: '7', posseTipo: 'pessoa', posseId: 'bia', estado: 'em-uso' })
  // The boot is 'pessoal' and the glove, in the same delivery, is 'consumo'. The expected messages
  // ask only for the boot back, in the form 'Botina 41'.
  const botina = { itemId: 'botina', nome: 'Botina', tamanho: '41', natureza: 'pessoal', quantidade: 1 }
  gravar('almox_documentos/entrega', {
    tipo: 'saida',
    quando: '2024-02-01T12:00:00.000Z',
    destino: { tipo: 'pessoa', funcionarioId: 'bia', nome: 'Bia Reis' },
    linhas: [botina, { ...botina, itemId: 'luva', nome: 'Luva', natureza: 'consumo' }],
  })
  // Ties Bia to the login of the Financeiro role, so the leaving messages have to warn that she
  // still gets into the system.
  gravar(`usuarios/${servidor.uids.Financeiro}`, {
    nome: 'Bia Reis',
    role: 'Financeiro',
    ativo: true,
    funcionarioId: 'bia',
  })
  await servidor.banco.escrever(lote)
  // O que a pessoa tem, o servidor junta das entregas.
  await servidor.gatilhos.esperar()
})
afterEach(cleanup)

/** O cabeçalho, em que se escolhe uma empresa do grupo. */
function NaEmpresa({ children }: { children: ReactNode }) {
  const [escolhida, escolher] = useState('')
  const semFiltro = useEmpresa()
  // Keeps the real context and replaces only the company check. With nothing chosen everyone
  // passes; after the click only the id 'outra' does, and no person in these tests has it, so the
  // list drops to zero.
  const filtro = { ...semFiltro, pertenceEmpresa: (id?: string | null) => !escolhida || id === escolhida }
  return (
    <ContextoDaEmpresa value={filtro}>
      <button type="button" onClick={() => escolher('outra')}>
        Escolher a outra empresa
      </button>
      {children}
    </ContextoDaEmpresa>
  )
}

/**
 * Signs in before rendering and returns only once the team count is on screen, so tests can query
 * the rows straight away. A test whose data changes the size of the team must pass the matching
 * text, or the wait fails.
 */
async function abrirComo(papel: PapelDeTeste, equipe = '2 pessoas na equipe') {
  await entrarNoTeste(servidor, papel)
  const rotas = createMemoryRouter([{ path: '*', element: <FuncionariosPage /> }])
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <NaEmpresa>
          <RouterProvider router={rotas} />
        </NaEmpresa>
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  await screen.findByText(equipe)
}
/**
 * Reads from the database rather than from the screen, and gives null for a deleted document.
 */
const ler = (caminho: string) => servidor.banco.ler<Record<string, unknown>>(`${RAIZ}/${caminho}`)

test('excluir em massa apaga quem nunca foi usado e diz quem ficou', async () => {
  await abrirComo('RH')
  fireEvent.click(screen.getByLabelText('Marcar todos'))
  const barra = screen.getByRole('toolbar')
  within(barra).getByText('2 selecionados')
  fireEvent.click(within(barra).getByText('Excluir'))
  // The search stays inside the dialog because the toolbar has its own 'Excluir'.
  fireEvent.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Excluir' }))
  expect((await screen.findByRole('alert')).textContent).toBe(
    '1 colaborador(es) excluído(s). 1 têm histórico e ficaram — exclua um a um para escolher entre desligar, juntar ou apagar tudo: Bia Reis.',
  )
  // Ana's escala must go with her ficha, while Bia's, checked next, must stay.
  expect([await ler('funcionarios/ana'), await ler('escalas/a')]).toEqual([null, null])
  expect(await ler('escalas/b')).not.toBeNull()
  // Once the action ends nobody is left marked, so the toolbar goes away.
  await waitFor(() => expect(screen.queryByRole('toolbar')).toBeNull())
})

test('desligar em massa diz quem ainda entra no sistema, e deixa como está a saída já confirmada', async () => {
  // Caio's exit is already confirmed: he has a rescisaoId and a date 20 days ahead. All three
  // people get marked, but the message must count only 2.
  const confirmada = { nome: 'Caio Melo', rescisaoId: 'r', desligamentoEm: somarDias(hoje(), 20) }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/caio`, confirmada)
  await abrirComo('RH', '3 pessoas na equipe')
  fireEvent.click(screen.getByLabelText('Marcar todos'))
  fireEvent.click(within(screen.getByRole('toolbar')).getByText('Desligar'))
  fireEvent.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Desligar' }))
  expect((await screen.findByRole('alert')).textContent).toBe(
    '2 colaborador(es) desligado(s) — sumiram dos postos, rondas e do relógio. Equipamentos por devolver no Patrimônio: Bia Reis (1). Por devolver no Almoxarifado: Bia Reis (Botina 41). Ainda entram no sistema: Bia Reis (Financeiro). Desative em Usuários.',
  )
  // The future date has to survive; being replaced by today's would fail here.
  expect(await ler('funcionarios/caio')).toMatchObject(confirmada)
  // Caio is not among the records the setup rewrites, so leaving him behind could upset the '2
  // pessoas na equipe' that other tests wait for.
  await servidor.banco.apagar(`${RAIZ}/funcionarios/caio`)
})

test('quem se marcou antes de escolher outra empresa sai no dia em que saiu, e não hoje', async () => {
  await abrirComo('RH')
  // The order is the point of this test: people are marked first and the company changes
  // afterwards, so the action runs on people the list no longer shows.
  fireEvent.click(screen.getByLabelText('Marcar todos'))
  fireEvent.click(screen.getByText('Escolher a outra empresa'))
  await screen.findByText('0 pessoas na equipe')
  expect(screen.queryByTitle('Ordenar por nome'), 'sem ninguém, não há títulos').toBeNull()
  fireEvent.click(within(screen.getByRole('toolbar')).getByText('Desligar'))
  fireEvent.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Desligar' }))
  await screen.findByRole('alert')
  // Bia must keep the date marked in her ficha, two days ago, although the filtered list is empty
  // by the time she is dismissed.
  expect(await ler('funcionarios/bia')).toMatchObject({ status: 'Desligado', desligamentoEm: somarDias(hoje(), -2) })
})

test('concluir a saída marcada guarda o último dia e avisa do que ficou com a pessoa', async () => {
  await abrirComo('RH')
  fireEvent.click(screen.getByText('Concluir desligamento'))
  expect((await screen.findByRole('alert')).textContent).toBe(
    'Bia: desligamento concluído — 1 escala(s) e 1 rosto(s) desativados. ATENÇÃO: 1 equipamento(s) seguem com a pessoa — registre a devolução no Patrimônio. Por devolver no Almoxarifado: Botina 41. Bia ainda entra no sistema como Financeiro: desative em Usuários.',
  )
  // Concluding the exit sets the status but keeps the planned date instead of writing today's.
  expect(await ler('funcionarios/bia')).toMatchObject({ status: 'Desligado', desligamentoEm: somarDias(hoje(), -2) })
  // The escala and the face are switched off, not deleted, so both documents can still be read.
  expect([(await ler('escalas/b'))?.status, (await ler('biometria/b'))?.ativo]).toEqual(['Inativo', false])
})

test('"Apagar tudo" diz o que a lei segura, e que o rosto se apagou; ao acabar, onde a pessoa ainda aparece', async () => {
  const banco = servidor.banco.semGatilhos()
  // Eva gets one record of each kind that matters here: an inactive face, a payslip that holds the
  // deletion back, and a benefit order she shares with Ana.
  await banco.gravar(`${RAIZ}/funcionarios/eva`, { nome: 'Eva', desligamentoEm: somarDias(hoje(), -2) })
  await banco.gravar(`${RAIZ}/biometria/e`, { funcionarioId: 'eva', ativo: false })
  await banco.gravar(`${RAIZ}/contracheques/e`, { funcionarioId: 'eva' })
  await banco.gravar(`${RAIZ}/beneficios_pedidos/p`, { pessoasIds: ['ana', 'eva'] })
  await abrirComo('Admin', '3 pessoas na equipe')
  fireEvent.click(screen.getByLabelText('Excluir do sistema: Eva'))
  const janela = within(await screen.findByRole('dialog'))
  fireEvent.click(await janela.findByText('Apagar tudo'))
  fireEvent.change(janela.getByLabelText(/^Por que apagar/), { target: { value: 'pediu por escrito' } })
  // Used twice in the same open dialog: the first attempt is held back by the payslip, and the
  // second goes through once that is gone.
  const apagar = () => fireEvent.click(janela.getByRole('button', { name: 'Apagar tudo' }))
  apagar()
  // Even the attempt that is held back has an effect, since the face and the photo are already
  // erased.
  await janela.findByText(/contracheque \(1\)\. O rosto e a foto foram apagados\.$/)

  // Removes the only record named as an obstacle, so that the second attempt can finish.
  await banco.apagar(`${RAIZ}/contracheques/e`)
  apagar()
  await screen.findByText(
    /^Eva: ficha apagada .* Ela ainda aparece em 1 registro de várias pessoas, como pedidos de benefício e documentos assinados\.$/,
  )
})

test('o salário do cargo, que é o da semana inteira, diz de quem só trabalha parte dela', async () => {
  await servidor.banco.gravar(`${RAIZ}/config/dp`, { cargos: [{ nome: 'ASG', salarioBaseCentavos: 180_000 }] })
  // Two days off leave five working days of 4 hours, from 08:00 to 12:00, hence the 20 hours a
  // week expected below.
  const meioPeriodo = { tipoJornada: '5x2', diasFolga: [0, 6], horaEntrada: '08:00', horaSaida: '12:00' }
  await servidor.banco.atualizar(`${RAIZ}/escalas/b`, meioPeriodo)
  await abrirComo('RH')
  fireEvent.click(screen.getByRole('button', { name: 'Mais' }))
  fireEvent.click(await screen.findByText('Salário base do cargo'))
  // The hours belong to Bia: she is an ASG without a salary, while Ana already has one and gets no
  // proposal.
  await screen.findByText('20h por semana')
})

test('quem dá a todos o salário do cargo não troca o que um colega acaba de escrever', async () => {
  await entrarNoTeste(servidor, 'RH')
  // Stands for the colleague's change: Ana already has a salary in the database when the proposals
  // below, built by hand, still offer her one.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { salarioCentavos: 250_000 })
  const propostas = ['ana', 'bia'].map(id => ({
    funcionario: { id, nome: id } as Funcionario,
    cargo: { nome: 'ASG' },
    centavos: 180_000,
  }))
  // Two proposals go in and only one is written, so the text must speak of 1 person.
  expect((await gravarSalariosDoCargo(propostas)).texto).toMatch(/^1 pessoa/)
  // Ana keeps the 250_000 written by the colleague, and only Bia receives the 180_000 of the
  // cargo.
  expect([await ler('funcionarios/ana'), await ler('funcionarios/bia')]).toMatchObject([
    { salarioCentavos: 250_000 },
    { salarioCentavos: 180_000 },
  ])
})

test('quem está na equipe mostra a frequência de hoje e a do mês; quem saiu, não', async () => {
  const dia = hoje()
  await servidor.banco.atualizar(`${RAIZ}/escalas/a`, { tipoJornada: '6x1', horaEntrada: '08:00' })
  await servidor.banco.atualizar(`${RAIZ}/escalas/b`, { tipoJornada: '6x1', horaEntrada: '08:00' })
  // Bia gets the same escala hours and the same abono as Ana, so her status is what should keep
  // her out of the result.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/bia`, { status: 'Desligado' })
  for (const funcionarioId of ['ana', 'bia'])
    await servidor.banco.gravar(`${RAIZ}/frequencia_ajustes/${funcionarioId}_${dia}`, {
      funcionarioId,
      data: dia,
      status: 'abono',
    })
  await abrirComo('RH', '1 pessoa na equipe')
  fireEvent.click(screen.getByTitle('Cartões'))
  // Exactly one chart may appear, Ana's. The name is matched loosely because other counts may come
  // before the '1 dia abonado'.
  expect(await screen.findAllByRole('img', { name: /^Frequência do mês: .*1 dia abonado/ })).toHaveLength(1)
  expect(screen.getByTitle('Frequência de hoje').textContent).toBe('Hoje dia abonado')

  // Unmounts the page and opens it anew: the choice of cards must still be there, so it cannot
  // live only in the state of the component.
  cleanup()
  await abrirComo('RH', '1 pessoa na equipe')
  expect(screen.getByRole('radio', { name: 'Cartões' }).getAttribute('aria-checked')).toBe('true')
})

test('quem não lê fichas vê a equipe, sem salários e sem ações em massa', async () => {
  await abrirComo('Operacional')
  // getByText throws when nothing matches, so this line is itself a check that the team is
  // visible.
  screen.getByText('Ana Lima')
  expect(screen.queryByLabelText('Marcar todos')).toBeNull()
  expect(screen.queryByText('Novo colaborador')).toBeNull()
  // Looks through the whole page for Ana's salary, both formatted with the thousands dot and as
  // raw centavos, so a value tucked into an attribute would fail too.
  expect(document.body.innerHTML).not.toMatch(/3\.141|314159/)
})
