// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import type { ReactNode } from 'react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { EventosFinanceiroPage } from '@/eventos/financeiro/EventosFinanceiroPage'
import { Ficha } from './cadastro/ficha/Ficha'
import { ProvedorDeAvisos } from './data/ui/avisos/toasts'
import { JanelaDaLotacao } from './escalas/lotar/JanelaDaLotacao'
import { JanelaDeNovaLotacao } from './escalas/lotar/JanelaDeNovaLotacao'
import { EventosPage } from './eventos/agenda/EventosPage'
import { AFaturarPage } from './faturamento/central/aFaturar/AFaturarPage'
import { FaturasDaCentralPage } from './faturamento/central/lista/FaturasDaCentralPage'
import { ContratosPage } from './faturamento/contratos/ContratosPage'
import { valorDoMesDoContrato } from './faturamento/contratos/valorDoMes'
import type { Contrato, Fatura } from './faturamento/tipos'
import { FluxoCaixaPage } from './financeiro/projecao/tela/FluxoCaixaPage'
import { AuthProvider } from './shell/inicio/AuthProvider'
import { VendasPage } from './vendas/leads/VendasPage'

/**
 * Root of the paths used both to seed the database and to read back what a screen saved.
 */
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

// O relógio tem de correr: a página e o servidor medem com ele o que esperam um do outro.
vi.useFakeTimers({ now: new Date('2026-12-31T23:50:00-03:00'), toFake: ['Date'], shouldAdvanceTime: true })
/**
 * Opened after the clock is faked, so the server starts on the eve as well. Only Date is faked;
 * timers remain real.
 */
const servidor = await abrirServidorDosTestes()

// Seeded once for the whole file, so what one test saves is still there for those after it. The
// records point to one another by id, such as contract k to client c and company e.
beforeAll(async () => {
  const { banco } = servidor
  const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
  await gravar('empresas/e', { nome: 'Alfa', ativo: true })
  await gravar('clientes/c', { nome: 'Beta' })
  await gravar('postos/p', { nome: 'Portaria', clienteId: 'c', empresaId: 'e', status: 'Ativo' })
  await gravar('funcionarios/ana', {
    nome: 'Ana Lima',
    cargo: 'Vigilante',
    salarioCentavos: 2_000_00,
    admissao: '2025-03-01',
  })
  await gravar('contratos/k', {
    numero: 'CT-1',
    clienteId: 'c',
    empresaId: 'e',
    status: 'Ativo',
    descricao: 'Portaria',
    valorMensalCentavos: 20_720_00,
    vigenciaInicio: '2026-01-01',
    diaVencimento: 10,
  })
  // October is already billed, which leaves November as the month the billing screen opens for
  // contract k.
  await gravar('faturas/o', {
    numero: '1',
    clienteId: 'c',
    empresaId: 'e',
    contratoId: 'k',
    competencia: '2026-10',
    status: 'Emitida',
    valorCentavos: 20_720_00,
    dataEmissao: '2026-11-01',
    dataVencimento: '2026-11-10',
    origem: 'recorrencia',
  })
  await gravar('oportunidades/v', { nome: 'Gama', etapa: 'Lead', abertoEm: '2026-12-20T12:00:00.000Z' })
  await gravar('eventos_locais/l', { nome: 'Casa Lua', clienteId: 'c' })
  // Exactly seven days before the starting day and eight once midnight passes, so a list covering
  // seven days back would lose it while its form is open.
  await gravar('eventos/n', {
    localId: 'l',
    localNome: 'Casa Lua',
    clienteId: 'c',
    nome: 'Réveillon',
    data: '2026-12-24',
    horaInicio: '20:00',
    horaFim: '23:00',
  })
  // Issued and not yet settled, so the settlement case has an invoice to act on.
  await gravar('eventos_faturas/f', {
    numero: '0001',
    clienteId: 'c',
    clienteNome: 'Beta',
    emissor: { id: 'e', nome: 'Alfa' },
    status: 'emitida',
    eventoIds: ['n'],
    totalCentavos: 900_00,
    dataEmissao: '2026-12-26',
    dataVencimento: '2027-01-10',
    periodoDe: '2026-12-24',
    periodoAte: '2026-12-24',
  })
})
beforeEach(async () => {
  // Takes the clock back to the eve, since the previous test may have left it in 2027. It precedes
  // the login so that the session also begins before midnight.
  vi.setSystemTime('2026-12-31T23:50:00-03:00')
  await entrarNoTeste(servidor, 'Admin')
})
// Unmounts the screen, otherwise the next test's queries could find elements of the previous one.
afterEach(cleanup)

