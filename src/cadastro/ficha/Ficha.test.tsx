// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { descontosDoMes } from '@/beneficios/perfis/descontosDoMes'
import { mesAnterior, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { TelasVigiadas } from '@/data/ui/janelas/TelasVigiadas'
import { cargaDaEscala } from '@/escalas/jornada/escala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Extra, Lotacao } from '@/escalas/tipos'
import type { EventoEsocial } from '@/esocial/tipos'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { noContratoDoMes } from '../contrato/noContratoDoMes'
import type { Funcionario } from '../tipos'
import { Ficha } from './Ficha'
import { fraseDasFalhas, gravarPartes } from './salvarFicha'

// Vitest hoists this call above the imports, so the form loads this tab in place of the real one.
// It throws when rendered, giving one of the tests a broken tab, and it holds for the whole file:
// no test here can look at the real history.
vi.mock('./AbaHistorico', () => ({
  AbaHistorico() {
    throw new Error('Esta aba não chegou inteira')
  },
}))

/**
 * Root of the data these tests write and read. The login address checked further down ends in the
 * same `alfa`, so the two must change together.
 */
const RAIZ = 'orgs/alfa'
/**
 * Kept with punctuation; the last test sends the same digits bare to show that both spellings
 * count as one person.
 */
const CPF = '529.982.247-25'
/**
 * Opened once and shared by the tests through this constant. That is why several of them use ids
 * of their own, and why closed months are removed when their test ends.
 */
const servidor = await abrirServidorDosTestes()

beforeAll(async () => {
  // Amounts are in cents: 212_540 is R$ 2.125,40. The tests expect this figure wherever a record
  // without a salary takes the one of its job.
  await servidor.banco.gravar(`${RAIZ}/config/dp`, { cargos: [{ nome: 'Vigilante', salarioBaseCentavos: 212_540 }] })
})
beforeEach(async () => {
  // A salary of 0 stands for "has none yet", which lets the job's salary step in. `grauInstr` is
  // there so that tests can see that writes to other eSocial fields leave it alone.
  const ana = { nome: 'Ana Lima', cargo: 'Vigilante', salarioCentavos: 0, tel: '1', esocial: { grauInstr: '07' } }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, ana)
  // Uma hora antiga mal escrita não impede de corrigir o telefone.
  await servidor.banco.gravar(`${RAIZ}/escalas/e1`, { funcionarioId: 'ana', status: 'Ativo', horaEntrada: '7h' })
})
afterEach(cleanup)

/**
 * Reads the stored record directly, so assertions on it check what was written and not what the
 * screen shows.
 */
const ler = (id: string) => servidor.banco.ler<Record<string, unknown>>(`${RAIZ}/funcionarios/${id}`)
/**
 * Matches the beginning of the label, so hints after it do not matter. The text goes into a
 * regular expression unescaped, hence `Intervalo \\(min\\)` in the callers. It throws unless
 * exactly one field matches, so a bare call also serves as an assertion.
 */
const campo = (rotulo: string) => screen.getByLabelText<HTMLInputElement>(new RegExp(`^${rotulo}`))
/**
 * Sets the whole value in one change event, not key by key. The form's masks work on the complete
 * text: '21999990000' comes out as '(21) 99999-0000'.
 */
const digitar = (rotulo: string, value: string) => fireEvent.change(campo(rotulo), { target: { value } })
const abrirAba = (nome: string) => fireEvent.click(screen.getByRole('radio', { name: nome }))

/**
 * Signs in with the given role, mounts the form on an in-memory router with the id in the query,
 * and returns the router so that a test can navigate away or look at the final address. The id
 * `nova` opens a blank form.
 */
async function abrirFicha(id: string, papel: PapelDeTeste = 'RH') {
  await entrarNoTeste(servidor, papel)
  // The form and the catch-all route share `TelasVigiadas` as parent. Seeing "Outra tela" is how a
  // test knows that the form was really left.
  const rotas = createMemoryRouter(
    [
      {
        element: <TelasVigiadas />,
        children: [
          { path: '/app/funcionarios', element: <Ficha voltar={() => {}} /> },
          { path: '*', element: <p>Outra tela</p> },
        ],
      },
    ],
    { initialEntries: [`/app/funcionarios?ficha=${id}`] },
  )
  // `ProvedorDeAvisos` sits outside the router, so it stays mounted when the route changes. A
  // message that arrives after the person has left the form can still be shown.
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <RouterProvider router={rotas} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // The name field appears once the form is drawn; returning before that would make the
  // synchronous lookups in the tests fail.
  await screen.findByLabelText(/^Nome completo/)
  return rotas
}

test('salvar muda só o que a pessoa mudou: o que outro gravou com a ficha aberta fica', async () => {
  await abrirFicha('ana')
  digitar('Telefone', '21999990000')
  // A colleague's write while the phone is being edited. The dotted key changes one property
  // inside `esocial`, so `grauInstr` must still be there at the end.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana Lima Souza', 'esocial.sexo': 'F' })
  // Saving only after the colleague's name has reached the open form proves that the form took it
  // in and kept the typed phone beside it.
  await waitFor(() => expect(campo('Nome completo').value).toBe('Ana Lima Souza'))
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Ficha salva.')
  expect(await ler('ana')).toMatchObject({
    nome: 'Ana Lima Souza',
    tel: '(21) 99999-0000',
    esocial: { grauInstr: '07', sexo: 'F' },
    // O salário do cargo entra com a primeira gravação de quem ainda não tem o seu.
    salarioCentavos: 212_540,
  })
  // With nothing left to save the button goes away. This may happen a moment after the message, so
  // the check waits.
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Salvar' })).toBeNull())
})

test('a aba que falha di-lo no lugar dela, e o que se escreveu nas outras ainda se salva', async () => {
  // React reports the thrown render error on the console. It is silenced for this test alone, and
  // `mockRestore` gives the console back even if an assertion fails.
  onTestFinished(vi.spyOn(console, 'error').mockImplementation(() => {}).mockRestore)
  await abrirFicha('ana')
  digitar('Telefone', '21999990000')
  // The mocked tab throws as soon as it opens. Its message must stand in the tab's place while the
  // Save button and the phone typed earlier survive.
  abrirAba('Histórico')
  await screen.findByText('Esta aba não chegou inteira')
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Ficha salva.')
  expect(await ler('ana')).toMatchObject({ tel: '(21) 99999-0000' })
})

