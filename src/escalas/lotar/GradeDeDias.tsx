/*
 * Lays out a table with one column per day and a footer row with the number of people at the post.
 * The caller supplies the body rows, and uses the exported class names so that its cells line up
 * with the header and footer. Days and coverage are matched by position, so both lists must have
 * the same order and length.
 */
import type { ReactNode } from 'react'
import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA_CURTOS, diaEMes } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'

export const CELULA = 'flex h-9 w-full min-w-11 items-center justify-center rounded text-xs'
export const corDoDia = (trabalha: boolean): string =>
  trabalha ? 'bg-marca-200 text-marca-900' : 'bg-slate-50 text-slate-600'
/**
 * The first column stays put while the days scroll sideways. Its white background and z-index keep
 * the moving cells from showing through.
 */
export const CABECA_DA_LINHA = 'sticky left-0 z-1 w-64 min-w-36 bg-white pr-2 text-left text-sm font-normal'

interface Props {
  rotulo: string
  /** O primeiro é hoje. */
  dias: readonly Dia[]
  /** Quantos trabalham em cada dia. */
  cobertura: readonly number[]
  /** Os dias em que o posto fica descoberto. */
  descoberto: (lugar: number) => boolean
  /**
   * These land directly inside tbody, so they must be table rows: one heading cell first, then one
   * cell per day.
   */
  children: ReactNode
}

/** Pessoas nas linhas e dias nas colunas. */
export const GradeDeDias = ({ rotulo, dias, cobertura, descoberto, children }: Props) => (
  <div className="relative overflow-x-auto">
    <table aria-label={rotulo} className="w-full border-separate border-spacing-0.5">
      <thead>
        <tr>
          <td className={CABECA_DA_LINHA} />
          {dias.map((dia, i) => (
            <th
              key={dia}
              scope="col"
              className={juntarClasses('text-xs tabular-nums', i ? 'font-normal text-slate-600' : 'text-marca-700')}
            >
              <span className="block">{i ? DIAS_DA_SEMANA_CURTOS[diaDaSemana(dia)] : 'Hoje'}</span>
              {diaEMes(dia)}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>{children}</tbody>
      <tfoot>
        <tr>
          <th scope="row" className={juntarClasses(CABECA_DA_LINHA, 'text-slate-600')}>
            No posto
          </th>
          {dias.map((dia, i) => (
            <td
              key={dia}
              className={juntarClasses(
                'rounded py-1 text-center text-sm tabular-nums',
                descoberto(i) && 'bg-red-100 font-semibold text-red-800',
              )}
            >
              {cobertura[i]}
            </td>
          ))}
        </tr>
      </tfoot>
    </table>
  </div>
)
