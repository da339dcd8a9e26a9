// Uma linha de trabalho sem nada construído: o próprio Vite lhe traz o código da casa, como está agora.
import { createServer, isRunnableDevEnvironment } from 'vite'

const vite = await createServer({
  appType: 'custom',
  logLevel: 'warn',
  cacheDir: 'node_modules/.vite/linhas',
  optimizeDeps: { noDiscovery: true },
  server: { middlewareMode: true, hmr: false, ws: false, watch: null },
})
const codigoDoServidor = vite.environments.ssr
if (!isRunnableDevEnvironment(codigoDoServidor)) throw new Error('O Vite não sabe rodar o código do servidor.')
await codigoDoServidor.runner.import('/src/plataforma/servidor/linhaDeTrabalho.ts')
