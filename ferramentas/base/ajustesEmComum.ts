import { existsSync, readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'
import { lerEnderecoPublico, lerFuso } from '@nuvem/servidor/ajustes'

/**
 * Ajustes que o servidor e a página têm em comum: dizem-se uma vez só, e o que corre das fontes também os vê. A construção dá mais
 * valor a uma variável do que ao `.env`, ainda que vazia: o que lá está tem de passar para ela.
 */
export function ajustesEmComum(variaveis: NodeJS.ProcessEnv, doArquivo: NodeJS.Dict<string>) {
  const doServidor = {
    VITE_AMBIENTE_PADRAO: variaveis.AMBIENTE_PADRAO,
    VITE_ENDERECO_PUBLICO: lerEnderecoPublico(variaveis.ENDERECO_PUBLICO),
    VITE_FUSO: lerFuso(variaveis.FUSO),
  }
  const ditos = Object.fromEntries(
    Object.entries(doServidor).map(([nome, valor]) => [nome, variaveis[nome] || doArquivo[nome] || valor || '']),
  )
  // O que não é um fuso fica como está: quem abre o servidor diz o que ele é.
  return { ...ditos, VITE_FUSO: lerFuso(ditos.VITE_FUSO) ?? ditos.VITE_FUSO }
}

const doArquivo = existsSync('.env') ? parseEnv(readFileSync('.env', 'utf8')) : {}
Object.assign(process.env, ajustesEmComum(process.env, doArquivo))
