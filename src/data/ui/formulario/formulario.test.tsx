// @vitest-environment happy-dom
import { Instante } from '@nuvem/comum/valores'
import { cleanup, createEvent, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { hoje } from '../../calendario/fuso'
import { mesBr } from '../../calendario/textos'
import { formatarCpf } from '../../texto/documento'
import { ProvedorDeAvisos } from '../avisos/toasts'
import { Janela } from '../janelas/Janela'
import { Botao } from '../pagina/Botao'
import { SeletorPessoa } from '../pessoas/SeletorPessoa'
import { CampoData } from './CampoData'
import { CampoDinheiro } from './CampoDinheiro'
import { CampoForm, GrupoForm } from './CampoForm'
import { CampoHora } from './CampoHora'
import { CampoPercentual } from './CampoPercentual'
import { CampoTexto } from './CampoTexto'
import { DesdeQuando } from './DesdeQuando'
import { mascararData, validarNascimento } from './dataDigitada'
import { secaoAtiva } from './FormularioEmJanela'
import { LinhaDeMarcar } from './linhas'
import { lerOpcoes, type Opcao, ordenarOpcoesNoGrupo } from './opcoes'
import { desdeQuandoAoAbrir, erroDoDesdeQuando, type RespostaDesdeQuando } from './respostaDesdeQuando'
import { Selecao } from './Selecao'
import { useErrosDoFormulario } from './useErrosDoFormulario'

// Many tests query the whole document, sometimes by role alone, so a tree left mounted would give
// the next one duplicate matches. Restoring the globals undoes the `CSS` stub of the calendar
// tests, which would otherwise decide how the calendar behaves in later ones.
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

/**
 * Keeps the year and month of today's ISO date: "2024-03-15" becomes "2024-03". It is computed at
 * each call because the tests that use it depend on the real clock.
 */
const mesAtual = () => hoje().slice(0, 7)

// In "5/3/2024" only numbers followed by a non-digit are padded, so 5 and 3 become 05 and 03 while
// the year is left alone. The ISO form is recognised first and just reordered; "abc" leaves no
// digits, and the empty parts are dropped along with their bars.
test.each([
  ['15', '15'],
  ['1503', '15/03'],
  ['15032024', '15/03/2024'],
  ['5/3/2024', '05/03/2024'],
  ['2024-03-15', '15/03/2024'],
  ['abc', ''],
])('"%s" digitado na data aparece como "%s"', (digitado, texto) => expect(mascararData(digitado)).toBe(texto))

// Today is fixed at 2024-03-01. Age is the difference between years only: 2024 - 2008 = 16 passes
// even with the birthday still to come, 2024 - 2009 = 15 does not, and 2024 - 1923 = 101 is above
// the limit. The future is checked before the age, otherwise 02/03/2024 would be refused as under
// 16.
test.each([
  ['vazia', '', null],
  ['incompleta', '25/12', 'Faltam números — escreva dia, mês e ano (ex.: 25/12/1981).'],
  ['impossível', '31/02/1990', 'Esta data não existe no calendário — confira o dia e o mês.'],
  ['futura', '02/03/2024', 'A data de nascimento não pode ser no futuro.'],
  ['de 101 anos', '31/12/1923', 'Mais de 100 anos? Confira o ano.'],
  ['de quem faz 16 só em dezembro', '31/12/2008', null],
  ['de 15 anos', '01/01/2009', 'Menor de 16 anos não pode ser cadastrado.'],
])('data de nascimento %s', (_, texto, erro) => expect(validarNascimento(texto, '2024-03-01')).toBe(erro))

/**
 * Holds the value as a real screen would, so what the field reports comes back to it as `value`.
 * The button changes the day without going through `aoMudar`, which stands for a change coming
 * from outside the field.
 */
function Data({ aoMudar }: { aoMudar: (dia: string) => void }) {
  const [dia, setDia] = useState('2024-02-28')
  const mudar = (novo: string) => {
    setDia(novo)
    aoMudar(novo)
  }
  return (
    <>
      <CampoForm label="Início">
        <CampoData value={dia} aoMudar={mudar} />
      </CampoForm>
      <button type="button" onClick={() => setDia('2024-12-25')}>
        Natal
      </button>
    </>
  )
}

test('a data só chega à tela quando existe, e o texto acompanha um valor novo', () => {
  const aoMudar = vi.fn()
  render(<Data aoMudar={aoMudar} />)
  const campo = screen.getByLabelText<HTMLInputElement>('Início')
  const digitar = (value: string) => fireEvent.change(campo, { target: { value } })
  expect(campo.value).toBe('28/02/2024')

  // Three digits are still an unfinished date: the text stays as typed and no alert interrupts the
  // person. The alert below appears only once all eight digits are there and the day turns out not
  // to exist.
  digitar('31/0')
  expect(campo.value).toBe('31/0')
  expect(screen.queryByRole('alert')).toBeNull()
  digitar('31022024')
  expect(screen.getByRole('alert').textContent).toBe('Esta data não existe — confira o dia e o mês.')
  digitar('29022024')
  // The two empty strings come from the unfinished "31/0" and from 31 February. The 29th gets
  // through because 2024 is a leap year.
  expect(aoMudar.mock.calls.flat()).toEqual(['', '', '2024-02-29'])

  fireEvent.click(screen.getByText('Natal'))
  expect(campo.value).toBe('25/12/2024')
})

function Hora() {
  const [hora, setHora] = useState('07:30')
  return <CampoHora aria-label="Hora" value={hora} aoMudar={setHora} />
}

test('trocar só o dia, ou só a hora, não mexe no resto do que está escrito', () => {
  const aoMudar = vi.fn()
  render(<Data aoMudar={aoMudar} />)
  render(<Hora />)
  // The caret goes in the same event as the text, because `mascararAoDigitar` skips the mask only
  // when the caret is before the end and the text still has its separators.
  const digitar = (campo: HTMLInputElement, value: string, selectionStart: number) => {
    fireEvent.change(campo, { target: { value, selectionStart, selectionEnd: selectionStart } })
    return campo.value
  }

  const dia = screen.getByLabelText<HTMLInputElement>('Início')
  // With the caret at 1 of 9 characters, the text is kept as written. Masking here would give
  // "01/02/2024" and put a zero in front of the person who is about to type the 6 of "16".
  expect(digitar(dia, '1/02/2024', 1)).toBe('1/02/2024')
  expect(digitar(dia, '16/02/2024', 2)).toBe('16/02/2024')
  expect(digitar(dia, '5/02/2024', 1)).toBe('5/02/2024')
  fireEvent.blur(dia)
  expect(dia.value).toBe('05/02/2024')
  // A day with one digit is not a complete date, so "1/02/2024" and "5/02/2024" each report an
  // empty value. Leaving the field pads the 5, and only then is 2024-02-05 reported.
  expect(aoMudar.mock.calls.flat()).toEqual(['', '2024-02-16', '', '2024-02-05'])

  const hora = screen.getByLabelText<HTMLInputElement>('Hora')
  // The same rule for the hour: masked, "0:30" would become "00:30" before the 8 of "08:30" could
  // be typed.
  expect(digitar(hora, '0:30', 1)).toBe('0:30')
  expect(digitar(hora, '08:30', 2)).toBe('08:30')
  expect(digitar(hora, '9:30', 1)).toBe('9:30')
  fireEvent.blur(hora)
  expect(hora.value).toBe('09:30')
})

/**
 * Both fields get back a text rewritten by formatting at each change, which is what could throw
 * the caret to the end.
 */
function CpfEValor() {
  const [cpf, setCpf] = useState('123.456.789-09')
  const [centavos, setCentavos] = useState(123_456)
  return (
    <>
      <CampoTexto aria-label="CPF" value={cpf} aoMudar={texto => setCpf(formatarCpf(texto))} />
      <CampoDinheiro aria-label="Valor" valueCents={centavos} aoMudar={setCentavos} />
    </>
  )
}

// The caret is expected after the same number of digits as before, not at the same index. In
// "123.4956.789-0" position 6 has five digits before it (12349); in "123.495.678-90" the fifth
// digit also ends at 6. In "1.34,56" position 2 has one digit before it, so in "134,56" the caret
// goes to 1.
test.each([
  ['CPF', '123.56.789-09', 4, '123.567.890-9', 3],
  ['CPF', '123.4956.789-0', 6, '123.495.678-90', 6],
  ['Valor', '1.34,56', 2, '134,56', 1],
])('em %s, quem corrige o meio ("%s") continua no meio', async (rotulo, value, selectionStart, refeito, lugar) => {
  render(<CpfEValor />)
  const campo = screen.getByLabelText<HTMLInputElement>(rotulo)
  fireEvent.change(campo, { target: { value, selectionStart, selectionEnd: selectionStart } })
  // Lets pending microtasks run before reading the caret, so the check sees where it finally
  // rests.
  await Promise.resolve()
  expect([campo.value, campo.selectionStart]).toEqual([refeito, lugar])
})

/**
 * Birth date and hour start with values the fields would refuse if typed: more than 100 years ago,
 * and "7h". They stay untouched in the rows about other fields, where saving must still work.
 */
function JanelaComDatas({ aoSalvar }: { aoSalvar: () => void }) {
  const [form, setForm] = useState({ dia: '2024-02-28', nascimento: '1890-01-01', hora: '7h' })
  return (
    <Janela open aoFechar={() => {}} title="Exame" footer={<Botao onClick={aoSalvar}>Salvar</Botao>}>
      <CampoForm label="Dia">
        <CampoData value={form.dia} aoMudar={dia => setForm({ ...form, dia })} />
      </CampoForm>
      <CampoForm label="Nascimento">
        <CampoData nascimento value={form.nascimento} aoMudar={nascimento => setForm({ ...form, nascimento })} />
      </CampoForm>
      <CampoForm label="Hora">
        <CampoHora value={form.hora} aoMudar={hora => setForm({ ...form, hora })} />
      </CampoForm>
    </Janela>
  )
}

// Each row gives a text that must block saving and one that must release it. "15/03/27" has six
// digits, so it is incomplete and not read as 2027. The empty text in the second row shows that
// clearing a date is a valid answer, unlike leaving an impossible one. "073" lacks a digit, and
// "0730" completes the hour.
test.each([
  ['Dia', '15/03/27', 'Faltam números', '15/03/2027'],
  ['Dia', '31/02/2024', 'Esta data não existe', ''],
  ['Nascimento', '01/01/2999', 'não pode ser no futuro', '01/01/1990'],
  ['Hora', '073', 'Escreva a hora', '0730'],
])('com %s "%s" a janela não salva; o que veio torto do banco não a segura', (rotulo, errado, aviso, certo) => {
  const aoSalvar = vi.fn()
  render(<JanelaComDatas aoSalvar={aoSalvar} />)
  const campo = screen.getByLabelText(rotulo)
  const salvarCom = (value: string) => {
    fireEvent.change(campo, { target: { value } })
    fireEvent.click(screen.getByText('Salvar'))
  }
  salvarCom(errado)
  expect(aoSalvar).not.toHaveBeenCalled()
  // The refused click also takes the person to the field at fault, and the reason must be readable
  // on the screen, not only signalled by the focus.
  expect(document.activeElement).toBe(campo)
  screen.getByText(new RegExp(aviso))
  salvarCom(certo)
  // Once in total: the first click, with the wrong text, must not have counted.
  expect(aoSalvar).toHaveBeenCalledOnce()
})

function Pedido({ aoSalvar }: { aoSalvar: () => Promise<void> }) {
  const [form, setForm] = useState({ oQue: '', cargo: '', dias: false })
  const [salvando, setSalvando] = useState(false)
  // `dias` comes first here but last on the screen, on purpose: it separates what follows the
  // order of the rules from what follows the order of the fields. A filled field yields `false`,
  // which counts as no error.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    dias: !form.dias && 'Marque um dia.',
    oQue: !form.oQue && 'Diga o que pede.',
    cargo: !form.cargo && 'Escolha o cargo.',
  }))
  async function salvar() {
    // A truthy answer means there are errors, and it must come before `setSalvando`, or a refused
    // attempt would leave the button disabled with nothing to enable it again.
    if (cobrarErros()) return
    setSalvando(true)
    await aoSalvar()
    setSalvando(false)
  }
  const botao = (
    <Botao disabled={salvando} onClick={salvar}>
      Salvar
    </Botao>
  )
  return (
    <Janela open aoFechar={() => {}} title="Pedido" footer={botao}>
      <CampoForm label="O quê" ajuda="Em poucas palavras." error={erros.oQue}>
        <CampoTexto value={form.oQue} aoMudar={oQue => setForm({ ...form, oQue })} />
      </CampoForm>
      <CampoForm label="Cargo" error={erros.cargo}>
        <Selecao value={form.cargo} aoEscolher={cargo => setForm({ ...form, cargo })}>
          <option>Porteiro</option>
        </Selecao>
      </CampoForm>
      <GrupoForm label="Dias" error={erros.dias}>
        <LinhaDeMarcar checked={form.dias} aoMudar={dias => setForm({ ...form, dias })}>
          Segunda
        </LinhaDeMarcar>
      </GrupoForm>
    </Janela>
  )
}

