// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { useState } from 'react'
import { MemoryRouter } from 'react-router'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { Aviso } from '../avisos/Aviso'
import { Janela } from '../janelas/Janela'
import { AntesDaLista } from './AntesDaLista'
import { BuscaComSugestoes } from './BuscaComSugestoes'
import { CaixaDeBusca } from './CaixaDeBusca'
import { type Coluna, DataTable } from './DataTable'
import { FiltrosDaLista, textoDaContagem } from './filtros'
import { PeriodoRapido } from './PeriodoRapido'
import { Segmentos } from './Segmentos'

// Unmounts what the test rendered; left in the document, it would answer the `screen` queries of
// the next test.
afterEach(cleanup)

/**
 * "ana" fits both names, "souza" fits one, and "20" is found only in a `detalhe`, so the searches
 * below also cover the secondary text.
 */
const ITENS = [
  { id: '1', nome: 'Ana Lima', detalhe: 'mat. 10' },
  { id: '2', nome: 'Ana Souza', detalhe: 'mat. 20' },
]

/**
 * The search box gets its text from outside, so this wrapper keeps it in state. The surrounding
 * div hears the keys that bubble out of the box, which is how a test knows whether a key press was
 * stopped inside.
 */
function TelaDeBusca({ aoEscolher, aoTeclar }: { aoEscolher?: (item: { id: string }) => void; aoTeclar?: () => void }) {
  const [texto, setTexto] = useState('')
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: faz o papel da janela em volta.
    <div onKeyDown={aoTeclar}>
      <BuscaComSugestoes valor={texto} aoMudar={setTexto} itens={ITENS} aoEscolher={aoEscolher} />
    </div>
  )
}

describe('BuscaComSugestoes', () => {
  test('as setas andam, Enter escolhe e a lista fecha', () => {
    const aoEscolher = vi.fn()
    render(<TelaDeBusca aoEscolher={aoEscolher} />)
    const campo = screen.getByRole('combobox', { name: 'Buscar' })
    fireEvent.change(campo, { target: { value: 'ana' } })
    expect(campo.getAttribute('aria-expanded')).toBe('true')
    fireEvent.keyDown(campo, { key: 'ArrowDown' })
    fireEvent.keyDown(campo, { key: 'ArrowDown' })
    fireEvent.keyDown(campo, { key: 'Enter' })
    // Both names match "ana", so two presses of the down arrow must end on the second suggestion.
    // The callback gets the item itself, not its text.
    expect(aoEscolher).toHaveBeenCalledExactlyOnceWith(ITENS[1])
    expect(screen.queryByRole('listbox')).toBeNull()
  })

  test('Escape fecha a lista sem chegar à janela; sem lista, chega', () => {
    const aoTeclar = vi.fn()
    render(<TelaDeBusca aoTeclar={aoTeclar} />)
    const campo = screen.getByRole('combobox')
    fireEvent.change(campo, { target: { value: '20' } })
    fireEvent.keyDown(campo, { key: 'Escape' })
    expect(screen.queryByRole('listbox')).toBeNull()
    // The first Escape is used up by the open list. If it bubbled, a window around the search box
    // would close together with the suggestions.
    expect(aoTeclar).not.toHaveBeenCalled()
    fireEvent.keyDown(campo, { key: 'Escape' })
    expect(aoTeclar).toHaveBeenCalledOnce()
  })

  test('sem quem escolha, o nome vai para o campo', () => {
    render(<TelaDeBusca />)
    const campo = screen.getByRole<HTMLInputElement>('combobox')
    fireEvent.change(campo, { target: { value: 'souza' } })
    // `getByRole` fails on more than one match, so this line also proves that "souza" left a
    // single suggestion.
    fireEvent.click(screen.getByRole('option'))
    expect(campo.value).toBe('Ana Souza')
    fireEvent.click(screen.getByRole('button', { name: 'Limpar a busca' }))
    expect(campo.value).toBe('')
  })
})

