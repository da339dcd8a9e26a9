/*
 * Opens a team login for the e-mail given as argument and returns the message with its password;
 * without an e-mail, it exits first.
 */
import { abrirPorUmInstante } from './base/abrirPorUmInstante'

const [email] = process.argv.slice(2)
if (!email) {
  console.error('Diga o e-mail, que tem de estar no ajuste EQUIPE: npm run equipe -- <e-mail>')
  process.exit(1)
}

await abrirPorUmInstante(async ({ abrirEntradaDaEquipeDe }) => {
  const senha = await abrirEntradaDaEquipeDe(email)
  return `Entre em /console com ${email} e a senha ${senha} (não será mostrada de novo).`
})
