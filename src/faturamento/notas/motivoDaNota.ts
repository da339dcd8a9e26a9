const EQUIVALENTES: readonly [RegExp, string][] = [
  [/[‐-―−]/g, '-'],
  [/[‘’]/g, "'"],
  [/[“”]/g, '"'],
  [/…/g, '...'],
  [/[^\s!-~¡-ÿ]/gu, ''],
  [/\s+/g, ' '],
]

/** Motivos e endereços só passam na Sefin em Latin-1, numa linha. */
export const emLatin1 = (texto: string): string =>
  EQUIVALENTES.reduce((ate, [de, para]) => ate.replace(de, para), texto.normalize('NFC')).trim()

/** Conta as letras que chegam à prefeitura. */
export function conferirMotivoDaNota(motivo: string): string | null {
  const { length } = emLatin1(motivo)
  if (length < 15) return `Escreva pelo menos 15 letras (há ${length}).`
  return length > 255 ? `Escreva no máximo 255 letras (há ${length}).` : null
}
