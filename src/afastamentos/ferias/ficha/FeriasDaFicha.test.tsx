// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { Ficha } from '@/cadastro/ficha/Ficha'
import { somarDias, somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { updateItem } from '@/data/gravacao/itens'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Ferias } from '../../tipos'

const RAIZ = 'orgs/alfa'
/**
 * Thirty days off and none sold, so the gross is a whole month plus a third: a salary of 3,000.00
 * gives 4,000.00. The start is counted from today, which keeps the period ahead on whatever day
 * the tests run.
 */
const FERIAS = {
  funcionarioId: 'ana',
  funcionarioNome: 'Ana',
  inicio: somarDias(hoje(), 40),
  diasGozados: 30,
  diasAbono: 0,
  adiantar13: false,
  status: 'Programada',
  aquisitivoDe: '2024-01-01',
  aquisitivoAte: '2024-12-31',
}

/**
 * One server serves the whole file, and `cleanup` only unmounts the screens: records stay from one
 * test to the next. Tests that write something able to disturb the others therefore delete it or
 * put it back at the end.
 */
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

/**
 * Reads the record from the database and not from the screen, so the assertions see what was
 * really stored.
 */
const ler = () => servidor.banco.ler<Ferias>(`${RAIZ}/ferias/f1`)

/**
 * Signs in and opens Ana's file straight at the holidays tab through the query string. It writes
 * no records: the caller must have stored the person and the period before.
 */
async function abrirFicha() {
  await entrarNoTeste(servidor, 'RH')
  const rotas = createMemoryRouter([{ path: '*', element: <Ficha voltar={() => {}} /> }], {
    initialEntries: ['/app/funcionarios?ficha=ana&aba=ferias'],
  })
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <RouterProvider router={rotas} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
}

/**
 * Stores Ana and her period, opens the file and presses the pay button. `jaImpresso` is spread
 * last, so it can replace fields of `FERIAS` or add a preview to it.
 */
async function abrir(salarioCentavos: number, jaImpresso: Partial<Ferias> = {}) {
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', admissao: '2024-01-01', salarioCentavos })
  await servidor.banco.gravar(`${RAIZ}/ferias/f1`, { ...FERIAS, ...jaImpresso })
  await abrirFicha()
  const pagar = await screen.findByRole<HTMLButtonElement>('button', { name: 'Marcar como paga' })
  // The button is disabled until the work record needed for the calculation has been read; a click
  // before that would do nothing.
  await waitFor(() => expect(pagar.disabled).toBe(false))
  fireEvent.click(pagar)
}

// With salary 0 the calculation comes out invalid, and `marcarPaga` stops before any question, so
// the status in the database must be unchanged.
test('sem salário na ficha nada se paga, e se diz por quê', async () => {
  await abrir(0)
  await screen.findByText('Não registrei o pagamento: a ficha não tem salário. Corrija o período.')
  expect((await ler())?.status).toBe('Programada')
})

// 300,000 cents plus a third, 100,000, make the 400,000 of gross shown in the question and then
// stored. The raise to 500,000 comes after the payment, and the stored values must still equal
// those read before it.
test('pagar congela os valores: o aumento de amanhã não muda o recibo', async () => {
  await abrir(300_000)
  const pergunta = await screen.findByRole('dialog')
  within(pergunta).getByText('R$ 4.000,00')
  fireEvent.click(within(pergunta).getByRole('button', { name: 'Registrar o pagamento' }))
  await waitFor(async () => expect(await ler()).toMatchObject({ status: 'Paga', pagoEm: hoje() }))
  const valores = (await ler())?.valores
  expect(valores).toMatchObject({ remuneracaoBaseCentavos: 300_000, brutoCentavos: 400_000 })
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { salarioCentavos: 500_000 })
  await screen.findByText(/^Paga em .* líquidos$/)
  expect((await ler())?.valores).toEqual(valores)
})

