/*
 * Bundles `pagina.ts` into a single script and runs it in real browser tabs against a real test
 * server, to check that queued writes survive closed tabs, reloads and lost IndexedDB connections.
 * The tests share one browser context and one server document, so each starts from what the
 * previous one left. `perderODisco` and `pedirPelaMoldura` are sent into the page by `evaluate`,
 * so they can use only page globals and nothing from this module.
 */
import { readFileSync, rmSync } from 'node:fs'
import { resolve } from 'node:path'
import type { Browser, BrowserContext, Page } from '@playwright/test'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { abrirNavegador } from '../../../ferramentas/base/navegador'
import { abrirServidorDeTeste, SENHA_DE_TESTE, type ServidorDeTeste } from '../../servidor/paraTestes'
import type { Aba } from './pagina'

declare const aba: Aba
declare const responder: () => Promise<boolean>

/**
 * The process id keeps simultaneous runs from overwriting or deleting each other's bundle.
 */
const PASTA = resolve('.cache', `abas-${process.pid}`)
let servidor: ServidorDeTeste
let navegador: Browser
let contexto: BrowserContext

beforeAll(async () => {
  const lib = { entry: resolve('nuvem/cliente/noNavegador/pagina.ts'), formats: ['es' as const], fileName: 'pagina' }
  await build({ configFile: false, logLevel: 'warn', build: { lib, outDir: PASTA, copyPublicDir: false } })
  servidor = await abrirServidorDeTeste()
  await servidor.banco.gravar<string>('orgs/alfa/grupos/abas', { n: 0, quem: [] })
  navegador = await abrirNavegador()
  contexto = await navegador.newContext({ baseURL: servidor.endereco })
  // Como faria o trabalhador da página: ela abre mesmo sem rede.
  const corpo = `<script type="module">${readFileSync(`${PASTA}/pagina.js`, 'utf8')}</script>`
  await contexto.route('**/aba', rota => rota.fulfill({ contentType: 'text/html', body: corpo }))
})
afterAll(async () => {
  // Optional calls, because a `beforeAll` that failed halfway leaves these unassigned and the
  // folder must still be removed.
  await navegador?.close()
  await servidor?.fechar()
  rmSync(PASTA, { recursive: true, force: true })
})

async function abrirAba(): Promise<Page> {
  const pagina = await contexto.newPage()
  await pagina.goto('/aba')
  return pagina
}

/** Como num iPhone que esteve no bolso: as conexões desta página caem, e ela não consegue abrir outras. */
function perderODisco(): void {
  // Each window has its own `IDBDatabase`, so connections opened through an iframe are recognised
  // by that iframe's prototype. On a second loss the iframes already present are lost too.
  const perdidas = [window, ...Array.from({ length: frames.length }, (_, i) => frames[i] as typeof window)]
  const tipos = new Set(perdidas.map(janela => janela.IDBDatabase.prototype))
  const recusar = () => {
    throw new DOMException('Connection to Indexed Database server lost.', 'UnknownError')
  }
  // These own properties hide the methods of `IDBFactory.prototype` without changing them, which
  // is why `pedirPelaMoldura` can still open databases through the prototype.
  for (const { indexedDB } of perdidas)
    Object.assign(indexedDB, { open: recusar, deleteDatabase: recusar, databases: async () => [] })
  const { transaction } = IDBDatabase.prototype
  IDBDatabase.prototype.transaction = function (...pedido) {
    // A closed connection makes `transaction` throw `InvalidStateError`, so the loss shows up at
    // the next use. Windows created later are not in `tipos` and keep working.
    if (tipos.has(Object.getPrototypeOf(this))) this.close()
    return transaction.apply(this, pedido)
  }
}

/** Pede pela moldura um banco que outra conexão prende; `responder` solta-o, e diz se a resposta veio. */
async function pedirPelaMoldura(): Promise<void> {
  const { open } = IDBFactory.prototype
  const preso = open.call(indexedDB, 'preso')
  await new Promise(pronto => preso.addEventListener('success', pronto))
  // Asking for version 2 while `preso` holds version 1 leaves the request blocked until that
  // connection closes.
  const pedido = open.call(frames[0]!.indexedDB, 'preso', 2)
  const resposta = new Promise<boolean>(pronto => pedido.addEventListener('success', () => pronto(true)))
  await new Promise(pronto => pedido.addEventListener('blocked', pronto))
  const responder = () => {
    preso.result.close()
    return Promise.race([resposta, new Promise<boolean>(pronto => setTimeout(pronto, 10_000, false))])
  }
  Object.assign(window, { responder })
}

