/*
 * Lays out label and value pairs as a description list, dropping the pairs whose value is falsy.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'

/**
 * A numeric 0 or an empty text hides the line, so a zero that must appear has to come already
 * formatted. The label serves as React key and can't repeat within a list.
 */
export type LinhaDeValor = readonly [rotulo: string, valor: ReactNode, emDestaque?: boolean]

/** Rótulo à esquerda, valor à direita; a linha sem valor não aparece. */
export const Valores = ({ linhas }: { linhas: readonly LinhaDeValor[] }) => (
  <dl className="flex min-w-0 flex-col gap-1 text-sm">
    {linhas
      .filter(([, valor]) => valor)
      .map(([rotulo, valor, emDestaque]) => (
        <div key={rotulo} className={juntarClasses('flex justify-between gap-4', emDestaque && 'font-semibold')}>
          <dt className={emDestaque ? 'text-slate-900' : 'text-slate-600'}>{rotulo}</dt>
          <dd className="max-w-[65%] shrink-0 text-right break-words text-slate-900 tabular-nums">{valor}</dd>
        </div>
      ))}
  </dl>
)