test('quem se opôs à contribuição do sindicato deixa de a pagar no mês que se diz; um mês de antes, reaberto, ainda a desconta', async () => {
  // Only this deduction carries `sindical`. The plan beside it is the control: it must be charged
  // in both months.
  const sindicato = { descricao: 'Sindicato', valorCentavos: 40_00, sindical: true }
  const plano = { descricao: 'Plano', valorCentavos: 99_00 }
  const bia = { nome: 'Bia', descontosRecorrentes: [sindicato, plano] }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/bia`, bia)
  await abrirFicha('bia')
  abrirAba('Contrato')
  // There is one "Encerrado" box per deduction, in the order of the list, so index 0 is the
  // union's.
  fireEvent.click(screen.getAllByRole('checkbox', { name: 'Encerrado' })[0]!)
  fireEvent.click(screen.getByRole('combobox', { name: 'Mudou a partir de' }))
  const mes = hoje().slice(0, 7)
  fireEvent.click(await screen.findByRole('option', { name: mesBr(mes) }))
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Ficha salva.')
  const depois = (await ler('bia')) as unknown as Funcionario
  expect(depois).toMatchObject({ descontosRecorrentes: [{ ...sindicato, ativo: false }, plano] })
  // `noContratoDoMes` takes the saved record to the state that counted in the given month, and the
  // deductions are computed from that. Running `descontosDoMes` on the saved record alone would
  // not test the history.
  const descontados = (competencia: string) =>
    descontosDoMes(noContratoDoMes(depois, competencia), competencia, 0, []).itens
  // The month before still has two items, union and plan; the current one has just the plan.
  expect([mesAnterior(mes), mes].map(competencia => descontados(competencia).length)).toEqual([2, 1])
})

test('o empréstimo que se diz começar num mês já fechado perderia a parcela dele: diz-se em que mês começar', async () => {
  const mes = hoje().slice(0, 7)
  // Relative to today: in June these would be April and May, so the current month is the first one
  // open.
  const fechados = [mesAnterior(mesAnterior(mes)), mesAnterior(mes)]
  for (const fechado of fechados) {
    await servidor.banco.gravar(`${RAIZ}/meses_fechados/${fechado}`, { competencia: fechado })
    // Registered inside the loop so that a failed assertion still reopens the months; left closed,
    // they could reach the later tests.
    onTestFinished(async () => void (await servidor.banco.apagar(`${RAIZ}/meses_fechados/${fechado}`)))
  }
  // O que já vinha de um mês fechado descontou-se nele.
  const emprestimo = { descricao: 'Empréstimo', valorCentavos: 200_00, parcelas: 3 }
  // The first loan already started in a closed month; the second has no start yet and is the one
  // edited, as index 1 below. `findByText` accepts a single match, so the test also shows that the
  // first loan raises no warning.
  const descontosRecorrentes = [{ ...emprestimo, inicio: fechados[0] }, emprestimo]
  await servidor.banco.gravar(`${RAIZ}/funcionarios/lia`, { nome: 'Lia', descontosRecorrentes })
  await abrirFicha('lia')
  abrirAba('Contrato')
  fireEvent.click(screen.getAllByRole('combobox', { name: 'Primeiro mês' })[1]!)
  fireEvent.click(await screen.findByRole('option', { name: mesBr(fechados[0]!) }))
  // The message names the month that was chosen and offers the first open one, here the current
  // month.
  await screen.findByText(`${mesBr(fechados[0]!)} já fechou: esta parcela não se desconta. Comece em ${mesBr(mes)}.`)
})

test('abrir uma ficha sem salário mostra o do cargo, e isso não é uma mudança por salvar', async () => {
  await abrirFicha('ana')
  abrirAba('Contrato')
  // The stored salary is still 0; the field shows the job's 212_540 cents. The value is only
  // displayed, and so must not count as an unsaved change.
  expect(campo('Salário base').value).toBe('2.125,40')
  screen.getByText('É o do cargo; entra na ficha quando você salvar.')
  expect(screen.queryByText('Alterações não salvas.')).toBeNull()
})

test('a quem entra no aplicativo diz-se o endereço, e falta-lhe o rosto enquanto ninguém o cadastrou', async () => {
  // The record and the login are separate documents, joined by `funcionarioId`. Without this one
  // ana would not be an app user.
  await servidor.banco.gravar(`${RAIZ}/usuarios/ana`, {
    funcionarioId: 'ana',
    role: 'Colaborador',
    loginUsuario: 'ana',
  })
  await abrirFicha('ana', 'Admin')
  // The pattern is anchored at the end, so the address has to finish with the company.
  await screen.findByText(/\/login\?app=campo&empresa=alfa$/)
  expect(screen.getByRole('link', { name: 'Administração → Usuários' }).getAttribute('href')).toBe('/app/usuarios')
  await screen.findByText('Para bater ponto falta o rosto dela.')
  screen.getByRole('button', { name: 'Biometria facial' })
  // The face is registered while the form is open. The warning must go away without reopening it,
  // which shows that the form follows this collection live.
  await servidor.banco.gravar(`${RAIZ}/biometria/r1`, { funcionarioId: 'ana', ativo: true })
  await waitFor(() => expect(screen.queryByText('Para bater ponto falta o rosto dela.')).toBeNull())
})

test('ninguém sai de uma ficha mudada sem responder', async () => {
  const rotas = await abrirFicha('ana')
  digitar('Telefone', '2')
  // Not awaited: the navigation is held back until the person answers the question.
  void rotas.navigate('/app/clientes')
  const ficar = await screen.findByRole('button', { name: 'Continuar na ficha' })
  // A segunda tentativa vem antes de a página desenhar a resposta à primeira.
  const parar = rotas.subscribe(({ blockers }) => {
    // Subscribers hear about each router state. This skips those where some blocker is still
    // waiting and acts on the first one where all are released.
    if ([...blockers.values()].some(({ state }) => state !== 'unblocked')) return
    // Unsubscribes before navigating, otherwise the states caused by the second attempt would
    // start further ones.
    parar()
    // The microtask lets the router finish the current notification before a new navigation
    // begins.
    queueMicrotask(() => void rotas.navigate('/app/clientes'))
  })
  fireEvent.click(ficar)
  // The button of the first question has to leave the page, so that the next lookup finds the
  // second question and not a leftover of the first.
  await waitFor(() => expect(ficar.isConnected).toBe(false))
  // The phone mask turns '2' into '(2'. Finding it here shows that staying on the form lost
  // nothing.
  expect(campo('Telefone').value).toBe('(2')
  fireEvent.click(await screen.findByRole('button', { name: 'Sair sem salvar' }))
  await screen.findByText('Outra tela')
})

test('quem sai da ficha nova sem esperar pela resposta ainda lê que ela foi recusada', async () => {
  // Owner of the CPF that the new record will repeat, which makes the server refuse it.
  await servidor.banco.gravar(`${RAIZ}/funcionarios/dona-do-cpf`, { nome: 'Dona Rosa', cpf: '417.385.296-73' })
  const rotas = await abrirFicha('nova')
  digitar('Nome completo', 'Rosa Dias')
  digitar('CPF', '417.385.296-73')
  // A resposta só vem depois de a pessoa sair.
  let sair = () => {}
  // Hands the promise's resolver to the outside: calling `sair()` later releases the read held
  // below.
  const saiu = new Promise<void>(pronto => {
    sair = pronto
  })
  // Taken before the spy replaces it; the replacement needs the real method to do the reading.
  const { fatias } = servidor.armazem
  // Wrapped in a mock so that the test can wait until the CPF lookup has really begun.
  const deQuemEOCpf = vi.fn(() => saiu)
  // Stands in for the store's read and holds back just the collection of unique keys; other reads
  // go straight through. It is an async generator because callers iterate over the slices, and
  // `apply` keeps the store as `this`.
  const leituras = vi.spyOn(servidor.armazem, 'fatias').mockImplementation(async function* (...pedido) {
    if (pedido[0].colecao.endsWith('/chaves_funcionarios')) await deQuemEOCpf()
    yield* fatias.apply(servidor.armazem, pedido)
  })
  onTestFinished(() => leituras.mockRestore())
  fireEvent.click(screen.getByRole('button', { name: 'Cadastrar' }))
  // Leaving before this point would test something else: the refusal must still be pending when
  // the person goes.
  await waitFor(() => expect(deQuemEOCpf).toHaveBeenCalled())
  void rotas.navigate('/app/clientes')
  await screen.findByText('Outra tela')
  // The answer is released with the form already gone, and the refusal still has to reach the
  // person.
  sair()
  await screen.findByText(/^Nada foi salvo\. Já existe um cadastro com este CPF/)
})

test('quem não vê salários muda a escala, e não recebe nem mostra o resto da ficha', async () => {
  // Recognisable values: the salary would appear as 3.141,59 or 314159, and the CPF starts with
  // 529.982. The last assertion looks for these.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { salarioCentavos: 314_159, cpf: CPF })
  await abrirFicha('ana', 'Operacional')
  abrirAba('Contrato')
  // The personal data are locked for this role, while the schedule field edited next still accepts
  // input.
  expect(campo('Nome completo').closest('fieldset')?.disabled).toBe(true)
  digitar('Entrada', '0700')
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Ficha salva.')
  // The record may be read-only for this role, so the result is checked in the schedule, where
  // '0700' was stored as '07:00'.
  const [lotacao] = await servidor.banco.buscar(`${RAIZ}/escalas`, { filtros: [['funcionarioId', '==', 'ana']] })
  expect(lotacao).toMatchObject({ horaEntrada: '07:00', status: 'Ativo' })
  // Searches the whole page markup, not just visible text, so a value left in an attribute would
  // also fail the test.
  expect(document.body.innerHTML).not.toMatch(/3\.141|314159|529\.982|Salário base/)
})

test('o horário salvo logo depois de um colega passar a pessoa a outro posto não lhe põe o nome do antigo', async () => {
  const { armazem, banco } = servidor
  await banco.gravar(`${RAIZ}/postos/cais`, { nome: 'Cais' })
  await banco.atualizar(`${RAIZ}/escalas/e1`, { postoId: 'cais', postoNome: 'Cais' })
  await abrirFicha('ana')
  abrirAba('Contrato')
  digitar('Entrada', '0700')
  const noPostoNovo = { postoId: 'farol', postoNome: 'Farol' }
  // Keeps the real write so that the wrapper can call it and the cleanup can put it back, even if
  // no save ever happens.
  const gravar = armazem.gravar
  onTestFinished(() => {
    armazem.gravar = gravar
  })
  // Slips the colleague's change in between the click on Save and the write itself. The real
  // function goes back first; otherwise `banco.atualizar` could come through this wrapper again.
  // Then the form's own write goes on with its original arguments.
  armazem.gravar = async (...gravacao) => {
    armazem.gravar = gravar
    await banco.atualizar(`${RAIZ}/escalas/e1`, noPostoNovo)
    return gravar(...gravacao)
  }
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Ficha salva.')
  // Both changes survive: the colleague's post with its name, and the new hour. Had the form sent
  // the old post along with the hour, 'Cais' would have come back.
  expect(await banco.ler(`${RAIZ}/escalas/e1`)).toMatchObject({ ...noPostoNovo, horaEntrada: '07:00' })
})

test.each([
  ['com a proposta à vista', 'doca'],
  ['salva logo, sem esperar pelos colegas', 'dique'],
])(
  'quem entra num posto pela ficha trabalha no horário dele, e nos dias em que o colega folga: %s',
  async (_, postoId) => {
    // Post and person differ per case, so the schedule created in the first cannot influence the
    // second.
    const quem = `bia-${postoId}`
    const previstos = [{ funcao: 'Vigilante', quantidade: 2, escala: '12x36', horaInicio: '07:00', horaFim: '19:00' }]
    await servidor.banco.gravar(`${RAIZ}/postos/${postoId}`, { nome: postoId, previstos })
    await servidor.banco.gravar(`${RAIZ}/funcionarios/${quem}`, { nome: 'Bia Reis', cargo: 'Vigilante' })
    // In 12x36 one day on is followed by one day off. With today as the colleague's base day he is
    // off tomorrow, and that is when the new person should start.
    const doColega = { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00', diaBase: hoje(), postoId }
    await servidor.banco.gravar(`${RAIZ}/escalas/caio-${postoId}`, {
      ...doColega,
      funcionarioId: 'caio',
      status: 'Ativo',
    })
    await abrirFicha(quem)
    abrirAba('Contrato')
    fireEvent.click(screen.getByRole('combobox', { name: 'Posto' }))
    fireEvent.click(await screen.findByRole('option', { name: postoId }))
    const amanha = somarDias(hoje(), 1)
    // The first case waits until the proposal is visible; the other saves at once. Both must store
    // the same result, so the proposal cannot depend on the screen having shown it.
    if (postoId === 'doca') await waitFor(() => expect(campo('Um dia de trabalho').value).toBe(diaBr(amanha)))
    fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
    await screen.findByText('Ficha salva.')
    const [lotacao] = await servidor.banco.buscar(`${RAIZ}/escalas`, { filtros: [['funcionarioId', '==', quem]] })
    // Hours and pattern are those of the post; just the base day differs from the colleague's.
    expect(lotacao).toMatchObject({ ...doColega, diaBase: amanha })
  },
)

test('quem trabalha em dois postos não passa, pela ficha, de um deles ao outro', async () => {
  await servidor.banco.gravar(`${RAIZ}/funcionarios/gil`, { nome: 'Gil Reis' })
  // These are days off. The first post works days 1, 2 and 3 and the second 4 and 5, so the two
  // allocations do not overlap and can both be active.
  const dias = { farol: [0, 4, 5, 6], molhe: [0, 1, 2, 3, 6] }
  for (const [postoId, diasFolga] of Object.entries(dias)) {
    await servidor.banco.gravar(`${RAIZ}/postos/${postoId}`, { nome: postoId })
    const jornada = { tipoJornada: '5x2', diasFolga, horaEntrada: '08:00', horaSaida: '12:00', intervaloMin: 0 }
    await servidor.banco.gravar(`${RAIZ}/escalas/gil-${postoId}`, {
      ...{ funcionarioId: 'gil', status: 'Ativo', postoId },
      ...jornada,
    })
  }
  await abrirFicha('gil')
  digitar('Telefone', '21999990000')
  abrirAba('Contrato')
  const posto = await screen.findByRole('combobox', { name: 'Posto' })
  // Either allocation may be the one shown, so the test reads which it is and picks the other.
  await waitFor(() => expect(posto.textContent).toMatch(/farol|molhe/))
  const outro = posto.textContent?.includes('farol') ? 'molhe' : 'farol'
  fireEvent.click(posto)
  fireEvent.click(await screen.findByRole('option', { name: outro }))
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Esta pessoa já tem lotação ativa neste posto.')
  // The refused schedule holds back the whole save: the phone, valid in itself, was not written
  // either.
  expect(await ler('gil')).not.toHaveProperty('tel')
})

test('quem entra meio dia num posto não fica com o intervalo de um dia inteiro; o que se digita fica', async () => {
  // Four hours, from 08:00 to 12:00, in contrast with the 60-minute break that a new schedule
  // starts with.
  const previstos = [{ funcao: 'Recepção', quantidade: 1, escala: '5x2', horaInicio: '08:00', horaFim: '12:00' }]
  await servidor.banco.gravar(`${RAIZ}/postos/hall`, { nome: 'Hall', previstos })
  await servidor.banco.gravar(`${RAIZ}/funcionarios/rita`, { nome: 'Rita Reis' })
  await abrirFicha('rita')
  abrirAba('Contrato')
  const intervalo = () => campo('Intervalo \\(min\\)').value
  expect(intervalo()).toBe('60')
  fireEvent.click(await screen.findByRole('combobox', { name: 'Posto' }))
  fireEvent.click(await screen.findByRole('option', { name: 'Hall' }))
  // Choosing the post brings in its hours, and the break of a full day is cleared with them.
  await waitFor(() => expect(intervalo()).toBe(''))
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Ficha salva.')
  const [lotacao] = await servidor.banco.buscar<Lotacao>(`${RAIZ}/escalas`, {
    filtros: [['funcionarioId', '==', 'rita']],
  })
  // 08:00 to 12:00 gives 240 minutes with nothing taken off; a break of 60 left behind would lower
  // the total.
  expect(cargaDaEscala(lotacao!).minutos).toBe(4 * 60)
  // The clearing applies to the break that was carried over. One typed by hand stays, even on a
  // short day.
  digitar('Intervalo \\(min\\)', '30')
  expect(intervalo()).toBe('30')
})

test('quem passa do dia inteiro a meio, pela ficha, deixa o intervalo que fazia', async () => {
  // Nine hours less a 60-minute break. Here the break is already saved, not a default as in the
  // test above.
  const diaInteiro = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/sara`, { nome: 'Sara Reis' })
  await servidor.banco.gravar(`${RAIZ}/escalas/sara`, { funcionarioId: 'sara', status: 'Ativo', ...diaInteiro })
  await abrirFicha('sara')
  abrirAba('Contrato')
  await waitFor(() => expect(campo('Intervalo \\(min\\)').value).toBe('60'))
  digitar('Saída', '12:00')
  // Checked without waiting: the break is cleared by the same change that shortens the day.
  expect(campo('Intervalo \\(min\\)').value).toBe('')
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Ficha salva.')
  const sara = await servidor.banco.ler<Lotacao>(`${RAIZ}/escalas/sara`)
  // The cleared break must also reach the stored schedule, not just the screen: 240 minutes, the
  // full four hours.
  expect(cargaDaEscala(sara!).minutos).toBe(4 * 60)
})

