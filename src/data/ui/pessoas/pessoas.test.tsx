// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { MemoryRouter } from 'react-router'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { CartaoDeCheckup } from './CartaoDeCheckup'
import { mensagemDeDocumentoExistente } from './documentoExistente'
import { type Pendencia, Pendencias } from './Pendencias'
import { AvisoDeDocumentoExistente, AvisoDeRepetidos } from './repetidos'
import { SeletorPessoa } from './SeletorPessoa'

// Unmounts what each test rendered. Without it, a combobox left by one test would make `getByRole`
// find two in the next and throw.
afterEach(cleanup)

/**
 * The numbers are only in `detalhe`, so a search for "10" can only succeed by looking there.
 */
const PESSOAS = [
  { id: 'a', nome: 'Ana', detalhe: 'mat. 10' },
  { id: 'b', nome: 'Bia', detalhe: 'mat. 20', inativo: true },
]

/**
 * Keeps `valor` in state as a real screen would. The selector shows the person whose id is in
 * `valor`, so with a fixed value the field would never read "Ana" after she is chosen. It starts
 * on Bia, so that any unwanted change to the first of the list can be noticed.
 */
function TelaDoSeletor({ aoMudar, permiteVazio }: { aoMudar: (id: string) => void; permiteVazio?: boolean }) {
  const [valor, setValor] = useState('b')
  const mudar = (id: string) => {
    setValor(id)
    aoMudar(id)
  }
  return <SeletorPessoa rotulo="Quem" opcoes={PESSOAS} valor={valor} aoMudar={mudar} permiteVazio={permiteVazio} />
}

describe('SeletorPessoa', () => {
  // The click opens the list with `busca` still null, so both people are listed and no option is
  // marked; Enter then has nothing to choose. Typing "xyz" empties the list, and Escape puts
  // `busca` back to null, which makes the field fall back to the name of the chosen person.
  test('Enter sem nada digitado não troca a pessoa; desistir devolve o nome', () => {
    const aoMudar = vi.fn()
    render(<TelaDoSeletor aoMudar={aoMudar} />)
    const campo = screen.getByRole<HTMLInputElement>('combobox', { name: 'Quem' })
    fireEvent.click(campo)
    expect(screen.getAllByRole('option')).toHaveLength(2)
    fireEvent.keyDown(campo, { key: 'Enter' })
    fireEvent.change(campo, { target: { value: 'xyz' } })
    expect(screen.getByText('Ninguém encontrado para “xyz”.')).toBeTruthy()
    fireEvent.keyDown(campo, { key: 'Escape' })
    expect(campo.value).toBe('Bia')
    expect(aoMudar).not.toHaveBeenCalled()
  })

  // With something typed the first suggestion starts out marked, so Enter takes Ana. The last line
  // also checks that the typed "10" gives way to her name once `valor` is "a".
  test('acha pela matrícula e escolhe com Enter', () => {
    const aoMudar = vi.fn()
    render(<TelaDoSeletor aoMudar={aoMudar} />)
    const campo = screen.getByRole<HTMLInputElement>('combobox')
    fireEvent.change(campo, { target: { value: '10' } })
    fireEvent.keyDown(campo, { key: 'Enter' })
    expect(aoMudar).toHaveBeenCalledExactlyOnceWith('a')
    expect(campo.value).toBe('Ana')
  })

  // The same mock serves both renders: the first must leave it uncalled, so the single call
  // counted at the end belongs to the second. The `unmount` between them keeps just one combobox
  // on the page.
  test('apagar o nome só esvazia onde o vazio é permitido', () => {
    const aoMudar = vi.fn()
    const { unmount } = render(<TelaDoSeletor aoMudar={aoMudar} />)
    fireEvent.change(screen.getByRole('combobox'), { target: { value: '' } })
    expect(aoMudar).not.toHaveBeenCalled()
    unmount()
    render(<TelaDoSeletor aoMudar={aoMudar} permiteVazio />)
    fireEvent.change(screen.getByRole('combobox'), { target: { value: '' } })
    expect(aoMudar).toHaveBeenCalledExactlyOnceWith('')
  })
})

