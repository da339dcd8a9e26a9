// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { ligarAmbiente } from '@/sessao/ambiente'
import { linkDoApk } from './linkDoApk'

test.each([
  ['sem pacote do ambiente', 'tarvo-campo.apk', undefined, 'tarvo-campo'],
  [
    'com o pacote do ambiente',
    'tarvo-campo.apk',
    { apks: { 'atalaia-ponto.apk': {}, 'atalaia-campo.apk': {} } },
    'atalaia-campo',
  ],
  ['que é o mesmo para todos', 'tarvo-eventos.apk', { apks: { 'atalaia-campo.apk': {} } }, 'tarvo-eventos'],
])('aplicativo %s', (_, pacote, manifesto, nome) => {
  ligarAmbiente('atalaia')
  expect(linkDoApk(pacote, manifesto)).toMatch(new RegExp(`^https?://.+/app/${nome}\\.apk\\?v=\\d+$`))
})