describe('FiltrosDaLista', () => {
  // Each case below spreads this and overrides what it needs: the first lowers the total to 1, the
  // others keep 5.
  const base = { total: 5, filtrado: false, nomeDoItem: ['posto', 'postos'] as const }
  // The noun agrees with a different number in each form. Without `deOnde` it follows the total: 1
  // shown of 5 gives "5 postos". With `deOnde` it follows the amount shown, "1 posto", and the
  // total stands bare before "do mês". That form also leaves out the "(filtrado)" ending.
  test.each([
    [{ ...base, mostrando: 1, total: 1 }, 'Mostrando 1 de 1 posto'],
    [{ ...base, mostrando: 1, filtrado: true }, 'Mostrando 1 de 5 postos (filtrado)'],
    [{ ...base, mostrando: 1, deOnde: 'do mês' }, '1 posto no filtro, de 5 do mês'],
  ])('%j', (contagem, texto) => expect(textoDaContagem(contagem)).toBe(texto))

  test('limpar só aparece com filtro em uso, e a busca é um deles', () => {
    const aoLimpar = vi.fn()
    // An empty `valor` means the filter is not in use, so the first render has nothing to clear.
    // Changing it to "a" is enough to bring the button in.
    const filtro = {
      rotulo: 'Cargo',
      valor: '',
      aoMudar: vi.fn(),
      opcoes: [
        { id: 'a', nome: 'A' },
        { id: 'b', nome: 'B' },
      ],
    }
    const { rerender } = render(<FiltrosDaLista filtros={[filtro]} aoLimpar={aoLimpar} />)
    expect(screen.getByRole('combobox', { name: 'Cargo' }).textContent).toBe('Todos')
    expect(screen.queryByRole('button', { name: 'Limpar filtros' })).toBeNull()
    rerender(<FiltrosDaLista filtros={[{ ...filtro, valor: 'a' }]} aoLimpar={aoLimpar} />)
    fireEvent.click(screen.getByRole('button', { name: 'Limpar filtros' }))
    expect(aoLimpar).toHaveBeenCalledOnce()

    const aoBuscar = vi.fn()
    // `FiltrosDaLista` reads `valor` and `aoMudar` from the props of this element. That is how
    // "ana" counts as a filter in use although no `filtros` are passed.
    const busca = <CaixaDeBusca valor="ana" aoMudar={aoBuscar} />
    rerender(<FiltrosDaLista busca={busca} mostrando={1} total={5} aoLimpar={aoLimpar} />)
    expect(screen.getByText('Mostrando 1 de 5 itens (filtrado)')).toBeTruthy()
    fireEvent.click(screen.getByRole('button', { name: 'Limpar filtros' }))
    // Clearing empties the search through its own `aoMudar` and then calls `aoLimpar`. The mock
    // keeps no text, so `valor` is still "ana" in the next render.
    expect(aoBuscar).toHaveBeenCalledExactlyOnceWith('')
    rerender(<FiltrosDaLista busca={busca} mostrando={1} total={5} />)
    // Without `aoLimpar` the bar can undo nothing but the search, so the button stays as long as
    // the search is the one thing in use.
    expect(screen.getByRole('button', { name: 'Limpar filtros' })).toBeTruthy()
  })
})

describe('DataTable', () => {
  const COLUNAS: Coluna<{ id: string; n: number }>[] = [
    { key: 'n', header: 'Número', sortable: true, align: 'right', accessor: linha => linha.n },
  ]
  const linhas = (...numeros: number[]) => numeros.map(n => ({ id: String(n), n }))
  // The table has one column, so each cell stands for one row and the list reads as the visible
  // page, two rows at most.
  const celulas = () => screen.getAllByRole('cell').map(celula => celula.textContent)
  const tabela = (data: { id: string; n: number }[]) => (
    <DataTable columns={COLUNAS} data={data} getRowId={l => l.id} pageSize={2} emptyMessage="Nenhum número." />
  )

  test('o cabeçalho ordena, inverte e devolve a ordem da lista', () => {
    render(tabela(linhas(2, 3, 1)))
    const ordenar = () => fireEvent.click(within(screen.getByRole('columnheader')).getByRole('button'))
    const vistas = [celulas()]
    for (let i = 0; i < 3; i++) {
      ordenar()
      vistas.push(celulas())
    }
    // Sorting covers the whole list before it is cut into pages. From 2, 3, 1 the first page goes
    // to 1, 2 ascending, to 3, 2 descending, and the third click brings back 2, 3.
    expect(vistas).toEqual([
      ['2', '3'],
      ['1', '2'],
      ['3', '2'],
      ['2', '3'],
    ])
  })

  test('a página continua valendo quando as linhas diminuem', () => {
    const { rerender } = render(tabela(linhas(1, 2, 3, 4, 5)))
    fireEvent.click(screen.getByRole('button', { name: 'Próxima página' }))
    fireEvent.click(screen.getByRole('button', { name: 'Próxima página' }))
    expect(celulas()).toEqual(['5'])
    rerender(tabela(linhas(1, 2, 3)))
    // Five rows at two a page put 5 alone on page three. With three rows left that page no longer
    // exists, so the table falls back to the last one, page two, which holds 3.
    expect(celulas()).toEqual(['3'])
    rerender(tabela([]))
    expect(screen.getByText('Nenhum número.')).toBeTruthy()
  })
})

