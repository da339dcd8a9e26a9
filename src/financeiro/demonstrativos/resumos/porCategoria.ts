/*
 * Adds up spending per category in a map that its callers fill in place, then reads the map back
 * as a ranked list and a grand total, in cents.
 */
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Classificacao } from '../../plano/classificacao'
import { type GrupoDeCategoria, SEM_CATEGORIA } from '../../plano/planoDeContas'

export interface TotalDaCategoria {
  categoriaId: string
  nome: string
  grupo: GrupoDeCategoria
  valorCentavos: number
  lancamentos: number
}

export type PorCategoria = Map<string, TotalDaCategoria>

export function somarNaCategoria(totais: PorCategoria, parcela: TotalDaCategoria): void {
  const total = totais.get(parcela.categoriaId)
  // The first parcel is copied, so later sums don't alter the caller's object. Parcels of 1000 and
  // 500 cents under one id leave 1500, with nome and grupo from the first.
  if (!total) totais.set(parcela.categoriaId, { ...parcela })
  else {
    total.valorCentavos += parcela.valorCentavos
    total.lancamentos += parcela.lancamentos
  }
}

export const daMaiorParaAMenor = (totais: PorCategoria): TotalDaCategoria[] =>
  [...totais.values()].sort((a, b) => b.valorCentavos - a.valorCentavos)

export const somaDasCategorias = (totais: readonly TotalDaCategoria[]): number =>
  totais.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)

/**
 * The classified category wins; an empty text on the line falls through to SEM_CATEGORIA, hence ||
 * and not ??.
 */
export const nomeDaCategoriaDaLinha = (linha: Despesa, { categoria }: Classificacao): string =>
  categoria?.nome ?? (linha.categoria || SEM_CATEGORIA.nome)