test('quem salva com erros os vê em cada campo, e continua do primeiro; ao salvar, o botão fica com o foco', async () => {
  // The promise's `resolve` is kept outside it, so the save stays pending until the test calls
  // `terminar`.
  let terminar = () => {}
  const aoSalvar = vi.fn(() => new Promise<void>(resolve => (terminar = resolve)))
  render(
    <ProvedorDeAvisos>
      <CampoForm label="De outra tela" error="Isto já estava errado.">
        <CampoTexto />
      </CampoForm>
      <Pedido aoSalvar={aoSalvar} />
    </ProvedorDeAvisos>,
  )
  const frases = () => screen.getAllByRole('alert').map(alerta => alerta.textContent)
  const salvar = screen.getByText('Salvar')
  const deOutraTela = 'Isto já estava errado.'
  // The form already has three errors at this point, but none is shown before someone tries to
  // save.
  expect(frases()).toEqual([deOutraTela])

  fireEvent.click(salvar)
  // "Marque um dia." appears twice because one of the alerts is not tied to the group: it is still
  // there further on, after Segunda has been marked. It carries the first phrase in the order of
  // the rules.
  expect(frases()).toEqual([deOutraTela, 'Diga o que pede.', 'Escolha o cargo.', 'Marque um dia.', 'Marque um dia.'])
  // The focus follows the screen, so it goes to the first field of the window and not to `dias`.
  // The field outside the window also shows an error, and comes earlier in the document, but must
  // not attract the focus.
  expect(document.activeElement).toBe(screen.getByLabelText('O quê'))

  fireEvent.change(screen.getByLabelText('O quê'), { target: { value: 'Uniforme' } })
  fireEvent.click(screen.getByLabelText('Segunda'))
  // The phrases of corrected fields leave without another attempt to save.
  expect(frases()).toEqual([deOutraTela, 'Escolha o cargo.', 'Marque um dia.'])
  // `fireEvent.click` only dispatches the event and does not move the focus as a real click can,
  // so the test places it on the button first.
  salvar.focus()
  fireEvent.click(salvar)
  expect(document.activeElement).toBe(screen.getByLabelText('Cargo'))
  expect(aoSalvar).not.toHaveBeenCalled()

  // The focused element is the Cargo selection, where the refused save left the person; clicking
  // it opens the list with its single option.
  fireEvent.click(document.activeElement!)
  fireEvent.click(screen.getByRole('option'))
  salvar.focus()
  fireEvent.click(salvar)
  // The second click arrives while the first save is still pending and must not start another.
  fireEvent.click(salvar)
  expect(aoSalvar).toHaveBeenCalledOnce()
  // The button says it is disabled through `aria-disabled` and keeps the focus, so keyboard users
  // do not lose their place during the save.
  expect([salvar.getAttribute('aria-disabled'), document.activeElement]).toEqual(['true', salvar])
  terminar()
  // `setSalvando(false)` runs only after the awaited promise continues, so the button is not
  // enabled again right after `terminar`.
  await vi.waitFor(() => expect(salvar.getAttribute('aria-disabled')).toBeNull())
})

