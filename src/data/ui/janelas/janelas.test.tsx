// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Selecao } from '../formulario/Selecao'
import { DataTable } from '../listas/DataTable'
import { Confirmacao } from './Confirmacao'
import { ehEdicaoDoUsuario } from './edicoes'
import { Gaveta } from './Gaveta'
import { Janela } from './Janela'
import { abreParaCima, MenuDeAcoes } from './MenuDeAcoes'
import { pedirConfirmacao, pedirTexto } from './perguntas'
import { travarRolagem } from './travarRolagem'

// Opening a window moves the focus after a delay. With fake timers each test chooses, through
// passar, whether that moment has come.
beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  // Unmounting comes before the return to real timers, so a timer cancelled on the way out is
  // cancelled in the same clock that created it.
  cleanup()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const passar = (ms: number) => act(() => vi.advanceTimersByTime(ms))
const botao = (nome: string) => screen.getByRole('button', { name: nome })
/**
 * The attribute may name several elements. Their texts are joined with a space in the order of the
 * ids, and an id without an element makes the test fail.
 */
const descricaoDaJanela = () => {
  const ids = screen.getByRole('dialog').getAttribute('aria-describedby')!.split(' ')
  return ids.map(id => document.getElementById(id)!.textContent).join(' ')
}
/**
 * A fired keydown does not move focus the way a real Tab does, so any move seen after it was made
 * by the code that handles the key.
 */
const tab = (shiftKey = false) => fireEvent.keyDown(document.activeElement!, { key: 'Tab', shiftKey })

/**
 * The disabled button sits between Fechar and Salvar to show that the Tab cycle passes over it.
 */
function Tela({ aberta, comBotao = true }: { aberta: boolean; comBotao?: boolean }) {
  return (
    <>
      {comBotao && <button type="button">Abrir</button>}
      <button type="button">Atrás</button>
      <Janela open={aberta} aoFechar={() => {}} title="Posto" footer={<button type="button">Salvar</button>}>
        <button type="button" disabled>
          Desligado
        </button>
      </Janela>
    </>
  )
}

test('a janela leva o foco para dentro, dá a volta com o Tab e devolve o foco ao fechar', () => {
  const { rerender } = render(<Tela aberta={false} />)
  botao('Abrir').focus()
  rerender(<Tela aberta />)
  // Scrolling is locked as soon as the window renders, before the delayed focus has had its turn.
  expect(document.documentElement.style.overflow).toBe('hidden')
  passar(60)
  expect(document.activeElement).toBe(botao('Fechar'))

  // Shift+Tab on the first control goes round to the last, and a plain Tab comes back.
  tab(true)
  expect(document.activeElement).toBe(botao('Salvar'))
  tab()
  expect(document.activeElement).toBe(botao('Fechar'))

  // With focus on a button behind the window, Tab brings it back to the window's first control and
  // not to the next one on the page.
  botao('Atrás').focus()
  tab()
  expect(document.activeElement).toBe(botao('Fechar'))

  rerender(<Tela aberta={false} />)
  expect(document.activeElement).toBe(botao('Abrir'))
  expect(document.documentElement.style.overflow).toBe('')
})

test('numa janela só de leitura que não cabe na tela, o Tab para no texto, e as setas o rolam', async () => {
  render(
    <Janela open aoFechar={() => {}} title="Regras">
      <p>Muitas linhas</p>
    </Janela>,
  )
  passar(60)
  const corpo = screen.getByText('Muitas linhas').parentElement!
  // Fechar is the one stop so far, so going round ends where it began.
  tab(true)
  expect(document.activeElement).toBe(botao('Fechar'))
  // There is no layout in this environment, so the overflow is stated by hand. Defining the
  // property changes nothing in the DOM; it is the text appended next that gives the window
  // something to notice.
  Object.defineProperty(corpo, 'scrollHeight', { value: 2_000 })
  corpo.append('Mais linhas')
  await vi.waitFor(() => expect(corpo.tabIndex).toBe(0))
  tab(true)
  expect(document.activeElement).toBe(corpo)
  tab()
  expect(document.activeElement).toBe(botao('Fechar'))
  // With a field inside, the keyboard already has a way into the body, which then stops being a
  // Tab stop of its own.
  corpo.append(document.createElement('input'))
  await vi.waitFor(() => expect(corpo.getAttribute('tabindex')).toBe('-1'))
})