// 2,800.00 of salary plus 600.00 of monthly allowance give a base of 3,400.00; its third is
// 1,133.33, hence the gross of 4,533.33.
test('a gratificação de todo mês é salário: as férias também a pagam', async () => {
  const gratificacao = { natureza: 'gratificacao', valorCentavos: 600_00, recorrente: true, ate: null }
  const dela = { funcionarioId: 'ana', competencia: '2026-01', situacao: 'ativo' }
  await servidor.banco.gravar(`${RAIZ}/lancamentos_previa/g`, { ...gratificacao, ...dela })
  await abrir(2800_00)
  fireEvent.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Registrar o pagamento' }))
  await waitFor(async () =>
    expect((await ler())?.valores).toMatchObject({ remuneracaoBaseCentavos: 3400_00, brutoCentavos: 4533_33 }),
  )
  // Left in place, this recurring entry would go on counting in Ana's pay in the tests that
  // follow.
  await servidor.banco.apagar(`${RAIZ}/lancamentos_previa/g`)
})

// The first half pays on a salary of 3,000.00 only to obtain real frozen values. The second half
// puts them back as a preview already paid, raises the salary to 5,000.00 and checks that the
// preview is still what gets recorded.
test('pagas pela prévia impressa, ou desfeito o pagamento, fica o valor que saiu, ainda que se imprima outra conta', async () => {
  await abrir(300_000)
  fireEvent.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Registrar o pagamento' }))
  await waitFor(async () => expect((await ler())?.status).toBe('Paga'))
  const { valores: impressos } = (await ler())!
  // Without unmounting the first screen, the second would put another set of the same buttons in
  // the document and the searches by name would find two.
  cleanup()

  await abrir(500_000, { previa: impressos!, previaFoiPaga: true })
  // Choosing today's value leads to the question about the day, and cancelling there ends the
  // payment with nothing written. The period is still "Programada" for the next steps.
  fireEvent.click(await screen.findByRole('button', { name: 'O valor de hoje' }))
  fireEvent.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Cancelar' }))
  vi.spyOn(window, 'open').mockReturnValue(null)
  // Printing a "Programada" period normally stores a new preview. Here `previaFoiPaga` must
  // prevent it, or the old values would be replaced by those of the 5,000.00 salary.
  fireEvent.click(await screen.findByRole('button', { name: 'Prévia do recibo' }))
  // Vai atrás do que imprimir tenha gravado.
  await updateItem('ferias', 'f1', { comunicadoEm: hoje() })
  fireEvent.click(screen.getByRole('button', { name: 'Marcar como paga' }))
  // The question appears again because the preview's net still differs from today's. Had printing
  // overwritten the preview, the two would be equal and this button would not exist.
  fireEvent.click(await screen.findByRole('button', { name: 'O valor da prévia' }))
  fireEvent.click(await screen.findByRole('button', { name: 'Registrar o pagamento' }))
  await waitFor(async () => expect(await ler()).toMatchObject({ status: 'Paga', valores: impressos }))
})

// 312,345 cents must be shown as 3.123,45. The `\s` in the pattern accepts whichever kind of space
// the currency format puts after `R$`.
test('as férias que tomam o lugar de outras, canceladas depois de pagas, dizem quanto já saiu por aquelas', async () => {
  const previa = { liquidoCentavos: 312_345 } as Ferias['previa']
  const canceladas = { ...FERIAS, inicio: '2026-01-05', status: 'Cancelada', previa, previaFoiPaga: true }
  await servidor.banco.gravar(`${RAIZ}/ferias/antes`, canceladas)
  await abrir(300_000)
  await screen.findByText(
    /As férias de 05\/01\/2026, canceladas, tinham um pagamento registrado: R\$\s3\.123,45 líquidos/,
  )
})

test('com a 1ª parcela do 13º paga à parte, já não se imprime o recibo que pagaria outra metade', async () => {
  // The closed instalment has to belong to the year in which the holidays start. With a start 40
  // days ahead, in December that is already the next year, so it comes from the period and not
  // from today.
  const ano = Number(FERIAS.inicio.slice(0, 4))
  const decimo = { ano, parcela: 'primeira', situacao: 'fechada', pagamentoEm: hoje() }
  await servidor.banco.gravar(`${RAIZ}/decimos_fechados/d`, decimo)
  const linha = { registroId: 'd', ano, funcionarioId: 'ana', linha: { primeiraParcelaCentavos: 150_000 } }
  await servidor.banco.gravar(`${RAIZ}/decimos_fechados_linhas/d`, linha)
  await abrir(300_000, { adiantar13: true })
  await screen.findByText(/^A 1ª parcela do 13º de .* já se paga à parte/)
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Prévia do recibo' }).disabled).toBe(true)
})