// `seMostra` decides both cases. The field is reported as not visible, so what counts is having an
// ancestor with `data-abre-ao-cobrar`: with it, the field can be revealed and blocks the save (0
// calls); without it, the field is ignored and the save goes ahead (1 call).
test.each([
  ['numa aba que se mostra', { 'data-abre-ao-cobrar': true }, 0],
  ['noutra aba, que se salva à parte', {}, 1],
])('uma hora pela metade, escondida %s', (_, aba, salvou) => {
  const salvar = vi.fn()
  render(
    <>
      <div {...aba}>
        <CampoHora aria-label="Entrada" recusada value="07:00" aoMudar={vi.fn()} />
      </div>
      <Botao onClick={salvar}>Salvar</Botao>
    </>,
  )
  // Replaced on the element itself to simulate a hidden tab without depending on layout or styles.
  screen.getByRole('textbox').checkVisibility = () => false
  fireEvent.click(screen.getByRole('button'))
  expect(salvar).toHaveBeenCalledTimes(salvou)
})

test('quem fecha o calendário pelo teclado continua do botão dele', () => {
  render(<Data aoMudar={() => {}} />)
  const botao = screen.getByRole('button', { name: 'Escolher no calendário' })
  fireEvent.click(botao)
  expect(document.activeElement).toBe(screen.getByLabelText('Calendário'))
  fireEvent.keyDown(document.activeElement!, { key: 'Escape' })
  expect(screen.queryByLabelText('Calendário')).toBeNull()
  expect(document.activeElement).toBe(botao)
})

