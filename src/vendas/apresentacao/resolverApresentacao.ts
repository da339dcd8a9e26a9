import { deckPadrao, lerDeck } from './deck'
import type { DeckDaApresentacao } from './tipos'

/** Coleção `propostas_apresentacoes`. */
export interface ModeloDeApresentacao {
  id: string
  nome: string
  /** Para quando usar. */
  descricao?: string
  deck: DeckDaApresentacao
  /** O nome de quem a mudou por último, e a conta. */
  atualizadoPor?: string
  porUid?: string
}

/** O modelo que é a apresentação da própria empresa. */
export const idDaApresentacaoDaEmpresa = '_empresa'

export interface ApresentacaoResolvida {
  deck: DeckDaApresentacao
  origem: 'proposta' | 'modelo' | 'empresa' | 'padrao'
  nome: string
  aviso: string | null
}

interface OndeProcurar {
  /** O que a proposta guarda em `apresentacao`. */
  daProposta?: unknown
  modeloId?: string | null
  /** Com o da empresa entre eles. */
  modelos: readonly ModeloDeApresentacao[]
}

/** A apresentação da proposta, a do modelo que ela escolheu, a da empresa ou a da casa: a primeira que se puder ler. */
export function resolverApresentacao({ daProposta, modeloId, modelos }: OndeProcurar): ApresentacaoResolvida {
  const avisos: string[] = []
  const resolvida = (
    guardado: unknown,
    origem: ApresentacaoResolvida['origem'],
    nome: string,
  ): ApresentacaoResolvida | null => {
    const deck = lerDeck(guardado)
    return deck && { deck, origem, nome, aviso: avisos[0] ?? null }
  }

  if (daProposta) {
    const propria = resolvida(daProposta, 'proposta', 'Própria desta proposta')
    if (propria) return propria
    avisos.push('A apresentação gravada nesta proposta não pôde ser lida — foi usado o modelo.')
  }
  if (modeloId && modeloId !== idDaApresentacaoDaEmpresa) {
    const modelo = modelos.find(({ id }) => id === modeloId)
    const doModelo = modelo && resolvida(modelo.deck, 'modelo', modelo.nome || 'Modelo')
    if (doModelo) return doModelo
    avisos.push(
      modelo
        ? `O modelo “${modelo.nome}” não pôde ser lido — foi usada a apresentação da empresa.`
        : 'O modelo de apresentação escolhido foi apagado — foi usada a apresentação da empresa.',
    )
  }
  const daEmpresa = modelos.find(({ id }) => id === idDaApresentacaoDaEmpresa)
  if (daEmpresa) {
    const lida = resolvida(daEmpresa.deck, 'empresa', 'Da empresa')
    if (lida) return lida
    avisos.push('A apresentação da empresa não pôde ser lida — foi usada a padrão do sistema.')
  }
  return { deck: deckPadrao(), origem: 'padrao', nome: 'Padrão do sistema', aviso: avisos[0] ?? null }
}