test('de quem é novo, o posto da escala acompanha o do setor até se escolher outro; a escala recusada traz a que cabe', async () => {
  const previstos = [{ funcao: 'Auxiliar', quantidade: 1, escala: '6x1', horaInicio: '07:00', horaFim: '15:20' }]
  for (const [id, nome] of Object.entries({ doca: 'Doca', patio: 'Pátio' }))
    await servidor.banco.gravar(`${RAIZ}/postos/${id}`, { nome, previstos })
  await abrirFicha('nova')
  // Antes de se saber quem é, a ficha só mostra o que a operação vê.
  await screen.findByRole('radio', { name: 'Endereço' })
  abrirAba('Contrato')
  // Opens the list with the given label and picks an option. Both steps wait, because the option
  // exists only once the list is open.
  const escolher = async (rotulo: string, name: string) => {
    fireEvent.click(await screen.findByRole('combobox', { name: rotulo }))
    fireEvent.click(await screen.findByRole('option', { name }))
  }
  const posto = () => screen.getByRole('combobox', { name: 'Posto' }).textContent
  await escolher('Departamento / setor / posto', 'Pátio')
  // Nobody has chosen a post by hand yet, so it follows the department, here and again in the
  // change to Doca.
  await waitFor(() => expect(posto()).toBe('Pátio'))
  await escolher('Departamento / setor / posto', 'Doca')
  await waitFor(() => expect(posto()).toBe('Doca'))
  // The 6x1 schedule of the post is refused, and the form proposes one that fits. Using it changes
  // the exit from 15:20 to 16:24 and removes the proposal.
  await screen.findByText('Cabe: 5x2, 07:00 às 16:24.')
  fireEvent.click(screen.getByRole('button', { name: 'Usar esta escala' }))
  await waitFor(() => expect(campo('Saída').value).toBe('16:24'))
  expect(screen.queryByText(/^Cabe:/)).toBeNull()
  // From here on the post is a personal choice: emptying the department afterwards must not change
  // it.
  await escolher('Posto', 'Pátio')
  await escolher('Departamento / setor / posto', '-- Selecione --')
  expect(posto()).toBe('Pátio')
})