// In the last row the wheel ends on 2024-02-28, the day `Data` starts with, so there is nothing to
// report even though another day was passed on the way.
test.each([
  ['ao largar a roda', () => fireEvent.blur(screen.getByLabelText('Calendário')), '2024-02-20', ['2024-02-20']],
  ['ao tocar fora', () => fireEvent.pointerDown(document.body), '2024-02-20', ['2024-02-20']],
  ['e a roda voltou ao dia que lá estava', () => fireEvent.pointerDown(document.body), '2024-02-28', []],
])('num iPhone o dia da roda só se diz quando o calendário fecha: %s', (_, fechar, escolhido, ditos) => {
  // Answers yes only to `-webkit-touch-callout`, a property that Safari on iOS supports, so the
  // component takes the path of the wheel.
  vi.stubGlobal('CSS', { supports: (propriedade: string) => propriedade === '-webkit-touch-callout' })
  const aoMudar = vi.fn()
  render(<Data aoMudar={aoMudar} />)
  fireEvent.click(screen.getByRole('button', { name: 'Escolher no calendário' }))
  // The wheel fires a change for each day it stops at. Today comes first as a passing value, and
  // reporting it would save a day nobody chose.
  for (const value of [hoje(), escolhido]) fireEvent.change(screen.getByLabelText('Calendário'), { target: { value } })
  expect(aoMudar).not.toHaveBeenCalled()
  fechar()
  expect(screen.queryByLabelText('Calendário')).toBeNull()
  expect(aoMudar.mock.calls.flat()).toEqual(ditos)
})

