/*
 * Provides the pieces for showing and narrowing lists: a row, a set of filter buttons, a search
 * field and a date block. None of them keeps state. The chosen filter and the typed text belong to
 * the caller, who passes valor in and receives changes through mudar, so nothing moves on screen
 * until the caller renders again with the new value.
 */
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'

interface PropsDaLinha {
  icone?: ReactNode
  titulo: ReactNode
  apoio?: ReactNode
  direita?: ReactNode
  /** O que vai por baixo do título e do apoio: selos, um andamento. */
  aoLado?: ReactNode
  aoClicar?: () => void
  /** Um endereço de fora do portal. */
  href?: string
  /** É a que está aberta ao lado. */
  atual?: boolean
  /**
   * Defaults to true, but the arrow still needs a clickable row; pass false to hide it on one that
   * is.
   */
  seta?: boolean
  forte?: boolean
}

/** Vai dentro de um `GrupoDeLinhas`. */
export function LinhaDaLista(props: PropsDaLinha) {
  // Chooses the element from what the row can do, so that links, buttons and plain rows keep their
  // native keyboard behaviour.
  const { icone, titulo, apoio, direita, aoLado, aoClicar, href, atual, seta = true, forte } = props
  // Either kind of action counts. This controls the hover style and the arrow, so a row that does
  // nothing never looks as if it did.
  const clicavel = !!aoClicar || !!href
  const className = juntarClasses(
    'flex min-h-[3.75rem] w-full items-center gap-3 px-4 py-2.5 text-left text-base transition-colors',
    clicavel && 'hover:bg-slate-50 focus-visible:-outline-offset-2',
    atual && 'bg-marca-50',
  )
  // Built once and placed in whichever element is chosen below. It uses span throughout because a
  // button may not contain block elements such as div or p; what callers pass in should respect
  // that too.
  const conteudo = (
    <>
      {icone && (
        <span aria-hidden className="flex shrink-0 text-marca-700 [&_svg]:size-5">
          {icone}
        </span>
      )}
      <span className="flex min-w-0 flex-1 flex-col">
        <span className={juntarClasses('break-words text-slate-900', forte && 'font-semibold')}>{titulo}</span>
        {apoio && <span className="text-sm break-words text-slate-600">{apoio}</span>}
        {aoLado && <span className="mt-1 flex flex-wrap gap-1.5">{aoLado}</span>}
      </span>
      {direita && <span className="shrink-0 text-right text-slate-900 tabular-nums">{direita}</span>}
      {clicavel && seta && <ChevronRight aria-hidden size={20} className="shrink-0 text-slate-400" />}
    </>
  )
  // An href wins over aoClicar: the row becomes a link in a new tab and aoClicar runs as an extra
  // on the click. With only aoClicar it is a button, and with neither a plain div. The li is
  // always the outer element, as the list around it requires.
  return (
    <li>
      {href ? (
        <a href={href} target="_blank" rel="noreferrer" className={className} onClick={aoClicar}>
          {conteudo}
        </a>
      ) : aoClicar ? (
        <button type="button" aria-current={atual || undefined} className={className} onClick={aoClicar}>
          {conteudo}
        </button>
      ) : (
        <div className={className}>{conteudo}</div>
      )}
    </li>
  )
}

/**
 * Id is inferred from the options, so with literal ids the compiler rejects a valor that is not
 * among them, and mudar receives the same narrow type.
 */
interface PropsDoFiltro<Id extends string> {
  opcoes: readonly { id: Id; nome: string; n?: number }[]
  valor: Id
  mudar: (valor: Id) => void
  rotulo: string
}

/**
 * Exactly the option whose id equals valor is shown as pressed. Clicking it again still calls
 * mudar with the same id; it does not clear the choice. A count n of 0 is shown, and only
 * undefined hides it.
 */
export const FiltroDeOpcoes = <Id extends string>({ opcoes, valor, mudar, rotulo }: PropsDoFiltro<Id>) => (
  <fieldset
    aria-label={rotulo}
    className="flex gap-2 max-lg:-mx-4 max-lg:overflow-x-auto max-lg:px-4 max-lg:py-1 lg:flex-wrap"
  >
    {opcoes.map(({ id, nome, n }) => (
      <button
        key={id}
        type="button"
        aria-pressed={id === valor}
        onClick={() => mudar(id)}
        className={juntarClasses(
          'inline-flex min-h-11 shrink-0 items-center gap-1.5 rounded-full border px-4 text-sm font-medium transition-colors',
          id === valor
            ? 'border-marca-600 bg-marca-600 text-white'
            : 'border-slate-300 bg-white text-slate-700 hover:bg-slate-50',
        )}
      >
        {nome}
        {n !== undefined && <span className="tabular-nums opacity-80">{n}</span>}
      </button>
    ))}
  </fieldset>
)

interface PropsDaBusca {
  valor: string
  mudar: (texto: string) => void
  rotulo: string
  autoFoco?: boolean
}

/**
 * The rotulo is passed on as the placeholder.
 */
export const CampoDeBusca = ({ valor, mudar, rotulo, autoFoco }: PropsDaBusca) => (
  <CaixaDeBusca valor={valor} aoMudar={mudar} placeholder={rotulo} autoFocus={autoFoco} className="text-base" />
)

/** O quadradinho do dia: "12" em cima de "seg". */
export const BlocoDaData = ({ numero, texto }: { numero: ReactNode; texto: ReactNode }) => (
  <span className="flex size-12 shrink-0 flex-col items-center justify-center rounded-lg bg-slate-100 text-slate-700">
    <span className="text-lg leading-5 font-semibold text-slate-900 tabular-nums">{numero}</span>
    <span className="text-xs leading-4">{texto}</span>
  </span>
)