test('desfazer um aumento devolve só o salário, e descarta o rascunho que ia ao governo', async () => {
  const mudanca = { muda: { salarioCentavos: 3 }, antes: { salarioCentavos: 2 }, motivo: 'outro', em: '' }
  // Two changes with the same contents, newest first. They differ just in the date, which is what
  // has to link each to its event.
  const vigenciasContratuais = ['2024-05-01', '2024-03-01'].map(aPartirDe => ({ ...mudanca, aPartirDe }))
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { salarioCentavos: 3, vigenciasContratuais })
  const evento = { codigo: 'S-2206', situacao: 'rascunho', referencia: { funcionarioId: 'ana' } }
  // `dtAlteracao` repeats the date of the contract change; everything else in the two drafts is
  // equal.
  const gravarEvento = (id: string, dtAlteracao: string) =>
    servidor.banco.gravar(`${RAIZ}/esocial_eventos/${id}`, { ...evento, entrada: { dtAlteracao } })
  await gravarEvento('maio', '2024-05-01')
  await gravarEvento('marco', '2024-03-01')

  await abrirFicha('ana')
  abrirAba('Contrato')
  // `findByRole` fails on more than one match, so with two changes on record a single one offers
  // to be undone.
  fireEvent.click(await screen.findByRole('button', { name: 'Desfazer' }))
  // Searched inside the dialog, because the button on the page has the same name.
  fireEvent.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Desfazer' }))
  await screen.findByText(/^Mudança de 01\/05\/2024 desfeita: a ficha voltou aos valores de antes\./)
  // Arrays are compared by length too: the May entry has gone and the March one stays. Job and
  // schooling show that the undo touched nothing beyond the salary.
  expect(await ler('ana')).toMatchObject({
    salarioCentavos: 2,
    cargo: 'Vigilante',
    esocial: { grauInstr: '07' },
    vigenciasContratuais: [{ aPartirDe: '2024-03-01' }],
  })
  const situacao = async (id: string) =>
    (await servidor.banco.ler<EventoEsocial>(`${RAIZ}/esocial_eventos/${id}`))?.situacao
  // The draft may be discarded after the message appears, hence the wait. The March one, checked
  // next, must remain a draft.
  await waitFor(async () => expect(await situacao('maio')).toBe('descartado'))
  expect(await situacao('marco')).toBe('rascunho')
})

