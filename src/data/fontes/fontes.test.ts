// @vitest-environment happy-dom
import { readFileSync } from 'node:fs'
import { afterEach, expect, test, vi } from 'vitest'
import { carregarFontesDoEstudio } from './carregarFontes'
import { embutirFontes } from './embutirFontes'
import {
  ARQUIVOS_DAS_FONTES,
  FONTE_DA_ASSINATURA,
  fontesDoEstudio,
  pilhaDaFonte,
  regrasDasFontes,
} from './fontesDoEstudio'

// Undoes the `fetch` stub even when a test fails halfway.
afterEach(() => vi.unstubAllGlobals())

// Checks the installed packages against the table, since a wrong package name or weight range
// would otherwise show up only as a missing or badly drawn font.
test.each([...fontesDoEstudio, FONTE_DA_ASSINATURA])(
  'o pacote de $familia tem o arquivo e os pesos prometidos',
  ({ arquivo, pacote, pesos, familia }) => {
    // `latin1` turns each byte into one character, so the first four can be compared with the
    // WOFF2 signature.
    expect(readFileSync(`node_modules/${ARQUIVOS_DAS_FONTES[arquivo]}`, 'latin1').slice(0, 4)).toBe('wOF2')
    const estilo = readFileSync(`node_modules/@fontsource-variable/${pacote}/index.css`, 'utf8')
    expect(estilo).toContain(`font-weight: ${pesos};`)
    expect(estilo).toContain(`font-family: '${familia} Variable'`)
  },
)

// "comic" falls back to Inter, so the four ids come down to two fonts, Lora and Inter, and two
// rules.
test('a fonte que não está na lista vale a do sistema, e nenhuma regra se repete', () => {
  expect(pilhaDaFonte('comic')).toBe("'Inter',system-ui,sans-serif")
  expect(pilhaDaFonte('lora')).toBe("'Lora',Georgia,serif")
  expect(regrasDasFontes(['lora', 'lora', 'inter', 'comic']).match(/@font-face/g)).toHaveLength(2)
})

// The unknown id is skipped, and the second call finds both fonts loaded and adds no element.
test('cada fonte se apresenta à página uma vez só', () => {
  const apresentadas = () => [...document.querySelectorAll<HTMLElement>('[data-fontes-estudio]')]
  carregarFontesDoEstudio(['sora', 'outra', 'lora'])
  carregarFontesDoEstudio(['lora', 'sora'])
  expect(apresentadas().map(estilo => estilo.dataset.fontesEstudio)).toEqual(['sora,lora'])
})

test('as fontes entram no documento; a que não vier fica como estava', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Sora answers 404 to stand for the font that does not arrive; Lora answers 200.
  const buscar = vi.fn(
    async (endereco: string) => new Response('letra', { status: endereco.includes('sora') ? 404 : 200 }),
  )
  vi.stubGlobal('fetch', buscar)
  const html = `<style>${regrasDasFontes(['lora', 'sora'])}</style><p style="background:url('/fonts/foto.png')">`
  // Only the first address gains a host, which shows that absolute and relative forms are both
  // recognised.
  const pronto = await embutirFontes(html.replace('/fonts/estudio/lora', 'https://app.exemplo/fonts/estudio/lora'))
  expect(pronto).toContain(`src:url("data:`)
  expect(pronto).not.toContain('lora.woff2')
  expect(pronto).toContain('url("/fonts/estudio/sora.woff2")')
  // One request per font: the PNG in the paragraph is not a `.woff2`, so it is never fetched.
  expect(buscar).toHaveBeenCalledTimes(2)
})
