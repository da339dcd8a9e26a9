// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { abrirContrato } from './formularioDoContrato'
import { SecaoDaOperacao } from './SecaoDaOperacao'

// Only Date is faked, so the timers findByLabelText waits on keep running. The fixed clock is past
// the day the limit takes effect, which is why the expected text opens with "Desde" and not "A
// partir de".
vi.useFakeTimers({ now: new Date('2026-12-31T09:00:00-03:00'), toFake: ['Date'], shouldAdvanceTime: true })
afterAll(() => void vi.useRealTimers())
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

const A_LEI =
  'Desde 16/12/2026 a lei limita a 42 h e pede dois repousos por semana: ninguém entra nesta escala sem liberação.'

test.each([
  ['6x1', '07:00', '15:20', `${A_LEI} Cabe: 5x2, 07:00 às 16:24.`],
  ['5x2', '08:00', '17:48', `${A_LEI} Cabe: saída às 17:24.`],
  ['12x36', '07:00', '19:00', ''],
  ['6x1', '', '', ''],
])('quem contrata %s, das %s às %s, lê o que a lei deixa: %s', async (escala, horaInicio, horaFim, aviso) => {
  await entrarNoTeste(servidor, 'Financeiro')
  const form = abrirContrato({ funcoes: [{ funcao: 'ASG', quantidade: 8, escala, horaInicio, horaFim, horario: '' }] })
  const { container } = render(
    <AuthProvider>
      <SecaoDaOperacao form={form} erros={{}} mudar={() => {}} />
    </AuthProvider>,
  )
  // The text is read only once the first field is on screen.
  await screen.findByLabelText('Função')
  // The greedy match runs from "Desde" to just before the last "+", cutting off what follows the
  // notice. No match becomes '', as the last two rows expect.
  expect(container.textContent?.match(/Desde .*(?=\+)/)?.[0] ?? '').toBe(aviso)
})
