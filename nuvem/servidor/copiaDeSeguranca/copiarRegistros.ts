import { rm } from 'node:fs/promises'
import { backup, DatabaseSync } from '@photostructure/sqlite'

const PAGINAS_DE_CADA_VEZ = 1_000

// Aqui tudo passa por `exec`: um comando preparado segura o arquivo depois de fechado, e o Windows não deixa mudar-lhe o nome.

/**
 * Enquanto se `faz`, os registros são os deste instante. Sem a transação aberta, a cópia recomeçaria a cada gravação, e não
 * acabaria com gente a trabalhar.
 */
export async function noMesmoInstante<T>(
  arquivo: string,
  fazer: (copiarPara: (destino: string) => Promise<unknown>) => Promise<T>,
): Promise<T> {
  const banco = new DatabaseSync(arquivo, { readOnly: true, timeout: 5_000 })
  try {
    banco.exec('BEGIN; SELECT count(*) FROM partidas')
    return await fazer(destino => backup(banco, destino, { rate: PAGINAS_DE_CADA_VEZ }))
  } finally {
    banco.close()
  }
}

/** Deixa-a como a de um servidor que se fechou: quem a repuser abre-a logo. */
export function conferirRegistros(copia: string): void {
  const banco = new DatabaseSync(copia)
  let conferencia: unknown
  try {
    banco.exec('PRAGMA journal_mode = DELETE; PRAGMA cache_size = -65536')
    banco.exec('UPDATE partidas SET aberta = 0 WHERE aberta = 1')
    banco.function('anotar', (resposta: unknown) => {
      conferencia = resposta
      return null
    })
    banco.exec('SELECT anotar(integrity_check) FROM pragma_integrity_check LIMIT 1')
    if (conferencia !== 'ok') throw new Error('os registros estão danificados')
  } finally {
    banco.close()
  }
}

/** O que o SQLite deixa ao lado de um banco que não se fechou: estragaria o que se pusesse no lugar dele. */
export const tirarDiarios = (arquivo: string) =>
  Promise.all(['-wal', '-shm', '-journal'].map(fim => rm(arquivo + fim, { force: true })))
