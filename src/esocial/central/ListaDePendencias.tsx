/*
 * Renders pending items as rows, each with a severity badge, the text of what is missing and, when
 * given, a place and a correction link.
 */
import { Selo } from '@/data/ui/avisos/Selo'
import { LinkDeCorrecao } from './LinkDeCorrecao'
import type { PendenciaNaTela } from './pendencias'

/**
 * The text of oQueFalta is also the React key, so the list passed in must not repeat one.
 */
export const ListaDePendencias = ({ pendencias }: { pendencias: readonly PendenciaNaTela[] }) => (
  <ul className="divide-y divide-slate-100 text-sm">
    {pendencias.map(({ oQueFalta, gravidade, onde, atalho }) => (
      <li key={oQueFalta} className="flex flex-wrap items-baseline gap-x-3 gap-y-1 py-2">
        <Selo tom={gravidade === 'impede' ? 'grave' : 'atencao'}>{gravidade === 'impede' ? 'Impede' : 'Atenção'}</Selo>
        <span className="min-w-40 flex-1 text-slate-800">
          {oQueFalta} {onde && <span className="text-slate-600">({onde})</span>}
        </span>
        {atalho && <LinkDeCorrecao atalho={atalho} />}
      </li>
    ))}
  </ul>
)
