/*
 * Runs a freshly built server as a child process over its own temporary data folder, and opens
 * browser contexts already signed in to it. The server comes first: its address is read from what
 * it prints, and its data folder holds the `demonstracao.json` in which entries are looked up by
 * `como`. An entry is exchanged over HTTP for a session, which is then planted in the
 * `localStorage` of the pages. Whoever opens the server must call `fechar`, which stops the
 * process and deletes the folder.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { SessaoAberta } from '@nuvem/comum/rotas'
import type { Browser, BrowserContext, BrowserContextOptions } from 'playwright-core'
import type { Entrada } from '@/plataforma/servidor/demonstracao/entradas'
import { construirAParte } from './construir'
import { encerrar } from './processos'

export interface ServidorAberto {
  endereco: string
  /** A pasta dos dados, onde estão as entradas da demonstração. */
  dados: string
  fechar: () => Promise<void>
}

const ENDERECO = /http:\/\/localhost:\d+/

function enderecoImpresso(filho: ChildProcess): Promise<string> {
  return new Promise((pronto, falhou) => {
    let texto = ''
    const ler = (parte: Buffer) => {
      // Kept whole because a match may span two chunks, and because the error below quotes
      // everything the server printed.
      texto += parte
      const [endereco] = ENDERECO.exec(texto) ?? []
      if (endereco) pronto(endereco)
    }
    filho.stdout?.on('data', ler)
    filho.stderr?.on('data', ler)
    // An exit after the address was found changes nothing: the promise is already settled.
    filho.once('exit', () => falhou(new Error(`O servidor não abriu.\n${texto}`)))
  })
}

/** Um servidor só desta ferramenta: porta livre, dados próprios, que somem quando ele fecha. */
export async function abrirServidorProprio(): Promise<ServidorAberto> {
  const construcao = resolve(await construirAParte())
  const dados = mkdtempSync(join(tmpdir(), 'tarvo-control-'))
  // With `PORT` at 0 the port is not known beforehand, so the address has to come from the child's
  // output.
  const filho = spawn(process.execPath, [join(construcao, 'servidor', 'principal.js')], {
    env: { ...process.env, PORT: '0', DADOS: dados, PAGINA: join(construcao, 'pagina'), DATABASE_URL: '' },
  })
  const fechar = async () => {
    // Waits for the process to end before deleting the folder it works in.
    await encerrar(filho)
    rmSync(dados, { recursive: true, force: true })
  }
  // Quem interrompe a ferramenta não deixa um servidor sozinho para trás.
  for (const sinal of ['SIGINT', 'SIGTERM'] as const)
    process.once(sinal, () => void fechar().then(() => process.exit(1)))
  try {
    return { endereco: await enderecoImpresso(filho), dados, fechar }
  } catch (erro) {
    // A server that exits before printing its address still leaves no data folder behind; the
    // caller gets the original error.
    await fechar()
    throw erro
  }
}

export function entradaDe({ dados }: ServidorAberto, como: string): Entrada {
  const entradas = JSON.parse(readFileSync(join(dados, 'demonstracao.json'), 'utf8')) as Entrada[]
  const entrada = entradas.find(e => e.como === como)
  if (!entrada) throw new Error(`Não há entrada "${como}". Há: ${entradas.map(e => e.como).join(', ')}.`)
  return entrada
}

async function abrirSessao(servidor: ServidorAberto, como: string): Promise<SessaoAberta> {
  const entrada = entradaDe(servidor, como)
  // The shape of the entry picks the route: one with `senha` posts to `entrar`, any other posts
  // its `renovacao` to `renovar`.
  const [rota, corpo] =
    'senha' in entrada
      ? ['entrar', { email: entrada.email, senha: entrada.senha }]
      : ['renovar', { renovacao: entrada.renovacao }]
  const resposta = await fetch(`${servidor.endereco}/api/contas/${rota}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(corpo),
  })
  if (!resposta.ok) throw new Error(`A entrada "${como}" foi recusada: ${await resposta.text()}`)
  return (await resposta.json()) as SessaoAberta
}

/** Um navegador limpo em que o tipo de pessoa dado já entrou. */
export async function entrarComo(
  navegador: Browser,
  servidor: ServidorAberto,
  como: string,
  opcoes: BrowserContextOptions = {},
): Promise<BrowserContext> {
  const sessao = await abrirSessao(servidor, como)
  // `opcoes` is spread last, so a caller can replace the address, language or time zone.
  const contexto = await navegador.newContext({
    baseURL: servidor.endereco,
    locale: 'pt-BR',
    timezoneId: 'America/Sao_Paulo',
    ...opcoes,
  })
  await contexto.addInitScript(
    guardada => {
      // The script runs again on each page load, so it writes only when the key is absent;
      // otherwise a reload would put the first session back over a newer one.
      localStorage.getItem('nuvem:sessao') ?? localStorage.setItem('nuvem:sessao', guardada)
    },
    JSON.stringify({ ...sessao, recebidaEm: Date.now() }),
  )
  return contexto
}
