import { chmod, copyFile, mkdir, open, readdir, rename, rm, stat } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'

/** O nome do que ainda não está inteiro, também nos dados do servidor. */
export const PARCIAL = '.parcial'

const naoExiste = (erro: unknown): boolean => (erro as NodeJS.ErrnoException).code === 'ENOENT'

async function dentroDe(raiz: string, nome: string): Promise<string[]> {
  const lugar = join(raiz, nome)
  const achado = await stat(lugar).catch(erro => {
    if (naoExiste(erro)) return null
    throw erro
  })
  if (!achado?.isDirectory()) return achado ? [nome] : []
  const dentro = await readdir(lugar, { recursive: true, withFileTypes: true })
  return dentro.flatMap(item => (item.isFile() ? relative(raiz, join(item.parentPath, item.name)) : []))
}

/** Cada arquivo da pasta, pelo caminho a partir dela; do que está logo nela, só o que `entra`. */
export async function arquivosDe(pasta: string, entra: (nome: string) => boolean): Promise<string[]> {
  const listas = await Promise.all((await readdir(pasta)).filter(entra).map(nome => dentroDe(pasta, nome)))
  return listas.flat()
}

/** Só se troca o nome do que já está inteiro no disco, e que mais ninguém lê. */
export async function levarAoDisco(arquivo: string): Promise<void> {
  await chmod(arquivo, 0o600)
  const aberto = await open(arquivo, 'r+')
  await aberto.sync().finally(() => aberto.close())
}

async function copiar(origem: string, destino: string): Promise<boolean> {
  const parcial = destino + PARCIAL
  await mkdir(dirname(destino), { recursive: true, mode: 0o700 })
  try {
    await copyFile(origem, parcial)
    await levarAoDisco(parcial)
    await rename(parcial, destino)
    return true
  } catch (erro) {
    await rm(parcial, { force: true })
    // Alguém o apagou entretanto: nos dados, também já não existe.
    if (naoExiste(erro)) return false
    throw erro
  }
}

/** Muitos de cada vez: quase todo o tempo de um arquivo pequeno é a espera pelo disco. */
const AO_MESMO_TEMPO = 16

/** Responde quantos copiou. */
export async function copiarArquivos(de: string, para: string, caminhos: Iterable<string>): Promise<number> {
  const porCopiar = [...caminhos]
  let copiados = 0
  const copiarUmAUm = async () => {
    for (let caminho = porCopiar.pop(); caminho !== undefined; caminho = porCopiar.pop())
      if (await copiar(join(de, caminho), join(para, caminho))) copiados++
  }
  const feitos = await Promise.allSettled(
    Array.from({ length: AO_MESMO_TEMPO }, () =>
      copiarUmAUm().catch(erro => {
        porCopiar.length = 0
        throw erro
      }),
    ),
  )
  for (const feito of feitos) if (feito.status === 'rejected') throw feito.reason
  return copiados
}
