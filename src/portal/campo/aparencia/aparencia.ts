import { ehMapa } from '@nuvem/comum/valores'
import { ehCorDaMarca } from '@/data/ui/cor'
import { CORES_QUE_SE_TROCAM, type CorQueSeTroca } from './tema'
import { TEMA_DE_SEMPRE, temaPronto, temasProntos } from './temasProntos'

/** Um modelo da empresa: um tema pronto com algumas cores trocadas. */
export interface ModeloDeAparencia {
  id: string
  nome: string
  base: string
  cores: Partial<Record<CorQueSeTroca, string>>
  /** Nulo: o do tema pronto. */
  raio: number | null
  mostrarLogo: boolean
}

export interface AparenciaDoCampo {
  modelos: ModeloDeAparencia[]
  /** Um tema pronto ou um modelo. */
  padraoId: string
  pessoaPodeTrocar: boolean
}

export const DOCUMENTO_DA_APARENCIA = 'campo_aparencia'
export const MAXIMO_DE_MODELOS = 12
export const MAIOR_NOME = 60
export const MAIOR_RAIO = 28
const MAIOR_ID = 40

const textoDe = (valor: unknown, maximo: number): string =>
  typeof valor === 'string' ? valor.trim().slice(0, maximo).trim() : ''

const raioDe = (valor: unknown): number | null =>
  typeof valor === 'number' && Number.isFinite(valor) ? Math.min(MAIOR_RAIO, Math.max(0, Math.round(valor))) : null

function coresDe(valor: unknown): ModeloDeAparencia['cores'] {
  const guardadas = ehMapa(valor) ? valor : {}
  return Object.fromEntries(
    CORES_QUE_SE_TROCAM.flatMap(chave => {
      const cor = guardadas[chave]
      return ehCorDaMarca(cor) ? [[chave, cor.toUpperCase()]] : []
    }),
  )
}

/** O que está guardado, de qualquer forma que esteja: o modelo que não vale fica de fora. */
export function normalizarAparencia(valor: unknown): AparenciaDoCampo {
  const guardada = ehMapa(valor) ? valor : {}
  const modelos = new Map<string, ModeloDeAparencia>()
  for (const modelo of Array.isArray(guardada.modelos) ? guardada.modelos : []) {
    if (modelos.size === MAXIMO_DE_MODELOS) break
    if (!ehMapa(modelo)) continue
    const id = textoDe(modelo.id, MAIOR_ID)
    if (!id || temaPronto(id) || modelos.has(id)) continue
    modelos.set(id, {
      id,
      nome: textoDe(modelo.nome, MAIOR_NOME) || 'Modelo da empresa',
      base: temaPronto(modelo.base)?.id ?? TEMA_DE_SEMPRE,
      cores: coresDe(modelo.cores),
      raio: raioDe(modelo.raio),
      mostrarLogo: modelo.mostrarLogo !== false,
    })
  }
  const { padraoId } = guardada
  const existe = typeof padraoId === 'string' && (temaPronto(padraoId) || modelos.has(padraoId))
  return {
    modelos: [...modelos.values()],
    padraoId: existe ? padraoId : TEMA_DE_SEMPRE,
    pessoaPodeTrocar: guardada.pessoaPodeTrocar === true,
  }
}

/** Os temas prontos, como modelos sem nada trocado, e os da empresa. */
export const catalogoDeModelos = ({ modelos }: { modelos: readonly ModeloDeAparencia[] }): ModeloDeAparencia[] => [
  ...temasProntos.map(({ id, nome }) => ({ id, nome, base: id, cores: {}, raio: null, mostrarLogo: true })),
  ...modelos,
]

/** O que a pessoa escolheu neste celular, se a empresa deixa; senão, o padrão da empresa. */
export function modeloDaPessoa(aparencia: AparenciaDoCampo, escolhido: string | null): ModeloDeAparencia {
  const catalogo = catalogoDeModelos(aparencia)
  const achar = (id: string | null) => catalogo.find(modelo => modelo.id === id)
  return (aparencia.pessoaPodeTrocar && achar(escolhido)) || achar(aparencia.padraoId) || catalogo[0]!
}
