import { ehMapa, PROFUNDIDADE_MAXIMA } from './valores'

/** Os níveis dos dados, e os da mensagem em volta deles. */
const NIVEIS = PROFUNDIDADE_MAXIMA + 12
const LISTAS_E_MAPAS = 250_000
const NOMES = 20_000
const FORMAS = 100_000

/** Os nomes que um mapa já teve, pela ordem em que vieram. */
class Forma {
  seguintes: Map<string, Forma> | undefined
  ultimoNome = ''
  ultima: Forma | undefined
}

/** O mapa em que se está, e as formas que já apareceram: as linhas de uma tabela passam todas pelas mesmas. */
class Formas {
  private readonly nomes = new Set<string>()
  private readonly vazia = new Forma()
  private readonly emVolta: Forma[] = []
  private atual = this.vazia
  private quantas = 0

  abrir(): void {
    this.emVolta.push(this.atual)
    this.atual = this.vazia
  }

  fechar(): void {
    this.atual = this.emVolta.pop() ?? this.vazia
  }

  /** Mais um nome no mapa; falso quando já são demais. */
  juntar(texto: string, inicio: number, fim: number): boolean {
    const { ultima, ultimoNome } = this.atual
    if (ultima && ultimoNome.length === fim - inicio && texto.startsWith(ultimoNome, inicio)) {
      this.atual = ultima
      return true
    }
    const nome = texto.slice(inicio, fim)
    this.atual.seguintes ??= new Map()
    let seguinte = this.atual.seguintes.get(nome)
    if (!seguinte) {
      if (this.nomes.add(nome).size > NOMES || ++this.quantas > FORMAS) return false
      seguinte = new Forma()
      this.atual.seguintes.set(nome, seguinte)
    }
    this.atual.ultimoNome = nome
    this.atual.ultima = seguinte
    this.atual = seguinte
    return true
  }
}

/**
 * Abrir um JSON não custa pelo tamanho: custa pelas listas e mapas que tem, e muito mais por cada nome de campo, e cada
 * sequência deles, que ainda não apareceu. Uns megas de "[", ou de nomes inventados, parariam o processo por segundos; uma
 * tabela com os mesmos nomes em todas as linhas abre-se num instante.
 */
export function ehJsonRazoavel(texto: string): boolean {
  const formas = new Formas()
  let nivel = 0
  let abertos = 0
  let emTexto = false
  let inicio = 0
  let fim = 0
  for (let i = 0; i < texto.length; i++) {
    const letra = texto[i]
    if (letra === '"') {
      emTexto = !emTexto
      if (emTexto) inicio = i + 1
      else fim = i
    } else if (emTexto) i += letra === '\\' ? 1 : 0
    else if (letra === ':') {
      if (!formas.juntar(texto, inicio, fim)) return false
    } else if (letra === '[' || letra === '{') {
      if (++nivel > NIVEIS || ++abertos > LISTAS_E_MAPAS) return false
      if (letra === '{') formas.abrir()
    } else if (letra === ']' || letra === '}') {
      nivel--
      if (letra === '}') formas.fechar()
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
