// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { lerPedidosDoPortal } from '../fila'
import { RespostaAoPedido } from './RespostaAoPedido'

// Awaited at the top level, so the test session is ready before anything is drawn.
await entrarNoAmbienteDeTeste('RH')

test('o que se escrevia continua à vista quando um colega encerra o pedido, e já não se envia', () => {
  const quem = { uid: 'u', role: 'RH', isSuperAdmin: false, user: null, ator: null } as unknown as ContextoDaPagina
  // Returns the same tree on each call, so rerender keeps the component's state and the draft
  // survives; only the request inside it changes.
  const tela = (aberto: boolean, resposta = 'Outra resposta') => {
    const [pedido] = lerPedidosDoPortal([
      { id: 'p', tipo: 'duvida', estado: aberto ? 'recebido' : 'resolvido', aberto, resposta },
    ])
    return (
      <ContextoDeQuemEntrou value={quem}>
        <ProvedorDeAvisos>
          <RespostaAoPedido pedido={pedido!} />
        </ProvedorDeAvisos>
      </ContextoDeQuemEntrou>
    )
  }
  const { rerender } = render(tela(true))
  // The lookahead skips the "Resposta pronta" label. As a function, it searches the current screen
  // on each call instead of keeping an old element.
  const campo = () => screen.getByLabelText<HTMLTextAreaElement>(/^Resposta(?! pronta)/)
  fireEvent.change(campo(), { target: { value: 'As suas férias começam' } })
  // Closes the request with "Outra resposta", which differs from the draft, so the form must
  // remain with its notice and a disabled button.
  rerender(tela(false))
  expect(campo().value).toBe('As suas férias começam')
  expect(screen.getByText(/a sua resposta não foi enviada/)).toBeTruthy()
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Responder' }).disabled).toBe(true)
  // A confirmação se perdeu, mas a resposta que encerrou é esta.
  rerender(tela(false, 'As suas férias começam'))
  // The closing answer now equals the draft, so the component returns null and its title goes too.
  expect(screen.queryByText('A sua resposta')).toBeNull()
})
