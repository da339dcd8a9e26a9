/*
 * Draws a sideways-scrolling row of buttons, one for each paper, and reports the id of the one
 * pressed. It holds no choice of its own: the parent must pass the new `escolhido` back for the
 * highlight to move.
 */
import { juntarClasses } from '@/data/texto/basico'

/**
 * `id` doubles as the React key and the value reported, so it must be unique within the list.
 */
interface Papel {
  id: string
  titulo: string
  apoio: string
}

interface Props {
  rotulo: string
  papeis: readonly Papel[]
  escolhido: string
  escolher: (id: string) => void
}

export const SeletorDePapeis = ({ rotulo, papeis, escolhido, escolher }: Props) => (
  <ul aria-label={rotulo} className="-mx-1 flex gap-2 overflow-x-auto px-1 py-1">
    {papeis.map(({ id, titulo, apoio }) => (
      <li key={id} className="shrink-0">
        <button
          type="button"
          aria-pressed={id === escolhido}
          onClick={() => escolher(id)}
          className={juntarClasses(
            'min-h-11 rounded-lg border px-3 py-1.5 text-left whitespace-nowrap transition-colors',
            id === escolhido ? 'border-marca-500 bg-marca-50' : 'border-slate-300 bg-white hover:bg-slate-50',
          )}
        >
          <span className="block text-sm font-medium text-slate-900">{titulo}</span>
          <span className="block text-xs text-slate-600 tabular-nums">{apoio}</span>
        </button>
      </li>
    ))}
  </ul>
)
