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

/** Nulo para o que não é JSON, ou que sairia caro demais abrir. */
export function lerJsonDeFora(texto: string): unknown {
  try {
    return ehJsonRazoavel(texto) ? JSON.parse(texto) : null
  } catch {
    return null
  }
}
