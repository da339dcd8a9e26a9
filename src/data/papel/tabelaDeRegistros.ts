import { type ColunaDoPapel, classeDoAlinhamento, tabelaDoPapel } from './blocos'
import { escaparHtml } from './html'

type Texto = string | number | false | null | undefined

export const letraMiuda = (texto: Texto): string =>
  texto ? `<div style="color:#64748b;font-size:.85em">${escaparHtml(texto)}</div>` : ''

/** O texto de uma célula e, miúdas, as linhas de apoio que houver. */
export const comApoio = (texto: Texto, ...apoios: Texto[]): string =>
  escaparHtml(texto) + apoios.map(letraMiuda).join('')

export interface ColunaDeRegistros<T> extends ColunaDoPapel {
  /** HTML. */
  celula: (registro: T, lugar: number) => string
}

export const linhaDoRegistro =
  <T>(colunas: readonly ColunaDeRegistros<T>[]) =>
  (registro: T, lugar: number): string =>
    `<tr>${colunas.map(({ alinhamento, celula }) => `<td${classeDoAlinhamento(alinhamento)}>${celula(registro, lugar)}</td>`).join('')}</tr>`

/** Uma linha por registro; sem nenhum, só a frase de `vazio`. O `total` fecha a tabela, em negrito. */
export function tabelaDeRegistros<T>(
  todas: readonly (ColunaDeRegistros<T> | false)[],
  registros: readonly T[],
  vazio: string,
  total?: T,
): string {
  if (!registros.length) return `<p>${escaparHtml(vazio)}</p>`
  const colunas = todas.filter(coluna => coluna !== false)
  const linha = linhaDoRegistro(colunas)
  return tabelaDoPapel(colunas, registros.map(linha), total && linha(total, registros.length))
}

export const linhaDosFiltros = (filtros: string): string =>
  filtros && `<div class="secao">${letraMiuda(`Filtros: ${filtros}`)}</div>`
