import { chmod, copyFile, mkdir, readdir, rm, stat } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import { darNome, levarPastaAoDisco, PARCIAL } from '../noDisco'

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

async function copiar(origem: string, destino: string): Promise<boolean> {
  const parcial = destino + PARCIAL
  await mkdir(dirname(destino), { recursive: true, mode: 0o700 })
  try {
    await copyFile(origem, parcial)
    // Vem com as permissões que tinha, e da cópia mais ninguém lê nada.
    await chmod(parcial, 0o600)
    await darNome(parcial, destino, { levarPasta: false })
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

async function muitosDeCadaVez(caminhos: Iterable<string>, fazer: (caminho: string) => Promise<void>): Promise<void> {
  const porFazer = [...caminhos]
  const umAUm = async () => {
    for (let caminho = porFazer.pop(); caminho !== undefined; caminho = porFazer.pop()) await fazer(caminho)
  }
  const feitos = await Promise.allSettled(
    Array.from({ length: AO_MESMO_TEMPO }, () =>
      umAUm().catch(erro => {
        porFazer.length = 0
        throw erro
      }),
    ),
  )
  for (const feito of feitos) if (feito.status === 'rejected') throw feito.reason
}

/** Responde quantos copiou. Os nomes deles só estão no disco depois de `levarNomesAoDisco`. */
export async function copiarArquivos(de: string, para: string, caminhos: Iterable<string>): Promise<number> {
  let copiados = 0
  await muitosDeCadaVez(caminhos, async caminho => {
    if (await copiar(join(de, caminho), join(para, caminho))) copiados++
  })
  return copiados
}

/** Cada pasta uma vez, e também as que já lá estavam: podem ser de uma cópia que morreu antes de chegar aqui. */
export async function levarNomesAoDisco(copia: string, caminhos: Iterable<string>): Promise<void> {
  const pastas = new Set(['.'])
  for (const caminho of caminhos)
    for (let pasta = dirname(caminho); !pastas.has(pasta); pasta = dirname(pasta)) pastas.add(pasta)
  await muitosDeCadaVez(pastas, pasta => levarPastaAoDisco(join(copia, pasta)))
}
