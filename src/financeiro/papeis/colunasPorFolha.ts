import { fatiar } from '@/data/empresa/fatiar'

export const MM_DA_QUANTIA = 25

/** O que sobra para os números, tirado o nome da linha. */
const MM_LIVRES = { emPe: 150, deitada: 225 }

/** O que passa da largura da folha sairia cortado: ela deita e, se não bastar, as colunas seguem noutra tabela. */
export function colunasPorFolha<C>(colunas: readonly C[], mmDeCada: number) {
  if (colunas.length * mmDeCada <= MM_LIVRES.emPe) return { blocos: [[...colunas]], orientacao: undefined }
  const tabelas = Math.ceil(colunas.length / Math.floor(MM_LIVRES.deitada / mmDeCada))
  return { blocos: fatiar(colunas, Math.ceil(colunas.length / tabelas)), orientacao: 'paisagem' as const }
}
