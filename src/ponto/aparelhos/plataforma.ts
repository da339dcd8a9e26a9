/**
 * Tells from the browser's user agent which device this is, whether it is a computer, and which
 * build of the app it runs. Android is matched first, since its user agent also contains "Linux";
 * the other systems come from an ordered table where the first match wins, with a generic answer
 * at the end. `estaNoComputador` builds on that result and adds the touch points, because the user
 * agent alone cannot tell a tablet posing as a Mac from a real one.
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
  const android = /Android [\d.]+; ([^);]+)/.exec(navegador)
  if (android) return { plataforma: 'Android', modelo: android[1]!.trim() }
  return (
    SISTEMAS.find(([marca]) => navegador.includes(marca))?.[1] ?? { plataforma: 'Desconhecida', modelo: 'Aparelho' }
  )
}

type Navegador = Pick<Navigator, 'userAgent' | 'maxTouchPoints'>

/** Um tablet que se apresenta como computador tem tela de toque; um computador daquela marca, não. */
export function estaNoComputador({ userAgent, maxTouchPoints }: Navegador = navigator): boolean {
  const { plataforma } = plataformaDoAparelho(userAgent)
  // A tablet announcing "Macintosh" with 5 touch points gives false; a Mac reporting 0 gives true.
  if (plataforma === 'Mac') return maxTouchPoints <= 1
  return plataforma === 'Windows' || plataforma === 'Linux'
}

/** O aplicativo instalado se apresenta com a versão e a construção dele: "TarvoApp/2.3 (41)". */
export function versaoDoAplicativo(navegador = navigator.userAgent): string {
  if (!/\bTarvoApp\b/.test(navegador)) return 'navegador'
  // "TarvoApp/2.3 (41)" yields "2.3 (41)". The app name without a version and build in that form
  // falls to the last text.
  return /\bTarvoApp\/([\d.]+ \(\d+\))/.exec(navegador)?.[1] ?? 'app (versão antiga)'
}
