/*
 * Draws a collapsible box: a header button with icon, two lines of text and a summary, and under
 * it a panel with the children and a clear button. Whether it is open is not kept here: aberta
 * comes from the parent, and a click on the header only calls aoAbrir. The panel's outer div is
 * rendered even when closed, but what is inside it exists only while the box is open.
 */
import { ChevronDown, type LucideIcon } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import { type CorDaCaixa, coresDasCaixas } from './cores'

interface Props {
  cor: CorDaCaixa
  icone: LucideIcon
  titulo: string
  subtitulo: string
  resumo: ReactNode
  /** Há algo escolhido nela. */
  ligada: boolean
  aberta: boolean
  /**
   * Called on each click of the header, also when the box is already open, so the handler has to
   * do the closing too.
   */
  aoAbrir: () => void
  aoLimpar: () => void
  /**
   * Unmounted when the box closes, so local state inside, such as a search text, is lost between
   * openings.
   */
  children?: ReactNode
}

export function CaixaDoSeletor(props: Props) {
  const { cor, icone: Icone, titulo, subtitulo, resumo, ligada, aberta, aoAbrir, aoLimpar, children } = props
  // Ties aria-controls to the panel below. useId gives each box its own id, so several can stand
  // on one page without clashing.
  const id = useId()
  const estilo = coresDasCaixas[cor]
  return (
    <div
      className={juntarClasses(
        'rounded-lg border transition-colors',
        ligada || aberta ? estilo.caixa : 'border-slate-200 bg-white',
      )}
    >
      <button
        type="button"
        aria-expanded={aberta}
        aria-controls={id}
        onClick={aoAbrir}
        className="flex w-full items-center gap-3 rounded-lg px-3 py-2.5 text-left"
      >
        <span
          className={juntarClasses(
            'grid size-9 shrink-0 place-items-center rounded-lg',
            ligada ? juntarClasses('text-white', estilo.ladrilho) : 'bg-slate-100 text-slate-500',
          )}
        >
          <Icone aria-hidden size={18} />
        </span>
        <span className="min-w-0 flex-1 leading-5">
          <span className="block font-medium text-slate-900">{titulo}</span>
          <span className="block truncate text-xs text-slate-600">{subtitulo}</span>
        </span>
        <span className={juntarClasses('shrink-0 text-xs font-medium', ligada ? estilo.texto : 'text-slate-500')}>
          {resumo}
        </span>
        <ChevronDown
          aria-hidden
          size={16}
          className={juntarClasses('shrink-0 text-slate-500 transition-transform', aberta && 'rotate-180')}
        />
      </button>
      <div id={id} hidden={!aberta} className="px-3 pb-3">
        {aberta && (
          <>
            {children}
            <Botao variante="fantasma" className="mt-2" disabled={!ligada} onClick={aoLimpar}>
              Desmarcar tudo desta caixa
            </Botao>
          </>
        )}
      </div>
    </div>
  )
}