test('no celular, o que o total não soma não deixa um título sem valor', () => {
  // The test DOM does no layout, so the width has to be supplied. At 360 the table comes out as a
  // list of cards instead of rows.
  const estreita = vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(360)
  const coluna = (key: 'nome' | 'pessoas' | 'dias', header: string) => ({
    key,
    header,
    accessor: (linha: Record<'nome' | 'pessoas' | 'dias', string>) => linha[key],
  })
  render(
    <DataTable
      columns={[coluna('nome', 'Empresa'), coluna('pessoas', 'Pessoas'), coluna('dias', 'Dias')]}
      data={[{ nome: 'Alfa', pessoas: '3', dias: '60' }]}
      total={{ nome: 'Total', pessoas: '', dias: '60' }}
      getRowId={({ nome }) => nome}
    />,
  )
  const cartoes = screen.getAllByRole('listitem').map(({ textContent }) => textContent)
  // The total leaves `pessoas` empty, so its card drops the "Pessoas" heading as well. The first
  // column gives its value without its header: "Alfa", not "EmpresaAlfa".
  expect(cartoes).toEqual(['AlfaPessoas3Dias60', 'TotalDias60'])
  // The getter was replaced on the shared prototype; without this, later tests in the file would
  // also measure 360.
  estreita.mockRestore()
})

// The same table is a row at 1280 and a card at 360. The card's accessible name includes the
// "Valor" header, since no header row stands above it. Neither name includes the checkbox label or
// the "Pagar" button.
test.each([
  [1280, 'row', 'Aluguel R$ 100,00'],
  [360, 'listitem', 'Aluguel Valor R$ 100,00'],
])('com %i pontos, a linha que se abre diz o que tem, e abre-se nela ou no nome', (largura, papel, name) => {
  const medida = vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(largura)
  const aoAbrir = vi.fn()
  const colunas: Coluna<string>[] = [
    {
      key: 'conta',
      header: 'Conta',
      marca: conta => <input type="checkbox" aria-label={`Marcar ${conta}`} />,
      render: String,
    },
    { key: 'valor', header: 'Valor', render: () => 'R$ 100,00' },
    { key: 'acoes', header: 'Ações', render: () => <button type="button">Pagar</button> },
  ]
  render(<DataTable columns={colunas} data={['Aluguel']} getRowId={String} aoAbrir={aoAbrir} />)
  const enter = (onde: HTMLElement) => fireEvent.keyDown(onde, { key: 'Enter' })
  // These key presses bubble up to the row, which must tell them from its own: Enter on an inner
  // control belongs to that control.
  enter(screen.getByRole('button', { name: 'Pagar' }))
  enter(screen.getByRole('checkbox'))
  expect(aoAbrir).not.toHaveBeenCalled()
  enter(screen.getByRole(papel, { name }))
  enter(screen.getByRole('link', { name: 'Aluguel' }))
  // Comparing whole argument lists also proves that the callback receives the row and nothing
  // else, such as the event.
  expect(aoAbrir.mock.calls).toEqual([['Aluguel'], ['Aluguel']])
  medida.mockRestore()
})

