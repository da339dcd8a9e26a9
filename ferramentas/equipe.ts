import { pathToFileURL } from 'node:url'
import { construir } from './base/construir'

const [email] = process.argv.slice(2)
if (!email) {
  console.error('Diga o e-mail, que tem de estar no ajuste EQUIPE: npm run equipe -- <e-mail>')
  process.exit(1)
}

await construir()
process.env.PORT = '0'
const { servidor, abrirEntradaDaEquipeDe }: typeof import('@/plataforma/servidor/principal') = await import(
  pathToFileURL('dist/servidor/principal.js').href
)
try {
  const senha = await abrirEntradaDaEquipeDe(email)
  console.log(`Entre em /console com ${email} e a senha ${senha} (não será mostrada de novo).`)
} catch (erro) {
  console.error(erro instanceof Error ? erro.message : erro)
  process.exitCode = 1
}
await servidor.fechar()
process.exit()
