// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { indexarPresencasPorEvento } from '@/eventos/noite/contasDaNoite'
import type { PresencaDeEvento } from '@/eventos/tiposDaNoite'
import { noPainel } from '../../quadro/paraTestes'
import { CartaoAlertasDaNoite } from './CartaoAlertasDaNoite'

const LIDA = { carregando: false, erro: null }
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  useDoc: () => ({ data: { id: 'eventos', minutosCobrancaCheckout: 90 }, carregando: false, erro: null }),
}))
// Vitest lifts this mock above the constants, so LIDA is touched only inside the hook, when the
// card renders and the constant already exists.
vi.mock('./useAgendaDeEventos', () => ({
  useAgendaDeEventos: () => ({
    eventos: [{ id: 'n', data: '2026-03-09', nome: 'Feira', horaInicio: '20:00', horaFim: '02:00', status: 'Ativo' }],
    presencas: indexarPresencasPorEvento([
      { id: 'p', eventoId: 'n', prestadorId: 'ana', entradaEm: '2026-03-09T23:00:00Z', saidaEm: null },
    ] as PresencaDeEvento[]),
    leitura: LIDA,
  }),
}))

test('quem ficou sem check-out só é cobrado depois dos minutos que os ajustes dão', () => {
  // The offset is written out so the result does not depend on the time zone of the machine
  // running the test.
  const as = (hora: string) => {
    const agora = Date.parse(`2026-03-10T${hora}:00-03:00`)
    return render(noPainel({ hoje: '2026-03-10', agora }, <CartaoAlertasDaNoite />)).container.textContent
  }
  // The event ends at 02:00 on the 10th and the mocked setting gives 90 minutes, so the limit is
  // 03:30: a minute earlier the card is empty, and at the limit itself it already warns.
  expect(as('03:29')).toBe('')
  expect(as('03:30')).toContain('1 sem check-out depois do fim')
})
