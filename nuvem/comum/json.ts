import { ehMapa, PROFUNDIDADE_MAXIMA } from './valores'

/** Os níveis dos dados, e os da mensagem em volta deles. */
const NIVEIS = PROFUNDIDADE_MAXIMA + 12
const LISTAS_E_MAPAS = 250_000
const NOMES = 20_000
const FORMAS = 100_000

/** Os nomes que um mapa já teve, pela ordem em que vieram: a linha seguinte de uma tabela passa pelas mesmas formas. */
class Forma {
  readonly seguintes = new Map<string, Forma>()
  ultimoNome = ''
  ultima: Forma | undefined
}

/**
 * Abrir um JSON não custa pelo tamanho: custa pelas listas e mapas que tem, e muito mais por cada nome de campo, e cada
 * sequência deles, que ainda não apareceu. Uns megas de "[", ou de nomes inventados, parariam o processo por segundos; uma
 * tabela com os mesmos nomes em todas as linhas abre-se num instante.
 */
export function ehJsonRazoavel(texto: string): boolean {
  let nivel = 0
  let abertos = 0
  let emTexto = false
  let inicio = 0
  let fim = 0
  let formas = 0
  const nomes = new Set<string>()
  const vazia = new Forma()
  const emVolta: Forma[] = []
  let forma = vazia
  for (let i = 0; i < texto.length; i++) {
    const letra = texto[i]
    if (letra === '"') {
      emTexto = !emTexto
      if (emTexto) inicio = i + 1
      else fim = i
    } else if (emTexto) i += letra === '\\' ? 1 : 0
    else if (letra === ':') {
      const { ultima, ultimoNome } = forma
      if (ultima && ultimoNome.length === fim - inicio && texto.startsWith(ultimoNome, inicio)) {
        forma = ultima
        continue
      }
      const nome = texto.slice(inicio, fim)
      let seguinte = forma.seguintes.get(nome)
      if (!seguinte) {
        if (nomes.add(nome).size > NOMES || ++formas > FORMAS) return false
        seguinte = new Forma()
        forma.seguintes.set(nome, seguinte)
      }
      forma.ultimoNome = nome
      forma.ultima = seguinte
      forma = seguinte
    } else if (letra === ']' || letra === '}') {
      nivel--
      if (letra === '}') forma = emVolta.pop() ?? vazia
    } else if (letra === '[' || letra === '{') {
      if (++nivel > NIVEIS || ++abertos > LISTAS_E_MAPAS) return false
      if (letra === '{') {
        emVolta.push(forma)
        forma = vazia
      }
    }
  }
  return true
}

const TALVEZ_METADE = /\\u[dD][89a-fA-F]/

/** Um emoji cortado ao meio não tem forma em UTF-8: guardado, faria tropeçar quem depois o pusesse num endereço. */
function semMetades(valor: unknown): unknown {
  if (typeof valor === 'string') return valor.replace(/\p{Cs}/gu, '\ufffd')
  if (Array.isArray(valor)) for (let i = 0; i < valor.length; i++) valor[i] = semMetades(valor[i])
  else if (ehMapa(valor)) for (const campo in valor) valor[campo] = semMetades(valor[campo])
  return valor
}

/** Nulo para o que não é JSON, ou que sairia caro demais abrir. */
export function lerJsonDeFora(texto: string): unknown {
  try {
    if (!ehJsonRazoavel(texto)) return null
    const lido = JSON.parse(texto)
    return TALVEZ_METADE.test(texto) ? semMetades(lido) : lido
  } catch {
    return null
  }
}
