import { agruparPor } from '@/data/empresa/agruparPor'
import { custoDaNoite, type NoiteDoPeriodo } from './papelDoPeriodo'

export interface MargemDaCasa {
  localId: string
  nome: string
  fat: number
  custo: number
  noites: NoiteDoPeriodo[]
}

/** As que mais lucram primeiro; as noites de cada uma, da última para a primeira. */
export const margensPorCasa = (noites: readonly NoiteDoPeriodo[]): MargemDaCasa[] =>
  // Duas casas podem ter o mesmo nome, e uma mudar de nome: vale o da última noite.
  [...agruparPor(noites, ({ evento }) => evento.localId || evento.localNome)]
    .map(([localId, dela]) => ({
      localId,
      nome: dela.reduce((ultima, noite) => (noite.evento.data > ultima.evento.data ? noite : ultima)).evento.localNome,
      fat: dela.reduce((soma, { numeros }) => soma + numeros.receita, 0),
      custo: dela.reduce((soma, { numeros }) => soma + custoDaNoite(numeros), 0),
      noites: dela.toSorted((a, b) => (a.evento.data < b.evento.data ? 1 : -1)),
    }))
    .sort((a, b) => b.fat - b.custo - (a.fat - a.custo))

export const pctDaReceita = (lucro: number, receita: number): number =>
  receita > 0 ? Math.round((lucro / receita) * 100) : 0
