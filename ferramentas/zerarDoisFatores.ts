/*
 * Takes an e-mail from the command line, passes it to the two-factor reset and hands back a
 * sentence naming the clients it returned.
 */
import { abrirPorUmInstante } from './base/abrirPorUmInstante'

const [email] = process.argv.slice(2)
if (!email) {
  console.error('Diga o e-mail do contador: npm run zerar-dois-fatores -- <e-mail>')
  process.exit(1)
}

await abrirPorUmInstante(async ({ zerarOsDoisFatoresDe }) => {
  const clientes = await zerarOsDoisFatoresDe(email)
  return `Dois fatores zerados e sessões encerradas. Anotado em: ${clientes.join(', ') || 'nenhum cliente'}.`
})
