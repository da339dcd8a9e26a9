import { decimalDosCentavos } from '../texto/dinheiro'
import { baixarArquivoDeTexto } from './baixarArquivoDeTexto'

export type LinhaDeCsv = Record<string, unknown>
export interface OpcoesDoCsv {
  separador?: string
  bom?: boolean
  /** Sem ela, vale a ordem dos campos da primeira linha, em que um nome como "2025" passa à frente dos outros. */
  colunas?: readonly string[]
}

export const BOM_UTF8 = '\uFEFF'

const COMECA_COMO_FORMULA = /^[=+\-@\t\r]/
const E_NUMERO = /^[+-]?\d[\d.,]*%?$/

/** A planilha executa o que começa com "=", e nomes vêm de formulários públicos: o apóstrofo faz dele um texto. */
export function celulaCsv(valor: unknown): string {
  const texto = String(valor ?? '')
  const seguro = COMECA_COMO_FORMULA.test(texto) && !E_NUMERO.test(texto) ? `'${texto}` : texto
  return `"${seguro.replaceAll('"', '""')}"`
}

export function montarCsv(linhas: LinhaDeCsv[] | null | undefined, opcoes: OpcoesDoCsv = {}): string {
  const primeira = linhas?.[0]
  if (!linhas || !primeira) return ''
  const { separador = ';', colunas = Object.keys(primeira) } = opcoes
  return [colunas, ...linhas.map(linha => colunas.map(coluna => linha[coluna]))]
    .map(celulas => celulas.map(celulaCsv).join(separador))
    .join('\r\n')
}

/** Baixa a lista como planilha; falso, e nada baixado, quando não há linha. */
export function exportarCsv(
  linhas: LinhaDeCsv[] | null | undefined,
  nomeDoArquivo: string,
  { bom = true, ...opcoes }: OpcoesDoCsv = {},
): boolean {
  const texto = montarCsv(linhas, opcoes)
  if (!texto) return false
  const nome = nomeDoArquivo.endsWith('.csv') ? nomeDoArquivo : `${nomeDoArquivo}.csv`
  baixarArquivoDeTexto(bom ? BOM_UTF8 + texto : texto, nome, 'text/csv')
  return true
}

export const centavosParaCsv = (centavos: unknown): string =>
  typeof centavos === 'number' && Number.isFinite(centavos) ? decimalDosCentavos(centavos).replace('.', ',') : '0,00'

export function dataParaCsv(data: unknown): string {
  const partes = /^(\d{4})-(\d{2})-(\d{2})/.exec(String(data ?? ''))
  return partes ? `${partes[3]}/${partes[2]}/${partes[1]}` : ''
}
