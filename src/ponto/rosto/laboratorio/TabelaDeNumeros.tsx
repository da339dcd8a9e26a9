/*
 * Table of figures shared by the laboratory's panels: the first column names the row and the
 * others hold its values, matched by position.
 */
import type { ReactNode } from 'react'

interface Linha {
  /**
   * Also the React key of the row, so it must not repeat within a table.
   */
  rotulo: string
  /** Um texto no lugar dos valores atravessa a linha. */
  valores: readonly ReactNode[] | string
  forte?: boolean
}

interface Props {
  /** A primeira é a dos rótulos. */
  colunas: readonly string[]
  /**
   * A row should bring one value per column after the first. A missing one leaves an empty cell,
   * and a surplus one isn't drawn.
   */
  linhas: readonly Linha[]
}

/**
 * Separating the corner from the rest makes valores[0] belong to the second heading. The remaining
 * headings serve as keys, so they must differ from one another, and their number is the span of a
 * text row.
 */
export const TabelaDeNumeros = ({ colunas: [canto, ...colunas], linhas }: Props) => (
  <div className="overflow-x-auto">
    <table className="w-full text-right text-xs tabular-nums [&_tbody_td]:whitespace-nowrap [&_:is(td,th)]:py-1.5 [&_:is(td,th):not(:first-child)]:pl-1.5">
      <thead className="text-slate-500">
        <tr>
          <td className="text-left font-medium">{canto}</td>
          {colunas.map(coluna => (
            <th key={coluna} scope="col" className="font-medium">
              {coluna}
            </th>
          ))}
        </tr>
      </thead>
      <tbody className="*:border-t *:border-slate-200">
        {linhas.map(({ rotulo, valores, forte }) => (
          <tr key={rotulo} className={forte ? 'font-bold text-slate-900' : 'font-normal text-slate-700'}>
            <th scope="row" className="text-left [font-weight:inherit]">
              {rotulo}
            </th>
            {typeof valores === 'string' ? (
              <td colSpan={colunas.length} className="text-center text-slate-500">
                {valores}
              </td>
            ) : (
              colunas.map((coluna, lugar) => <td key={coluna}>{valores[lugar]}</td>)
            )}
          </tr>
        ))}
      </tbody>
    </table>
  </div>
)
