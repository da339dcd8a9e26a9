// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { useState } from 'react'
import { createMemoryRouter, RouterProvider, useNavigate } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { BotaoCancelar } from './BotaoCancelar'
import { contarGravacao } from './edicoes'
import { Gaveta } from './Gaveta'
import { Janela } from './Janela'
import { pedirConfirmacao, pedirTexto } from './perguntas'
import { TelasVigiadas } from './TelasVigiadas'

afterEach(cleanup)

const apertar = (nome: string) => fireEvent.click(screen.getByRole('button', { name: nome }))
/**
 * Gives null instead of throwing, so the tests can also assert that no question is open.
 */
const pergunta = () => screen.queryByRole('dialog', { name: 'Sair sem salvar?' })

/** O navegador marca o que a pessoa digita; o resto vem de um programa. */
function digitar(campo: Element) {
  const evento = new Event('input', { bubbles: true })
  // An event made by a script has isTrusted false; this property overrides it, so the window takes
  // the event as the person's own typing.
  Object.defineProperty(evento, 'isTrusted', { value: true })
  fireEvent(campo, evento)
}

// The columns are the case, what the screen tells the window, whether something is typed, and the
// outcome. What the screen says wins over the typing: with alterada false, typed text does not
// stop the window from closing.
test.each([
  ['sem nada digitado', {}, false, 'fecha'],
  ['com um texto digitado', {}, true, 'pergunta'],
  ['mudada, segundo a tela', { alterada: true }, false, 'pergunta'],
  ['já salva, segundo a tela', { alterada: false }, true, 'fecha'],
  ['no meio da gravação', { alterada: true, salvando: true }, true, 'espera'],
])('uma janela %s', async (_, edicao, digita, desfecho) => {
  const aoFechar = vi.fn()
  render(
    <Janela open title="Posto" aoFechar={aoFechar} footer={<BotaoCancelar />} {...edicao}>
      <input />
    </Janela>,
  )
  for (const saida of ['Fechar', 'Cancelar']) {
    // Typed again on each round: leaving without saving forgets the typed fields, and the mocked
    // aoFechar leaves the window mounted.
    if (digita) digitar(screen.getByRole('textbox'))
    aoFechar.mockClear()
    apertar(saida)
    // Question and closing are compared as a pair: 'pergunta' expects [true, 0], 'fecha' [false,
    // 1] and 'espera' [false, 0]. No waiting is needed, since an exit with nothing to ask calls
    // aoFechar within the click itself.
    expect([!!pergunta(), aoFechar.mock.calls.length]).toEqual([desfecho === 'pergunta', desfecho === 'fecha' ? 1 : 0])
    if (desfecho !== 'pergunta') continue
    apertar('Continuar editando')
    expect(pergunta()).toBeNull()
    expect(aoFechar).not.toHaveBeenCalled()
    apertar(saida)
    apertar('Sair sem salvar')
    // The answer travels through a promise, so aoFechar runs only after the click has returned.
    await waitFor(() => expect(aoFechar).toHaveBeenCalledOnce())
  }
})

test.each(['janela', 'gaveta'])('o botão principal de uma %s grava, e enquanto grava ninguém a fecha', onde => {
  const aoFechar = vi.fn()
  const aoClicar = vi.fn()
  const ver = (gravando: boolean) => {
    // The same properties feed both the window and the drawer, which must behave alike.
    const comum = { aoFechar, sair: 'Voltar', principal: { rotulo: 'Salvar posto', gravando, aoClicar } }
    const outro = <button type="button">Excluir</button>
    return onde === 'janela' ? (
      <Janela open title="Posto" footer={outro} {...comum} />
    ) : (
      <Gaveta aberto titulo="Posto" rodape={outro} {...comum} />
    )
  }
  const { rerender } = render(ver(false))
  expect(screen.getAllByRole('button').map(({ textContent }) => textContent)).toEqual(
    expect.arrayContaining(['Excluir', 'Voltar', 'Salvar posto']),
  )
  apertar('Salvar posto')
  // One call with an empty argument list: the click event is not passed on to aoClicar.
  expect(aoClicar.mock.calls).toEqual([[]])
  rerender(ver(true))
  // While saving, the main button changes its name; neither it, the exit button nor the X may have
  // any effect.
  for (const nome of ['Salvando…', 'Voltar']) apertar(nome)
  fireEvent.click(screen.getByTitle('Fechar'))
  expect(aoClicar).toHaveBeenCalledOnce()
  expect(aoFechar).not.toHaveBeenCalled()
  rerender(ver(false))
  apertar('Voltar')
  expect(aoFechar).toHaveBeenCalledOnce()
})

