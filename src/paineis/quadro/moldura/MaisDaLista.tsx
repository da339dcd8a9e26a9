import { ChevronDown, ChevronUp } from 'lucide-react'
import { PaginadorDaTv } from './PaginadorDaTv'
import type { JanelaDaLista } from './useJanelaDaLista'

/** O fim de toda lista de um cartão: abre o resto dela ou, num cartão de altura fixa, passa as páginas. */
export function MaisDaLista({ de }: { de: JanelaDaLista }) {
  const { paginado, escondidas, expandido, alternar } = de
  if (paginado) return <PaginadorDaTv de={de} />
  if (!escondidas) return null
  const Seta = expandido ? ChevronUp : ChevronDown
  return (
    <button
      type="button"
      aria-expanded={expandido}
      onClick={alternar}
      className="alvo-baixo flex w-full items-center gap-1 text-left text-xs font-medium text-marca-700 hover:underline"
    >
      <Seta aria-hidden size={14} />
      {expandido ? ' mostrar menos' : ` e mais ${escondidas} — ver ${escondidas === 1 ? 'a última' : 'todas'}`}
    </button>
  )
}
