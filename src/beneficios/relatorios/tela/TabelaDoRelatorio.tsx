/*
 * Adapts a report's columns and rows to the shared `DataTable`. Raw values and displayed text stay
 * apart: the accessor returns the stored value and `render` formats it by column type.
 */
import { useMemo } from 'react'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { ehNumerica, formatarValor, linhaDoTotal } from '../saidas'
import type { ColunaDoRelatorio, LinhaDoRelatorio, RelatorioDeBeneficio } from '../tipos'

interface Linha {
  id: string
  valores: LinhaDoRelatorio
}

/**
 * Longest text, in characters, that is rendered as it is: 28 stay plain, 29 get the wrapping
 * block.
 */
const LETRAS_NUMA_LINHA = 28

const naTela = (coluna: ColunaDoRelatorio): Coluna<Linha> => ({
  key: coluna.chave,
  sortable: true,
  align: ehNumerica(coluna) ? 'right' : undefined,
  header: (
    <span className={`whitespace-normal ${ehNumerica(coluna) ? 'text-right' : 'text-left'}`}>{coluna.titulo}</span>
  ),
  // Returns the unformatted value, so that an amount in centavos stays a number here and becomes
  // text in `render`.
  accessor: ({ valores }) => valores[coluna.chave],
  render({ valores }) {
    const texto = formatarValor(valores[coluna.chave], coluna.tipo)
    return texto.length > LETRAS_NUMA_LINHA ? <div className="whitespace-normal sm:min-w-36">{texto}</div> : texto
  },
})

export function TabelaDoRelatorio({ relatorio }: { relatorio: RelatorioDeBeneficio }) {
  // Rows carry no id of their own, so their position serves as one. It is unique within a report
  // even when two rows have equal values, but it doesn't identify the same row across reports.
  const [colunas, linhas] = useMemo(
    () => [relatorio.colunas.map(naTela), relatorio.linhas.map((valores, i) => ({ id: String(i), valores }))] as const,
    [relatorio],
  )
  const total = linhaDoTotal(relatorio)
  // The selectors reach into the cells, labels and icons that `DataTable` draws, so they depend on
  // its markup.
  return (
    <div className="min-w-0 [&_:is(td,th)]:px-2 [&_dd.tabular-nums]:shrink-0 [&_dt]:max-w-3/5 [&_th_svg]:shrink-0">
      <DataTable
        columns={colunas}
        data={linhas}
        total={total && { id: 'total', valores: total }}
        getRowId={({ id }) => id}
        emptyMessage={relatorio.vazio}
      />
    </div>
  )
}
