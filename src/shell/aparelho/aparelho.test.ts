/*
 * Covers how a device describes itself, when an update request counts as fulfilled, and that
 * offline signals are not queued.
 */
import { expect, test, vi } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { jaAtualizou, marcarSaida, pulsoDoAparelho } from './aparelho'
import { plataformaDoAparelho } from './plataforma'

const TABLET = 'Mozilla/5.0 (Linux; Android 11; SM-T500 Build/RP1A) TarvoApp/2.3 (41)'
const WINDOWS = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64)'

test.each([
  ['Android', 'SM-T500 Build/RP1A', TABLET],
  ['iPhone', 'iPhone', 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X)'],
  ['Windows', 'Computador Windows', WINDOWS],
  ['Desconhecida', 'Aparelho', 'curl/8'],
])('%s: %s', (plataforma, modelo, navegador) => expect(plataformaDoAparelho(navegador)).toEqual({ plataforma, modelo }))

// The running version is `2.3 (41)` in each row. With no base stored, the comparison falls back to
// `versaoApp`: `2.2 (40)` differs, so the request is fulfilled. Without `atualizar: true` a
// different version means nothing.
test.each([
  ['a versão pedida ainda não entrou', { atualizar: true, atualizarVersaoBase: '2.3 (41)' }, false],
  ['a versão mudou', { atualizar: true, atualizarVersaoBase: '2.2 (40)' }, true],
  ['sem a base, vale a última que rodou', { atualizar: true, versaoApp: '2.2 (40)' }, true],
  ['ninguém pediu', { versaoApp: '2.2 (40)' }, false],
])('%s', (_, guardado, atualizou) => expect(jaAtualizou(guardado, '2.3 (41)')).toBe(atualizou))

test('quem sai sem sinal não deixa os sinais do aparelho na fila, como se fossem registros por enviar', async () => {
  const { pagina } = await entrarNoAmbienteDeTeste()
  // Offline, `seHouverServidor` returns without writing, so the queue must stay at 0.
  vi.stubGlobal('navigator', { onLine: false })
  void pulsoDoAparelho()
  void marcarSaida()
  expect(pagina.nuvem.quantasEsperam).toBe(0)
  vi.unstubAllGlobals()
})
