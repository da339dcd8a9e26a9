// @vitest-environment happy-dom

import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { BotaoDeImprimir } from './BotaoDeImprimir'

// Follows 700 items through three prints: 300, 300 and 100. The same array is passed throughout,
// because the marks last only while the list keeps its identity.
test('uma empresa inteira sai em partes que o navegador aguenta, e as já impressas se reconhecem', async () => {
  const pessoas = Array.from({ length: 700 }, (_, i) => i)
  const papeis: (readonly number[])[] = []
  render(<BotaoDeImprimir itens={pessoas} rotulo="Imprimir todos" aoImprimir={parte => papeis.push(parte) > 0} />)
  const botao = screen.getByRole('button', { name: 'Imprimir todos' })
  for (const parte of [0, 1, 2]) {
    fireEvent.click(botao)
    const itens = screen.getAllByRole('menuitem')
    // Read before the click, so a part shows as printed only from the next round on: in round 1
    // the result is true, false, false.
    expect(itens.map(({ textContent }) => /já impressa/.test(textContent))).toEqual([parte > 0, parte > 1, false])
    // The async act lets the awaited print and the state change finish before the menu opens
    // again.
    await act(async () => fireEvent.click(itens[parte]!))
  }
  expect(papeis.map(({ length }) => length)).toEqual([300, 300, 100])
  expect(papeis.flat()).toEqual(pessoas)
})

test('a parte que esperou pela lista nova fica marcada nela', async () => {
  const lista = () => Array.from({ length: 400 }, (_, i) => ({ i }))
  let refazer = (_: boolean) => {}
  const refeita = new Promise<boolean>(resolver => {
    refazer = resolver
  })
  const botao = () => <BotaoDeImprimir itens={lista()} rotulo="Imprimir a folha" aoImprimir={() => refeita} />
  const { rerender } = render(botao())
  fireEvent.click(screen.getByRole('button', { name: 'Imprimir a folha' }))
  fireEvent.click(screen.getAllByRole('menuitem')[0]!)
  // lista() builds another array, so the mark must be stored against the list shown when the
  // promise resolves, not the one clicked.
  rerender(botao())
  await act(async () => refazer(true))
  fireEvent.click(screen.getByRole('button', { name: 'Imprimir a folha' }))
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => /já impressa/.test(textContent))).toEqual([
    true,
    false,
  ])
})
