import { randomBytes } from 'node:crypto'
import { type Ajustes, ajustesDoProcesso } from './ajustes'
import { criarAmbiente } from './ambientes'
import { abrirServidor, type Servidor } from './servidor'

/** A primeira vez cria o ambiente e quem o administra; a senha aparece aqui e em mais lugar nenhum. */
async function prepararAmbiente(servidor: Servidor, { ambientePadrao }: Ajustes): Promise<void> {
  if (await servidor.banco.ler(`orgs/${ambientePadrao}`)) return
  const admin = {
    nome: 'Administrador',
    email: `admin@${ambientePadrao}.local`,
    senha: randomBytes(9).toString('base64url'),
  }
  await criarAmbiente(servidor, { id: ambientePadrao, nome: 'Minha empresa' }, admin)
  console.log(`\nPrimeiro acesso (a senha não será mostrada de novo):\n  ${admin.email}\n  ${admin.senha}\n`)
}

async function principal(): Promise<void> {
  const ajustes = ajustesDoProcesso(process.env)
  const servidor = await abrirServidor(ajustes)
  await prepararAmbiente(servidor, ajustes)
  console.log(`Pronto em ${servidor.endereco}`)

  let saindo = false
  const sair = async () => {
    if (saindo) process.exit(1)
    saindo = true
    await servidor.fechar()
    process.exit(0)
  }
  process.on('SIGINT', sair)
  process.on('SIGTERM', sair)
}

await principal()
