/*
 * Groups the nights by house name, adds up revenue and cost for each, and orders the houses by the
 * difference. Nights whose localNome is equal land in the same house, whatever else differs.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { custoDaNoite, type NoiteDoPeriodo } from './papelDoPeriodo'

export interface MargemDaCasa {
  nome: string
  fat: number
  custo: number
  noites: NoiteDoPeriodo[]
}

/** As que mais lucram primeiro; as noites de cada uma, da última para a primeira. */
export const margensPorCasa = (noites: readonly NoiteDoPeriodo[]): MargemDaCasa[] =>
  [...agruparPor(noites, ({ evento }) => evento.localNome)]
    .map(([nome, dela]) => ({
      nome,
      fat: dela.reduce((soma, { numeros }) => soma + numeros.receita, 0),
      custo: dela.reduce((soma, { numeros }) => soma + custoDaNoite(numeros), 0),
      noites: dela.toSorted((a, b) => (a.evento.data < b.evento.data ? 1 : -1)),
    }))
    .sort((a, b) => b.fat - b.custo - (a.fat - a.custo))

/**
 * Whole percent: 25 of 200 gives 13. Zero or negative revenue gives 0, which avoids dividing by
 * zero.
 */
export const pctDaReceita = (lucro: number, receita: number): number =>
  receita > 0 ? Math.round((lucro / receita) * 100) : 0
