/**
 * Gives each box colour its classes for frame, text and icon tile. The class names are written out
 * whole because Tailwind finds them by scanning the source and can't see names assembled at run
 * time.
 */
export type CorDaCaixa = 'sky' | 'fuchsia' | 'indigo' | 'amber'

export const coresDasCaixas: Record<CorDaCaixa, { caixa: string; texto: string; ladrilho: string }> = {
  sky: { caixa: 'border-sky-300 bg-sky-50/60', texto: 'text-sky-800', ladrilho: 'bg-sky-600' },
  fuchsia: { caixa: 'border-fuchsia-300 bg-fuchsia-50/60', texto: 'text-fuchsia-800', ladrilho: 'bg-fuchsia-600' },
  indigo: { caixa: 'border-indigo-300 bg-indigo-50/60', texto: 'text-indigo-800', ladrilho: 'bg-indigo-600' },
  amber: { caixa: 'border-amber-300 bg-amber-50/60', texto: 'text-amber-900', ladrilho: 'bg-amber-600' },
}