test('o que muda no contrato e nos benefícios guarda o que valia, cada um até a véspera da sua data', async () => {
  const antes = { vinculo: 'CLT - Prazo Indeterminado', usaVR: true, admissao: '2024-03-01' }
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, antes)
  await abrirFicha('ana')
  abrirAba('Contrato')
  fireEvent.click(campo('Recebe periculosidade'))
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findAllByText('Diga se isto mudou, e a partir de quando, ou se sempre foi assim.')
  // A change valid from 15/12/2025 leaves the old value in force until the day before, 14/12/2025,
  // both on screen and in the stored history.
  fireEvent.change(screen.getByRole('textbox', { name: 'Mudou a partir de' }), { target: { value: '15/12/2025' } })
  screen.getByText('Até 14/12/2025 continua valendo: Não.')
  abrirAba('Benefícios')
  fireEvent.click(await screen.findByLabelText('Recebe vale-refeição'))
  // More than one such option can be on the page; the last one belongs to the benefit just
  // changed.
  fireEvent.click(screen.getAllByLabelText(/^Sempre foi assim/).at(-1)!)
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Ficha salva.')
  // The history holds one entry. The old value is null because ana never had the field, and
  // `usaVR` leaves none, having been declared as always so.
  expect(await ler('ana')).toMatchObject({
    adicionalPericulosidade: true,
    usaVR: false,
    anteriores: [{ campo: 'adicionalPericulosidade', ate: '2025-12-14', valor: null }],
  })
})

/**
 * Base record for the freelancer tests. It has no admission date; the cases spread it and add what
 * they need.
 */
const FREELANCER = { nome: 'Ivo Reis', vinculo: 'Freelancer', cargo: 'Ronda (freelancer)', tel: '1' }
/** A última mudança datada é a da volta, sem salário. */
const VOLTOU_POR_DIARIA = {
  admissao: somarDias(hoje(), -40),
  anteriores: [{ campo: 'vinculo', ate: somarDias(hoje(), -41), valor: 'CLT - Prazo Indeterminado' }],
  contratosAnteriores: [{ admissao: '2024-03-10', desligamentoEm: somarDias(hoje(), -100), matricula: '7' }],
  vigenciasContratuais: [
    {
      aPartirDe: somarDias(hoje(), -99),
      dtEf: null,
      muda: { salarioCentavos: null, cargo: 'Ronda (freelancer)' },
      antes: { salarioCentavos: 200_000, cargo: 'Vigilante' },
      motivo: 'outro',
      em: '',
    },
  ],
}

