/*
 * Gives the pieces of a card: the box, a simple title and a header with supporting text and a
 * dividing line. They share no state, and the titles do not require the box around them.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '../../texto/basico'

export const Cartao = ({ children, className }: { children?: ReactNode; className?: string }) => (
  <div className={juntarClasses('cartao', className)}>{children}</div>
)

/**
 * The actions' wrapper is left out when there are none, and drops below the title when the row is
 * too narrow.
 */
export const CartaoTitulo = ({ children, acoes }: { children?: ReactNode; acoes?: ReactNode }) => (
  <div className="mb-3 flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
    <h3 className="min-w-0 text-sm font-semibold text-slate-900">{children}</h3>
    {acoes && <div className="flex flex-wrap items-center gap-2">{acoes}</div>}
  </div>
)

interface PropsDoCabecalho {
  children?: ReactNode
  apoio?: ReactNode
  acoes?: ReactNode
}

/**
 * The text block grows from a base width, pushing the actions to the right edge.
 */
export const CabecalhoDoCartao = ({ children, apoio, acoes }: PropsDoCabecalho) => (
  <div className="mb-4 flex flex-wrap items-center justify-between gap-x-4 gap-y-2 border-b border-slate-200 pb-3">
    <div className="min-w-0 flex-1 basis-80">
      <h3 className="text-sm font-semibold text-slate-900">{children}</h3>
      {apoio && <p className="mt-0.5 text-xs text-slate-600">{apoio}</p>}
    </div>
    {acoes && <div className="flex flex-wrap items-center gap-2">{acoes}</div>}
  </div>
)
