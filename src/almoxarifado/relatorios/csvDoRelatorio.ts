import { centavosParaCsv, exportarCsv } from '@/data/csv/csv'
import { normalizarTexto } from '@/data/texto/basico'
import { emTexto } from '../movimentar/carrinho'
import type { ColunaDoRelatorio } from './modelo'

/** Em milésimos e com vírgula; "" para o que não é número. */
export const numeroParaCsv = (numero: number | null | undefined): string =>
  Number.isFinite(numero) ? emTexto(numero!) : ''

export const reaisParaCsv = (centavos: number | null | undefined): string =>
  Number.isFinite(centavos) ? centavosParaCsv(centavos) : ''

/** Falso quando não havia linha, e nada se baixou. */
export function exportarCsvDoRelatorio<L>(
  colunas: readonly ColunaDoRelatorio<L>[],
  linhas: readonly L[],
  nomeDoArquivo: string,
): boolean {
  const registros = linhas.map(linha =>
    Object.fromEntries(colunas.map(coluna => [coluna.titulo, coluna.csv?.(linha) ?? coluna.texto(linha)])),
  )
  return exportarCsv(registros, nomeDoArquivo, { colunas: colunas.map(({ titulo }) => titulo) })
}

/** "Saldo por item" com "2026-01-31": "saldo-por-item-2026-01-31". */
export const nomeDeArquivoDoRelatorio = (titulo: string, sufixo: string): string =>
  `${normalizarTexto(titulo).replace(/[^a-z\d]+/g, '-')}-${sufixo}`
