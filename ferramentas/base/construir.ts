import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { mudarNome } from '@nuvem/servidor/noDisco'
import './ajustesEmComum'
import { emUso, segurar } from './emUso'
import { rodar } from './processos'

const FONTES = [
  'index.html',
  'vite.config.ts',
  '.env',
  'ferramentas/base/ocupacoes.ts',
  'ferramentas/base/alturaDaTela.ts',
  'ferramentas/base/arquivosDosPacotes.ts',
  'ferramentas/base/colecoesInteiras.ts',
  'ferramentas/base/comprimidos.ts',
  'ferramentas/base/navegadores.ts',
  'ferramentas/base/pecasLeves.ts',
  'ferramentas/base/trabalhador.ts',
  'package-lock.json',
  'public',
  'src',
  'nuvem',
]

const SO_DE_TESTES = /\.(?:test|percurso|medida)\./

const ajustesDaPagina = () =>
  Object.entries(process.env)
    .filter(([nome]) => nome.startsWith('VITE_'))
    .sort()

/** Um resumo de tudo o que entra na construção: muda quando, e só quando, é preciso construir de novo. */
export function resumoDasFontes(): string {
  const resumo = createHash('sha256').update(JSON.stringify(ajustesDaPagina()))
  for (const fonte of FONTES) {
    if (!existsSync(fonte)) continue
    const arquivos = /\.\w+$/.test(fonte)
      ? [fonte]
      : readdirSync(fonte, { recursive: true, withFileTypes: true })
          .filter(item => item.isFile() && !SO_DE_TESTES.test(item.name))
          .map(item => join(item.parentPath, item.name))
          .sort()
    for (const arquivo of arquivos) resumo.update(arquivo).update('\0').update(readFileSync(arquivo)).update('\0')
  }
  return resumo.digest('hex').slice(0, 16)
}

const SEM_MEMORIA =
  'O sistema interrompeu-a: quase sempre é falta de memória. Construir leva 2 GB, e abrir o que já está construído, menos de um.\n'

const CONSTRUCAO = ['build', '--emptyOutDir', '--logLevel', 'warn']

// A trava do Vite é uma por projeto; aqui cada construção escreve na sua própria pasta.
async function vite(...argumentos: string[]): Promise<void> {
  const { codigo, texto, interrompido } = await rodar('vite', [...CONSTRUCAO, '--bypass-lock', ...argumentos])
  if (codigo) throw new Error(`A construção falhou.\n${interrompido ? SEM_MEMORIA : ''}${texto}`)
}

export const temAsFontes = (pasta: string, resumo: string): boolean => {
  const marca = join(pasta, 'fontes')
  return existsSync(marca) && readFileSync(marca, 'utf8') === resumo
}

/**
 * Constrói a página e o servidor na pasta dada, se ela ainda não os tem como as fontes estão agora. A pasta troca de
 * uma vez: quem a usa nunca a vê pela metade.
 */
export async function construir(pasta = 'dist', resumo = resumoDasFontes()): Promise<void> {
  if (temAsFontes(pasta, resumo)) return
  const nova = `${pasta}.${process.pid}`
  if (pasta === 'dist') console.log('Construindo esta versão. Leva um minuto ou dois…')
  try {
    // Um de cada vez: juntos, enchem um servidor de 2 GB.
    await vite('--ssr', '--outDir', join(nova, 'servidor'))
    await vite('--outDir', join(nova, 'pagina'))
    // Outro processo chegou antes, e pode já estar usando a dele.
    if (temAsFontes(pasta, resumo)) return
    writeFileSync(join(nova, 'fontes'), resumo)
    mkdirSync(dirname(pasta), { recursive: true })
    rmSync(pasta, { recursive: true, force: true, maxRetries: 10 })
    await mudarNome(nova, pasta)
  } finally {
    rmSync(nova, { recursive: true, force: true })
  }
}

export const CONSTRUCOES = join('.cache', 'construcoes')
const GUARDAR_MS = 30 * 60_000

/** Uma construção por estado das fontes: várias pessoas podem usar as suas ao mesmo tempo. */
export async function construirAParte(resumo = resumoDasFontes(), construcoes = CONSTRUCOES): Promise<string> {
  const pasta = join(construcoes, resumo)
  await construir(pasta, resumo)
  const agora = new Date()
  utimesSync(pasta, agora, agora)
  for (const nome of readdirSync(construcoes)) {
    const antiga = join(construcoes, nome)
    const usadaEm = statSync(antiga, { throwIfNoEntry: false })?.mtimeMs ?? 0
    if (+agora - usadaEm > GUARDAR_MS && !emUso(antiga)) rmSync(antiga, { recursive: true, force: true })
  }
  return pasta
}

/** A pasta desta versão, para um servidor que vai ficar aberto. Se outro ainda usa a de sempre, a deste fica à parte. */
export async function construirParaAbrir(
  resumo = resumoDasFontes(),
  { deSempre, aParte } = { deSempre: 'dist', aParte: CONSTRUCOES },
): Promise<string> {
  const tomada = !temAsFontes(deSempre, resumo) && emUso(deSempre)
  const pasta = tomada ? await construirAParte(resumo, aParte) : deSempre
  if (!tomada) await construir(deSempre, resumo)
  segurar(pasta)
  return pasta
}