test.each([
  ['o X', () => screen.getByTitle('Fechar')],
  ['"Cancelar"', () => screen.getByRole('button', { name: 'Cancelar' })],
])('sem internet, a gravação que espera não prende ninguém na janela: sai-se por %s', async (_, botao) => {
  // With the browser reporting no network, an exit during a saving is no longer ignored: it opens
  // the question about waiting.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const aoFechar = vi.fn()
  const principal = { rotulo: 'Salvar', gravando: true, aoClicar: vi.fn() }
  render(
    <Janela open title="Posto" aoFechar={aoFechar} principal={principal}>
      <input />
    </Janela>,
  )
  fireEvent.click(botao())
  expect(aoFechar).not.toHaveBeenCalled()
  // The search is limited to the question, because the window behind it has a 'Fechar' of its own.
  const pergunta = within(screen.getByRole('dialog', { name: 'Fechar sem esperar a internet?' }))
  fireEvent.click(pergunta.getByText('Fechar'))
  await waitFor(() => expect(aoFechar).toHaveBeenCalledOnce())
  // Puts navigator.onLine back for the tests that follow.
  vi.restoreAllMocks()
})

test('o formulário que gravou e se limpou não tem o que perder; o texto que ficou no outro campo, tem', () => {
  const aoFechar = vi.fn()
  const janela = (comResposta: boolean) => (
    <Janela open title="Pedido" aoFechar={aoFechar}>
      <input aria-label="Nota" />
      {comResposta && <input aria-label="Resposta" />}
    </Janela>
  )
  const escrever = (rotulo: string, texto: string) => {
    const campo = screen.getByLabelText<HTMLInputElement>(rotulo)
    // The event made by digitar carries no text, so the value is set by hand first.
    campo.value = texto
    digitar(campo)
  }
  const { rerender } = render(janela(true))
  escrever('Resposta', 'Pode ser')
  rerender(janela(false))
  // The answer field has left the screen but no saving was counted, so its text still counts as
  // something to lose.
  apertar('Fechar')
  expect(pergunta()).not.toBeNull()
  apertar('Continuar editando')

  // Once a saving is counted, the field that disappeared is taken as saved, and the window closes
  // without asking.
  contarGravacao()
  apertar('Fechar')
  expect([pergunta(), aoFechar.mock.calls.length]).toEqual([null, 1])

  escrever('Nota', 'Ligar amanhã')
  // A saving alone is not enough: the note is still on the screen with its text, so the question
  // comes back.
  contarGravacao()
  apertar('Fechar')
  expect(pergunta()).not.toBeNull()
})

test('quem largou um formulário de dentro não responde de novo ao fechar a janela', async () => {
  const aoFechar = vi.fn()
  const aoLargar = vi.fn()
  // The cancel button inside the window has its own onClick: it asks the same question, then runs
  // aoLargar instead of closing the window.
  render(
    <Janela open title="Dia" aoFechar={aoFechar}>
      <input />
      <BotaoCancelar onClick={aoLargar} />
    </Janela>,
  )
  digitar(screen.getByRole('textbox'))
  apertar('Cancelar')
  apertar('Sair sem salvar')
  await waitFor(() => expect(aoLargar).toHaveBeenCalledOnce())
  apertar('Fechar')
  expect([pergunta(), aoFechar.mock.calls.length]).toEqual([null, 1])
})

test('a gaveta também pergunta, e o Escape na pergunta não a fecha', () => {
  const aoFechar = vi.fn()
  render(
    <Gaveta aberto alterada titulo="Turno" aoFechar={aoFechar}>
      <input />
    </Gaveta>,
  )
  // The first Escape opens the question; the second goes to the question on top and must not reach
  // the drawer.
  fireEvent.keyDown(document.body, { key: 'Escape' })
  expect(pergunta()).not.toBeNull()
  fireEvent.keyDown(document.body, { key: 'Escape' })
  expect(aoFechar).not.toHaveBeenCalled()
})

