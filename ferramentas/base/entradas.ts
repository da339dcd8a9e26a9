/*
 * Signs people in to a server that is already running and prepares browser contexts for them. The
 * person becomes an entry or account, that becomes a session over HTTP, and the session becomes a
 * `localStorage` item handed to the new context as its initial state. The server's clock, when it
 * has one, is used both to stamp the session and to set the browser's time.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { FUSO_DO_NEGOCIO } from '@nuvem/comum/fuso'
import type { SessaoAberta } from '@nuvem/comum/rotas'
import type { Browser, BrowserContext, BrowserContextOptions } from '@playwright/test'
import type { Entrada } from '@/plataforma/servidor/demonstracao/entradas'

export interface ServidorAberto {
  endereco: string
  /** A pasta dos dados, onde estão as entradas da demonstração. */
  dados: string
  /**
   * In milliseconds. Without it, sessions are stamped with `Date.now()` and the browser keeps the
   * real time.
   */
  agora?: () => number
  /**
   * The browser's clock is set only if this returns true and `agora` exists too.
   */
  comRelogioAcertado?: () => boolean
}

/** Uma entrada da demonstração pelo nome ("rh", "tablet"), "ninguem", ou uma conta qualquer. */
export type Quem = string | { email: string; senha: string }

export const entradasDe = ({ dados }: ServidorAberto): Entrada[] =>
  JSON.parse(readFileSync(join(dados, 'demonstracao.json'), 'utf8'))

export function entradaDe(servidor: ServidorAberto, como: string): Entrada {
  const entradas = entradasDe(servidor)
  const entrada = entradas.find(e => e.como === como)
  if (!entrada) throw new Error(`Não há entrada "${como}". Há: ${entradas.map(e => e.como).join(', ')}.`)
  return entrada
}

async function abrirSessao(servidor: ServidorAberto, quem: Quem): Promise<SessaoAberta> {
  // A string is looked up in the data folder and throws if absent; an account object is used as it
  // is and, having `senha`, goes to `entrar`.
  const entrada = typeof quem === 'string' ? entradaDe(servidor, quem) : quem
  const [rota, corpo] =
    'senha' in entrada
      ? ['entrar', { email: entrada.email, senha: entrada.senha }]
      : ['renovar', { renovacao: entrada.renovacao }]
  const resposta = await fetch(`${servidor.endereco}/api/contas/${rota}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(corpo),
  })
  if (!resposta.ok) throw new Error(`A entrada foi recusada: ${await resposta.text()}`)
  return (await resposta.json()) as SessaoAberta
}

/** O que tem guardado o aparelho de quem já entrou. */
export async function guardadosDe(servidor: ServidorAberto, quem: Quem): Promise<{ name: string; value: string }[]> {
  // Nobody signed in means no request and empty storage.
  if (quem === 'ninguem') return []
  const sessao = { ...(await abrirSessao(servidor, quem)), recebidaEm: servidor.agora?.() ?? Date.now() }
  return [{ name: 'nuvem:sessao', value: JSON.stringify(sessao) }]
}

/** Um navegador limpo, com a hora do servidor. */
export async function novoAparelho(
  navegador: Browser,
  servidor: ServidorAberto,
  opcoes: BrowserContextOptions,
): Promise<BrowserContext> {
  const contexto = await navegador.newContext({
    baseURL: servidor.endereco,
    locale: 'pt-BR',
    timezoneId: FUSO_DO_NEGOCIO,
    ...opcoes,
  })
  // Milliseconds. Unset, zero or non-numeric text all skip the delay, since `NaN` is falsy as
  // well.
  const redeLentaMs = Number(process.env.REDE_LENTA ?? 0)
  if (redeLentaMs)
    await contexto.routeWebSocket(/./, fio => {
      const aoServidor = fio.connectToServer()
      // Only messages from page to server are held back: with 300, one sent at 0 ms leaves at 300
      // ms. Replies still pass straight through, as no handler is set on the server side.
      fio.onMessage(mensagem => void setTimeout(() => aoServidor.send(mensagem), redeLentaMs))
    })
  if (servidor.agora && servidor.comRelogioAcertado?.()) await contexto.clock.setSystemTime(servidor.agora())
  return contexto
}

/** Um navegador limpo em que a pessoa já entrou. */
export async function entrarComo(
  navegador: Browser,
  servidor: ServidorAberto,
  quem: Quem,
  opcoes: BrowserContextOptions = {},
): Promise<BrowserContext> {
  // `localStorage` belongs to an origin, so this must be the same address the pages are opened on.
  const origins = [{ origin: servidor.endereco, localStorage: await guardadosDe(servidor, quem) }]
  // A `storageState` in `opcoes` would replace this one, and the session with it.
  return novoAparelho(navegador, servidor, { storageState: { cookies: [], origins }, ...opcoes })
}
