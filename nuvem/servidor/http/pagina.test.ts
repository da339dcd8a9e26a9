import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { abrirServidorDosTestes } from '../paraTestes'

const pagina = mkdtempSync(join(tmpdir(), 'pagina-'))
writeFileSync(join(pagina, 'index.html'), 'a página')
writeFileSync(join(pagina, 'robots.txt'), 'um arquivo')
afterAll(() => rmSync(pagina, { recursive: true }))
const servidor = await abrirServidorDosTestes({ pagina })

test.each([
  ['/robots.txt', 'um arquivo'],
  ['/app/funcionarios?busca=ana.pdf', 'a página'],
  ['/app/ajuda/1.2', 'a página'],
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
