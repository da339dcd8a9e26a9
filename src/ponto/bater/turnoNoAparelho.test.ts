/*
 * Follows a device that loses the hour and recovers it: while the hour is lost the punch is
 * refused with a request to set the clock, and once it is right the turn proposes the exit.
 */
import { guardadorNaMemoria } from '@nuvem/cliente/nuvem'
import { afterEach, expect, test, vi } from 'vitest'
import { acertarOQueEspera, seguirRelogio } from '@/shell/aparelho/horaDoRelogio'
import { baterPeloCelular } from './celular/baterPeloCelular'
import { lotado, relogioDeTeste } from './relogio/paraTestes'
import { registrarBatida } from './relogio/registrarBatida'
import { turnoNoAparelho } from './turnoNoAparelho'

// The fake date, the stubbed storage and the clock state outlive a test unless they are put back;
// the clock is followed again only after real time returns.
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  seguirRelogio()
})

test('quem entrou por outro aparelho, e sai por um que perdeu a hora longe do sinal, ouve que é preciso acertá-lo', async () => {
  vi.stubGlobal('localStorage', guardadorNaMemoria())
  // Only Date is faked, so real timers keep running for the awaited calls.
  vi.useFakeTimers({ now: Date.parse('2026-09-09T19:00-03:00'), toFake: ['Date'] })
  const asHoras = (quando: string) => {
    vi.setSystemTime(Date.parse(quando))
    seguirRelogio()
  }
  const jornada = { tipoJornada: '12x36', diaBase: '2026-09-09', horaEntrada: '19:00', horaSaida: '07:00' }
  const relogio = relogioDeTeste({ escalas: [lotado('ana', 'portaria', jornada)] })
  const pessoa = { id: 'ana', nome: 'Ana', confidence: 0.9 }
  // No punches are given, since the entry was made on another device and this one knows nothing of
  // it.
  const turnoDeAgora = () => turnoNoAparelho(relogio, { id: 'ana', batidas: [] })

  acertarOQueEspera(Date.now(), 'ana')
  asHoras('2015-01-01T00:00-03:00')
  // Taken while the hour is lost, and handed to both ways of punching below.
  const turno = turnoDeAgora()
  const { registrada, aviso } = await baterPeloCelular('Saída', { celular: { uid: 'ana', ...relogio }, pessoa, turno })
  expect([registrada, aviso]).toEqual([false, expect.stringContaining('Ajuste a data e a hora')])
  expect((await registrarBatida('Saída', { relogio, pessoa, turno })).aviso).toContain('acertar a data e a hora')

  asHoras('2026-09-10T07:04-03:00')
  // With no entry, 07:04 is past the 01:00 midpoint of 19:00–07:00 and past 05:00, two hours
  // before its end, so Saída is proposed.
  expect(turnoDeAgora().proximo).toBe('Saída')
})
