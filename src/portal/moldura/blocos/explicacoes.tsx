/*
 * Holds two ways of explaining something to the person: a disclosure that opens the figures behind
 * a number, and a vertical list of steps. The disclosure keeps its open state locally, so it
 * starts closed on each mount. The steps keep no state: everything they draw follows from the
 * estado of each step, looked up in tables for the spoken prefix and the dot's colours.
 */
import { Check } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Valores } from '@/data/ui/pagina/Valores'
import { BotaoDoPortal } from './kit'

export interface PropsDoEntenda {
  titulo?: string
  linhas?: readonly { rotulo: string; valor: ReactNode }[]
  nota?: string
}

/** De onde saiu um número, para quem o quiser saber. */
export function Entenda({ titulo = 'Entenda este número', linhas = [], nota }: PropsDoEntenda) {
  // Ties the button to the panel through aria-controls, and stays unique when several of these are
  // on one page.
  const id = useId()
  const [aberto, setAberto] = useState(false)
  // With neither lines nor a note there is nothing to open, so no button is drawn. This return has
  // to stay below the hooks, which React needs called in the same order on every render.
  if (!linhas.length && !nota) return null
  // The panel is mounted only while aberto is true. The note gets its top margin only when there
  // are lines above it.
  return (
    <div>
      <button
        type="button"
        aria-expanded={aberto}
        aria-controls={id}
        onClick={() => setAberto(!aberto)}
        className="min-h-11 text-sm font-medium text-marca-700 underline underline-offset-2"
      >
        {titulo}
      </button>
      {aberto && (
        <div id={id} className="rounded-lg bg-slate-100 p-3 text-sm text-slate-700">
          {linhas.length > 0 && <Valores linhas={linhas.map(({ rotulo, valor }) => [rotulo, valor])} />}
          {nota && <p className={juntarClasses(linhas.length > 0 && 'mt-2')}>{nota}</p>}
        </div>
      )}
    </div>
  )
}

type EstadoDoPasso = 'feito' | 'agora' | 'futuro'
export interface PassoDoPortal {
  titulo: string
  quando?: string
  texto?: ReactNode
  acao?: { nome: string; aoClicar: () => void }
  /**
   * Drives the dot, the connecting line, the text colour and aria-current. The caller sets it on
   * each step; nothing here checks that a single step is "agora".
   */
  estado: EstadoDoPasso
}

/**
 * Read out before the title through an sr-only span, because the dot and its tick are hidden from
 * screen readers: a finished step is heard as "Feito: " and then its title.
 */
const DITO: Record<EstadoDoPasso, string> = { feito: 'Feito: ', agora: 'Agora: ', futuro: 'Depois: ' }
const BOLINHA: Record<EstadoDoPasso, string> = {
  feito: 'border-emerald-600 bg-emerald-600 text-white',
  agora: 'border-marca-600 bg-white ring-4 ring-marca-100',
  futuro: 'border-slate-300 bg-white',
}

/**
 * Each step except the last draws the line down to the next one, coloured by its own state: with
 * three steps, indexes 0 and 1 have a line and 2 has none. Keys are positions, which suits a list
 * that is not reordered.
 */
export const Passos = ({ passos, rotulo }: { passos: readonly PassoDoPortal[]; rotulo: string }) => (
  <ol aria-label={rotulo}>
    {passos.map(({ titulo, quando, texto, acao, estado }, i) => (
      <li key={i} aria-current={estado === 'agora' ? 'step' : undefined} className="relative flex gap-3 pb-5 last:pb-0">
        {i < passos.length - 1 && (
          <span
            aria-hidden
            className={juntarClasses(
              'absolute top-5 bottom-0 left-[0.5625rem] w-0.5',
              estado === 'feito' ? 'bg-emerald-600' : 'bg-slate-200',
            )}
          />
        )}
        <span
          aria-hidden
          className={juntarClasses(
            'relative mt-0.5 flex size-5 shrink-0 items-center justify-center rounded-full border-2',
            BOLINHA[estado],
          )}
        >
          {estado === 'feito' && <Check size={12} strokeWidth={3} />}
        </span>
        <div className="min-w-0 flex-1">
          <p className={juntarClasses('font-medium', estado === 'futuro' ? 'text-slate-600' : 'text-slate-900')}>
            <span className="sr-only">{DITO[estado]}</span>
            {titulo}
          </p>
          {quando && <p className="text-sm text-slate-600">{quando}</p>}
          {texto && <div className="mt-1 text-sm break-words whitespace-pre-line text-slate-700">{texto}</div>}
          {acao && (
            <BotaoDoPortal tipo="segundo" className="mt-2" aoClicar={acao.aoClicar}>
              {acao.nome}
            </BotaoDoPortal>
          )}
        </div>
      </li>
    ))}
  </ol>
)
