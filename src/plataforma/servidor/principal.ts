import { porQueNaoAbriu } from '@nuvem/servidor/porQueNaoAbriu'
import type { Servidor } from '@nuvem/servidor/servidor'
import { zerarDoisFatores } from '@/contador/entrar/servidor/zerarDoisFatores'
import { abrir } from './abrir'
import { abrirEntradaDaEquipe } from './entradaDaEquipe'

// O banco e os arquivos têm dados de pessoas: ninguém mais neste computador os lê.
process.umask(0o077)

async function abrirOuSair(): Promise<Servidor> {
  try {
    // Construída ao lado deste arquivo.
    return await abrir(process.env, new URL('./linhaDeTrabalho.js', import.meta.url))
  } catch (erro) {
    console.error(porQueNaoAbriu(erro))
    process.exit(1)
  }
}

/** Exportado para as ferramentas que abrem o servidor construído e lhe preparam os dados. */
export const servidor = await abrirOuSair()
export const zerarOsDoisFatoresDe = (email: string) => zerarDoisFatores(servidor, email)
export const abrirEntradaDaEquipeDe = (email: string) => abrirEntradaDaEquipe(servidor, email)
if (servidor.aviso) console.warn(servidor.aviso)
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
