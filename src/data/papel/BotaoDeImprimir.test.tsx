// @vitest-environment happy-dom

import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { BotaoDeImprimir } from './BotaoDeImprimir'

test('uma empresa inteira sai em partes que o navegador aguenta, e as já impressas se reconhecem', async () => {
  const pessoas = Array.from({ length: 700 }, (_, i) => i)
  const papeis: (readonly number[])[] = []
  render(<BotaoDeImprimir itens={pessoas} rotulo="Imprimir todos" aoImprimir={parte => papeis.push(parte) > 0} />)
  const botao = screen.getByRole('button', { name: 'Imprimir todos' })
  for (const parte of [0, 1, 2]) {
    fireEvent.click(botao)
    const itens = screen.getAllByRole('menuitem')
    expect(itens.map(({ textContent }) => /já impressa/.test(textContent))).toEqual([parte > 0, parte > 1, false])
    await act(async () => fireEvent.click(itens[parte]!))
  }
  expect(papeis.map(({ length }) => length)).toEqual([300, 300, 100])
  expect(papeis.flat()).toEqual(pessoas)
})
