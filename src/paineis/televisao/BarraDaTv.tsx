/*
 * Draws the bar above the television panel, with links to the other panels, the full-screen
 * button, the way back to the dashboard and a hint for whoever sets up the screen. It keeps no
 * state: the panel on air comes in through painelId, and full screen is handed back through
 * aoEncher.
 */
import { ArrowLeft, Maximize } from 'lucide-react'
import { Link } from 'react-router'
import type { PainelTv } from '../quadro/tipos'

const ACAO = 'alvo inline-flex items-center gap-2 rounded-md px-2 text-(--tv-texto) hover:bg-(--tv-trilho)'

interface Props {
  paineis: readonly PainelTv[]
  /**
   * Compared with the id of each panel to set aria-current, which also drives the highlight
   * through the aria-[current=page] classes.
   */
  painelId: string
  /** Ausente onde o navegador não sabe ficar em tela cheia. */
  aoEncher?: () => void
}

/**
 * With a single panel there is nothing to choose, so both the links and the address hint
 * disappear.
 */
export const BarraDaTv = ({ paineis, painelId, aoEncher }: Props) => (
  <nav
    aria-label="Painel da televisão"
    className="flex flex-wrap items-center gap-x-4 gap-y-1 border-b border-(--tv-borda) px-4 py-2 text-sm text-(--tv-texto2)"
  >
    {paineis.length > 1 &&
      paineis.map(({ id, nome }) => (
        <Link
          key={id}
          to={`/tv/${id}`}
          aria-current={id === painelId ? 'page' : undefined}
          className={`${ACAO} aria-[current=page]:bg-(--tv-trilho) aria-[current=page]:font-semibold`}
        >
          {nome}
        </Link>
      ))}
    {aoEncher && (
      <button type="button" className={ACAO} onClick={aoEncher}>
        <Maximize aria-hidden size={16} /> Tela cheia
      </button>
    )}
    <Link to="/app/dashboard" className={ACAO}>
      <ArrowLeft aria-hidden size={16} /> Voltar ao painel
    </Link>
    <span className="min-w-0 max-sm:hidden">
      Para projetar: abra esta página na tela da televisão e toque em “Tela cheia”.
      {paineis.length > 1 && ` O endereço desta TV é /tv/${painelId}.`}
    </span>
  </nav>
)