test.each([
  ['que começou há três dias', -3, {}],
  ['que começa hoje', 0, {}],
  ['que começa daqui a três dias', 3, {}],
  ['de quem já foi empregado', -3, VOLTOU_POR_DIARIA],
])(
  'o contrato dado a um freelancer, %s, vale da admissão, e o que ele cobriu antes continua a pagar',
  async (_, dias, resto) => {
    const { banco, gatilhos } = servidor
    // The number of extra keys tells apart the two cases that share -3: `ivo-30` and `ivo-34`.
    const id = `ivo${dias}${Object.keys(resto).length}`
    const admissao = somarDias(hoje(), dias)
    await banco.gravar(`${RAIZ}/postos/doca`, { nome: 'Doca', clienteId: 'c' })
    await banco.gravar(`${RAIZ}/extras_tabela/ronda`, { funcao: 'Ronda', valorCentavos: 220_00 })
    await banco.gravar(`${RAIZ}/funcionarios/${id}`, { ...FREELANCER, ...resto })
    // Publishing a shift is what creates the daily payment, through server triggers. Waiting for
    // them after each one keeps the payments from arriving after the assertions.
    const cobrir = async (dia: string) => {
      const turno = { postoId: 'doca', funcionarioId: id, origem: 'avulso', estado: 'publicado', funcao: 'Ronda' }
      await banco.gravar(`${RAIZ}/turnos/${id}${dia}`, { ...turno, data: dia })
      await gatilhos.esperar()
    }
    // Dates still to be paid by the day, sorted as text, which for ISO dates is also calendar
    // order.
    const diarias = async () => {
      await gatilhos.esperar()
      const extras = await banco.buscar<Extra>(`${RAIZ}/extras`, { filtros: [['funcionarioId', '==', id]] })
      return extras
        .filter(({ status }) => status === 'a_pagar')
        .map(({ data }) => data)
        .sort()
    }
    // The earliest admission in the cases is three days ago, so these three days come before it in
    // all of them; -4 is then the very eve.
    const antes = [-10, -6, -4].map(quando => somarDias(hoje(), quando))
    for (const dia of antes) await cobrir(dia)

    await abrirFicha(id)
    abrirAba('Contrato')
    digitar('Admissão', diaBr(admissao))
    for (const [rotulo, opcao] of [
      ['Vínculo', 'CLT - Efetivo'],
      ['Cargo', 'Vigilante'],
    ] as const) {
      fireEvent.click(await screen.findByRole('combobox', { name: rotulo }))
      fireEvent.click(await screen.findByRole('option', { name: opcao }))
    }
    // For an admission on the 10th, the daily payment goes up to and including the 9th.
    screen.getByText(`Empregado desde ${diaBr(admissao)}. Até ${diaBr(somarDias(admissao, -1))} recebe por diária.`)
    expect(screen.queryByText('Mudança de contrato')).toBeNull()
    fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
    await screen.findByText('Ficha salva.')
    // Reads the contract type as it stood on a given day, taking the record's history into
    // account.
    const vinculoEm = async (dia: string) => naData((await ler(id)) as unknown as Funcionario, dia).vinculo
    expect(await ler(id)).toMatchObject({ admissao, cargo: 'Vigilante', salarioCentavos: 212_540 })
    // The option "CLT - Efetivo" is stored as "CLT - Prazo Indeterminado". The boundary is exact:
    // freelancer on the eve, employee on the day of admission.
    expect([await vinculoEm(somarDias(admissao, -1)), await vinculoEm(admissao)]).toEqual([
      'Freelancer',
      'CLT - Prazo Indeterminado',
    ])
    // Saving the contract must neither cancel nor repeat the payments for work done before it.
    expect(await diarias()).toEqual(antes)

    // Adiado o começo, o que cobre até lá também é diária; de volta ao dia de antes, é a folha que o paga.
    const entretanto = somarDias(admissao, 2)
    // Two days after admission the person is an employee, so this shift creates no daily payment.
    await cobrir(entretanto)
    expect(await diarias()).toEqual(antes)
    // With the admission seven days later, the same shift falls before it and becomes a daily
    // payment. Moving the date back removes it again, with the three earlier ones untouched.
    await banco.atualizar(`${RAIZ}/funcionarios/${id}`, { admissao: somarDias(admissao, 7) })
    expect(await diarias()).toEqual([...antes, entretanto])
    await banco.atualizar(`${RAIZ}/funcionarios/${id}`, { admissao })
    expect(await diarias()).toEqual(antes)
  },
)

test.each([
  ['ontem', -1],
  ['daqui a três dias', 3],
])('contratado para %s no posto que já cobria, escolhe-se a jornada, e ela vale desde a admissão', async (_, dias) => {
  const { banco } = servidor
  const admissao = somarDias(hoje(), dias)
  await banco.gravar(`${RAIZ}/postos/doca`, { nome: 'Doca', clienteId: 'c' })
  await banco.gravar(`${RAIZ}/funcionarios/rui`, FREELANCER)
  // The schedule itself says "Freelancer", which an employee cannot keep; that is why the first
  // attempt to save is refused.
  const diaria = { funcionarioId: 'rui', postoId: 'doca', status: 'Ativo', tipoJornada: 'Freelancer' }
  await banco.gravar(`${RAIZ}/escalas/rui`, { ...diaria, horaEntrada: '07:00', horaSaida: '15:00' })
  await abrirFicha('rui')
  abrirAba('Contrato')
  digitar('Admissão', diaBr(admissao))
  const escolher = async (rotulo: string, opcao: string) => {
    fireEvent.click(await screen.findByRole('combobox', { name: rotulo }))
    fireEvent.click(await screen.findByRole('option', { name: opcao }))
  }
  await escolher('Vínculo', 'CLT - Efetivo')
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findAllByText(/^Escolha a jornada: com “Freelancer”/)
  await escolher('Jornada', '6x1')
  // The start of the new schedule comes filled in with the admission date, past or future, and not
  // with today.
  expect(campo('A jornada nova vale a partir de').value).toBe(diaBr(admissao))
  // Confirms whatever warnings appear. `queryAll` is used because there may be none, depending on
  // the dates.
  for (const caixa of screen.queryAllByLabelText(/^Li e confirmo/)) fireEvent.click(caixa)
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Ficha salva. Se o período já foi publicado, publique-o de novo.')
  const lotacao = (await banco.ler<Lotacao>(`${RAIZ}/escalas/rui`))!
  const jornadaEm = (dia: string) => jornadaNaData(lotacao, dia).tipoJornada
  // The old schedule still answers for the eve of the admission, so days already covered keep
  // their meaning.
  expect([jornadaEm(somarDias(admissao, -1)), jornadaEm(admissao)]).toEqual(['Freelancer', '6x1'])
})

