/*
 * Says how many blocks have nothing to show. On television it is one line with the count and no
 * controls; elsewhere it is a button that opens the list of their titles. The quiet ones arrive as
 * piece ids and are turned into card ids before being looked up in the blocks, which give both the
 * titles and their order.
 */
import { Check, ChevronDown } from 'lucide-react'
import { useId, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { idDoCartao } from '../arranjo/idDaPeca'

interface Props {
  blocos: readonly { id: string; titulo: string }[]
  /** Os ids das peças. */
  quietos: readonly string[]
  tv: boolean
}

export function FaixaDosQuietos({ blocos, quietos, tv }: Props) {
  const [aberta, setAberta] = useState(false)
  const idDaLista = useId()
  // Stays below the hooks, whose order must not change between renders. The component remains
  // mounted while it draws nothing, so a list left open is still open when a block goes quiet
  // again.
  if (!quietos.length) return null
  const um = quietos.length === 1
  if (tv)
    return (
      <p data-quietos-tv className="flex items-center justify-end gap-1.5 text-sm text-(--tv-texto3)">
        <Check aria-hidden size={14} />
        {quietos.length} {um ? 'bloco sem novidade agora' : 'blocos sem novidade agora'}
      </p>
    )
  // Pieces of the same card collapse into one title here, while the count keeps them apart:
  // 'caixa@alfa' is listed under the title of 'caixa'.
  const deles = new Set(quietos.map(idDoCartao))
  return (
    <div className="rounded-lg border border-slate-200 bg-white text-xs text-slate-600">
      <button
        type="button"
        aria-expanded={aberta}
        aria-controls={idDaLista}
        onClick={() => setAberta(!aberta)}
        className="alvo flex w-full items-center gap-2 px-4 py-2 text-left"
      >
        <Check aria-hidden size={14} className="shrink-0 text-emerald-600" />
        <span className="min-w-0 flex-1">
          <b className="font-medium text-slate-900">
            {quietos.length} {um ? 'bloco ligado está' : 'blocos ligados estão'} sem novidade agora
          </b>{' '}
          — o sistema olhou e não achou nada para mostrar.
        </span>
        <ChevronDown aria-hidden size={14} className={juntarClasses('shrink-0', aberta && 'rotate-180')} />
      </button>
      {aberta && (
        <div id={idDaLista} className="space-y-1 border-t border-slate-200 px-4 py-3">
          <p className="text-slate-900">
            {blocos
              .filter(({ id }) => deles.has(id))
              .map(({ titulo }) => titulo)
              .join(' · ')}
          </p>
          <p>
            Eles voltam sozinhos assim que tiverem o que dizer. Para tirá-los da lista, desligue em Administração →
            Painel Inicial.
          </p>
        </div>
      )}
    </div>
  )
}
