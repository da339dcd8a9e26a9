// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { ligarAmbiente } from '@/sessao/ambiente'
import { linkDoApk } from './linkDoApk'
import { useLinkDoApk } from './useLinkDoApk'

// Each test stubs the user agent, the build variable and `fetch`, so all three kinds of stub are
// undone before the next one.
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

// With no manifest, 'tarvo-campo.apk' keeps its name. Once the manifest lists 'atalaia-campo.apk',
// that name wins. 'tarvo-eventos.apk' has no environment variant, so it comes back unchanged
// whatever the manifest holds.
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
  // The id set here is the prefix of the file looked up in the manifest, so it must come before
  // the link is computed.
  ligarAmbiente('atalaia')
  expect(linkDoApk(pacote, manifesto)).toMatch(new RegExp(`^https?://.+/app/${nome}\\.apk\\?v=\\d+$`))
})

const PUBLICO = 'https://sistema.exemplo.com.br'
test.each([
  ['numa página aberta por outro endereço, o próprio servidor diz que nenhum se publicou', 'Chrome/140', '', ''],
  ['no aplicativo, responde o endereço público', 'TarvoApp/2.3', PUBLICO, `${PUBLICO}/app/tarvo-campo.apk`],
])('%s', async (_, userAgent, origem, link) => {
  ligarAmbiente('atalaia')
  vi.stubEnv('VITE_ENDERECO_PUBLICO', PUBLICO)
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent)
  vi.stubGlobal('fetch', async (endereco: string) => {
    // Any address but the expected one fails as a dropped network would.
    if (endereco !== `${origem}/app/versao.json?seHouver`) throw new TypeError('Failed to fetch')
    return origem ? Response.json({ versionName: '2.4' }) : new Response(null, { status: 204 })
  })
  const { result } = renderHook(() => useLinkDoApk('tarvo-campo.apk'))
  await waitFor(() => expect(result.current.carregando).toBe(false))
  // `linkDoApk` puts the current time after the question mark, so only the part before it can be
  // compared.
  expect(result.current.link.split('?')[0]).toBe(link)
})
