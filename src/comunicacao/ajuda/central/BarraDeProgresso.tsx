/**
 * Draws a progress bar filled to pct percent; callers must pass 0 to 100, as nothing here limits
 * it.
 */
export const BarraDeProgresso = ({ rotulo, pct }: { rotulo: string; pct: number }) => (
  <span
    role="progressbar"
    aria-label={rotulo}
    aria-valuenow={pct}
    aria-valuemin={0}
    aria-valuemax={100}
    className="mt-1.5 block h-1.5 overflow-hidden rounded-full bg-slate-200"
  >
    <span className="block h-full rounded-full bg-marca-600" style={{ width: `${pct}%` }} />
  </span>
)