describe('Pendencias', () => {
  // Builds an item whose title carries its key, so the order on the screen can be read back from
  // the texts.
  const pendencia = (chave: string, grupo: string, gravidade: Pendencia['gravidade']): Pendencia => ({
    chave,
    grupo,
    gravidade,
    titulo: `Item ${chave}`,
  })

  // Only C has a requested place, so it comes first. A then comes before B, although B appears
  // first in the items and holds a graver one. Inside B, item 2 (`impede`) passes item 1 (`info`).
  // The counts run across groups: items 2 and 4 make "2 impedem", item 3 makes "1 pede atenção".
  test('grupos na ordem pedida e, dentro deles, o que impede primeiro', () => {
    render(
      <Pendencias
        ordemDosGrupos={['C']}
        itens={[
          pendencia('1', 'B', 'info'),
          pendencia('2', 'B', 'impede'),
          pendencia('3', 'A', 'atencao'),
          pendencia('4', 'C', 'impede'),
        ]}
      />,
    )
    expect(screen.getAllByRole('region').map(grupo => grupo.getAttribute('aria-label'))).toEqual(['C', 'A', 'B'])
    expect(screen.getAllByText(/^Item/).map(item => item.textContent)).toEqual(['Item 4', 'Item 3', 'Item 2', 'Item 1'])
    expect(screen.getByText('2 impedem o uso')).toBeTruthy()
    expect(screen.getByText('1 pede atenção')).toBeTruthy()
  })

  // `oQueImpede` only completes the standard sentence, while `grave` replaces the whole phrase and
  // needs both the singular and the plural. With one item the singular is used. An empty list
  // shows `vazio` instead.
  test('a tela pode dizer o que uma pendência grave exige', () => {
    const itens = [pendencia('1', 'A', 'impede')]
    const { rerender } = render(<Pendencias itens={itens} oQueImpede="algum uso" />)
    expect(screen.getByText('1 impede algum uso')).toBeTruthy()
    rerender(<Pendencias itens={itens} grave={{ um: 'exige ação', varios: 'exigem ação' }} />)
    expect(screen.getByText('1 exige ação')).toBeTruthy()
    rerender(<Pendencias itens={[]} vazio="Tudo em dia." />)
    expect(screen.getByText('Tudo em dia.')).toBeTruthy()
  })
})

describe('documentos repetidos', () => {
  // The same CPF written with and without punctuation: the tests below only pass if the comparison
  // ignores the way it is written.
  const ANA = { id: 'a', nome: 'Ana', cpf: '529.982.247-25', telefone: '' }
  const BIA = { id: 'b', nome: 'Bia', cpf: '52998224725', telefone: '' }

  // In the first call the CPF equals the one stored for record "a", so the old repetition does not
  // block the new phone. The second has no `editId`, so it counts as a new record and meets Ana,
  // the first in the list. The notice on the screen does not ask whether the CPF changed: editing
  // Ana, it still points to Bia.
  test('a repetição antiga avisa, mas não impede salvar o resto', () => {
    const registros = [ANA, BIA]
    const mensagem = (dados: object, editId?: string) =>
      mensagemDeDocumentoExistente('funcionarios', dados, registros, editId)
    expect(mensagem({ cpf: ANA.cpf, telefone: '21' }, 'a')).toBeNull()
    expect(mensagem({ cpf: ANA.cpf })).toBe(
      'Já existe um cadastro com este CPF: Ana. Abra a ficha que já existe em vez de criar outra.',
    )
    const aoAbrir = vi.fn()
    render(
      <AvisoDeDocumentoExistente colecao="funcionarios" dados={ANA} itens={registros} editId="a" aoAbrir={aoAbrir} />,
    )
    fireEvent.click(screen.getByRole('button', { name: 'abrir a ficha' }))
    expect(aoAbrir).toHaveBeenCalledExactlyOnceWith(BIA)
  })

  // `i % 10` gives ten CPFs to twenty people, so 0 and 10 share one, 1 and 11 another, and so on:
  // ten groups of two. Eight are shown and 10 - 8 leaves the "e mais 2…".
  test('mostra oito grupos e conta os outros', () => {
    const itens = Array.from({ length: 20 }, (_, i) => ({
      id: String(i),
      nome: `Pessoa ${i}`,
      cpf: String(52998224700 + (i % 10)),
    }))
    render(<AvisoDeRepetidos colecao="funcionarios" itens={itens} aoAbrir={vi.fn()} />)
    expect(screen.getByText('10 documentos aparecem em mais de um cadastro')).toBeTruthy()
    expect(screen.getAllByText('Mesmo CPF:')).toHaveLength(8)
    expect(screen.getByText('e mais 2…')).toBeTruthy()
  })
})

// The item carries only "contas" and the card turns it into a path under `/app`. The link needs a
// router around it, hence the `MemoryRouter` in both renders.
test('cada item do checkup leva à tela que o resolve', () => {
  const { rerender } = render(
    <MemoryRouter>
      <CartaoDeCheckup
        titulo="Caixa"
        rodape="hoje"
        resultado={{ nota: 60, itens: [{ chave: '1', texto: 'Sem conta', destino: 'contas' }] }}
      />
    </MemoryRouter>,
  )
  expect(screen.getByRole('link', { name: 'Sem conta' }).getAttribute('href')).toBe('/app/contas')
  expect(screen.getByText('1 pendência · hoje')).toBeTruthy()
  rerender(
    <MemoryRouter>
      <CartaoDeCheckup titulo="Caixa" rodape="hoje" resultado={{ nota: 100, itens: [] }} />
    </MemoryRouter>,
  )
  expect(screen.getByText('nada pendente')).toBeTruthy()
})
