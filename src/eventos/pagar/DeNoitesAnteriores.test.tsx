// @vitest-environment happy-dom
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { DeNoitesAnteriores } from './DeNoitesAnteriores'

/**
 * The session is entered once, before the test writes its data and renders AuthProvider.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

test('a diária esquecida antes do período diz-se, e abre-se a lista desde a noite dela', async () => {
  const noite = { localId: 'l', localNome: 'Arena', status: 'Encerrado' }
  await servidor.banco.gravar(`${RAIZ}/eventos/n`, { ...noite, data: '2026-11-14' })
  await servidor.banco.gravar(`${RAIZ}/eventos/cancelada`, { ...noite, data: '2026-11-01', status: 'Cancelado' })
  const diaria = { localId: 'l', prestadorNome: 'Ana', pagamento: 'pendente', diariaCentavos: 777_00 }
  // Each of the other rows fails one condition: paga is already paid, doPeriodo falls on
  // 2026-12-01, after the 2026-11-29 start, and naoSeDeve belongs to a cancelled night without
  // having gone to the bank. Only esquecida remains: one diária of 77700 centavos.
  for (const [id, mais] of Object.entries({
    esquecida: { eventoId: 'n', data: '2026-11-14' },
    paga: { eventoId: 'n', data: '2026-11-14', pagamento: 'pago' },
    doPeriodo: { eventoId: 'n', data: '2026-12-01' },
    naoSeDeve: { eventoId: 'cancelada', data: '2026-11-01' },
  }))
    await servidor.banco.gravar(`${RAIZ}/eventos_presencas/${id}`, { ...diaria, ...mais })
  const mostrar = vi.fn()
  render(
    <AuthProvider>
      <DeNoitesAnteriores de="2026-11-29" aoMostrar={mostrar} />
    </AuthProvider>,
  )
  // The \s also accepts a no-break space between R$ and the amount.
  await screen.findByText(/^1 diária de noites anteriores por pagar: R\$\s777,00$/)
  fireEvent.click(screen.getByRole('button', { name: 'Mostrar' }))
  // The day is that of the forgotten diária, not the start of the period nor the earlier cancelled
  // night.
  expect(mostrar).toHaveBeenCalledWith('2026-11-14')
})
