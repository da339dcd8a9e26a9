/*
 * Draws amounts that arrive in centavos, either as a titled list of label and value rows or as one
 * highlighted figure. The caller passes finished numbers and a colour key, and the conversion to
 * money text happens only while drawing.
 */
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { LinhaDoResumo } from '../../calculo/resumoDoResultado'

const CORES = { verde: 'text-emerald-700', vermelho: 'text-red-700', escuro: 'text-slate-900' }

/**
 * The colours accepted are the keys of CORES, so a colour added there is available to both
 * components at once, and a misspelt one fails to compile.
 */
interface ComCor {
  cor?: keyof typeof CORES
}

/**
 * The colour applies to rows marked as total; the others keep the inherited one. With mt-auto, the
 * total sinks to the bottom of the column when the section is stretched taller than its rows.
 */
export const QuadroDeValores = ({
  titulo,
  linhas,
  cor = 'escuro',
}: ComCor & { titulo: string; linhas: readonly LinhaDoResumo[] }) => (
  <section aria-label={titulo} className="flex min-w-0 flex-col rounded-lg border border-slate-200 p-3 text-sm">
    <h3 className="mb-1 font-semibold">{titulo}</h3>
    <dl className="flex flex-1 flex-col gap-1">
      {linhas.map(({ rotulo, centavos, total }, i) => (
        <div
          key={i}
          className={juntarClasses(
            'flex justify-between gap-3',
            total && `mt-auto border-t border-slate-200 pt-1.5 font-semibold ${CORES[cor]}`,
          )}
        >
          <dt className="min-w-0">{rotulo}</dt>
          <dd className="shrink-0 tabular-nums">{formatarCentavos(centavos)}</dd>
        </div>
      ))}
    </dl>
  </section>
)

export const CartaoDeValor = ({ rotulo, centavos, cor = 'escuro' }: ComCor & { rotulo: string; centavos: number }) => (
  <p className="min-w-0 rounded-lg bg-slate-50 px-3 py-2">
    <span className="block text-xs text-slate-600">{rotulo}</span>
    <span className={juntarClasses('text-base font-semibold tabular-nums sm:text-lg', CORES[cor])}>
      {formatarCentavos(centavos)}
    </span>
  </p>
)
