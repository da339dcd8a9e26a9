import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { CDPSession } from '@playwright/test'
import { build } from 'vite'
import { construirAParte } from './base/construir'
import { entrarComo } from './base/entradas'
import { abrirNavegador } from './base/navegador'
import { abrirServidorProprio } from './base/servidorProprio'
import { type Medida, mediana } from './medidas/medida'

const PASTA = resolve('.cache', 'medidas')

/** O código do servidor só corre construído: as salas dele são achadas na construção. */
async function carregar<Modulo>(nome: string): Promise<Modulo> {
  const outDir = join(PASTA, nome)
  await build({ logLevel: 'warn', build: { ssr: `ferramentas/medidas/${nome}.ts`, outDir, copyPublicDir: false } })
  return import(pathToFileURL(join(outDir, `${nome}.js`)).href)
}

async function medirPlataforma(): Promise<Medida[]> {
  const modulo = await carregar<typeof import('./medidas/plataforma')>('plataforma')
  return modulo.medirPlataforma()
}

async function medirCopia(): Promise<Medida> {
  const outDir = join(PASTA, 'copia')
  const lib = { entry: 'ferramentas/medidas/copia.ts', formats: ['es' as const], fileName: 'copia' }
  await build({ configFile: false, logLevel: 'warn', build: { lib, outDir, copyPublicDir: false } })
  // O banco do navegador só existe para uma página com endereço.
  const paginaVazia = createServer((_, resposta) => resposta.setHeader('content-type', 'text/html').end('')).listen(0)
  const navegador = await abrirNavegador()
  try {
    const pagina = await navegador.newPage()
    await pagina.goto(`http://localhost:${(paginaVazia.address() as AddressInfo).port}`)
    await pagina.addScriptTag({ type: 'module', content: readFileSync(join(outDir, 'copia.js'), 'utf8') })
    const valor = await pagina.evaluate<number>('medirCopia()')
    return { nome: 'uma lista da cópia do aparelho com 100.000 outros documentos ÷ sem nenhum', valor, limite: 1.5 }
  } finally {
    await navegador.close()
    paginaVazia.close()
  }
}

async function medirEntrada(): Promise<Medida> {
  const servidor = await abrirServidorProprio()
  const navegador = await abrirNavegador()
  try {
    const pagina = await navegador.newPage({ baseURL: servidor.endereco })
    await pagina.goto('/login', { waitUntil: 'networkidle' })
    const bytes = await pagina.evaluate(() =>
      (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
        .filter(r => new URL(r.name).pathname.endsWith('.js'))
        .reduce((soma, r) => soma + r.encodedBodySize, 0),
    )
    return { nome: 'kB de script comprimido na página de entrada', valor: bytes / 1000, limite: 200 }
  } finally {
    await navegador.close()
    await servidor.fechar()
  }
}

const scriptAteAqui = async (cdp: CDPSession): Promise<number> => {
  const { metrics } = await cdp.send('Performance.getMetrics')
  return (metrics.find(m => m.name === 'ScriptDuration')?.value ?? 0) * 1000
}

async function medirBusca(): Promise<Medida> {
  const { abrirComMuitaGente } = await carregar<typeof import('./medidas/muitaGente')>('muitaGente')
  const servidor = await abrirComMuitaGente(resolve(await construirAParte(), 'pagina'), 5_000)
  const navegador = await abrirNavegador()
  try {
    const contexto = await entrarComo(navegador, servidor, 'rh', { viewport: { width: 1440, height: 900 } })
    const pagina = await contexto.newPage()
    await pagina.goto('/app/funcionarios')
    await pagina.getByText(/^Mostrando [\d.]{4,}/).waitFor()
    await pagina.getByPlaceholder(/^Nome,/).focus()
    const cdp = await contexto.newCDPSession(pagina)
    // O tempo que o navegador trabalhou, e não o que esperou a vez numa máquina ocupada.
    await cdp.send('Performance.enable', { timeDomain: 'threadTicks' })
    const tempos: number[] = []
    for (const tecla of 'maria da silva') {
      const antes = await scriptAteAqui(cdp)
      await pagina.keyboard.press(tecla === ' ' ? 'Space' : tecla)
      await pagina.waitForTimeout(300)
      tempos.push((await scriptAteAqui(cdp)) - antes)
    }
    return { nome: 'ms de script por tecla, na busca entre 5.000 pessoas', valor: mediana(tempos), limite: 16 }
  } finally {
    await navegador.close()
    await servidor.fechar()
  }
}

let passou = true
for (const medir of [medirPlataforma, medirCopia, medirEntrada, medirBusca])
  for (const { nome, valor, limite } of [await medir()].flat()) {
    const cabe = valor <= limite
    passou &&= cabe
    const casas = limite < 10 ? 2 : 0
    console.log(`${cabe ? '✓' : '✗'} ${valor.toFixed(casas).padStart(6)}  (até ${limite})  ${nome}`)
  }
process.exit(passou ? 0 : 1)