test('a janela que some não tira o foco de quem já foi para outro campo', () => {
  const { rerender } = render(<Tela aberta={false} />)
  botao('Abrir').focus()
  rerender(<Tela aberta />)
  // No time passes between opening and closing here: focus moves to Atrás before the window's
  // delayed focus runs, and closing has to respect that choice.
  botao('Atrás').focus()
  rerender(<Tela aberta={false} />)
  expect(document.activeElement).toBe(botao('Atrás'))
})

test.each([
  ['com o mouse, no primeiro campo vazio', false, 'Descrição'],
  ['com o dedo, no título: o teclado cobriria a janela', true, 'Nova despesa'],
])('um formulário que chega depois da janela abre, %s', (_, matches, nome) => {
  // Every media query gets the same answer, and true makes the screen count as one used by touch.
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches } as MediaQueryList)
  const janela = (campos: React.ReactNode) => (
    <Janela open aoFechar={() => {}} title="Nova despesa">
      {campos}
    </Janela>
  )
  const { rerender } = render(janela('Carregando…'))
  passar(60)
  // Focus has already settled on Fechar when the fields arrive, so the window has to move it a
  // second time.
  expect(document.activeElement).toBe(botao('Fechar'))
  rerender(
    janela(
      <>
        <input type="checkbox" aria-label="Paga" />
        <Selecao aria-label="Empresa" opcoes={{ a: 'Alfa' }} value="a" />
        <input aria-label="Descrição" />
        <input aria-label="Valor" />
      </>,
    ),
  )
  // The checkbox and the list with Alfa chosen come first but are passed over, leaving Descrição
  // as the first empty field. The title has no aria-label, hence the fallback to its text.
  return vi.waitFor(() =>
    expect(document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent).toBe(nome),
  )
})

test('quem remove uma linha segue do lugar dela, e não do alto da janela', () => {
  const tela = (linhas: string[]) => (
    <Janela open aoFechar={() => {}} title="Conduções">
      {linhas.map(linha => (
        <button key={linha} type="button">
          {linha}
        </button>
      ))}
    </Janela>
  )
  const { rerender } = render(tela(['A', 'B', 'C', 'D']))
  botao('B').focus()
  // B and C leave together while A and D keep their nodes through their keys. The place of B now
  // lies between A and D, so Tab goes on to D and does not start again at Fechar.
  rerender(tela(['A', 'D']))
  tab()
  expect(document.activeElement).toBe(botao('D'))
})

test.each([
  ['ao título', undefined, 'Importar'],
  ['à região à volta dele, se ela diz de que é o passo', 'Falta de João', 'Conferir'],
])('quando o passo seguinte leva embora o botão que o pediu, o foco vai %s', (_, nome, onde) => {
  // The key follows the step, so the button is replaced by another, while the section around it
  // stays the same node. With nomeDoPasso undefined the section has no name, and the title is
  // preferred.
  const tela = (passo: string, nomeDoPasso?: string) => (
    <Janela open aoFechar={() => {}} title="Importar" footer={<button type="button">Cancelar</button>}>
      <section tabIndex={-1} aria-label={nomeDoPasso}>
        <button key={passo} type="button">
          {passo}
        </button>
      </section>
    </Janela>
  )
  const { rerender } = render(tela('Escolher'))
  passar(60)
  botao('Escolher').focus()
  rerender(tela('Conferir', nome))
  // For the named region, Conferir is the text of the whole section, whose one child is the new
  // button.
  return vi.waitFor(() => expect(document.activeElement?.textContent).toBe(onde))
})

