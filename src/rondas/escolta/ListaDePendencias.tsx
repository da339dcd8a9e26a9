/*
 * Draws pending items as rows, with the text, the source when there is one, and whatever the
 * caller wants beside it.
 */
import type { ReactNode } from 'react'
import type { PendenciaDaEscolta } from './pendencias'

interface Props {
  pendencias: readonly PendenciaDaEscolta[]
  /**
   * Called once for each row with its item, so the caller can return null for those that need no
   * action.
   */
  acao?: (pendencia: PendenciaDaEscolta) => ReactNode
}

export const ListaDePendencias = ({ pendencias, acao }: Props) => (
  <ul className="flex flex-col divide-y divide-slate-200 text-sm">
    {pendencias.map(pendencia => (
      <li key={pendencia.chave} className="flex flex-wrap items-center gap-x-4 gap-y-1 py-2">
        <div className="min-w-0 flex-1 basis-64">
          <p className="text-slate-900">{pendencia.texto}</p>
          {pendencia.fonte && <p className="text-xs text-slate-600">{pendencia.fonte}</p>}
        </div>
        {acao?.(pendencia)}
      </li>
    ))}
  </ul>
)
