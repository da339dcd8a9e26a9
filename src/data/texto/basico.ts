const MARCAS_DE_ACENTO = /\p{M}/gu

/** Texto pronto para comparar: em minúsculas e sem acento. */
export const normalizarTexto = (texto: unknown): string =>
  String(texto ?? '')
    .normalize('NFD')
    .replace(MARCAS_DE_ACENTO, '')
    .toLowerCase()

/** As palavras do texto já normalizadas; separa tudo o que não é letra nem número. */
export const palavras = (texto: unknown): string[] =>
  normalizarTexto(texto)
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean)

/** Um nome ou um título como se compara com outro: sem pontos, acentos nem maiúsculas. */
export const paraComparar = (texto: unknown): string => palavras(texto).join(' ')

// Um comparador só para a casa toda: criar um Intl.Collator por comparação custa segundos numa lista de milhares.
const comparador = new Intl.Collator('pt-BR', { sensitivity: 'base', numeric: true })

export const compararTexto = (a: unknown, b: unknown): number => comparador.compare(String(a ?? ''), String(b ?? ''))

export const juntarClasses = (...classes: (string | false | null | undefined)[]): string =>
  classes.filter(Boolean).join(' ')

/** "1 pessoa", "3 pessoas"; o que não é número conta como 0. */
export function pluralizar(n: unknown, singular: string, plural: string): string {
  const numero = typeof n === 'number' && Number.isFinite(n) ? n : 0
  return `${numero} ${Math.abs(numero) === 1 ? singular : plural}`
}

/** O texto que veio de fora, ou ficou guardado, como está: o que não é texto não diz nada. */
export const comoTexto = (valor: unknown): string => (typeof valor === 'string' ? valor : '')

export const aparado = (valor: unknown, maximo?: number): string => comoTexto(valor).trim().slice(0, maximo)

/** Também do que não é texto, como o número de uma célula. */
export const textoAparado = (valor: unknown): string => String(valor ?? '').trim()

export const soDigitos = (texto: unknown): string => String(texto ?? '').replace(/\D/g, '')

/** "Posto Alfa · 12x36": só o que se sabe. */
export const comPontos = (...partes: (string | 0 | false | null | undefined)[]): string =>
  partes.filter(Boolean).join(' · ')

/** De quem digita ou cola "2,7" ou "10 pessoas" onde só cabe um número pequeno, o 2 e o 10, e não o 27. */
export const primeiroInteiro = (texto: string): string => /\d+/.exec(texto)?.[0] ?? ''

export const primeiroNome = (nome: string | null | undefined): string => nome?.trim().split(/\s+/)[0] ?? ''

export const comInicialMaiuscula = (texto: string): string => texto.charAt(0).toUpperCase() + texto.slice(1)

/** O que acaba uma frase. O nome de muita empresa já traz o ponto: "Sol Ltda.". */
export const comPontoFinal = (texto: string | null | undefined): string => `${texto?.trim().replace(/\.$/, '') ?? ''}.`

const EM_LISTA = new Intl.ListFormat('pt-BR')

/** "Ana, Bia e Caio". */
export const emLista = (nomes: readonly string[]): string => EM_LISTA.format(nomes)
