const ID = /^[\w-]{1,64}$/

/** De slides, elementos, grupos e imagens. */
export const ehId = (valor: unknown): valor is string => typeof valor === 'string' && ID.test(valor)

// biome-ignore lint/suspicious/noControlCharactersInRegex: são eles que saem; a tabulação e a quebra de linha ficam.
const DE_CONTROLE = /[\r\u0000-\u0008\u000b\u000c\u000e-\u001f]/g

export const limparTexto = (valor: unknown, maximo = 3000): string =>
  typeof valor === 'string' ? valor.replace(DE_CONTROLE, '').slice(0, maximo) : ''

export const umDe = <T extends string>(valor: unknown, opcoes: readonly T[]): T | undefined =>
  opcoes.find(opcao => opcao === valor)

/** Os que valem, entre os primeiros da lista. */
export const osPrimeiros = <T>(valor: unknown, maximo: number, normalizar: (item: unknown) => T | null): T[] =>
  (Array.isArray(valor) ? valor : [])
    .slice(0, maximo)
    .map(normalizar)
    .filter(item => item !== null)