test('nos outros aparelhos, o clique num dia escolhe-o e fecha o calendário', () => {
  // With no support for the iOS property, a change in the calendar is taken as the final choice:
  // it is reported at once, with no blur or outside touch.
  vi.stubGlobal('CSS', { supports: () => false })
  const aoMudar = vi.fn()
  render(<Data aoMudar={aoMudar} />)
  fireEvent.click(screen.getByRole('button', { name: 'Escolher no calendário' }))
  fireEvent.change(screen.getByLabelText('Calendário'), { target: { value: '2024-02-20' } })
  expect(screen.queryByLabelText('Calendário')).toBeNull()
  expect(aoMudar.mock.calls.flat()).toEqual(['2024-02-20'])
})

function Salario() {
  const [centavos, setCentavos] = useState(0)
  return <CampoDinheiro aria-label="Salário" valueCents={centavos} aoMudar={setCentavos} />
}

test('o dinheiro entra pela direita; um valor colado entra inteiro', () => {
  render(<Salario />)
  const campo = screen.getByLabelText<HTMLInputElement>('Salário')
  expect([campo.value, campo.placeholder]).toEqual(['', '0,00'])
  // The digits are read as cents, so 5 is 0,05. Typing after that gives "0,05123456", whose digits
  // make 5123456 cents, or 51.234,56. When only zeros are left the amount is 0, and the field goes
  // back to showing its placeholder.
  fireEvent.change(campo, { target: { value: '5' } })
  expect(campo.value).toBe('0,05')
  fireEvent.change(campo, { target: { value: '0,05123456' } })
  expect(campo.value).toBe('51.234,56')
  fireEvent.change(campo, { target: { value: '0,0' } })
  expect(campo.value).toBe('')
  // Pasted text is read as an amount and not as a run of digits, which would turn 1500 into 15,00.
  fireEvent.paste(campo, { clipboardData: { getData: () => 'R$ 1.500' } })
  expect(campo.value).toBe('1.500,00')
})

/**
 * Here `null` means no answer and 0 is an answer, so the state must keep them apart.
 */
function Lido() {
  const [centavos, setCentavos] = useState<number | null>(null)
  return (
    <CampoDinheiro aria-label="Lido" valueCents={centavos} aoMudar={setCentavos} aoApagar={() => setCentavos(null)} />
  )
}

test('onde zero é uma resposta, o que se digita fica à vista, e só apagar o tira', () => {
  render(<Lido />)
  const campo = screen.getByLabelText<HTMLInputElement>('Lido')
  // `inputType` has to be sent because the texts are not enough to tell the cases apart: "0" typed
  // and "0,0" left by a backspace are both zero, but the first must stay visible and the second
  // clears the field.
  const digitar = (value: string, inputType: string) => fireEvent.input(campo, { target: { value }, inputType })
  expect(campo.value).toBe('')
  digitar('0', 'insertText')
  expect(campo.value).toBe('0,00')
  digitar('0,0', 'deleteContentBackward')
  expect(campo.value).toBe('')
})

