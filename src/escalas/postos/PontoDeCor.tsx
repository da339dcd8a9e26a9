/**
 * Draws a small coloured dot, hidden from screen readers, so the text beside it must carry the
 * meaning.
 */
const CORES = {
  verde: 'bg-emerald-500',
  ambar: 'bg-amber-500',
  vermelho: 'bg-red-500',
  azul: 'bg-sky-500',
  violeta: 'bg-violet-500',
  cinza: 'bg-slate-400',
}

export type CorDoPonto = keyof typeof CORES

export const PontoDeCor = ({ cor }: { cor: CorDoPonto }) => (
  <span aria-hidden className={`mr-1.5 inline-block size-2 shrink-0 rounded-full ${CORES[cor]}`} />
)
