import { blocoDoTexto } from './blocos'
import { limparOcultos, limparTextos } from './papelEnviado'
import type { TextosPorBloco } from './tipos'

/**
 * Os textos que alguém mudou por cima dos de baixo: a empresa sobre a casa, o modelo sobre a empresa, a proposta sobre o
 * modelo.
 */
export interface CamadaDeTextos {
  textos: TextosPorBloco
  /** Nulo esconde o mesmo que a camada de baixo; uma lista, também vazia, vale no lugar da dela. */
  ocultos: string[] | null
}

export const CAMADA_VAZIA: CamadaDeTextos = { textos: {}, ocultos: null }

interface CamadaGuardada {
  textos?: unknown
  ocultos?: unknown
}

const lerCamada = (guardada: CamadaGuardada | null | undefined): CamadaDeTextos => ({
  textos: limparTextos(guardada?.textos),
  ocultos: Array.isArray(guardada?.ocultos) ? (limparOcultos(guardada.ocultos) ?? []) : null,
})

/** De baixo para cima: a última manda. */
export const juntarCamadas = (...camadas: readonly (CamadaGuardada | null | undefined)[]): CamadaDeTextos =>
  camadas.map(lerCamada).reduce(
    (abaixo, { textos, ocultos }) => ({
      textos: { ...abaixo.textos, ...textos },
      ocultos: ocultos ?? abaixo.ocultos,
    }),
    CAMADA_VAZIA,
  )

const iguais = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b)

/** O que se guarda de uma camada: só o que difere do que há embaixo. */
export function camadaDeTextos(camada: CamadaGuardada, abaixo: CamadaGuardada = CAMADA_VAZIA): CamadaDeTextos {
  const { textos, ocultos } = lerCamada(camada)
  const deBaixo = lerCamada(abaixo)
  const mudados = Object.entries(textos).filter(
    ([id, valor]) => !iguais(valor, deBaixo.textos[id] ?? blocoDoTexto(id)?.padrao),
  )
  const escondeOMesmo = ocultos === null || iguais([...ocultos].sort(), [...(deBaixo.ocultos ?? [])].sort())
  return { textos: Object.fromEntries(mudados), ocultos: escondeOMesmo ? null : ocultos }
}

/** O tamanho da camada, para quem a escolhe numa lista. */
export const tamanhoDaCamada = (camada: CamadaGuardada): { textos: number; ocultos: number } => {
  const { textos, ocultos } = lerCamada(camada)
  return { textos: Object.keys(textos).length, ocultos: ocultos?.length ?? 0 }
}

/** Coleção `propostas_textos`: os textos da empresa, e os modelos que quem vende escolhe. */
export interface ModeloDeTextos extends CamadaDeTextos {
  id: string
  tipo: 'empresa' | 'modelo'
  nome: string
  /** Para quando usar. */
  descricao?: string
  atualizadoPor?: string
  atualizadoEm?: string
}

export const ID_DOS_TEXTOS_DA_EMPRESA = '_empresa'

/** O que a proposta diz enquanto ninguém a reescreve: os textos da empresa e, por cima, os do modelo escolhido. */
export const textosAbaixoDaProposta = (
  guardados: readonly ModeloDeTextos[],
  modeloId: string | null | undefined,
): CamadaDeTextos =>
  juntarCamadas(
    guardados.find(({ id }) => id === ID_DOS_TEXTOS_DA_EMPRESA),
    guardados.find(({ id, tipo }) => tipo === 'modelo' && id === modeloId),
  )