test('a ficha de quem saiu diz o último posto, e não a reserva técnica', async () => {
  const saida = somarDias(hoje(), -20)
  await servidor.banco.gravar(`${RAIZ}/postos/doca`, { nome: 'Doca', clienteId: 'c' })
  await servidor.banco.gravar(`${RAIZ}/funcionarios/zeca`, {
    nome: 'Zeca Luz',
    admissao: '2024-03-01',
    desligamentoEm: saida,
    status: 'Desligado',
  })
  // The allocation is no longer active, and it was closed on the very day the person left; this is
  // where the form has to find the last post.
  const encerrada = { status: 'Inativo', alteracaoDaEscala: { em: `${saida}T18:00:00-03:00` } }
  await servidor.banco.gravar(`${RAIZ}/escalas/zeca`, { funcionarioId: 'zeca', postoId: 'doca', ...encerrada })
  await abrirFicha('zeca')
  // Looks for the term in the summary list, since "Posto" may also label a field, and reads the
  // value right after it.
  await waitFor(() => expect(screen.getByText('Posto', { selector: 'dt' }).nextSibling?.textContent).toBe('Doca'))
})

test.each<[string, number, object, string?]>([
  ['que já começou', -1, {}],
  ['que ainda vem', 3, {}],
  ['de quem já foi empregado', -1, VOLTOU_POR_DIARIA],
  ['que entretanto passou a efetivo', -9, {}, 'CLT - Contrato Experiência'],
])(
  'o freelancer a quem se desfaz o contrato, %s, volta a receber por diária, como antes dele',
  async (_, dias, resto, primeiro = 'CLT - Prazo Indeterminado') => {
    const { banco } = servidor
    // Same scheme as in the test above: the key count separates the two cases that use -1.
    const id = `gil${dias}${Object.keys(resto).length}`
    const admissao = somarDias(hoje(), dias)
    // `resto` comes last on purpose: for the person who was an employee before, its admission date
    // replaces the empty one.
    await banco.gravar(`${RAIZ}/funcionarios/${id}`, { ...FREELANCER, admissao: '', ...resto })
    // The three fields that undoing must restore together; comparing them before and after is the
    // whole test.
    const vinculoDela = async () => {
      const { vinculo, admissao, anteriores } = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/${id}`))!
      return { vinculo, admissao, anteriores }
    }
    const antes = await vinculoDela()
    const contrato = { vinculo: primeiro, admissao, valeDesde: admissao }
    await banco.atualizar(`${RAIZ}/funcionarios/${id}`, contrato)
    // In the case that begins with a trial contract this is a real second change, so undoing has
    // to go back past both. In the others it repeats the same value.
    await banco.atualizar(`${RAIZ}/funcionarios/${id}`, { vinculo: 'CLT - Prazo Indeterminado' })
    await abrirFicha(id)
    abrirAba('Contrato')
    const escolher = async (vinculo: string) => {
      fireEvent.click(screen.getByRole('combobox', { name: 'Vínculo' }))
      fireEvent.click(await screen.findByRole('option', { name: vinculo }))
    }
    // Going to freelancer and back before saving must not lose the date: the admission reappears
    // when the contract is chosen again.
    await escolher('Freelancer')
    await escolher('CLT - Efetivo')
    expect(campo('Admissão').value).toBe(diaBr(admissao))
    await escolher('Freelancer')
    // Says that the contract was a mistake, not a change from some date on, so the record goes
    // back to what it was.
    fireEvent.click(screen.getByLabelText(/correção/))
    fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
    await screen.findByText('Ficha salva.')
    expect(await vinculoDela()).toEqual(antes)
  },
)

test('o contrato de há meses não se desfaz escolhendo "Freelancer": acaba com a saída', async () => {
  // Ninety days ago, against nine at most in the cases above, where the choice is still offered.
  const admissao = somarDias(hoje(), -90)
  const anteriores = [{ campo: 'vinculo', ate: somarDias(admissao, -1), valor: 'Freelancer' }]
  const noah = { nome: 'Noah Luz', vinculo: 'CLT - Prazo Indeterminado', admissao, anteriores }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/noah`, noah)
  await abrirFicha('noah')
  abrirAba('Contrato')
  fireEvent.click(screen.getByRole('combobox', { name: 'Vínculo' }))
  // Waits for an option that does exist, so that the absence checked next is not just a list that
  // has not opened.
  await screen.findByRole('option', { name: 'CLT - Experiência' })
  expect(screen.queryByRole('option', { name: 'Freelancer' })).toBeNull()
})

test('a contratação cancelada não se reabre pela saída, que não a desfaria', async () => {
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { contratacaoCancelada: true })
  await abrirFicha('ana')
  abrirAba('Saída')
  // The explanation has to be on screen first; looking for the missing button earlier would pass
  // for the wrong reason.
  await screen.findByText(/^A contratação foi cancelada/)
  expect(screen.queryByRole('button', { name: 'Reabrir a ficha' })).toBeNull()
})

