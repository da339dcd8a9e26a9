/*
 * Runs the liveness measurement inside a real browser, fed by a temporary Vite server, and reports
 * how many photographs pass as living people and how the eyelid check compares in time with
 * finding the face.
 */
import { arquivosDosPacotes } from '@ferramentas/base/arquivosDosPacotes'
import { abrirNavegador } from '@ferramentas/base/navegador'
import type { Medir } from '@ferramentas/medidas/medida'
import type { medirProvaDeVida } from '@ferramentas/medidas/provaDeVida'
import { createServer } from 'vite'

/**
 * The import is type-only, since the function itself runs in the page and just its result comes
 * back.
 */
type Medido = Awaited<ReturnType<typeof medirProvaDeVida>>

/** Só o rosto e o motor dele: a página é feita à medida que o navegador a pede. */
const servirOMotor = () =>
  createServer({
    configFile: false,
    logLevel: 'error',
    cacheDir: '.cache/medidas/vite',
    resolve: { tsconfigPaths: true },
    plugins: [arquivosDosPacotes()],
    server: { port: 0, hmr: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  })

export const medir: Medir = async () => {
  // Port 0 lets the system pick a free one, so the address is known only after listen.
  const servidor = await (await servirOMotor()).listen()
  const navegador = await abrirNavegador()
  try {
    const pagina = await navegador.newPage()
    // An empty page on the server's own origin lets the module path below resolve there. The route
    // must exist before goto.
    await pagina.route('**/vazia', rota => rota.fulfill({ contentType: 'text/html', body: '' }))
    await pagina.goto(`${servidor.resolvedUrls!.local[0]}vazia`)
    await pagina.addScriptTag({ type: 'module', url: '/ferramentas/medidas/provaDeVida.ts' })
    // Evaluated as text in the page, so the module loaded above must have made this name global.
    const { lidas, passam, tempo } = await pagina.evaluate<Medido>('medirProvaDeVida()')
    // With no face read, passam could be 0 and meet its limit without having tested anything.
    if (!lidas) throw new Error('O motor não leu nenhum rosto das fotografias.')
    return [
      { nome: `fotografias na mão que passam por gente viva, de ${lidas}`, valor: passam, limite: 0 },
      { nome: 'ver as pálpebras ÷ achar o rosto e os marcos dele', valor: tempo, limite: 0.5 },
    ]
  } finally {
    await Promise.all([navegador.close(), servidor.close()])
  }
}
