// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { BuscaDeItem } from './BuscaDeItem'
import { CampoQuantidade } from './CampoQuantidade'
import { SeletorDeTamanho } from './SeletorDeTamanho'

// Unmounts what each test rendered, so the next getByRole does not find two fields.
afterEach(cleanup)

const campo = () => screen.getByRole<HTMLInputElement>('textbox', { name: 'Quantidade' })

/**
 * Plays the parent of a controlled field: the delivered value is stored and comes back as a prop.
 * Without that the field would keep receiving the initial 4.
 */
function Quantidade({ aoMudar, max }: { aoMudar: (q: number | null) => void; max?: number }) {
  const [valor, setValor] = useState<number | null>(4)
  return (
    <CampoQuantidade
      rotulo="Quantidade"
      valor={valor}
      max={max}
      aoMudar={novo => {
        setValor(novo)
        aoMudar(novo)
      }}
    />
  )
}

// The third column is what aoMudar receives. "nada" means it is not called at all, while null is a
// real call that empties the value, as with "abc".
test.each([
  ['1,5', '1,5', 1.5, false],
  ['abc', '', null, false],
  ['2,5', '2,5', 'nada', true],
  ['1.500', '1.500', 'nada', true],
])('digitar "%s" deixa "%s" no campo e entrega %s', (digitado, escrito, entregue, invalido) => {
  const aoMudar = vi.fn()
  render(<Quantidade aoMudar={aoMudar} max={2} />)
  fireEvent.focus(campo())
  fireEvent.change(campo(), { target: { value: digitado } })
  expect(aoMudar.mock.calls).toEqual(entregue === 'nada' ? [] : [[entregue]])
  expect(campo().getAttribute('aria-invalid')).toBe(invalido ? 'true' : null)
  // O que não serve continua à vista, e marcado, também depois de se sair do campo.
  fireEvent.blur(campo())
  expect(campo().value).toBe(escrito)
})

// "1.50" is a valid step on the way and delivers 1.5. The next key makes the text invalid, and
// invalidoApaga turns that into a null, so the earlier 1.5 does not remain with the parent. The
// text itself stays in the field.
test('onde se grava a cada tecla, "1.500" não deixa gravado o 1,5 do caminho', () => {
  const aoMudar = vi.fn()
  render(<CampoQuantidade rotulo="Quantidade" valor={null} aoMudar={aoMudar} invalidoApaga />)
  fireEvent.focus(campo())
  for (const value of ['1.50', '1.500']) fireEvent.change(campo(), { target: { value } })
  expect(aoMudar.mock.calls).toEqual([[1.5], [null]])
  expect(campo().value).toBe('1.500')
})

// The list is sorted by name, so "Luva de raspa" comes first although it is second in the array.
// One ArrowDown and Enter therefore pick itens[0].
test('o item se escolhe pelo teclado, e o campo fica pronto para o próximo', () => {
  const itens = [
    { id: 'a', nome: 'Luva nitrílica', unidade: 'par' },
    { id: 'b', nome: 'Luva de raspa', unidade: 'par', grade: ['P', 'M'] },
  ]
  const aoEscolher = vi.fn()
  render(<BuscaDeItem itens={itens} saldos={new Map()} aoEscolher={aoEscolher} />)
  const busca = screen.getByRole<HTMLInputElement>('combobox')
  fireEvent.change(busca, { target: { value: 'luva' } })
  // With no category the label is "Outros", and the empty map of balances reads as 0, which takes
  // the plural "pares".
  expect(screen.getAllByRole('option').map(o => o.textContent)).toEqual([
    'Luva de raspaOutros · 2 tamanhos0\u00A0pares',
    'Luva nitrílicaOutros0\u00A0pares',
  ])
  fireEvent.keyDown(busca, { key: 'ArrowDown' })
  fireEvent.keyDown(busca, { key: 'Enter' })
  expect(aoEscolher).toHaveBeenCalledWith(itens[0])
  expect(busca.value).toBe('')
  fireEvent.change(busca, { target: { value: 'bota' } })
  expect(screen.getByText('Nenhum item com "bota".')).toBeTruthy()
})

// "M3" is the size followed by its balance; the dot carries a title and adds no text. P has a
// balance of 0, yet a click on it must still reach aoMudar.
test('o tamanho da pessoa vem marcado, e o que acabou ainda se pode escolher', () => {
  const aoMudar = vi.fn()
  render(
    <SeletorDeTamanho
      tamanhos={['P', 'M']}
      valor="M"
      sugerido="M"
      aoMudar={aoMudar}
      disponivel={tamanho => (tamanho === 'M' ? 3 : 0)}
    />,
  )
  expect(screen.getByTitle('Tamanho da pessoa').closest('label')?.textContent).toBe('M3')
  fireEvent.click(screen.getByRole('radio', { name: 'P' }))
  expect(aoMudar).toHaveBeenCalledWith('P')
})