test('o rótulo aponta para o campo, e o erro se junta ao que já o descrevia', () => {
  const { rerender } = render(
    <CampoForm label="CPF" hint="Só números">
      <CampoTexto />
    </CampoForm>,
  )
  // No id was given, so finding the input by its label shows that `CampoForm` links the two by
  // itself.
  expect(screen.getByLabelText('CPF').tagName).toBe('INPUT')
  rerender(
    <CampoForm label="CPF" hint="Só números" error="CPF repetido">
      <CampoTexto id="cpf" aria-describedby="nota" />
    </CampoForm>,
  )
  const campo = screen.getByLabelText('CPF')
  const erro = screen.getByRole('alert')
  // An id given to the control is kept, and the label follows it. The description the control
  // already had comes before the error, and the error takes the place of the hint.
  expect(campo.id).toBe('cpf')
  expect(campo.getAttribute('aria-describedby')).toBe(`nota ${erro.id}`)
  expect(campo.getAttribute('aria-invalid')).toBe('true')
  expect(screen.queryByText('Só números')).toBeNull()
})

/**
 * Resolves the ids in the order they are listed, which is the order a screen reader follows, and
 * joins their texts.
 */
const descricao = (campo: HTMLElement) =>
  (campo.getAttribute('aria-describedby') ?? '')
    .split(' ')
    .map(id => document.getElementById(id)?.textContent)
    .join(' ')

test.each([
  ['um texto', <CampoTexto key="1" />],
  ['uma data', <CampoData key="1" />],
  ['uma hora', <CampoHora key="1" aoMudar={vi.fn()} />],
  ['um valor', <CampoDinheiro key="1" valueCents={0} aoMudar={vi.fn()} />],
  ['uma porcentagem', <CampoPercentual key="1" value={0} aoMudar={vi.fn()} />],
  ['uma escolha', <Selecao key="1" opcoes={['A']} />],
  ['uma pessoa', <SeletorPessoa key="1" opcoes={[]} valor="" aoMudar={vi.fn()} />],
])('quem chega a %s ouve que é obrigatório, e a frase do campo', (_, controle) => {
  const ver = (error?: string) => (
    <CampoForm label="Pagamento" required hint="Sai no contracheque." error={error}>
      {controle}
    </CampoForm>
  )
  const { rerender } = render(ver())
  // Only the start of the label is matched, since a required field may add a mark after its name.
  const campo = screen.getByLabelText(/^Pagamento/)
  expect(campo.getAttribute('aria-required')).toBe('true')
  // Accepts both a missing attribute and "false", as the controls may differ in this.
  expect(campo.getAttribute('aria-invalid')).not.toBe('true')
  expect(descricao(campo)).toBe('Sai no contracheque.')
  rerender(ver('Falta este.'))
  expect([campo.getAttribute('aria-invalid'), descricao(campo)]).toEqual(['true', 'Falta este.'])
})

test('o aviso de uma data que não existe ouve-se antes da frase do campo', () => {
  render(
    <CampoForm label="Pagamento" hint="Sai no contracheque.">
      <CampoData />
    </CampoForm>,
  )
  const campo = screen.getByLabelText('Pagamento')
  fireEvent.change(campo, { target: { value: '31022024' } })
  expect(descricao(campo)).toMatch(/^Esta data não existe.* Sai no contracheque\.$/)
})

const opcao = (rotulo: string, valor = rotulo, grupo?: string): Opcao => ({ rotulo, valor, grupo, desativada: false })
const rotulos = (opcoes: Opcao[]) => opcoes.map(({ rotulo }) => rotulo)

test('só muda de lugar a opção que pode, e dentro do seu grupo', () => {
  expect(
    rotulos(ordenarOpcoesNoGrupo([opcao('Todos', ''), opcao('Posto 10'), opcao('+ Novo'), opcao('Posto 2')])),
  ).toEqual(['Todos', 'Posto 2', '+ Novo', 'Posto 10'])
  // Group B holds places 1 and 3 and group A places 2 and 4. Each is sorted within its own places,
  // giving c, a, d, b.
  expect(
    rotulos(
      ordenarOpcoesNoGrupo([opcao('d', 'd', 'B'), opcao('b', 'b', 'A'), opcao('c', 'c', 'B'), opcao('a', 'a', 'A')]),
    ),
  ).toEqual(['c', 'a', 'd', 'b'])
  expect(rotulos(ordenarOpcoesNoGrupo([opcao('z'), opcao('b'), opcao('a')], ({ valor }) => valor !== 'z'))).toEqual([
    'z',
    'a',
    'b',
  ])
})

test('as opções são lidas como num <select>', () => {
  const numero = 7
  // The numeric value becomes text, the pieces of the label are joined with repeated spaces
  // reduced to one, an option without a value uses its label, and a disabled group disables its
  // options. The paragraph is skipped.
  expect(
    lerOpcoes(
      <>
        <option value={numero}>
          Posto {numero}
          {'  '}centro
        </option>
        <optgroup label="Fechados" disabled>
          <option>Feira</option>
        </optgroup>
        <p>nada</p>
      </>,
    ),
  ).toEqual([
    { valor: '7', rotulo: 'Posto 7 centro', grupo: undefined, desativada: false },
    { valor: 'Feira', rotulo: 'Feira', grupo: 'Fechados', desativada: true },
  ])
})

