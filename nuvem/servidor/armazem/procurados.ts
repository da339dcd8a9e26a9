import { FIM } from './chaves'
import { type IndicesPorColecao, indicesDaColecao } from './indices'
import { type Faixa, planejar } from './plano'
import type { Procurado } from './porta'

/** Onde basta achar uma linha, em cada ambiente: entre as entradas de um índice ou, sem ele, entre os ids da coleção. */
interface FaixaProcurada extends Faixa {
  /** A raiz tem coleções e índices só dela. */
  naRaiz: boolean
  colecao: string
  indice: number | null
}

export const faixasProcuradas = (procurados: readonly Procurado[], indices: IndicesPorColecao): FaixaProcurada[] =>
  procurados.flatMap(({ colecao, filtros = [] }) =>
    [true, false].flatMap(naRaiz => {
      const lugar = { ambiente: naRaiz ? '' : 'qualquer', colecao }
      const { indice, faixas, ids = [] } = planejar({ colecao, filtros, ordem: [] }, indicesDaColecao(indices, lugar))
      // Nenhum id tem este caractere: entre um e ele mesmo seguido disto não cabe outro.
      const dosIds = ids.map(id => ({ de: id, ate: id + FIM }))
      return [...faixas, ...dosIds].map(faixa => ({ naRaiz, colecao, indice, ...faixa }))
    }),
  )
