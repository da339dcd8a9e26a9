import { celulasDaLinha } from '@/data/csv/celulasDaLinha'

/** As colunas pedidas de uma tabela GTFS; a que a tabela não tem vem vazia. */
export function lerTabelaGtfs<Coluna extends string>(
  texto: string,
  colunas: readonly Coluna[],
): Record<Coluna, string>[] {
  const [nomes = [], ...linhas] = texto
    .replace(/^\uFEFF/, '')
    .split(/\r?\n/)
    .filter(linha => linha.trim())
    .map(linha => celulasDaLinha(linha, ','))
  return linhas.map(
    celulas =>
      Object.fromEntries(colunas.map(coluna => [coluna, celulas[nomes.indexOf(coluna)] ?? ''])) as Record<
        Coluna,
        string
      >,
  )
}