test('a tabela de uma tela abre na página e na ordem do endereço', () => {
  const tabela = (
    <DataTable
      noEndereco
      columns={[{ key: 'n', header: 'Número', sortable: true, accessor: (n: number) => n }]}
      data={[2, 5, 1, 4, 3]}
      getRowId={String}
      pageSize={2}
    />
  )
  // The minus sign asks for descending order and pages count from 1. The sorted list 5, 4, 3, 2, 1
  // is cut in twos, so page two shows 3, 2 and the next one shows 1.
  render(<MemoryRouter initialEntries={['/lista?ordem=-n&pagina=2']}>{tabela}</MemoryRouter>)
  const numeros = () => screen.getAllByRole('cell').map(celula => celula.textContent)
  expect(numeros()).toEqual(['3', '2'])
  fireEvent.click(screen.getByRole('button', { name: 'Próxima página' }))
  expect(numeros()).toEqual(['1'])
})

/**
 * One count feeds the table and both filter bars, so changing `contas` alters every counter at
 * once, as someone else's edit would. What differs between the cases is where the focus is.
 */
function ListaComColegas({ contas }: { contas: number }) {
  const linhas = Array.from({ length: contas }, (_, i) => ({ id: `${i}` }))
  const filtros = (nome: string) => (
    <FiltrosDaLista
      busca={<CaixaDeBusca valor="" aoMudar={() => {}} placeholder={nome} />}
      mostrando={contas}
      total={contas}
      nomeDoItem={['conta', 'contas']}
    />
  )
  return (
    <>
      {filtros('Buscar conta')}
      <DataTable columns={[{ key: 'id', header: 'Nº' }]} data={linhas} getRowId={({ id }) => id} pageSize={1} />
      <input aria-label="Observação" />
      <Janela open aoFechar={() => {}} title="Nova despesa">
        {filtros('Buscar fornecedor')}
        <input aria-label="Descrição" />
      </Janela>
    </>
  )
}

// The last column lists the counters that may speak. Focus in the list's own search or pager lets
// both its count and its page range speak; focus in the window's search lets that count alone
// speak; a plain text field silences them all.
test.each([
  ['procura na lista', 'Buscar conta', ['2 de 2 contas', '1–1 de 2']],
  ['a folheia', 'Próxima página', ['2 de 2 contas', '1–1 de 2']],
  ['escreve ao lado dela', 'Observação', []],
  ['escreve numa janela por cima dela', 'Descrição', []],
  ['procura nessa janela', 'Buscar fornecedor', ['2 de 2 contas']],
])('um colega muda a lista: o que ouve quem %s', (_, onde, ouvidos) => {
  const { rerender } = render(<ListaComColegas contas={3} />)
  // Focus has to be in place before the rows change, because it decides which counters speak about
  // that change.
  screen.getByLabelText(onde).focus()
  rerender(<ListaComColegas contas={2} />)
  // A `status` element is announced politely by default, so a missing `aria-live` counts as
  // audible and only an explicit "off" is silent.
  const ditos = screen.getAllByRole('status').filter(contagem => contagem.getAttribute('aria-live') !== 'off')
  expect(ditos.map(({ textContent }) => textContent?.replace('Mostrando ', ''))).toEqual(ouvidos)
})

test('os segmentos são uma escolha só, também pelas setas', () => {
  const aoMudar = vi.fn()
  // An option may be plain text or an object with a label node and a tooltip; both kinds must work
  // in the same group.
  const opcoes = { dia: 'Dia', mes: { rotulo: <b>Mês</b>, titulo: 'Do dia 1º em diante' } }
  render(<Segmentos rotulo="Janela" valor="dia" opcoes={opcoes} aoMudar={aoMudar} />)
  expect(screen.getByTitle('Do dia 1º em diante').textContent).toBe('Mês')
  expect(screen.getByRole('radio', { name: 'Dia' }).getAttribute('aria-checked')).toBe('true')
  // "Dia" is the first option, so the left arrow wraps round to the last one, "mes".
  fireEvent.keyDown(screen.getByRole('radio', { name: 'Dia' }), { key: 'ArrowLeft' })
  expect(aoMudar).toHaveBeenCalledExactlyOnceWith('mes')
})