test.each([
  ['o teclado leva o foco ao título', true, 'Histórico'],
  ['o mouse deixa o foco onde estava', false, 'Abrir'],
])('ao abrir uma gaveta em que só se lê, %s', (_, peloTeclado, onde) => {
  const tela = (aberto: boolean) => (
    <>
      <button type="button">Abrir</button>
      <Gaveta aberto={aberto} aoFechar={() => {}} titulo="Histórico">
        Nada mudou.
      </Gaveta>
    </>
  )
  const { rerender } = render(tela(false))
  const abre = botao('Abrir')
  abre.focus()
  // On this button, matches now answers any selector with peloTeclado, which is how the test
  // states whether focus was reached by keyboard.
  vi.spyOn(abre, 'matches').mockReturnValue(peloTeclado)
  rerender(tela(true))
  passar(60)
  expect(document.activeElement?.textContent).toBe(onde)
  rerender(tela(false))
  // In the mouse row focus never left the button; in the keyboard row it has to come back from the
  // title.
  expect(document.activeElement).toBe(abre)
})

test('fechar a janela não procura um botão que já saiu da página, nem rouba o campo de quem escreve', () => {
  const { rerender } = render(<Tela aberta={false} />)
  botao('Abrir').focus()
  rerender(<Tela aberta />)
  // Focus enters the window by hand before the delay is over, so the delayed focus must leave it
  // on Salvar.
  botao('Salvar').focus()
  passar(60)
  expect(document.activeElement).toBe(botao('Salvar'))
  // The opener leaves the page while the window is still open. Closing then has nowhere to return
  // to, and focus ends on body.
  rerender(<Tela aberta comBotao={false} />)
  rerender(<Tela aberta={false} comBotao={false} />)
  expect(document.activeElement).toBe(document.body)
})

test('a lista aberta mal a janela abriu continua aberta', () => {
  const opcoes = Object.fromEntries(Array.from({ length: 30 }, (_, i) => [`m${i}`, `Motivo ${i}`]))
  const { rerender } = render(<Tela aberta={false} />)
  botao('Abrir').focus()
  rerender(
    <Janela open aoFechar={() => {}} title="Ausência">
      <Selecao aria-label="Motivo" opcoes={opcoes} value="" aoEscolher={() => {}} />
    </Janela>,
  )
  // The list opens before the window's delayed focus has run. If that focus were still to move at
  // 60 ms, it could close the list under the user.
  fireEvent.click(screen.getByRole('combobox', { name: 'Motivo' }))
  passar(60)
  expect(screen.getByRole('option', { name: 'Motivo 7' })).toBeTruthy()
})

test('a rolagem volta exatamente como era, mesmo soltando fora de ordem', () => {
  // A value other than empty, so that a release which merely cleared the style would be caught.
  document.body.style.overflow = 'scroll'
  const a = travarRolagem()
  const b = travarRolagem()
  a()
  // A second release by the same holder must not count for b, so the page stays locked until b
  // lets go.
  a()
  expect(document.body.style.overflow).toBe('hidden')
  b()
  expect(document.body.style.overflow).toBe('scroll')
  document.body.style.overflow = ''
})

test.each([
  ['texto digitado', '<input>', true, true],
  ['texto posto pelo sistema', '<input>', false, false],
  ['lista nativa', '<select></select>', true, true],
  ['busca', '<input type="search">', true, false],
  ['filtro marcado', '<div data-sem-aviso><textarea></textarea></div>', true, false],
  ['parágrafo', '<p></p>', true, false],
])('conta como edição? %s', (_, html, isTrusted, conta) => {
  document.body.innerHTML = html
  const alvo = document.body.querySelector('input, select, textarea, p')
  // A plain object takes the place of an event, because isTrusted is false on events dispatched by
  // script and cannot be set.
  expect(ehEdicaoDoUsuario({ isTrusted, target: alvo })).toBe(conta)
  document.body.innerHTML = ''
})

