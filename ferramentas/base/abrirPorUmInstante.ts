import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { CONSTRUCOES, construirAParte, resumoDasFontes, temAsFontes } from './construir'

type Programa = typeof import('@/plataforma/servidor/principal')

/** À parte: um servidor que esteja a trabalhar ficaria sem os arquivos de que ainda precisa, e as páginas dele também. */
async function programaConstruido(): Promise<string> {
  const resumo = resumoDasFontes()
  const pronta = ['dist', join(CONSTRUCOES, resumo)].find(pasta => temAsFontes(pasta, resumo))
  if (pronta) return pronta
  console.log('Construindo esta versão. Leva um minuto ou dois…')
  return construirAParte()
}

/** Abre o servidor só para fazer uma coisa, diz o que ela respondeu, e fecha-o. */
export async function abrirPorUmInstante(fazer: (programa: Programa) => Promise<string>): Promise<never> {
  const pasta = resolve(await programaConstruido())
  process.env.PORT = '0'
  const programa: Programa = await import(pathToFileURL(join(pasta, 'servidor', 'principal.js')).href)
  try {
    console.log(await fazer(programa))
  } catch (erro) {
    console.error(erro instanceof Error ? erro.message : erro)
    process.exitCode = 1
  }
  await programa.servidor.fechar()
  process.exit()
}
