/*
 * Shows the filters in use as a row of pills, where a removable one is a button that hands its
 * chave back to the caller. The component holds no state: a pill goes away when the caller passes
 * a list without it.
 */
import { X } from 'lucide-react'

interface Props {
  /**
   * With fixo the pill is plain text and can't be removed. chave is also the React key, so it must
   * not repeat.
   */
  chips: readonly { chave: string; texto: string; fixo?: boolean }[]
  aoTirar: (chave: string) => void
}

const FORMA = 'flex min-h-7 max-w-full items-center gap-1 rounded-full px-3 text-xs font-medium pointer-coarse:min-h-10'

export const Chips = ({ chips, aoTirar }: Props) =>
  chips.length > 0 && (
    <ul aria-label="Filtros em uso" className="flex flex-wrap gap-1.5">
      {chips.map(({ chave, texto, fixo }) => (
        <li key={chave} className="min-w-0">
          {fixo ? (
            <span className={`${FORMA} bg-slate-200/70 text-slate-700`}>{texto}</span>
          ) : (
            <button
              type="button"
              aria-label={`Tirar o filtro ${texto}`}
              onClick={() => aoTirar(chave)}
              className={`${FORMA} bg-marca-50 text-marca-800 ring-1 ring-marca-200 hover:bg-marca-100`}
            >
              <span className="truncate">{texto}</span>
              <X aria-hidden className="size-3.5 shrink-0" />
            </button>
          )}
        </li>
      ))}
    </ul>
  )
