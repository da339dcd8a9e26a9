import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from '@photostructure/sqlite'

const TRAVA = 'em-uso'
const seguras: unknown[] = []

/** Enquanto este processo viver, ninguém apaga a construção de que ele ainda vai buscar arquivos. A trava morre com ele. */
export function segurar(pasta: string): void {
  try {
    const trava = new DatabaseSync(join(pasta, TRAVA))
    // Quem lê não impede outro de ler: vários servidores usam a mesma.
    trava.exec('BEGIN; SELECT 1 FROM sqlite_schema')
    seguras.push(trava)
  } catch {
    // Uma pasta que este usuário só lê também serve: fica por segurar.
  }
}

export function emUso(pasta: string): boolean {
  const arquivo = join(pasta, TRAVA)
  if (!existsSync(arquivo)) return false
  const trava = new DatabaseSync(arquivo, { timeout: 0 })
  try {
    trava.exec('BEGIN EXCLUSIVE')
    return false
  } catch (erro) {
    return String(erro).includes('locked')
  } finally {
    trava.close()
  }
}
