// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import type { MensagemWhatsApp } from '../../tipos'
import { DuasColunas } from './DuasColunas'
import { FioDeMensagens } from './FioDeMensagens'

afterEach(() => {
  cleanup()
  // The first test installs fake timers, which would otherwise stay in place for the tests after
  // it.
  vi.useRealTimers()
})

const mensagem = (id: string) =>
  ({
    id,
    texto: `Mensagem ${id}`,
    tipo: 'texto',
    direcao: 'entrada',
    em: '2027-01-04T12:00:00.000Z',
  }) as MensagemWhatsApp
const fio = (ids: string[], carregando = false) => (
  <FioDeMensagens mensagens={ids.map(mensagem)} carregando={carregando} aoPedirMais={() => {}} />
)

test('ouve-se cada mensagem que chega, e não as que já lá estavam nem as antigas que se pediram', () => {
  vi.useFakeTimers()
  const { rerender } = render(fio([], true))
  // While the first messages load there is no live region at all. It is created with them already
  // inside, so that they count as its initial content and not as additions.
  expect(screen.queryByRole('log')).toBeNull()
  rerender(fio(['3']))
  const regiao = screen.getByRole('log')
  // Longer than the 500 ms of SILENCIO_MS, so the wait begun when '3' arrived is over before the
  // next message.
  vi.advanceTimersByTime(1_000)
  rerender(fio(['3', '4']))
  // It has to be the same DOM node: a live region announces what changes inside it, which a newly
  // created one would not do reliably.
  expect(screen.getByRole('log')).toBe(regiao)
  expect([regiao.getAttribute('aria-live'), regiao.textContent]).toEqual([
    'polite',
    expect.stringContaining('Mensagem 4'),
  ])

  // The click silences the region, and the new first id, '1' instead of '3', restarts the 500 ms
  // wait. The fake clock does not move after that, so the region must still be 'off'.
  fireEvent.click(screen.getByText('Ver as mais antigas'))
  rerender(fio(['1', '2', '3', '4']))
  expect(regiao.getAttribute('aria-live')).toBe('off')
})

/**
 * A small stand-alone parent that follows what DuasColunas expects: aria-current on the open row,
 * and a keyed conversation with its name in an h3.
 */
function Caixa() {
  const [aberta, setAberta] = useState('')
  return (
    <DuasColunas
      aberta={!!aberta}
      lista={['Ana', 'Rui'].map(nome => (
        <button key={nome} type="button" aria-current={aberta === nome} onClick={() => setAberta(nome)}>
          {nome}
        </button>
      ))}
      conversa={aberta ? <h3 key={aberta}>Conversa com {aberta}</h3> : <p>Escolha uma conversa</p>}
    />
  )
}

test.each([
  ['pelo teclado é levado ao nome dela', true, 'Conversa com Rui'],
  ['com o mouse fica na lista', false, 'Rui'],
])('quem escolhe uma conversa %s', (_, peloTeclado, comFoco) => {
  render(<Caixa />)
  const linha = screen.getByText('Rui')
  // Bound before it is replaced, so that other selectors, such as the one for aria-current, still
  // reach the real method.
  const matches = linha.matches.bind(linha)
  // One rectangle makes the row count as visible. With none, the hook would take the list as
  // hidden and move the focus in both cases. The answer for ':focus-visible' is then the only
  // difference between keyboard and mouse.
  Object.assign(linha, {
    getClientRects: () => [{}],
    matches: (seletor: string) => (seletor === ':focus-visible' ? peloTeclado : matches(seletor)),
  })
  linha.focus()
  fireEvent.click(linha)
  expect(document.activeElement?.textContent).toBe(comFoco)
})
