/*
 * Gives the record reports one common frame, with landscape layout, compact density, the period as
 * identification and the filter line ahead of the content.
 */
import type { Periodo } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { Papel } from '@/data/papel/documentoLayout'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { linhaDosFiltros } from '@/data/papel/tabelaDeRegistros'

export interface PedidoDoRelatorio {
  marca: MarcaDoPapel
  periodo: Periodo
  /** Vazio quando não há filtro. */
  filtros: string
}

/**
 * The partes are joined without separator or escaping, so they must arrive as finished HTML, in
 * printing order.
 */
export const papelDoRelatorio = (
  relatorio: string,
  titulo: string,
  { marca, periodo, filtros }: PedidoDoRelatorio,
  partes: readonly string[],
): Papel => ({
  relatorio,
  titulo,
  marca,
  tituloJanela: titulo,
  orientacao: 'paisagem',
  fonte: 'moderna',
  densidade: 'compacta',
  identificacao: `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`,
  corpo: linhaDosFiltros(filtros) + partes.join(''),
})
