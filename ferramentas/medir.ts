import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { build } from 'vite'
import { abrirServidorProprio } from './base/demonstracao'
import { abrirNavegador } from './base/navegador'
import type { Medida } from './medidas/medida'

const PASTA = resolve('.cache', 'medidas')

async function medirPlataforma(): Promise<Medida[]> {
  const entrada = 'ferramentas/medidas/plataforma.ts'
  await build({ logLevel: 'warn', build: { ssr: entrada, outDir: PASTA, copyPublicDir: false } })
  const modulo = await import(pathToFileURL(join(PASTA, 'plataforma.js')).href)
  return (modulo as typeof import('./medidas/plataforma')).medirPlataforma()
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

let passou = true
for (const medir of [medirPlataforma, medirCopia, medirEntrada])
  for (const { nome, valor, limite } of [await medir()].flat()) {
    const cabe = valor <= limite
    passou &&= cabe
    const casas = limite < 10 ? 2 : 0
    console.log(`${cabe ? '✓' : '✗'} ${valor.toFixed(casas).padStart(6)}  (até ${limite})  ${nome}`)
  }
process.exit(passou ? 0 : 1)