test.each([
  ['CLT - Prazo Indeterminado', 150_000, /^R\$.* neste mês$/],
  ['CLT - Prazo Indeterminado', 0, 'sem cota neste mês'],
  ['PJ / Terceirizado', 150_000, 'sem cota neste mês'],
])('%s com um filho e salário de %i: a ficha diz a cota que a folha paga', async (vinculo, salarioCentavos, selo) => {
  // A child of about five and a half years, counted back from today so that the age stays the same
  // whenever the test runs. What varies between the cases is the contract type and the salary: a
  // salary of 0 or a contractor gets no allowance.
  const filhosSalarioFamilia = [{ nascimento: somarDias(hoje(), -2000) }]
  const lia = { nome: 'Lia', vinculo, salarioCentavos, filhosSalarioFamilia }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/lia`, lia)
  await abrirFicha('lia')
  abrirAba('Dados pessoais')
  await screen.findByText(selo)
})

test('quem já não é vigilante ainda corrige a validade da carteira; outro cargo também a pode ganhar', async () => {
  await servidor.banco.gravar(`${RAIZ}/funcionarios/bia`, { nome: 'Bia', cargo: 'Porteiro', cnvValidade: '2024-01-31' })
  await abrirFicha('bia')
  abrirAba('Documentos')
  // This person is no longer a guard, but a date is already stored, so the field shows without
  // asking for it.
  expect((await screen.findByLabelText<HTMLInputElement>('Validade da CNV')).value).toBe('31/01/2024')
  // Takes the first form off the page; with two mounted, the lookups by label would find
  // duplicates.
  cleanup()
  await servidor.banco.gravar(`${RAIZ}/funcionarios/caio`, { nome: 'Caio', cargo: 'Agente de escolta' })
  await abrirFicha('caio')
  abrirAba('Documentos')
  // With no guard data and another job, the section stays behind a button. The lookup after the
  // click is the assertion.
  fireEvent.click(await screen.findByRole('button', { name: 'Documentos de vigilante' }))
  campo('Curso de escolta')
})

test('outra empresa na ficha de quem já tinha meses pagos é transferência, ou um erro que se corrige', async () => {
  for (const [nome, cnpj] of Object.entries({ Norte: '11222333000181', Sul: '11444777000161' }))
    await servidor.banco.gravar(`${RAIZ}/empresas/${nome}`, { nome, cnpj })
  // The admission date and the eSocial registration are what tie ana to the first company and make
  // the form ask before changing it.
  const noNorte = { empresaId: 'Norte', admissao: '2024-03-01', 'esocial.matriculaNoEsocial': '7' }
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, noNorte)
  const rotas = await abrirFicha('ana')
  abrirAba('Contrato')
  // Picks the second company and returns lookups limited to the dialog, so that both answers can
  // be tried from the same starting point.
  const escolherOSul = async () => {
    fireEvent.click(await screen.findByRole('combobox', { name: 'Empresa' }))
    fireEvent.click(await screen.findByRole('option', { name: 'Sul' }))
    return within(await screen.findByRole('dialog', { name: /^Ana Lima mudou para Sul, ou a empresa estava errada/ }))
  }
  const pergunta = await escolherOSul()
  pergunta.getByText(/a admissão continua em Norte: exclua-a na Central do eSocial/)
  // Treated as a correction: the form stays open, and the company changes on an ordinary save.
  fireEvent.click(pergunta.getByRole('button', { name: 'Estava errada' }))
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  await screen.findByText('Ficha salva.')
  expect(await ler('ana')).toMatchObject({ empresaId: 'Sul' })

  // Puts the first company back on the server and waits until the open form shows it; otherwise
  // choosing the second one again would not be a change.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { empresaId: 'Norte' })
  await waitFor(() => expect(screen.getByRole('combobox', { name: 'Empresa' }).textContent).toBe('Norte'))
  // A transfer is not saved here. The person is taken to the eSocial page, with the employee
  // already chosen in the address.
  fireEvent.click((await escolherOSul()).getByRole('button', { name: 'Mudou: transferir' }))
  await screen.findByText('Outra tela')
  expect(rotas.state.location).toMatchObject({ pathname: '/app/esocial', search: '?aba=pessoas&pessoa=ana' })
})

test('quem não tem acerto na saída, e foi readmitido por engano, também tem como voltar', async () => {
  const contrato = { admissao: '2025-02-03', desligamentoEm: '2025-12-19', matricula: '7' }
  // An intern readmitted after leaving. `antesDaReadmissao` keeps the earlier status, and the
  // closed contract is in the list.
  await servidor.banco.gravar(`${RAIZ}/funcionarios/eva`, {
    nome: 'Eva Reis',
    vinculo: 'Estágio',
    status: 'Ativo',
    admissao: '2026-02-02',
    contratosAnteriores: [contrato],
    antesDaReadmissao: { status: 'Desligado' },
  })
  await abrirFicha('eva')
  abrirAba('Saída')
  await screen.findByRole('button', { name: 'Desfazer a readmissão' })
  // There is no settlement to open for this contract type, so undoing the readmission cannot
  // depend on that button.
  expect(screen.queryByRole('button', { name: 'Abrir o acerto de contas' })).toBeNull()
})

test('quando a escala é recusada, a ficha fica salva e se diz o que faltou', async () => {
  // This role may register people but not write schedules, which makes one part pass and the other
  // fail. The save function is called directly, with no form on screen.
  await entrarNoTeste(servidor, 'Financeiro')
  const lotacao = { id: null, dados: { postoId: 'p', escalaZerada: { inicio: '2024-03-01' } } }
  const pedido = { id: null, ficha: { nome: 'Bia Reis', cpf: CPF, rg: '' }, lotacao, foto: null }
  // The parts do not succeed or fail as one: the refusal of the schedule leaves the record saved,
  // and the result brings its new id.
  const salva = await gravarPartes(pedido)
  expect(await ler(salva.id!)).toMatchObject({ nome: 'Bia Reis', cpf: CPF })
  // The first argument says that the record is new, so the sentence speaks of registering. It has
  // to name the part that failed and the reason.
  expect(fraseDasFalhas(true, salva)).toMatch(
    /^O colaborador foi cadastrado, mas faltou gravar a escala \(.*não tem permissão.*\)\. O que faltou continua aqui/,
  )

  // The same CPF without punctuation is recognised as a duplicate. Now the record itself is
  // refused, so nothing is saved, and the single failure carries the id of the person who already
  // has it. The schedule does not appear as a second failure.
  const repetida = await gravarPartes({ ...pedido, ficha: { nome: 'Bia de novo', cpf: '52998224725' } })
  expect(repetida).toMatchObject({ id: null, salvas: [], falhas: [{ parte: 'ficha', existenteId: salva.id }] })
  expect(fraseDasFalhas(true, repetida)).toBe('Nada foi salvo. Já existe um cadastro com este CPF: Bia Reis.')
})