// The user may see only the post `doca`, while Ana works at `cais`. The records are written here
// by hand because `abrir` waits for the pay button to be enabled, which must not happen in this
// case.
test('quem não vê o posto da pessoa não lhe paga as férias pela parte que vê', async () => {
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', admissao: '2024-01-01', salarioCentavos: 1 })
  await servidor.banco.gravar(`${RAIZ}/ferias/f1`, FERIAS)
  await servidor.banco.gravar(`${RAIZ}/escalas/ana`, { funcionarioId: 'ana', postoId: 'cais', status: 'Ativo' })
  const permitir = (postosPermitidos: string[]) =>
    servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { postosPermitidos } })
  await permitir(['doca'])
  await abrirFicha()
  await screen.findByText(/^Parte do que esta pessoa ganha está em postos ou numa empresa que o seu acesso não inclui/)
  for (const name of ['Prévia do recibo', 'Marcar como paga'])
    expect(screen.getByRole<HTMLButtonElement>('button', { name }).disabled).toBe(true)
  // The user and the allocation are shared with the tests that follow, so both changes are undone.
  await permitir([])
  await servidor.banco.apagar(`${RAIZ}/escalas/ana`)
})

// Writes neither Ana nor `f1`: it uses the ones the previous test left, still "Programada". Run
// alone, it would find no period to pay.
test('se a pessoa passa a um posto que não vê quem a tem aberta, já não lhe paga as férias', async () => {
  const lotacao = { funcionarioId: 'ana', postoId: 'doca', status: 'Ativo' }
  await servidor.banco.gravar(`${RAIZ}/escalas/ana`, lotacao)
  const permissoes = { postosPermitidos: ['doca'] }
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes })
  await abrirFicha()
  const pagar = await screen.findByRole<HTMLButtonElement>('button', { name: 'Marcar como paga' })
  await waitFor(() => expect(pagar.disabled).toBe(false))
  // The file stays open while the post changes, so the new allocation has to reach the screen by
  // itself and disable the button that was already enabled.
  await servidor.banco.atualizar(`${RAIZ}/escalas/ana`, { postoId: 'cais' })
  await screen.findByText(/^Parte do que esta pessoa ganha está em postos ou numa empresa que o seu acesso não inclui/)
  expect(pagar.disabled).toBe(true)
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: {} })
  await servidor.banco.apagar(`${RAIZ}/escalas/ana`)
})

test('de quem tem anos de antes deste sistema, pergunta-se primeiro que férias tirou, e depois lança-se', async () => {
  // The question about earlier holidays needs a person with no periods on record, so those left by
  // the other tests go first.
  await servidor.banco.apagar(`${RAIZ}/ferias/f1`)
  await servidor.banco.apagar(`${RAIZ}/ferias/antes`)
  // Hired 30 months ago but clocking in for only one: 29 months of the contract have no time
  // records here, and that is what makes the window ask before booking.
  const [admissao, pontoDesde] = [somarMeses(hoje(), -30), somarMeses(hoje(), -1)]
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, {
    nome: 'Ana',
    admissao,
    pontoDesde,
    salarioCentavos: 300_000,
  })
  await abrirFicha()
  fireEvent.click(await screen.findByRole('button', { name: 'Lançar férias' }))
  const janela = within(await screen.findByRole('dialog', { name: /Lançar férias/ }))
  fireEvent.click(await janela.findByRole('button', { name: 'Guardar' }))
  await janela.findByText('Diga um dia deste contrato que já tenha chegado.')
  // Twelve months after hiring is the first anniversary, 18 months ago, so the date is inside the
  // contract and already past. Of the 30 days of that year 10 are declared open, hence the balance
  // expected below.
  fireEvent.change(janela.getByLabelText(/Férias em aberto desde/), {
    target: { value: diaBr(somarMeses(admissao, 12)) },
  })
  fireEvent.change(janela.getByLabelText(/Dias de férias em aberto/), { target: { value: '10' } })
  fireEvent.click(janela.getByRole('button', { name: 'Guardar' }))
  await janela.findByText(/saldo de 10 dias de 30/)
  await screen.findByText(/Em aberto desde .*, com 10 dias desse ano\./)
})