const vista = (pagina: Page) => pagina.evaluate(() => aba.vista())
const noServidor = async () => (await servidor.banco.ler<{ n: number; quem: string[] }>('orgs/alfa/grupos/abas'))!

test('abas do mesmo navegador dividem a fila, e o que uma deixou ao fechar sai pela outra', async () => {
  const uma = await abrirAba()
  // Only this tab signs in; `outra` opens afterwards in the same context and listens without doing
  // so.
  await uma.evaluate(([email, senha]) => aba.entrar(email!, senha!), [servidor.emailDe('Admin'), SENHA_DE_TESTE])
  const outra = await abrirAba()
  await Promise.all([uma, outra].map(p => p.evaluate(() => aba.ouvir())))
  const contar = (pagina: Page, quem: string) =>
    pagina.evaluate(async q => {
      await Promise.all(Array.from({ length: 30 }, (_, i) => aba.contar(`${q}-${String(i).padStart(2, '0')}`)))
    }, quem)
  await Promise.all([contar(uma, 'uma'), contar(outra, 'outra')])
  // `n` would expose an increment lost or applied twice; `quem` ignores repeats, so its length
  // shows that all 60 marks arrived.
  expect(await noServidor()).toMatchObject({ n: 60, quem: { length: 60 } })
  await vi.waitFor(async () => expect(await vista(outra)).toEqual({ n: 60, pendente: false, daCopia: false }))

  await Promise.all([uma, outra].map(p => p.evaluate(() => aba.guardarCopias())))
  await contexto.setOffline(true)
  // Offline applies only to the browser, so this still reaches the server. Emptying `quem` but
  // keeping `n` at 60 leaves the final list with just the ten offline marks.
  await servidor.banco.atualizar<string>('orgs/alfa/grupos/abas', { quem: [] })
  await uma.evaluate(() => {
    for (let i = 0; i < 10; i++) void aba.contar(`fechada-${i}`)
  })
  await vi.waitFor(async () => expect(await vista(outra)).toMatchObject({ n: 70, pendente: true }))
  await vi.waitFor(async () => expect(await uma.evaluate(() => aba.esperaGuardado())).toBe(true))
  await uma.close()
  // The reload drops this tab's memory, so the 70 below has to come from the device: 60 in the
  // saved copy plus ten queued writes.
  await outra.reload()
  await outra.evaluate(() => aba.ouvir())
  await vi.waitFor(async () => expect(await vista(outra)).toEqual({ n: 70, pendente: true, daCopia: true }))

  await contexto.setOffline(false)
  await vi.waitFor(async () => expect(await vista(outra)).toEqual({ n: 70, pendente: false, daCopia: false }))
  expect(await noServidor()).toMatchObject({ n: 70, quem: Array.from({ length: 10 }, (_, i) => `fechada-${i}`) })
})

test('a página que perdeu a ligação ao disco, e a que a perde outra vez, continuam a guardar o que se faz sem sinal', async () => {
  const pagina = await abrirAba()
  await pagina.evaluate(([email, senha]) => aba.entrar(email!, senha!), [servidor.emailDe('Admin'), SENHA_DE_TESTE])
  await pagina.evaluate(() => aba.ouvir())
  await vi.waitFor(async () => expect(await vista(pagina)).toMatchObject({ daCopia: false }))
  // Read rather than fixed: after the first test it is 70, so 72 is expected at the end; alone, it
  // goes from 0 to 2.
  const { n } = await noServidor()
  await contexto.setOffline(true)
  for (const vez of [1, 2]) {
    await pagina.evaluate(perderODisco)
    await pagina.evaluate(marca => void aba.contar(marca), `do bolso ${vez}`)
    await vi.waitFor(async () => expect(await pagina.evaluate(() => aba.esperaGuardado())).toBe(true))
    expect(await pagina.evaluate(() => document.querySelectorAll('iframe').length)).toBe(vez)
    // Left pending between the two losses, so that `responder` later shows whether the first
    // iframe still answers after the second.
    if (vez === 1) await pagina.evaluate(pedirPelaMoldura)
  }
  expect(await pagina.evaluate(() => responder())).toBe(true)
  // Still offline here, so both marks must come back from disk before they can be sent.
  await pagina.reload()
  await pagina.evaluate(() => aba.ouvir())
  await contexto.setOffline(false)
  await vi.waitFor(async () => expect(await vista(pagina)).toEqual({ n: n + 2, pendente: false, daCopia: false }))
  expect((await noServidor()).quem.slice(-2)).toEqual(['do bolso 1', 'do bolso 2'])
})