/**
 * A screen whose window is born open and always says it has changes, so any exit other than its
 * own saving has to ask.
 */
function TelaDaEscala() {
  const navegar = useNavigate()
  const [aberta, setAberta] = useState(true)
  const salvar = async () => {
    // Makes the rest run after the click has returned, as a real request would.
    await Promise.resolve()
    setAberta(false)
    await navegar('/folha')
  }
  return (
    <Janela open={aberta} alterada title="Escala" aoFechar={() => setAberta(false)}>
      <button type="button" onClick={salvar}>
        Salvar e ver a folha
      </button>
    </Janela>
  )
}

async function abrirEm(endereco: string) {
  const telas = [
    { path: '/escala', element: <TelaDaEscala /> },
    { path: '/folha', element: <h1>Folha</h1> },
  ]
  // Starts on another screen and only then goes to the requested one, so that there is an earlier
  // entry for navigate(-1) to return to. Both screens are children of TelasVigiadas.
  const roteador = createMemoryRouter([{ element: <TelasVigiadas />, children: telas }], { initialEntries: ['/folha'] })
  render(<RouterProvider router={roteador} />)
  await act(() => roteador.navigate(endereco))
  return roteador
}

test('o voltar do navegador e um link perguntam pela janela; quem fica não perde o lugar', async () => {
  const roteador = await abrirEm('/escala')
  // The first exit adds an entry to the history, the second goes back in it; both must be held,
  // with the address still on the window's screen.
  for (const sair of [() => roteador.navigate('/folha'), () => roteador.navigate(-1)]) {
    await act(sair)
    expect(pergunta()).not.toBeNull()
    apertar('Continuar editando')
    await waitFor(() => expect(pergunta()).toBeNull())
    expect(roteador.state.location.pathname).toBe('/escala')
  }
  await act(() => roteador.navigate(-1))
  expect(pergunta()).not.toBeNull()
  apertar('Sair sem salvar')
  await screen.findByRole('heading', { name: 'Folha' })
})

test('quem fica e volta outra vez, antes de a tela se desenhar de novo, ouve outra pergunta', async () => {
  const roteador = await abrirEm('/escala')
  await act(() => roteador.navigate(-1))
  // Everything happens inside one act, so React does not flush its work between staying and going
  // back again.
  await act(async () => {
    apertar('Continuar editando')
    const bloqueios = () => [...roteador.state.blockers.values()].map(({ state }) => state)
    // Waits for the router itself to release the first attempt; only then is the second one a new
    // attempt.
    await vi.waitFor(() => expect(bloqueios()).toEqual(['unblocked']))
    await roteador.navigate(-1)
  })
  expect(pergunta()).not.toBeNull()
})

test('a janela que salva, se fecha e leva a outra tela não pergunta nada', async () => {
  await abrirEm('/escala')
  apertar('Salvar e ver a folha')
  await screen.findByRole('heading', { name: 'Folha' })
  expect(pergunta()).toBeNull()
})

test('mudar de tela responde não às perguntas abertas; um filtro trocado no endereço, não', async () => {
  const roteador = await abrirEm('/folha')
  const respostas: unknown[] = []
  act(() => {
    void pedirConfirmacao('Publicar 732 turnos?').then(resposta => respostas.push(resposta))
    void pedirTexto({ titulo: 'Recusar' }).then(resposta => respostas.push(resposta))
  })
  // Only the query changes, the path stays the same, so both questions remain open.
  await act(() => roteador.navigate('/folha?mes=2026-11', { replace: true }))
  expect(respostas).toEqual([])
  await act(() => roteador.navigate('/escala'))
  // Each question gives its own refusal, in the order they were opened: false for the
  // confirmation, null for the text.
  await waitFor(() => expect(respostas).toEqual([false, null]))
  expect(screen.queryByRole('dialog', { name: 'Publicar 732 turnos?' })).toBeNull()
})
