import { paraComparar } from '../texto/basico'
import { type Descritor, faceDistance } from './descritor'
import { LIMIAR_IDENTIDADE, MARGEM_AMBIGUIDADE } from './faceLimiar'

/** Um registro de rosto, com as amostras já lidas por `lerAmostras`. Uma pessoa pode ter vários. */
export interface CandidatoDoRosto {
  funcionarioId: string
  nome?: string
  descriptor?: Descritor
  amostras?: readonly Descritor[]
}

export interface ResultadoDoMatch<C extends CandidatoDoRosto = CandidatoDoRosto> {
  candidate: C
  distance: number
  confidence: number
  /** Da pessoa mais parecida depois desta; infinita quando não há outra. */
  segundaDistancia: number
  /** Primeiro a do rosto cadastrado, depois a de cada amostra. */
  distanciasAmostras: number[]
}

export function menorDistancia(leitura: Descritor, { descriptor, amostras }: CandidatoDoRosto): number {
  if (!descriptor?.length) return Infinity
  let menor = faceDistance(leitura, descriptor)
  if (amostras)
    for (const amostra of amostras) if (amostra.length) menor = Math.min(menor, faceDistance(leitura, amostra))
  return menor
}

/** De quem é o rosto. Nulo quando ninguém está perto o bastante, e também quando duas pessoas estão. */
export function matchFace<C extends CandidatoDoRosto>(
  descriptor: Descritor,
  candidatos: Iterable<C>,
  limite = LIMIAR_IDENTIDADE,
): ResultadoDoMatch<C> | null {
  // Do mesmo tipo que as listas guardadas: a conta que roda milhões de vezes fica com um caminho só.
  const leitura = Array.from(descriptor)
  let melhor: C | undefined
  let distance = Infinity
  let segundaDistancia = Infinity
  for (const candidato of candidatos) {
    const distancia = menorDistancia(leitura, candidato)
    const outraPessoa = candidato.funcionarioId !== melhor?.funcionarioId
    if (distancia < distance) {
      if (outraPessoa) segundaDistancia = distance
      melhor = candidato
      distance = distancia
    } else if (outraPessoa && distancia < segundaDistancia) segundaDistancia = distancia
  }
  if (!melhor || distance > limite || segundaDistancia - distance < MARGEM_AMBIGUIDADE) return null
  const distanciasAmostras = [melhor.descriptor, ...(melhor.amostras ?? [])].flatMap(referencia =>
    referencia?.length ? [faceDistance(leitura, referencia)] : [],
  )
  return { candidate: melhor, distance, confidence: Math.max(0, 1 - distance), segundaDistancia, distanciasAmostras }
}

/** Quanto mais perto alguém que não se espera tem de estar para o rosto ser dele. */
const FOLGA_DE_QUEM_NAO_SE_ESPERA = 0.05

/**
 * De quem, entre os que se esperam aqui, é o rosto. `todos` são os rostos que o aparelho conhece: quem se parece mais com outro
 * deles não é nenhum dos esperados, e quem se parece quase tanto passa, mas a leitura não ensina nada a ninguém.
 */
export function matchEsperado<C extends CandidatoDoRosto>(
  descriptor: Descritor,
  esperados: Iterable<C>,
  todos: Iterable<CandidatoDoRosto>,
): ResultadoDoMatch<C> | null {
  const achado = matchFace(descriptor, esperados)
  if (!achado) return null
  const leitura = Array.from(descriptor)
  const { funcionarioId, nome } = achado.candidate
  // Quem ficou com duas fichas tem o rosto nas duas: a outra não é outra pessoa.
  const outraFicha = (outro: CandidatoDoRosto) => !!nome && paraComparar(outro.nome) === paraComparar(nome)
  let doOutro = Infinity
  for (const candidato of todos) {
    if (candidato.funcionarioId === funcionarioId) continue
    const distancia = menorDistancia(leitura, candidato)
    if (distancia < doOutro && !outraFicha(candidato)) doOutro = distancia
  }
  const folga = doOutro - achado.distance
  if (folga < -FOLGA_DE_QUEM_NAO_SE_ESPERA) return null
  return folga < MARGEM_AMBIGUIDADE ? { ...achado, segundaDistancia: doOutro } : achado
}
