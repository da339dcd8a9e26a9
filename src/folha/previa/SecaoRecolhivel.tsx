/*
 * Draws a titled section whose header button shows or hides its content. The open state is local:
 * it starts from the two opening props, is flipped by the click and is forced open when the
 * condition turns true. The parent is told of clicks, so it can remember them, but not of
 * automatic openings.
 */
import { ChevronRight } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'

interface Props {
  titulo: string
  resumo?: ReactNode
  tom?: 'atencao'
  /** Abre sozinha sempre que isto passa a ser verdade. */
  abrirQuando?: boolean
  /** Como a pessoa a deixou, onde a tela o guarda. */
  jaAberta?: boolean
  /**
   * Receives the new state, after the click: true when the section has just been opened.
   */
  aoAlternar?: (aberta: boolean) => void
  children: ReactNode
}

export function SecaoRecolhivel(props: Props) {
  const { titulo, resumo, tom, abrirQuando = false, jaAberta = false, aoAlternar, children } = props
  const [aberta, setAberta] = useState(abrirQuando || jaAberta)
  const [condicaoVista, setCondicaoVista] = useState(abrirQuando)
  // Compares with the last condition seen and adjusts state during render, so the section opens
  // without first painting closed. Recording the new value first is what stops the render loop.
  // Acting on the change alone lets a person close the section while the condition stays true;
  // when it turns false, nothing closes.
  if (abrirQuando !== condicaoVista) {
    setCondicaoVista(abrirQuando)
    if (abrirQuando) setAberta(true)
  }
  return (
    <section aria-label={titulo} className="min-w-0 rounded-lg border border-slate-200 bg-white shadow-xs">
      <button
        type="button"
        aria-expanded={aberta}
        onClick={() => {
          setAberta(!aberta)
          aoAlternar?.(!aberta)
        }}
        className="alvo flex w-full items-center gap-2 rounded-lg px-3 py-1.5 text-left hover:bg-slate-50"
      >
        <ChevronRight
          aria-hidden
          size={16}
          className={juntarClasses('shrink-0 text-slate-500 transition', aberta && 'rotate-90')}
        />
        <span className="flex min-w-0 flex-1 flex-wrap items-baseline justify-between gap-x-4 sm:flex-nowrap">
          <span className="shrink-0 text-sm font-semibold">{titulo}</span>
          <span
            className={juntarClasses(
              'min-w-0 text-sm tabular-nums',
              tom ? 'text-amber-800' : 'text-slate-600 sm:truncate',
            )}
          >
            {resumo}
          </span>
        </span>
      </button>
      {aberta && <div className="space-y-3 border-t border-slate-100 p-3 text-sm">{children}</div>}
    </section>
  )
}
