/*
 * Reads a semicolon-separated file into one record per line, keeping just the columns named in
 * `formas`. The header is checked first, then each wanted cell against its pattern; the first
 * failure throws, so the caller gets every row or none.
 */
import { decodificarTexto } from '../../arquivos/decodificarTexto'
import { celulasDaLinha } from '../../csv/celulasDaLinha'

/** As colunas pedidas de um arquivo separado por ";", cada uma conferida pela forma que tem de ter. */
export function lerCsv<Coluna extends string>(
  arquivo: string,
  bytes: Uint8Array,
  formas: Record<Coluna, RegExp>,
): Record<Coluna, string>[] {
  // Without `trimEnd`, a final line break would add an empty last row.
  const [cabecalho = '', ...linhas] = decodificarTexto(bytes).trimEnd().split(/\r?\n/)
  const nomes = celulasDaLinha(cabecalho.toLowerCase(), ';')
  const colunas = Object.keys(formas) as Coluna[]
  const falta = colunas.find(coluna => !nomes.includes(coluna))
  if (falta) throw new Error(`${arquivo}: falta a coluna "${falta}" na primeira linha.`)
  if (!linhas.length) throw new Error(`${arquivo}: só tem o cabeçalho.`)
  return linhas.map((linha, i) => {
    const celulas = celulasDaLinha(linha, ';')
    const lidas = colunas.map(coluna => {
      const valor = celulas[nomes.indexOf(coluna)] ?? ''
      // A short row reads as "" here, so the pattern decides whether an absent cell passes.
      if (!formas[coluna].test(valor))
        throw new Error(`${arquivo}, linha ${i + 2}: "${valor}" não serve em "${coluna}".`)
      return [coluna, valor]
    })
    return Object.fromEntries(lidas)
  })
}
