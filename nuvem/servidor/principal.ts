import { ajustesDoProcesso } from './ajustes'
import { prepararPrimeiraVez } from './primeiraVez'
import { abrirServidor } from './servidor'

const servidor = await abrirServidor(ajustesDoProcesso(process.env))
await prepararPrimeiraVez(servidor, frase => console.log(frase))
console.log(`Pronto em ${servidor.endereco}`)

let saindo = false
async function sair(): Promise<void> {
  // Quem aperta Ctrl+C outra vez não quer esperar.
  if (saindo) process.exit(1)
  saindo = true
  await servidor.fechar()
  process.exit(0)
}
process.on('SIGINT', sair)
process.on('SIGTERM', sair)