test('uma seleção ainda sem cadastros diz onde se faz o primeiro', async () => {
  const comUmCliente = [{ id: 'a', nome: 'Aurora' }]
  const ver = (opcoes: typeof comUmCliente) => (
    <Selecao value="" vazio="Escolha o cliente" semOpcoes="Cadastre-o em Clientes." opcoes={opcoes} />
  )
  const { rerender } = render(ver([]))
  fireEvent.click(screen.getByRole('combobox'))
  expect(screen.getByText('Cadastre-o em Clientes.')).toBeTruthy()
  // The list stays open while the client arrives, so the message has to leave without reopening
  // it.
  rerender(ver(comUmCliente))
  expect(screen.queryByText('Cadastre-o em Clientes.')).toBeNull()
})

// The same choice in each accepted shape. In the last row the record has both an `id` and a
// `valor` of 1200, and the `id` must win, since `valor` there is just a field of the record.
test.each([
  ['registros', [{ id: 'dia', nome: 'Diurno' }], 'Diurno'],
  ['textos', ['dia'], 'dia'],
  ['rótulos', { dia: 'Diurno' }, 'Diurno'],
  ['uma tabela', { dia: { rotulo: 'Diurno', horas: 12 } }, 'Diurno'],
  ['valores com rótulo', [{ valor: 'dia', rotulo: 'Diurno' }], 'Diurno'],
  ['registros que têm um valor', [{ id: 'dia', nome: 'Diurno', valor: 1200 }], 'Diurno'],
] as const)('a seleção oferece %s depois do vazio, e entrega só o valor', (_, opcoes, rotulo) => {
  const aoEscolher = vi.fn()
  render(<Selecao value="noite" vazio="Sem turno" opcoes={opcoes} aoEscolher={aoEscolher} />)
  fireEvent.click(screen.getByRole('combobox'))
  expect(screen.getAllByRole('option').map(({ textContent }) => textContent)).toEqual(['Sem turno', rotulo])
  fireEvent.click(screen.getByText(rotulo))
  // Comparing the whole list of calls also checks that there was one call, with no extra argument.
  expect(aoEscolher.mock.calls).toEqual([['dia']])
})

function Cargos({ buscar, aoMudar }: { buscar: boolean; aoMudar?: (valor: string) => void }) {
  const [cargo, setCargo] = useState('porteiro')
  return (
    <CampoForm label="Cargo">
      <Selecao
        buscar={buscar}
        value={cargo}
        aoEscolher={valor => {
          setCargo(valor)
          aoMudar?.(valor)
        }}
      >
        <option value="porteiro">Porteiro</option>
        <option value="vigilante">Vigilante</option>
        <option value="lider">Vigilante líder</option>
      </Selecao>
    </CampoForm>
  )
}

/**
 * The focus does not move to the options: the focused element names the highlighted one through
 * `aria-activedescendant`.
 */
const marcada = () =>
  document.getElementById(document.activeElement?.getAttribute('aria-activedescendant') ?? '')?.textContent
/**
 * Sends the key to whatever has the focus, so the same helper serves the closed field and the
 * search box.
 */
const teclar = (key: string) => fireEvent.keyDown(document.activeElement!, { key })

test('a seleção anda pelas setas sem passar das pontas, e o Enter escolhe', () => {
  const aoMudar = vi.fn()
  render(<Cargos buscar={false} aoMudar={aoMudar} />)
  screen.getByLabelText('Cargo').focus()
  // Without search, a letter must not open the list.
  teclar('v')
  expect(screen.queryByRole('listbox')).toBeNull()

  // The first arrow opens the list at the current value instead of moving past it.
  teclar('ArrowDown')
  expect(marcada()).toBe('Porteiro')
  teclar('ArrowUp')
  expect(marcada()).toBe('Porteiro')
  // Five presses with only two options below, to show that the highlight stops at the last and
  // does not go round.
  for (let i = 0; i < 5; i++) teclar('ArrowDown')
  expect(marcada()).toBe('Vigilante líder')
  teclar('Enter')
  expect(aoMudar.mock.calls).toEqual([['lider']])
  expect(screen.getByLabelText('Cargo').textContent).toBe('Vigilante líder')
})

