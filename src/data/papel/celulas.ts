import { dinheiroDoPapel } from './blocos'
import { negrito } from './html'
import type { ColunaDeRegistros } from './tabelaDeRegistros'

export const CORES = { verde: '#047857', ambar: '#b45309', vermelho: '#dc2626', cinza: '#64748b' }

export const naCor = (cor: string, html: string): string => `<span style="color:${cor}">${html}</span>`

export const dinheiroEmNegrito = (centavos: number): string => negrito(dinheiroDoPapel(centavos))

export const dinheiroPeloSinal = (centavos: number): string =>
  naCor(centavos < 0 ? CORES.vermelho : CORES.verde, dinheiroEmNegrito(centavos))

export const dinheiroOuTraco = (centavos: number, cor: string): string =>
  centavos ? naCor(cor, dinheiroDoPapel(centavos)) : '—'

export const aDireita = <T>(
  cabecalho: string,
  largura: string | undefined,
  celula: (registro: T) => string,
): ColunaDeRegistros<T> => ({ cabecalho, largura, alinhamento: 'direita', celula })

/** Numa coluna apertada a linha quebraria depois do sinal, e o prejuízo se leria como lucro. */
export const celulasDeNumeros = (numeros: readonly string[]): string =>
  numeros.map(numero => `<td class="dir" style="white-space:nowrap">${numero}</td>`).join('')

/** O nome e, à direita, os números; tudo em HTML. */
export const linhaDeNumeros = (nome: string, ...numeros: string[]): string =>
  `<tr><td>${nome}</td>${celulasDeNumeros(numeros)}</tr>`

/** O total da última coluna, com o rótulo atravessando as outras. */
export const linhaDoTotalGeral = (rotulo: string, outrasColunas: number, centavos: number): string =>
  `<tr><td colspan="${outrasColunas}">${negrito(rotulo)}</td><td class="dir">${dinheiroEmNegrito(centavos)}</td></tr>`
