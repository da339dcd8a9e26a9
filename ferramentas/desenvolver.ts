/*
 * Serves the app for development behind one port: Vite delivers the page and proxies the api,
 * canal and dados paths to the real server on a free local port. The server's code is loaded
 * through Vite's ssr environment, so a change to it closes and reopens the server without
 * restarting this process. Reopenings queue up in `fila`, and `servidor` holds the one now open.
 */
import type { Servidor } from '@nuvem/servidor/servidor'
import { createServer as criarVite, isRunnableDevEnvironment } from 'vite'
import { portaLivre } from './base/portaLivre'

const PORTA = Number(process.env.PORT ?? 3000)
const ESPERA_MS = 150

// O servidor fica atrás do Vite: a página e ele dividem a mesma porta, como em produção.
const atras = await portaLivre()
const target = `http://127.0.0.1:${atras}`
const vite = await criarVite({
  cacheDir: `node_modules/.vite/${PORTA}`,
  server: {
    port: PORTA,
    strictPort: true,
    host: true,
    proxy: { '^/(api|canal|dados)(/|$|\\?)': { target, ws: true } },
  },
})
const codigoDoServidor = vite.environments.ssr

interface Modulos {
  'nuvem/servidor/ajustes': typeof import('@nuvem/servidor/ajustes')
  'src/plataforma/servidor/primeiraVez': typeof import('@/plataforma/servidor/primeiraVez')
  'src/servidor': typeof import('@/servidor')
}

function carregar<M extends keyof Modulos>(modulo: M): Promise<Modulos[M]> {
  if (!isRunnableDevEnvironment(codigoDoServidor)) throw new Error('O Vite não sabe rodar o código do servidor.')
  return codigoDoServidor.runner.import(`/${modulo}.ts`)
}

let servidor: Servidor | undefined
let fila = Promise.resolve()

async function reabrir(): Promise<void> {
  // The new server takes the same port, so the old one must release it first.
  await servidor?.fechar()
  // Cleared so that, if the opening below fails, a later pass or the exit does not close the same
  // server twice.
  servidor = undefined
  const { ajustesDoProcesso } = await carregar('nuvem/servidor/ajustes')
  const { abrirServidor } = await carregar('src/servidor')
  const { prepararPrimeiraVez } = await carregar('src/plataforma/servidor/primeiraVez')
  // PORT is replaced because Vite already holds the one asked for.
  const ajustes = ajustesDoProcesso({ ...process.env, PORT: String(atras) })
  const programaDasLinhas = new URL('./base/linhaDoDesenvolvimento.mjs', import.meta.url)
  servidor = await abrirServidor({ ...ajustes, pagina: undefined, programaDasLinhas })
  await prepararPrimeiraVez(servidor, frase => console.log(frase))
}

/** Uma abertura de cada vez; o erro de quem está no meio de uma mudança aparece e espera a próxima. */
const pedirReabertura = () => {
  // The catch keeps the chain resolved; without it one failed opening would block the ones after
  // it.
  fila = fila.then(reabrir).catch(erro => console.error(erro))
  return fila
}

await pedirReabertura()
await vite.listen()
console.log(`Pronto em http://localhost:${PORTA}`)

let relogio: NodeJS.Timeout
vite.watcher.on('all', (_, arquivo) => {
  // Vite's module graph uses forward slashes, hence the replacement for Windows paths. Files the
  // server has not loaded are ignored.
  if (!codigoDoServidor.moduleGraph.getModulesByFile(arquivo.replaceAll('\\', '/'))?.size) return
  // A burst of saves, each within 150 ms of the last, causes one reopening.
  clearTimeout(relogio)
  relogio = setTimeout(async () => {
    await pedirReabertura()
    console.log('Servidor reaberto.')
  }, ESPERA_MS)
})

async function sair(): Promise<void> {
  // Waits for a reopening under way, so that the server it opens is closed too.
  await fila
  await vite.close()
  await servidor?.fechar()
  process.exit(0)
}
process.once('SIGINT', sair).once('SIGTERM', sair)
