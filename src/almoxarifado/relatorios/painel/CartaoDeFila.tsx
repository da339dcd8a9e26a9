/*
 * Provides the card for a queue of pending work and the row that goes inside it. The card chooses
 * between three bodies: a loading notice, the rows passed as children, or the empty text. The
 * count decides between the last two, so it must be the size of the whole queue and not the number
 * of rows passed in.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Cartao } from '@/data/ui/pagina/Cartao'

const COR_DA_CONTA = {
  grave: 'bg-red-100 text-red-800',
  atencao: 'bg-amber-100 text-amber-900',
  neutro: 'bg-slate-100 text-slate-700',
}

interface Props {
  titulo: string
  explicacao: string
  /** Quantos há na fila inteira; nulo quando não se conseguiu ler. */
  quantos: number | null
  /**
   * Takes effect only with something in the queue: a count of 0 or null falls back to 'neutro', so
   * an empty queue does not show in red.
   */
  tom?: 'grave' | 'atencao'
  carregando?: boolean
  /**
   * Shown for a null count as well as for 0, so the caller picks words that suit the case.
   */
  vazio: string
  /**
   * The button needs both this function and a count above zero.
   */
  aoVerTodos?: () => void
  /**
   * Placed directly inside a ul, so each child should render an li, as LinhaDaFila does.
   */
  children?: ReactNode
}

export function CartaoDeFila({
  titulo,
  explicacao,
  quantos,
  tom,
  carregando = false,
  vazio,
  aoVerTodos,
  children,
}: Props) {
  // While loading, the count and the button stay hidden, so an old or partial number is not shown.
  return (
    <Cartao className="flex flex-col gap-2">
      <div className="flex items-center gap-2">
        <h3 className="min-w-0 text-sm font-semibold text-slate-900">{titulo}</h3>
        {!carregando && (
          <span
            className={juntarClasses(
              'rounded-full px-2 py-0.5 text-xs font-medium tabular-nums',
              COR_DA_CONTA[(quantos && tom) || 'neutro'],
            )}
          >
            {quantos ?? '—'}
          </span>
        )}
        {!!quantos && aoVerTodos && (
          <button
            type="button"
            onClick={aoVerTodos}
            className="alvo -my-2 ml-auto rounded-md px-2 text-sm font-medium text-marca-700 hover:bg-marca-50"
          >
            Ver todos
          </button>
        )}
      </div>
      <p className="text-xs text-slate-600">{explicacao}</p>
      {carregando ? (
        <p role="status" className="py-3 text-sm text-slate-600">
          Carregando…
        </p>
      ) : quantos ? (
        <ul className="divide-y divide-slate-100">{children}</ul>
      ) : (
        <p className="py-3 text-sm text-slate-600">{vazio}</p>
      )}
    </Cartao>
  )
}

interface PropsDaLinha {
  imagem: ReactNode
  titulo: ReactNode
  detalhe: ReactNode
  /** O detalhe são frases, que se leem inteiras. */
  porInteiro?: boolean
  direita?: ReactNode
  /**
   * Decides the element: with it the row is a real button, reachable by keyboard; without it, a
   * plain div.
   */
  aoClicar?: () => void
}

export function LinhaDaFila({ imagem, titulo, detalhe, porInteiro = false, direita, aoClicar }: PropsDaLinha) {
  // Built once for both wrappers. It uses spans because a button may hold only inline content,
  // which applies to imagem and the other nodes passed in too.
  const conteudo = (
    <>
      {imagem}
      <span className="min-w-0 flex-1">
        <span className="block truncate text-sm font-medium text-slate-900">{titulo}</span>
        <span className={juntarClasses('block text-xs text-slate-600', !porInteiro && 'truncate')}>{detalhe}</span>
      </span>
      {direita && <span className="shrink-0 text-sm text-slate-700 tabular-nums">{direita}</span>}
    </>
  )
  const classe = 'flex min-h-13 w-full items-center gap-3 py-1.5 text-left'
  return (
    <li>
      {aoClicar ? (
        <button type="button" onClick={aoClicar} className={juntarClasses(classe, 'hover:bg-slate-50')}>
          {conteudo}
        </button>
      ) : (
        <div className={classe}>{conteudo}</div>
      )}
    </li>
  )
}
