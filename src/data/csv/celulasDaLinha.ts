/**
 * Splits one CSV line, prefixing a separator so each cell starts alike: a;"b;c"; gives a, b;c and
 * an empty cell.
 */
const CELULA = {
  ';': /;(?:"((?:[^"]|"")*)"(?=;|$)|([^;]*))/g,
  ',': /,(?:"((?:[^"]|"")*)"(?=,|$)|([^,]*))/g,
}

export const celulasDaLinha = (linha: string, separador: keyof typeof CELULA): string[] =>
  [...`${separador}${linha}`.matchAll(CELULA[separador])].map(([, entreAspas, solta]) =>
    (entreAspas?.replaceAll('""', '"') ?? solta!).trim(),
  )
