import { mkdir, open, rename } from 'node:fs/promises'
import { dirname, resolve } from 'node:path'
import { setTimeout as esperar } from 'node:timers/promises'

/** O fim do nome do que ainda não está inteiro. */
export const PARCIAL = '.parcial'

/** Há discos de rede que não levam pastas ao disco, e pastas em que se grava mas que não se abrem. */
const SEM_COMO_LEVAR: ReadonlySet<unknown> = new Set(['EINVAL', 'EBADF', 'EISDIR', 'ENOTSUP', 'EACCES'])

async function sincronizar(caminho: string, modo: 'r' | 'r+'): Promise<void> {
  const aberto = await open(caminho, modo)
  await aberto.sync().finally(() => aberto.close())
}

/** Os bytes de um arquivo. */
export const levarAoDisco = (arquivo: string): Promise<void> => sincronizar(arquivo, 'r+')

/** Os nomes que a pasta tem dentro. */
export async function levarPastaAoDisco(pasta: string): Promise<void> {
  // O Windows não abre pastas, e guarda os nomes por si.
  if (process.platform === 'win32') return
  await sincronizar(pasta, 'r').catch(erro => {
    if (!SEM_COMO_LEVAR.has(erro.code)) throw erro
  })
}

/** O nome da pasta, e os das de cima até `desde`. */
export async function levarCaminhoAoDisco(pasta: string, desde = ''): Promise<void> {
  const acima = dirname(pasta)
  if (pasta.length <= desde.length || acima === pasta) return
  await levarPastaAoDisco(acima)
  await levarCaminhoAoDisco(acima, desde)
}

/** Com as de cima que faltarem: o nome de cada nova também fica no disco. */
export async function criarPasta(pasta: string): Promise<void> {
  const primeira = await mkdir(pasta, { recursive: true, mode: 0o700 })
  if (primeira) await levarCaminhoAoDisco(resolve(pasta), dirname(resolve(primeira)))
}

const SEGURADO: ReadonlySet<unknown> = new Set(['EBUSY', 'EPERM', 'EACCES'])
const ENTRE_TENTATIVAS_MS = 100

/** De um arquivo, ou de uma pasta inteira: no Windows, um antivírus segura por um momento o que se acabou de escrever. */
export async function mudarNome(de: string, para: string, tentativas = 40): Promise<void> {
  try {
    await rename(de, para)
  } catch (erro) {
    const passa = process.platform === 'win32' && SEGURADO.has((erro as NodeJS.ErrnoException).code)
    if (!passa || !tentativas) throw erro
    await esperar(ENTRE_TENTATIVAS_MS)
    await mudarNome(de, para, tentativas - 1)
  }
}

interface ComoDarNome {
  /** `link` não tira o lugar a quem já lá esteja. */
  dar?: (de: string, para: string) => Promise<void>
  /** Quem dá muitos nomes seguidos leva as pastas no fim, cada uma uma vez. */
  levarPasta?: boolean
}

/**
 * Dá a um arquivo acabado o nome por que se procura. Só depois disto se diz a alguém que está guardado: numa queda de energia,
 * o que não foi ao disco, bytes ou nome, não existe.
 */
export async function darNome(
  acabado: string,
  nome: string,
  { dar = mudarNome, levarPasta = true }: ComoDarNome = {},
): Promise<void> {
  await levarAoDisco(acabado)
  await dar(acabado, nome)
  if (levarPasta) await levarPastaAoDisco(dirname(nome))
}
