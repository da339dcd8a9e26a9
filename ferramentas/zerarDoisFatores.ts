import { pathToFileURL } from 'node:url'
import { construir } from './base/construir'

const [email] = process.argv.slice(2)
if (!email) {
  console.error('Diga o e-mail do contador: npm run zerar-dois-fatores -- <e-mail>')
  process.exit(1)
}

await construir()
process.env.PORT = '0'
const { servidor, zerarOsDoisFatoresDe }: typeof import('@/plataforma/servidor/principal') = await import(
  pathToFileURL('dist/servidor/principal.js').href
)
try {
  const clientes = await zerarOsDoisFatoresDe(email)
  console.log(`Dois fatores zerados e sessões encerradas. Anotado em: ${clientes.join(', ') || 'nenhum cliente'}.`)
} catch (erro) {
  console.error(erro instanceof Error ? erro.message : erro)
  process.exitCode = 1
}
await servidor.fechar()
process.exit()
