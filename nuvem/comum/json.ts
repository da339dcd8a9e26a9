import { PROFUNDIDADE_MAXIMA } from './valores'

/** Os níveis dos dados, e os da mensagem em volta deles. */
const NIVEIS = PROFUNDIDADE_MAXIMA + 12
const LISTAS_E_MAPAS = 250_000

/** Abrir um JSON custa pelo que ele tem de listas e mapas, e não pelo tamanho: megas de "[" parariam o processo. */
export function ehJsonRazoavel(texto: string): boolean {
  let nivel = 0
  let abertos = 0
  let emTexto = false
  for (let i = 0; i < texto.length; i++) {
    const letra = texto[i]
    if (letra === '"') emTexto = !emTexto
    else if (emTexto) i += letra === '\\' ? 1 : 0
    else if (letra === ']' || letra === '}') nivel--
    else if ((letra === '[' || letra === '{') && (++nivel > NIVEIS || ++abertos > LISTAS_E_MAPAS)) return false
  }
  return true
}

const TALVEZ_METADE = /\\u[dD][89a-fA-F]/

/** Um emoji cortado ao meio não tem forma em UTF-8: guardado, faria tropeçar quem depois o pusesse num endereço. */
const semMetades = (_: string, valor: unknown): unknown =>
  typeof valor === 'string' ? valor.replace(/\p{Cs}/gu, '\ufffd') : valor

/** Nulo para o que não é JSON, ou que sairia caro demais abrir. */
export function lerJsonDeFora(texto: string): unknown {
  try {
    return ehJsonRazoavel(texto) ? JSON.parse(texto, TALVEZ_METADE.test(texto) ? semMetades : undefined) : null
  } catch {
    return null
  }
}
