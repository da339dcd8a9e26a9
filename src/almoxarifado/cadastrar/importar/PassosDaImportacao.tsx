/*
 * Draws the numbered steps of the import as an ordered list, ticking the steps before the current
 * one and marking the current one for screen readers.
 */
import { Check } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'

export const PASSOS = { arquivo: 'A planilha', conferir: 'Conferir', pronto: 'Pronto' } as const
export type PassoDaImportacao = keyof typeof PASSOS
/**
 * String keys keep the order they are written in, so reordering PASSOS reorders the steps on
 * screen.
 */
const ORDEM = Object.keys(PASSOS) as PassoDaImportacao[]

export const PassosDaImportacao = ({ atual }: { atual: PassoDaImportacao }) => (
  <ol className="flex items-center gap-2 text-sm">
    {ORDEM.map((passo, i) => {
      // With conferir current, arquivo (0 < 1) gets the check mark and pronto (2) keeps its
      // number, 3.
      const feito = i < ORDEM.indexOf(atual)
      return (
        <li
          key={passo}
          aria-current={passo === atual ? 'step' : undefined}
          className={juntarClasses(
            'flex items-center gap-2 not-last:after:h-px not-last:after:w-6 not-last:after:bg-slate-300 sm:not-last:after:w-12',
            passo === atual ? 'font-medium text-slate-900' : 'text-slate-600',
          )}
        >
          <span
            className={juntarClasses(
              'flex size-6 items-center justify-center rounded-full text-xs font-semibold',
              passo === atual || feito ? 'bg-marca-600 text-white' : 'bg-slate-200 text-slate-600',
            )}
          >
            {feito ? <Check aria-label="feito" size={14} /> : i + 1}
          </span>
          {PASSOS[passo]}
        </li>
      )
    })}
  </ol>
)
