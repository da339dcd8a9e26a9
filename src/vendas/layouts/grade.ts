import { fatiar } from '@/data/empresa/fatiar'
import type { ItemDaLista } from '../apresentacao/tipos'

export const colunasIguais = (colunas: number): string => `grid-template-columns:repeat(${colunas},minmax(0,1fr))`

/** Até três lado a lado; daí em diante, em duas linhas. */
export const colunasDosCartoes = (quantos: number, retrato: boolean): number => {
  if (retrato) return 2
  return quantos <= 3 ? quantos : Math.ceil(quantos / 2)
}

/** A altura de uma grade: cada linha tem a do item mais alto. */
export const alturaDaGrade = (
  itens: readonly ItemDaLista[],
  colunas: number,
  vao: number,
  alturaDoItem: (item: ItemDaLista) => number,
): number =>
  fatiar(itens, colunas)
    .map(linha => Math.max(...linha.map(alturaDoItem)))
    .reduce((soma, altura) => soma + altura + vao, -vao)