test('com busca, uma letra já abre a lista filtrada; o Tab segue do campo', () => {
  render(<Cargos buscar />)
  const campo = screen.getByLabelText('Cargo')
  campo.focus()
  teclar('l')
  const busca = screen.getByLabelText<HTMLInputElement>('Buscar na lista')
  expect([document.activeElement, busca.value]).toEqual([busca, 'l'])
  // Matches "Vigilante líder" despite the capitals, the missing accent, the reversed order and the
  // incomplete word.
  fireEvent.change(busca, { target: { value: 'LIDER vig' } })
  expect(screen.getAllByRole('option').map(item => item.textContent)).toEqual(['Vigilante líder'])

  // The event is created by hand so that `defaultPrevented` can be read afterwards. The list
  // closes and returns the focus to the field, and the browser's own Tab then moves on from there.
  const tab = createEvent.keyDown(busca, { key: 'Tab' })
  fireEvent(busca, tab)
  expect(tab.defaultPrevented).toBe(false)
  expect(screen.queryByRole('listbox')).toBeNull()
  expect(document.activeElement).toBe(campo)
})

// The numbers are the top of each section. A section counts as active slightly before reaching the
// very top, as b does at 72. In the last row 1197 + 600 = 1797 of 1800 is close enough to the end
// for c to win, although its top is still at 300.
test.each([
  ['no começo', { a: 16, b: 500, c: 900 }, 0, 'a'],
  ['com a segunda no alto', { a: -480, b: 72, c: 500 }, 480, 'b'],
  ['no fim, mesmo com a última embaixo', { a: -900, b: -400, c: 300 }, 1197, 'c'],
])('a seção ativa %s', (_, topos: Record<string, number>, scrollTop, ativa) =>
  expect(secaoAtiva(['a', 'b', 'c'], id => topos[id], { scrollTop, scrollHeight: 1800, clientHeight: 600 })).toBe(
    ativa,
  ),
)

/**
 * Shows the answer as text in an `output`, whose role is `status`: `null`, for not answered, reads
 * "null", while an empty string reads as nothing.
 */
function Pergunta({ abre, porMes = false }: { abre: RespostaDesdeQuando; porMes?: boolean }) {
  const [valor, setValor] = useState(abre)
  return (
    <>
      <DesdeQuando valor={valor} aoMudar={setValor} valia="R$ 6,00" porMes={porMes} />
      <output>{String(valor)}</output>
    </>
  )
}

test('desde quando: nada vem marcado; a data marca a mudança, a correção a apaga, e cada uma diz o que faz', () => {
  render(<Pergunta abre={null} />)
  const [mudou, sempre] = screen.getAllByRole<HTMLInputElement>('radio')
  const resposta = () => screen.getByRole('status').textContent
  expect([mudou!.checked, sempre!.checked]).toEqual([false, false])

  // Filling in the date is enough to mark its radio, and the old value is said to hold until the
  // day before: 30/11 for a change on 01/12.
  fireEvent.change(screen.getByRole('textbox', { name: 'Mudou a partir de' }), { target: { value: '01/12/2026' } })
  expect([mudou!.checked, resposta()]).toEqual([true, '2026-12-01'])
  screen.getByText('Até 30/11/2026 continua valendo: R$ 6,00.')

  fireEvent.click(sempre!)
  expect(resposta()).toBe('sempre')
  screen.getByText('Os meses ainda abertos passam a ser contados assim; os fechados não mudam.')
  fireEvent.click(mudou!)
  // Going back to the change starts with an empty date; the one typed earlier was replaced by
  // "sempre".
  expect([mudou!.checked, resposta()]).toEqual([true, ''])
})

test('por mês, a resposta é o dia 1º dele', () => {
  render(<Pergunta abre={null} porMes />)
  fireEvent.click(screen.getByRole('combobox'))
  fireEvent.click(screen.getByRole('option', { name: mesBr(mesAtual()) }))
  expect(screen.getByRole('status').textContent).toBe(`${mesAtual()}-01`)
})

test('só passa quem respondeu; de quem chegou este mês, já vem que sempre foi assim', () => {
  // An empty string means the change was marked without a date, and `null` that nothing was
  // marked; both are errors.
  expect(['sempre', '2026-12-01', '', null].map(valor => !erroDoDesdeQuando(valor))).toEqual([true, true, false, false])
  // A start within the current month gives "sempre", whether it comes as a day or as a full
  // instant. An older or absent one leaves the question open.
  expect([`${mesAtual()}-01`, Instante.agora(), '2020-01-01', undefined].map(desdeQuandoAoAbrir)).toEqual([
    'sempre',
    'sempre',
    null,
    null,
  ])
})
