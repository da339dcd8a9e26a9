/**
 * Turns the browser's user agent into a platform and a model to show, with a generic answer when
 * nothing matches.
 */
export interface PlataformaDoAparelho {
  plataforma: string
  modelo: string
}

const SISTEMAS: readonly (readonly [marca: string, aparelho: PlataformaDoAparelho])[] = [
  ['iPhone', { plataforma: 'iPhone', modelo: 'iPhone' }],
  ['iPad', { plataforma: 'iPad', modelo: 'iPad' }],
  ['Windows', { plataforma: 'Windows', modelo: 'Computador Windows' }],
  ['Macintosh', { plataforma: 'Mac', modelo: 'Computador Mac' }],
  ['Linux', { plataforma: 'Linux', modelo: 'Computador Linux' }],
]

export function plataformaDoAparelho(navegador = navigator.userAgent): PlataformaDoAparelho {
  // Android is tried first because its user agent also says Linux: `(Linux; Android 13; Pixel 7)`
  // gives the model `Pixel 7`, not a Linux computer.
  const android = /Android [\d.]+; ([^);]+)/.exec(navegador)
  if (android) return { plataforma: 'Android', modelo: android[1]!.trim() }
  return (
    SISTEMAS.find(([marca]) => navegador.includes(marca))?.[1] ?? { plataforma: 'Desconhecida', modelo: 'Aparelho' }
  )
}