/**
 * The route accepts any path, so an address here matters for its query string, which selects the
 * section or opens a record. The providers sit inside the route element and can therefore use the
 * router.
 */
function abrir(tela: ReactNode, endereco = '/') {
  const element = (
    <AuthProvider>
      <ProvedorDeAvisos>{tela}</ProvedorDeAvisos>
    </AuthProvider>
  )
  render(<RouterProvider router={createMemoryRouter([{ path: '*', element }], { initialEntries: [endereco] })} />)
}

/**
 * Matches text in a button or in something nested in it, and takes the first when several share
 * the name; the click bubbles up to the button.
 */
const tocar = async (nome: string) =>
  fireEvent.click((await screen.findAllByText(nome, { selector: 'button, button *' }))[0]!)

/** Com o tempo que uma lista leva a mudar de período e a ler-se de novo. */
async function virarOAno() {
  // Twenty minutes after the starting time, on the other side of both the day and the year.
  vi.setSystemTime('2027-01-01T00:10:00-03:00')
  await act(async () => {
    // Imitates the user coming back to the tab, the moment at which a page can notice that the day
    // has changed.
    document.dispatchEvent(new Event('visibilitychange'))
    // A real wait, possible because setTimeout is not faked; inside act, the updates it allows are
    // applied before the test goes on.
    await new Promise(resolver => setTimeout(resolver, 300))
  })
}

test.each<[oQue: string, tela: ReactNode, endereco: string, abre: string[], campo: string, escrito: string]>([
  ['a noite de há sete dias', <EventosPage key="a" />, '/', ['Editar'], 'Nome do evento', 'Réveillon da Lua'],
  ['uma fatura nova', <FaturasDaCentralPage key="f" />, '/', ['Nova fatura'], 'Descrição', 'Ronda extra'],
  [
    'a baixa de um evento',
    <EventosFinanceiroPage key="b" />,
    '/?secao=faturas',
    ['Ações', 'Dar baixa'],
    'Desconto',
    '12,00',
  ],
  ['o aviso do caixa por e-mail', <FluxoCaixaPage key="c" />, '/', [], 'E-mails', 'ana@alfa.com'],
])('à meia-noite fica o que se digitou: %s', async (_, tela, endereco, abre, campo, escrito) => {
  abrir(tela, endereco)
  // One at a time, because a later button may exist only after the earlier click, as "Dar baixa"
  // does after "Ações".
  for (const nome of abre) await tocar(nome)
  // A case that clicks buttons is searched inside its dialog, so that a similar label on the page
  // behind is not taken. With no buttons the field is on the page itself.
  const formulario = within(abre.length ? await screen.findByRole('dialog') : document.body)
  fireEvent.change(await formulario.findByLabelText(campo, { exact: false }), { target: { value: escrito } })
  await virarOAno()
  // Looked up without waiting: the field must still be there, with its text, as soon as the turn
  // of the year has settled.
  expect(formulario.getByLabelText(campo, { exact: false })).toHaveProperty('value', escrito)
})

// The two values are typed into the same field, the first before midnight and the second after it.
// What is checked is the other field, the proposed date.
test.each<[dia: string, tela: ReactNode, endereco: string, abre: string[], muda: string, valores: [string, string]]>([
  ['Dia-base', <JanelaDeNovaLotacao key="l" postoId="p" aoFechar={() => {}} />, '/', [], 'Entrada', ['07:00', '08:00']],
  [
    'Vale a partir de',
    <Ficha key="f" voltar={() => {}} />,
    '/?ficha=ana',
    ['Contrato'],
    'Salário base',
    ['2.100,00', '2.200,00'],
  ],
])(
  'o dia que se propôs em "%s" não muda por se escrever depois da meia-noite',
  async (dia, tela, endereco, abre, muda, valores) => {
    abrir(tela, endereco)
    for (const nome of abre) await tocar(nome)
    // First pass: type, see 31/12/2026, cross midnight. Second pass: type again with the clock in
    // 2027 and the date must still read 31/12/2026.
    for (const [i, value] of valores.entries()) {
      fireEvent.change(await screen.findByLabelText(muda, { exact: false }), { target: { value } })
      expect(await screen.findByLabelText(dia, { exact: false })).toHaveProperty('value', '31/12/2026')
      if (!i) await virarOAno()
    }
  },
)

