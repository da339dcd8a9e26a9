import type { ModeloDeCracha } from '../tipos'

const PONTOS_POR_MM = 72 / 25.4

/** Centésimos da altura do cartão em pontos de tipografia, e de volta. */
export const emPontos = (unidades: number, { alturaMm }: Pick<ModeloDeCracha, 'alturaMm'>): number =>
  ((unidades * alturaMm) / 100) * PONTOS_POR_MM

export const dePontos = (pontos: number, { alturaMm }: Pick<ModeloDeCracha, 'alturaMm'>): number =>
  ((pontos / PONTOS_POR_MM) * 100) / alturaMm
