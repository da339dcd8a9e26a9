import { randomBytes } from 'node:crypto'
import { hoje } from '@/data/calendario/fuso'
import {
  AMBIENTE_DE_DEMONSTRACAO,
  abrirDemonstracao,
  guardarEntradas,
} from '@/plataforma/servidor/demonstracao/entradas'
import { criarAmbiente } from './ambientes'
import type { Servidor } from './servidor'

/** O primeiro ambiente e quem o administra. A senha aparece aqui e em mais lugar nenhum. */
async function abrirPrimeiroAmbiente(servidor: Servidor, dizer: (frase: string) => void): Promise<void> {
  const id = servidor.ajustes.ambientePadrao
  if (await servidor.banco.ler(`orgs/${id}`)) return
  const admin = { email: `admin@${id}.local`, senha: randomBytes(9).toString('base64url') }
  await criarAmbiente(servidor, { id, nome: 'Minha empresa' }, { nome: 'Administrador', ...admin })
  dizer(`Administrador do sistema (a senha não será mostrada de novo):\n  ${admin.email}  ${admin.senha}\n`)
}

/** Deixa pronto para usar um servidor que acaba de ganhar a sua pasta de dados; nas outras vezes não faz nada. */
export async function prepararPrimeiraVez(servidor: Servidor, dizer: (frase: string) => void): Promise<void> {
  await abrirPrimeiroAmbiente(servidor, dizer)
  const { dados, variaveis } = servidor.ajustes
  if (variaveis.DEMONSTRACAO === 'nao' || (await servidor.banco.ler(`orgs/${AMBIENTE_DE_DEMONSTRACAO}`))) return
  const entradas = await abrirDemonstracao(servidor, hoje())
  const linhas = entradas.flatMap(e => ('senha' in e ? [`  ${e.rotulo}: ${e.email}  ${e.senha}`] : []))
  dizer(`Empresa de demonstração, com uma entrada para cada tipo de pessoa:\n${linhas.join('\n')}`)
  if (dados) dizer(`  (também em ${guardarEntradas(dados, entradas)})\n`)
}
