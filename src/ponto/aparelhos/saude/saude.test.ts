/*
 * Pins down the Portuguese texts for a clock's verdict, its failure summary and the outcome of a
 * stop, all measured from one fixed instant.
 */
import { expect, test } from 'vitest'
import { desfechoDaParada, resumoDasFalhas, type SaudeDoRelogio, veredictoDaSaude } from './saude'

const AGORA = Date.parse('2026-03-10T15:00:00-03:00')
const ha = (minutos: number) => AGORA - minutos * 60_000
const calado = { id: 'p', tipo: 'calado', desdeMs: ha(180) } as const

// The cases run in the order of the function's checks and sit on its limits: a check 45 minutes
// old still counts and 46 is stale; a signal 30 minutes old is fine and 31 is not.
test.each<[string, Partial<SaudeDoRelogio>]>([
  ['neutro: ainda não conferido', { avaliadoEmMs: undefined }],
  ['neutro: desativado', { ativo: false, episodio: calado }],
  ['neutro: sem conferência recente', { avaliadoEmMs: ha(46), episodio: calado }],
  ['grave: calado desde hoje às 12:00', { situacao: 'aprendendo', episodio: calado }],
  ['grave: sem sinal desde ontem às 15:00', { episodio: { ...calado, tipo: 'sem_sinal' }, ultimoSinalMs: ha(1440) }],
  ['neutro: aprendendo o horário', { situacao: 'aprendendo', ultimoSinalMs: ha(1) }],
  ['ok: normal', { ultimoSinalMs: ha(30) }],
  ['atencao: sem sinal desde hoje às 14:29', { ultimoSinalMs: ha(31) }],
  ['atencao: nunca deu sinal', {}],
])('%s', (esperado, saude) => {
  // The case is spread last so that it can override the default, even with `undefined`.
  const { tom, rotulo } = veredictoDaSaude({ avaliadoEmMs: ha(45), ...saude }, AGORA)
  expect(`${tom}: ${rotulo}`).toBe(esperado)
})

// Zero, negative, text and unknown entries are all left out.
test('as falhas se contam da maior para a menor, e só as que valem', () => {
  expect(resumoDasFalhas({ camera: 1, reconhecimento: 3, tela: 0, hora: -1, ia: '2', outra: 9 })).toBe(
    'O relógio registrou 3 tentativas sem reconhecer o rosto, 1 falha da câmera.',
  )
  expect(resumoDasFalhas({ tela: 0 })).toBe('')
})

// `voltouEmMs` wins over the closing time: 200 − 60 = 140 minutes, or 2 h 20 min. Without
// `desdeMs` the count starts at `abertoEmMs`: 80 − 50 = 30.
test.each([
  [{ desdeMs: ha(200), voltouEmMs: ha(60), fechadoEmMs: ha(50) }, 'voltou hoje às 14:00 · parado 2 h 20 min'],
  [{ abertoEmMs: ha(80), fechadoEmMs: ha(50) }, 'voltou hoje às 14:10 · parado 30 min'],
  [{ fechadoEmMs: ha(50), motivoFechamento: 'desativado' as const }, 'relógio desativado'],
  [{ desdeMs: ha(200) }, null],
])('o desfecho de %o', (parada, texto) => expect(desfechoDaParada(parada, AGORA)).toBe(texto))
