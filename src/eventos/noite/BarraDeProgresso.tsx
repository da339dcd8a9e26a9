/*
 * Draws a thin horizontal bar filled to a percentage and hidden from assistive technology.
 */
import { juntarClasses } from '@/data/texto/basico'

const CORES = { emerald: 'bg-emerald-400', amber: 'bg-amber-500', indigo: 'bg-indigo-500', red: 'bg-red-500' }

export function BarraDeProgresso({ pct, cor = 'emerald' }: { pct?: number | null; cor?: keyof typeof CORES }) {
  // Rounding comes before the comparison with 100, so 99.5 already shows the full colour, whatever
  // cor says.
  const cheia = Math.min(100, Math.max(0, Math.round(pct ?? 0)))
  return (
    <div aria-hidden className="h-1.5 overflow-hidden rounded-full bg-slate-200">
      <div
        className={juntarClasses('h-full rounded-full', cheia === 100 ? 'bg-emerald-600' : CORES[cor])}
        style={{ width: `${cheia}%` }}
      />
    </div>
  )
}