test('o Escape fecha só o que está por cima, e nunca uma janela', () => {
  const fecharGaveta = vi.fn()
  const fecharJanela = vi.fn()
  const gaveta = (
    <Gaveta aberto aoFechar={fecharGaveta} titulo="Histórico">
      <Selecao aria-label="Turno">
        <option>Dia</option>
      </Selecao>
      <MenuDeAcoes rotulo="Ações" itens={[{ id: 'a', rotulo: 'Copiar', aoClicar: () => {} }]} />
    </Gaveta>
  )
  const { rerender } = render(gaveta)
  const turno = screen.getByRole('combobox', { name: 'Turno' })
  // Enter opens the list, and the Escape that follows is spent on closing it, without reaching the
  // drawer. The same is then repeated with the menu.
  fireEvent.keyDown(turno, { key: 'Enter' })
  fireEvent.keyDown(turno, { key: 'Escape' })
  expect(screen.queryByRole('listbox')).toBeNull()

  fireEvent.click(botao('Ações'))
  fireEvent.keyDown(document.activeElement!, { key: 'Escape' })
  expect(screen.queryByRole('menu')).toBeNull()
  expect(document.activeElement).toBe(botao('Ações'))
  expect(fecharGaveta).not.toHaveBeenCalled()

  rerender(
    <>
      {gaveta}
      <Janela open aoFechar={fecharJanela} title="Excluir?" />
    </>,
  )
  // The drawer is no longer on top, so it ignores the key, and the window on top does not close by
  // Escape: neither callback runs.
  fireEvent.keyDown(document.body, { key: 'Escape' })
  expect([fecharGaveta.mock.calls.length, fecharJanela.mock.calls.length]).toEqual([0, 0])
})

// The room below and above is 664 and 100 in the first row, 100 and 300 in the second, 100 and 100
// in the third. When neither side is enough and they are equal, the menu stays below.
test.each([
  ['cabe embaixo', { top: 100, bottom: 136 }, 800, false],
  ['só cabe em cima', { top: 300, bottom: 336 }, 436, true],
  ['não cabe em lugar nenhum', { top: 100, bottom: 136 }, 236, false],
])('o menu que %s', (_, lugar, limite, acima) =>
  expect(abreParaCima(lugar, limite, [{ descricao: 'Em A4' }, {}, {}])).toBe(acima),
)

test('no pé de uma janela, o menu de muitas partes abre para cima: embaixo sairia da tela', () => {
  const { innerHeight: tela } = window
  const partes = Array.from({ length: 20 }, () => ({ descricao: '1 a 300' }))
  // This leaves 85% of the height above the button and 10% below it.
  expect(abreParaCima({ top: tela * 0.85, bottom: tela * 0.9 }, tela, partes)).toBe(true)
})

test('a ação do menu só roda com o menu já fechado e o foco de volta no botão', () => {
  // The checks live inside the action because what matters is the state at the moment it is
  // called, not after the click is over.
  const aoClicar = vi.fn(() => {
    expect(screen.queryByRole('menu')).toBeNull()
    expect(document.activeElement).toBe(botao('Ações'))
  })
  render(<MenuDeAcoes rotulo="Ações" itens={[{ id: 'a', rotulo: 'Imprimir', aoClicar }]} />)
  fireEvent.keyDown(botao('Ações'), { key: 'ArrowDown' })
  expect(document.activeElement).toBe(screen.getByRole('menuitem', { name: 'Imprimir' }))
  fireEvent.click(document.activeElement!)
  expect(aoClicar).toHaveBeenCalledOnce()
})

test('a pergunta resolve com a resposta e some da tela', async () => {
  let resposta: Promise<boolean> | undefined
  // The braces keep the promise from being returned: act would wait for it, and it settles only
  // after the answer given further down.
  act(() => {
    resposta = pedirConfirmacao('Excluir o posto? Ele sai das escalas.', { confirmar: 'Excluir' })
  })
  // The first sentence of the message becomes the dialog's name, and the rest goes into its body.
  expect(screen.getByRole('dialog', { name: 'Excluir o posto?' }).textContent).toContain('Ele sai das escalas.')
  fireEvent.click(botao('Excluir'))
  expect(await resposta).toBe(true)
  expect(screen.queryByRole('dialog')).toBeNull()
})

