/*
 * Draws the frame shared by the agenda grids: a sticky header with the days and, below it, rows
 * made of a name column and one column per day. Grade sets the number of days as a CSS variable on
 * the section, and the rows inside inherit it, so LinhaDaGrade must be rendered within a Grade.
 */
import type { CSSProperties, ReactNode } from 'react'
import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA_CURTOS, diaEMes } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'

/**
 * Header and rows share this column layout; changing it in only one of them would put the days out
 * of line.
 */
const LINHA = 'gap-x-3 px-3 lg:grid-cols-[13rem_minmax(0,1fr)] lg:items-center'
// No celular os dias descem de semana em semana, como num calendário.
const DIAS = 'grid grid-cols-7 gap-1 lg:grid-cols-[repeat(var(--dias),minmax(0,1fr))]'

interface Props {
  titulo: string
  dias: readonly Dia[]
  hoje: Dia
  children: ReactNode
}

/**
 * On narrow screens only the first seven headings remain, since later weeks repeat the same
 * weekdays underneath. Beyond 14 days the header shows just the day digits, which slice(8) takes
 * from the ISO date.
 */
export const Grade = ({ titulo, dias, hoje, children }: Props) => (
  <section aria-label={titulo} className="cartao p-0" style={{ '--dias': dias.length } as CSSProperties}>
    <div aria-hidden className={`${LINHA} sticky top-0 z-10 grid rounded-t-lg border-b border-slate-200 bg-white py-2`}>
      <span className="text-xs font-medium text-slate-600 max-lg:hidden">{titulo}</span>
      <div className={DIAS}>
        {dias.map((dia, i) => (
          <span
            key={dia}
            className={juntarClasses(
              'rounded-md py-0.5 text-center text-xs leading-4 tabular-nums',
              i >= 7 && 'max-lg:hidden',
              dia === hoje ? 'bg-marca-50 font-semibold text-marca-800' : 'text-slate-600',
            )}
          >
            {DIAS_DA_SEMANA_CURTOS[diaDaSemana(dia)]}
            <span className="block max-lg:hidden">{dias.length > 14 ? dia.slice(8) : diaEMes(dia)}</span>
          </span>
        ))}
      </div>
    </div>
    {children}
  </section>
)

export const LinhaDaGrade = ({ nome, apoio, children }: { nome: string; apoio: string; children: ReactNode }) => (
  <div className={`${LINHA} grid gap-y-1.5 border-b border-slate-100 py-1.5 max-lg:py-2.5`}>
    <div className="min-w-0">
      <p title={nome} className="truncate text-sm font-medium text-slate-900">
        {nome}
      </p>
      <p title={apoio} className="truncate text-xs text-slate-600">
        {apoio}
      </p>
    </div>
    <div className={DIAS}>{children}</div>
  </div>
)

export const QUADRADO =
  'relative flex min-h-9 min-w-0 flex-col items-center justify-center rounded-md text-sm font-semibold tabular-nums transition-shadow max-lg:min-h-11'

/**
 * Narrow screens have only weekdays in the header, so each square carries its own day number
 * there.
 */
export const NumeroDoDia = ({ dia }: { dia: Dia }) => (
  <span aria-hidden className="text-[10px] leading-3 font-normal lg:hidden">
    {dia.slice(8)}
  </span>
)
