/*
 * Measures in a real browser how much 100,000 unrelated documents slow down one list from the
 * device's copy, as a ratio that may reach 1.5. Vite bundles the measuring script, a blank local
 * page receives it as a module, and `medirCopia()` runs there.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { abrirNavegador } from '@ferramentas/base/navegador'
import type { Medir } from '@ferramentas/medidas/medida'
import { build, type Rolldown } from 'vite'

async function codigoDaPagina(): Promise<string> {
  const lib = { entry: 'ferramentas/medidas/copia.ts', formats: ['es' as const] }
  const resolve = { tsconfigPaths: true }
  // `write: false` keeps the bundle in memory, from where its code is taken.
  const feitos = await build({ configFile: false, logLevel: 'warn', resolve, build: { lib, write: false } })
  return (feitos as Rolldown.RolldownOutput[])[0]!.output[0].code
}

export const medir: Medir = async () => {
  const content = await codigoDaPagina()
  // O banco do navegador só existe para uma página com endereço.
  const paginaVazia = createServer((_, resposta) => resposta.setHeader('content-type', 'text/html').end('')).listen(0)
  const navegador = await abrirNavegador()
  try {
    const pagina = await navegador.newPage()
    // `listen(0)` lets the system pick a free port, so the real one is read back here.
    await pagina.goto(`http://localhost:${(paginaVazia.address() as AddressInfo).port}`)
    await pagina.addScriptTag({ type: 'module', content })
    const valor = await pagina.evaluate<number>('medirCopia()')
    return { nome: 'uma lista da cópia do aparelho com 100.000 outros documentos ÷ sem nenhum', valor, limite: 1.5 }
  } finally {
    await navegador.close()
    paginaVazia.close()
  }
}