test('pelas setas, o foco só chega à aba que já está escolhida, e não volta a quem saiu delas', () => {
  // Keeps the text and checked state of each element at the moment it gains focus. An option
  // focused before being chosen would be recorded as "false".
  const ouvidas: string[] = []
  const aoMudar = vi.fn()
  const tela = (valor: string) => (
    // biome-ignore lint/a11y/noStaticElementInteractions: ouve o foco, como quem lê a tela.
    <div onFocus={({ target }) => ouvidas.push(`${target.textContent} ${target.getAttribute('aria-checked')}`)}>
      <Segmentos valor={valor} opcoes={{ dia: 'Dia', mes: 'Mês', ano: 'Ano' }} aoMudar={aoMudar} />
      <button type="button">Fora</button>
    </div>
  )
  const { rerender } = render(tela('dia'))
  const seta = () => fireEvent.keyDown(document.activeElement!, { key: 'ArrowRight' })
  act(() => screen.getByRole('radio', { name: 'Dia' }).focus())
  seta()
  seta()
  // `valor` is still "dia" at the second press, yet "ano" is requested. The arrows therefore count
  // from the last option asked for, not from the one still shown as chosen.
  expect(aoMudar.mock.calls).toEqual([['mes'], ['ano']])
  rerender(tela('ano'))
  // Focus waits for the new `valor` and goes straight to "Ano"; "Mês", which was requested but
  // never chosen, is not heard.
  expect(ouvidas).toEqual(['Dia true', 'Ano true'])
  seta()
  // Focus leaves between the key press and the arrival of the new `valor`. The pending move to
  // "Dia" must then be dropped, or it would pull the person back from "Fora".
  act(() => screen.getByRole('button', { name: 'Fora' }).focus())
  rerender(tela('dia'))
  expect(document.activeElement?.textContent).toBe('Fora')
})

test('o período inválido avisa e esconde o complemento', () => {
  const { rerender } = render(
    <PeriodoRapido valor={{ de: '2024-03-01', ate: '2024-03-05' }} aoMudar={vi.fn()} complemento="— 3 registros" />,
  )
  expect(screen.getByText('Mostrando de 01/03/2024 a 05/03/2024 — 3 registros')).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: 'Período: 01/03/2024 a 05/03/2024' }))
  // The value goes in as `2024-03-05`, but the field shows it day first.
  expect(screen.getByLabelText<HTMLInputElement>('Data final do período').value).toBe('05/03/2024')
  rerender(<PeriodoRapido valor={{ de: '', ate: '2024-03-05' }} aoMudar={vi.fn()} complemento="— 3 registros" />)
  // `getByText` compares the element's whole text, so this would fail if the complement were still
  // appended to the message.
  expect(screen.getByText('período incompleto — escolha as duas datas')).toBeTruthy()
})

test('os avisos de cima da lista dobram-se numa linha, que fica como a pessoa a deixou; um sozinho fica à vista', async () => {
  const lista = (...avisos: string[]) => (
    <MemoryRouter initialEntries={['/app/notas-fiscais']}>
      <AntesDaLista avisos={avisos.map(aviso => <Aviso key={aviso}>{aviso}</Aviso>)} />
    </MemoryRouter>
  )
  // Returns the attribute as text, so the comparisons are with "true" and "false", not with
  // booleans.
  const dobra = (nome: string) => screen.getByRole('button', { name: nome }).getAttribute('aria-expanded')
  const { rerender, unmount } = render(lista('Certificado vencido'))
  expect(screen.queryByRole('button', { name: /avisos?$/ })).toBeNull()
  rerender(lista('Certificado vencido', '3 notas presas'))
  // The fold may appear a moment after the render, so the test waits for it. It must start closed.
  await waitFor(() => expect(dobra('2 avisos')).toBe('false'))
  fireEvent.click(screen.getByRole('button', { name: '2 avisos' }))
  // Unmounting discards the component's own state, so the "true" read after the new render has to
  // come from something that outlives it.
  unmount()
  render(lista('Certificado vencido', '3 notas presas'))
  expect(dobra('2 avisos')).toBe('true')
})