const FORMULARIO = <input aria-label="Valor" />
const naJanela = (corpo: React.ReactNode) => (
  <Janela open aoFechar={() => {}} title="Dar baixa" subtitulo="Água, R$ 80,00">
    {corpo}
  </Janela>
)
const naGaveta = (corpo: React.ReactNode) => (
  <Gaveta aberto aoFechar={() => {}} titulo="Conta" subtitulo="Água, R$ 80,00">
    {corpo}
  </Gaveta>
)
const naPergunta = (corpo: React.ReactNode) => (
  <Confirmacao
    pedido={{ titulo: 'Fechar?', mensagem: '• Ana sem CPF', aviso: 'Fica com o seu nome.' }}
    responder={() => {}}
  >
    {corpo}
  </Confirmacao>
)

// Text without fields is read along with the subtitle, while a form leaves the subtitle alone. A
// question keeps its message even with a field below it. CPFFica has no space because textContent
// joins neighbouring elements directly, and the bullet is not part of what is read.
test.each([
  ['uma pergunta', naPergunta, null, 'Ana sem CPFFica com o seu nome.'],
  ['uma pergunta que também pede um motivo', naPergunta, FORMULARIO, 'Ana sem CPFFica com o seu nome.'],
  ['um aviso', naJanela, 'Não há volta.', 'Água, R$ 80,00 Não há volta.'],
  ['um formulário', naJanela, FORMULARIO, 'Água, R$ 80,00'],
  ['uma gaveta', naGaveta, 'Muito que ler.', 'Água, R$ 80,00'],
])('ao abrir, ouve-se uma vez de que trata %s', (_, desenhar, corpo, dito) => {
  render(desenhar(corpo))
  expect(descricaoDaJanela()).toBe(dito)
})

// Without layout the width has to be faked on the prototype, so that elements created during the
// render see it too.
test.each([360, 1280])('uma tabela não se lê de uma vez, com %i pontos de largura', async largura => {
  const medida = vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(largura)
  render(
    naJanela(<DataTable columns={[{ key: 'dia', header: 'Dia', render: String }]} data={['1º']} getRowId={String} />),
  )
  // An empty act lets pending effects and updates settle before the description is read.
  await act(async () => {})
  expect(descricaoDaJanela()).toBe('Água, R$ 80,00')
  medida.mockRestore()
})

test('o formulário que chega depois da janela não se lê de uma vez', async () => {
  const { rerender } = render(naJanela('Carregando…'))
  rerender(naJanela(FORMULARIO))
  // The description is corrected some time after the fields arrive, hence the wait and not a
  // direct check.
  await vi.waitFor(() => expect(descricaoDaJanela()).toBe('Água, R$ 80,00'))
})

test('o texto pedido respeita o tamanho mínimo; cancelar responde null', async () => {
  const pedir = () => {
    let resposta: Promise<string | null> | undefined
    act(() => {
      resposta = pedirTexto({ titulo: 'Recusar', rotulo: 'Motivo', minimo: 5 })
    })
    return resposta
  }
  // Looked up anew on each use, since the second question brings a field of its own.
  const motivo = () => screen.getByRole('textbox', { name: /Motivo/ })

  const escrita = pedir()
  // Six characters with the spaces, but three once trimmed: against a minimum of 5, two are
  // missing.
  fireEvent.change(motivo(), { target: { value: ' nao  ' } })
  fireEvent.submit(motivo())
  expect(screen.getByRole('alert').textContent).toBe('Escreva pelo menos 5 caracteres (faltam 2).')
  fireEvent.change(motivo(), { target: { value: 'sem carimbo' } })
  fireEvent.submit(motivo())
  expect(await escrita).toBe('sem carimbo')

  const cancelada = pedir()
  fireEvent.click(botao('Cancelar'))
  // Null tells a cancelled question apart from any text that was written.
  expect(await cancelada).toBeNull()
})
