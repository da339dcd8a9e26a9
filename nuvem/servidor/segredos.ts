import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { link, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { ErroDaNuvem } from '../comum/erros'
import type { Banco } from './banco'
import { darNome, mudarNome } from './noDisco'

export interface Segredos {
  tokens: Uint8Array
  arquivos: Uint8Array
  cofre: Uint8Array
  push: Uint8Array
}

const aoAcaso = (bytes: number) => randomBytes(bytes).toString('base64')
const novos = () => ({
  tokens: aoAcaso(64),
  arquivos: aoAcaso(64),
  cofre: aoAcaso(32),
  push: aoAcaso(32),
})
type Guardados = Pick<ReturnType<typeof novos>, 'tokens' | 'arquivos'> & Partial<ReturnType<typeof novos>>

function paraBytes(guardados: Guardados): Segredos {
  // A que falta no arquivo sai de outra: reescrevê-lo poria dois servidores a disputar qual vale.
  const tirada = (nome: string) => assinar(Buffer.from(guardados.tokens), nome)
  return {
    tokens: Buffer.from(guardados.tokens, 'base64'),
    arquivos: Buffer.from(guardados.arquivos, 'base64'),
    cofre: Buffer.from(guardados.cofre ?? tirada('cofre'), 'base64'),
    push: Buffer.from(guardados.push ?? tirada('push'), 'base64'),
  }
}

/** Um pen drive não dá dois nomes a um arquivo; também não é nele que dois servidores abrem juntos. */
const ligarNome = (de: string, para: string) =>
  link(de, para).catch(erro => {
    if (erro.code === 'EEXIST') throw erro
    return mudarNome(de, para)
  })

async function criar(arquivo: string): Promise<void> {
  const rascunho = `${arquivo}.${process.pid}.${randomBytes(4).toString('hex')}`
  try {
    await writeFile(rascunho, JSON.stringify(novos()), { mode: 0o600, flag: 'wx' })
    // Dois servidores que abrem juntos na mesma pasta: vale o de quem ligou o nome primeiro.
    await darNome(rascunho, arquivo, { dar: ligarNome })
  } catch (erro) {
    if ((erro as NodeJS.ErrnoException).code !== 'EEXIST') throw erro
  } finally {
    await rm(rascunho, { force: true })
  }
}

/** Um arquivo estragado não se troca por outro sozinho: com ele iriam as senhas e os certificados que só ele abre. */
function lerGuardados(arquivo: string): Guardados {
  try {
    const lidos = JSON.parse(readFileSync(arquivo, 'utf8'))
    if (lidos?.tokens && lidos.arquivos) return lidos
  } catch (erro) {
    if (!(erro instanceof SyntaxError)) throw erro
  }
  throw new ErroDaNuvem(
    'failed-precondition',
    `O arquivo ${arquivo}, com as chaves do servidor, está danificado. Reponha o da cópia de segurança.
  Se não houver cópia, apague-o: o servidor faz outro, todos entram de novo, e os certificados e as senhas dos outros serviços têm de ser cadastrados outra vez.`,
  )
}

/** As chaves do servidor: feitas na primeira vez que ele abre, legíveis só por ele. */
export async function abrirSegredos(pasta: string | null): Promise<Segredos> {
  if (!pasta) return paraBytes(novos())
  const arquivo = join(pasta, 'segredos.json')
  // Nas outras vezes só se lê: o servidor tem de abrir com o disco cheio.
  if (!existsSync(arquivo)) await criar(arquivo)
  return paraBytes(lerGuardados(arquivo))
}

export const resumoDe = (texto: string | Uint8Array): string => createHash('sha256').update(texto).digest('base64url')

/** Um resumo em cada 4.096 começa por "__", como nenhum id pode começar: o registro dele nunca mais seria achado. */
export const idDoResumo = (texto: string): string => resumoDe(texto).replace(/^__/, 'r__')

export const assinar = (chave: Uint8Array, texto: string): string =>
  createHmac('sha256', chave).update(texto).digest('base64url')

export function assinaturaConfere(chave: Uint8Array, texto: string, assinatura: string): boolean {
  const certa = Buffer.from(assinar(chave, texto))
  const dada = Buffer.from(assinatura)
  return certa.length === dada.length && timingSafeEqual(certa, dada)
}

const OUTRAS_CHAVES = `As chaves da pasta DADOS não são as de quem abriu este banco da última vez.
  Se outro servidor usa o mesmo banco, dê a mesma pasta aos dois: assim, cada um põe para fora quem entrou pelo outro.
  Se o banco foi reposto sem a pasta dele, faltam os arquivos enviados: reponha a pasta da mesma cópia. Sem ela, cadastre de novo os certificados e as senhas dos outros serviços.`

const BANCO_VAZIO = `O banco estava vazio, mas a pasta DADOS já tem arquivos enviados: abriu-se uma instalação nova.
  Se esperava achar os seus dados, nada se perdeu: pare o servidor e confira DATABASE_URL. Sem ele, o banco é o da pasta DADOS.`

/** A frase a dizer quando este banco não parece ser o desta pasta. */
export async function conferirChaves(banco: Banco, { tokens }: Segredos, pasta: string | null): Promise<string | null> {
  const resumo = assinar(tokens, 'chaves')
  const antes = await banco.ler<{ resumo: string }>('partida/chaves')
  if (antes?.resumo === resumo) return null
  await banco.gravar('partida/chaves', { resumo })
  if (antes) return OUTRAS_CHAVES
  const jaServiu = pasta !== null && existsSync(join(pasta, 'arquivos'))
  const deOutroBanco = jaServiu && !(await banco.buscar('orgs', { limite: 1 })).length
  return deOutroBanco ? BANCO_VAZIO : null
}
