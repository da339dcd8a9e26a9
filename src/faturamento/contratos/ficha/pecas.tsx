/*
 * Small building blocks shared by the contract sheet's tabs: the list with its empty message, the
 * generic row, and the row for a timeline event. The event row formats its data and delegates the
 * layout to the generic one.
 */
import type { ReactNode } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import type { LinhaDoContrato } from '../papelDosContratos'
import type { CadastrosDosContratos } from '../useContratos'
import type { MarcoDoContrato } from './linhaDoTempoDoContrato'

export interface PropsDaAba {
  lido: LinhaDoContrato
  cadastros: CadastrosDosContratos
}

/**
 * Emptiness is judged by the array's length, so pass one mapped array as the children; a null
 * inside it would still count as an item.
 */
export const Lista = ({ vazio, children }: { vazio: string; children: ReactNode[] }) =>
  children.length ? (
    <ul className="divide-y divide-slate-100 text-sm">{children}</ul>
  ) : (
    <p className="text-sm text-slate-600">{vazio}</p>
  )

interface PropsDaLinha {
  children: ReactNode
  apoio?: ReactNode
  fim?: ReactNode
}

export const Linha = ({ children, apoio, fim }: PropsDaLinha) => (
  <li className="flex items-center justify-between gap-4 py-2">
    <div className="min-w-0 break-words">
      <div className="text-slate-900">{children}</div>
      {apoio && <div className="text-xs text-slate-600">{apoio}</div>}
    </div>
    {fim && <div className="shrink-0 text-right text-slate-700 tabular-nums">{fim}</div>}
  </li>
)

export function LinhaDoMarco({ marco, hoje, fim }: { marco: MarcoDoContrato; hoje: string; fim?: ReactNode }) {
  // ISO days compare as text. An event dated today is not marked as planned, and tomorrow's is.
  const previsto = marco.dia > hoje
  return (
    <Linha apoio={[diaBr(marco.dia), marco.detalhe].filter(Boolean).join(' · ')} fim={fim}>
      <span className={juntarClasses(previsto && 'text-slate-500')}>
        {marco.titulo}
        {previsto && ' (previsto)'}
      </span>
    </Linha>
  )
}
