/*
 * Holds the filters for the lines of the house, both as a test to apply and as the words that
 * describe it.
 */
import { estaNaCasa, type LinhaDaCasa } from './quemEstaNaCasa'

export const RECORTES_DA_CASA = [
  { valor: 'todos', rotulo: 'Todos', dizer: 'todas as pessoas da noite' },
  { valor: 'na_casa', rotulo: 'Na casa', dizer: 'quem está na casa' },
  { valor: 'nao_chegou', rotulo: 'Não chegaram', dizer: 'quem ainda não chegou' },
  { valor: 'ja_saiu', rotulo: 'Já saíram', dizer: 'quem já saiu' },
] as const

export type RecorteDaCasa = (typeof RECORTES_DA_CASA)[number]['valor']

/**
 * An empty funcao accepts all functions. 'na_casa' goes through estaNaCasa so it also includes
 * those outside the scale, which comparing situacao directly would lose.
 */
export const noRecorte =
  (recorte: RecorteDaCasa, funcao: string) =>
  (linha: LinhaDaCasa): boolean =>
    (!funcao || linha.funcao === funcao) &&
    (recorte === 'todos' || (recorte === 'na_casa' ? estaNaCasa(linha) : linha.situacao === recorte))

export const recorteEmPalavras = (recorte: RecorteDaCasa, funcao: string): string =>
  `${RECORTES_DA_CASA.find(({ valor }) => valor === recorte)!.dizer}${funcao ? `, função ${funcao}` : ''}`