test('a mudança de escala que se abriu na véspera também pode valer do dia que já começou', async () => {
  const jornada = { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00', diaBase: '2026-12-01' } as const
  // Handed to the window as a prop and not among the seeded records; only the employee and the
  // post it refers to are.
  const lotacao = { id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', ...jornada } as const
  abrir(<JanelaDaLotacao lotacao={lotacao} aoFechar={() => {}} />)
  // The change of entry time comes first because the starting date is asked about a change of
  // schedule.
  fireEvent.change(await screen.findByLabelText('Entrada', { exact: false }), { target: { value: '08:00' } })
  // A function, so that each use finds the field currently on screen and not one held from before
  // a redraw.
  const desde = () => screen.findByLabelText('vale a partir de', { exact: false })
  await virarOAno()
  expect(await desde()).toHaveProperty('value', '31/12/2026')
  // With the clock past midnight this is today and no longer a future day, so it must be accepted
  // without the message about marking ahead.
  fireEvent.change(await desde(), { target: { value: '01/01/2027' } })
  expect(await desde()).toHaveProperty('value', '01/01/2027')
  expect(screen.queryByText(/não se marca para a frente/)).toBeNull()
})

test('o preço que se disse "a partir de 12/2026", salvo à meia-noite e dez, cobra-se em dezembro', async () => {
  abrir(<ContratosPage />, '/?contrato=k')
  await tocar('Editar')
  // The new price is typed on the eve and saved after midnight; the month it starts from must be
  // the one shown when it was typed.
  fireEvent.change(await screen.findByLabelText('Valor mensal', { exact: false }), { target: { value: '21.500,00' } })
  await virarOAno()
  await tocar('Salvar')
  await screen.findByText('Contrato atualizado!')
  // Read from the database, because the success message alone does not tell from which month the
  // price counts.
  const contrato = (await servidor.banco.ler<Contrato>(`${RAIZ}/contratos/k`))!
  // November must keep 20.720,00 and December take 21.500,00. Were the starting month taken at
  // saving, January would be the first to change and December would still give the old price.
  const cobrados = ['2026-11', '2026-12'].map(mes => valorDoMesDoContrato(contrato, mes).valorCentavos)
  expect(cobrados).toEqual([20_720_00, 21_500_00])
})

test('o mês que se abriu para emitir é o que se emite, e o que saiu fica à vista', async () => {
  abrir(<AFaturarPage />)
  // Waits for the list to be read before the month is opened.
  await screen.findByRole('list', { name: 'A faturar' })
  await tocar('Emitir o mês')
  // Confirms that November was the month opened while the clock was still on the eve.
  await screen.findByText('Emitir novembro de 2026')
  await virarOAno()
  // The last label carries the count, so this step also requires that exactly one invoice is about
  // to be issued.
  for (const nome of ['Continuar', 'Continuar', 'Emitir 1 fatura']) await tocar(nome)
  await screen.findByText('1 de 1 sem problema')
  const faturas = await servidor.banco.buscar<Fatura>(`${RAIZ}/faturas`)
  // October is the seeded invoice and November the new one; a 2026-12 here would mean the month
  // had moved with the clock. Sorting frees the check from the order of the search.
  expect(faturas.map(({ competencia }) => competencia).sort()).toEqual(['2026-10', '2026-11'])
})

test('o que se escreve numa gaveta aberta desde a véspera é do dia em que se escreve', async () => {
  abrir(<VendasPage />, '/?lead=v')
  const oQueHouve = () => screen.findByLabelText('O que aconteceu')
  // Makes sure the drawer was really open before midnight; without this wait it might first appear
  // on the new day and prove nothing.
  await oQueHouve()
  await virarOAno()
  fireEvent.change(await oQueHouve(), { target: { value: 'Pediu proposta' } })
  // Chosen on 01/01/2027, "Ontem" must mean 2026-12-31. Counted from the day the drawer was
  // opened, it would give 2026-12-30.
  fireEvent.click(screen.getByRole('radio', { name: 'Ontem' }))
  await tocar('Registrar')
  // Repeats the read until the save has arrived. toMatchObject also compares the length of arrays,
  // so exactly one activity must have been recorded.
  await waitFor(async () =>
    expect(await servidor.banco.ler(`${RAIZ}/oportunidades/v`)).toMatchObject({ atividades: [{ em: '2026-12-31' }] }),
  )
})
