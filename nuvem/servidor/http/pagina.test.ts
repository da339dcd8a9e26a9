/*
 * Builds a small site in a temporary folder, opens a server on it and checks what each address
 * receives: a file, the start page or a 404, in which encoding, and with which cache headers. The
 * folder is filled before the server opens, and the tests only read it, so their order does not
 * matter.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { brotliCompressSync } from 'node:zlib'
import { afterAll, expect, test } from 'vitest'
import { abrirServidorDosTestes } from '../paraTestes'

const pagina = mkdtempSync(join(tmpdir(), 'pagina-'))
writeFileSync(join(pagina, 'index.html'), 'a página')
writeFileSync(join(pagina, 'index.html.br'), brotliCompressSync('a página'))
writeFileSync(join(pagina, 'robots.txt'), 'um arquivo')
writeFileSync(join(pagina, 'pedaco.js'), 'inteiro')
// Holds another word than the plain copy, so the decompressed body shows which of the two was
// served.
writeFileSync(join(pagina, 'pedaco.js.br'), brotliCompressSync('comprimido'))
mkdirSync(join(pagina, 'assets'))
writeFileSync(join(pagina, 'assets/inicio-a1.js'), 'o programa')
afterAll(() => rmSync(pagina, { recursive: true }))
const servidor = await abrirServidorDosTestes({ pagina })

// A dot in the query or before a digit does not make a file name, so those addresses get the start
// page. Doubled slashes are redirected, which fetch follows. With seHouver a missing file answers
// 204, which is ok with an empty body, hence the empty text.
test.each([
  ['/robots.txt', 'um arquivo'],
  ['/app/funcionarios?busca=ana.pdf', 'a página'],
  ['/app/ajuda/1.2', 'a página'],
  ['//app//funcionarios?voltar=//app', 'a página'],
  ['/modelos/rosto.bin?v=2', 404],
  ['/fontes/letra.woff2', 404],
  ['/relogio.APK', 404],
  ['/assets/pedaco', 404],
  ['/app/versao.json?seHouver', ''],
  ['/robots.txt?seHouver', 'um arquivo'],
])('%s responde %s', async (caminho, esperado) => {
  const resposta = await fetch(servidor.endereco + caminho)
  expect(resposta.ok ? await resposta.text() : resposta.status).toBe(esperado)
})

test.each([
  ['br', 'comprimido'],
  ['identity', 'inteiro'],
])('quem aceita %s recebe o arquivo %s, e quem guarda cópias sabe que há dois', async (aceita, esperado) => {
  const resposta = await fetch(`${servidor.endereco}/pedaco.js`, { headers: { 'accept-encoding': aceita } })
  expect(await resposta.text()).toBe(esperado)
  expect(resposta.headers.get('content-type')).toContain('javascript')
  // Without it a shared cache could hand the Brotli copy to a client that cannot read it.
  expect(resposta.headers.get('vary')).toBe('accept-encoding')
})

// The start page is not stored whichever copy or address leads to it; only files under assets are
// kept for a year.
test.each([
  ['/', 'br', 'no-store'],
  ['/index.html?v=2', 'identity', 'no-store'],
  ['/app/funcionarios', 'br', 'no-store'],
  ['/robots.txt', 'br', 'no-cache'],
  ['/assets/inicio-a1.js', 'br', 'public, max-age=31536000, immutable'],
])('de %s, a quem aceita %s, o navegador guarda: %s', async (caminho, aceita, guarda) => {
  const resposta = await fetch(servidor.endereco + caminho, { headers: { 'accept-encoding': aceita } })
  expect([resposta.status, resposta.headers.get('cache-control')]).toEqual([200, guarda])
})

// The length is that of the compressed bytes sent, not of the text; Firefox gets none.
test.each([
  ['Firefox/140.0', null],
  ['Chrome/140', `${brotliCompressSync('comprimido').length}`],
])('um arquivo comprimido diz a %s que tamanho tem: %s', async (navegador, tamanho) => {
  const headers = { 'accept-encoding': 'br', 'user-agent': `Mozilla/5.0 ${navegador}` }
  const resposta = await fetch(`${servidor.endereco}/pedaco.js`, { headers })
  expect([await resposta.text(), resposta.headers.get('content-length')]).toEqual(['comprimido', tamanho])
})

test('de um arquivo da página vem só o trecho pedido', async () => {
  // Both ends count: positions 3 to 9 of the ten bytes are the seven letters of the last word.
  const resposta = await fetch(`${servidor.endereco}/robots.txt`, { headers: { range: 'bytes=3-9' } })
  expect([resposta.status, resposta.headers.get('content-range'), await resposta.text()]).toEqual([
    206,
    'bytes 3-9/10',
    'arquivo',
  ])
})

test('um link cortado a meio de uma letra ouve-o nas palavras da casa', async () => {
  // %C3 opens a two-byte UTF-8 letter whose second byte is absent, so the address cannot be
  // decoded.
  const resposta = await fetch(`${servidor.endereco}/app/funcion%C3`)
  expect([resposta.status, await resposta.json()]).toEqual([
    400,
    { code: 'invalid-argument', message: 'O pedido está malformado.' },
  ])
})
