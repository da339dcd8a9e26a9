/*
 * Builds a sortable, right-aligned table column whose cells are written by `escrever`; the header
 * doubles as the column's key.
 */
import type { ReactNode } from 'react'
import type { Coluna } from './DataTable'

export const colunaDeNumero = <L, N extends number | null = number>(
  header: string,
  accessor: (linha: L) => N,
  escrever: (numero: N, linha: L) => ReactNode = String,
): Coluna<L> => ({
  key: header,
  header,
  accessor,
  sortable: true,
  align: 'right',
  render: linha => escrever(accessor(linha), linha),
})
