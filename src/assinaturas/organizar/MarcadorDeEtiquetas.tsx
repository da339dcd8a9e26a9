/*
 * Shows the available tags as toggle buttons and reports the new selection whenever one is
 * clicked. It keeps no state: the marked ids come in as a prop, and the caller must pass the
 * changed list back for a click to show.
 */
import { Check, Tag } from 'lucide-react'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import type { EtiquetaDeAssinatura } from '../tipos'
import { corDaEtiqueta } from './etiquetas'

interface Props {
  todas: readonly EtiquetaDeAssinatura[]
  /** Os ids das marcadas. */
  marcadas: readonly string[]
  /**
   * Receives the complete new selection, not just the id that changed.
   */
  aoMudar: (ids: string[]) => void
  maximo: number
}

export function MarcadorDeEtiquetas({ todas, marcadas, aoMudar, maximo }: Props) {
  if (!todas.length)
    return <p className="text-sm text-slate-600">Nenhuma etiqueta cadastrada ainda — crie em "Gerenciar etiquetas".</p>
  // At the limit, unmarked tags are disabled but marked ones stay clickable. With maximo 3 and
  // three marked, a fourth cannot be added until one is taken off.
  const cheio = marcadas.length >= maximo
  return (
    <div className="flex flex-col gap-1.5">
      <div className="flex flex-wrap gap-1.5">
        {todas
          .toSorted((a, b) => compararTexto(a.nome, b.nome))
          .map(({ id, nome, cor }) => {
            const marcada = marcadas.includes(id)
            const Icone = marcada ? Check : Tag
            return (
              <button
                key={id}
                type="button"
                aria-pressed={marcada}
                disabled={cheio && !marcada}
                onClick={() => aoMudar(marcada ? marcadas.filter(outra => outra !== id) : [...marcadas, id])}
                className={juntarClasses(
                  'alvo-baixo inline-flex max-w-full items-center gap-1.5 rounded-full border px-2.5 text-xs font-medium disabled:opacity-50',
                  marcada
                    ? corDaEtiqueta(cor).selo
                    : 'border-slate-300 bg-white text-slate-700 enabled:hover:bg-slate-50',
                )}
              >
                <Icone aria-hidden size={13} className="shrink-0" />
                <span className="truncate">{nome}</span>
              </button>
            )
          })}
      </div>
      {cheio && <p className="text-xs text-slate-600">No máximo {maximo} etiquetas por documento.</p>}
    </div>
  )
}
