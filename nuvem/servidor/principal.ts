import { ajustesDoProcesso } from './ajustes'
import { prepararPrimeiraVez } from './primeiraVez'
import { abrirServidor } from './servidor'

const servidor = await abrirServidor(ajustesDoProcesso(process.env))
await prepararPrimeiraVez(servidor, frase => console.log(frase))
console.log(`Pronto em ${servidor.endereco}`)

// Uma promessa esquecida num pedido não pode derrubar todos os outros.
process.on('unhandledRejection', erro => {
  servidor.registro.error({ erro: erro instanceof Error ? erro.stack : String(erro) }, 'promessa recusada sem dono')
})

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
