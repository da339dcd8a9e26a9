/*
 * Draws one card of the editing grid: a handle with the title, the real card below it and the
 * marks for selection, dragging and drop side. It decides nothing about gestures: the handlers
 * arrive as props and are spread on the outer element. The card's content is inert, so presses and
 * focus go to that element and not to the links or buttons inside.
 */
import { GripVertical, TriangleAlert } from 'lucide-react'
import type { ComponentProps } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { CelulaDoCartao, estiloDaCelula } from '../inicio/CelulaDoCartao'
import { CELULA } from '../quadro/grade/GradeDeCartoes'
import type { PecaDoPainel } from '../quadro/tipos'
import type { Alvo } from './arrasto'

/**
 * When `vertical` holds, the mark is a horizontal bar above or below the card; otherwise it is an
 * upright one to its left or right. The negative offsets place it outside the card's edge.
 */
const estiloDoAlvo = (alvo: Alvo): string => {
  if (alvo.vertical) return alvo.lado === 'antes' ? 'inset-x-0 -top-2.5 h-1' : 'inset-x-0 -bottom-2.5 h-1'
  return alvo.lado === 'antes' ? 'inset-y-0 -left-2.5 w-1' : 'inset-y-0 -right-2.5 w-1'
}

interface Props extends ComponentProps<'div'> {
  peca: PecaDoPainel
  titulo: string
  /** Por que nem todos a veem. */
  motivo: string | undefined
  selecionada: boolean
  arrastada: boolean
  /** De que lado dela cairia a que se arrasta. */
  alvo: Alvo | null
  aoAlargar: () => void
}

/** Um cartão do painel, vivo como na tela inicial, que se pega pelo mouse e pelo teclado. */
export function PecaNaGrade(props: Props) {
  // What is left in `gestos` goes to the div, so a prop meant only for this component has to be
  // taken out here. The spread comes first, which lets the role, style and class below win over
  // anything passed in.
  const { peca, titulo, motivo, selecionada, arrastada, alvo, aoAlargar, ...gestos } = props
  // data-peca is how the grid finds the element to focus after a redraw. When the card renders
  // nothing, its wrapper is empty and hides, and `peer-empty` shows the sentence in its place.
  return (
    // biome-ignore lint/a11y/useSemanticElements: um botão não pode ter dentro o que os cartões têm.
    <div
      {...gestos}
      role="button"
      tabIndex={0}
      data-peca={peca.id}
      aria-pressed={selecionada}
      style={estiloDaCelula(peca, 'computador')}
      className={juntarClasses(
        CELULA,
        'relative cursor-grab rounded-lg bg-slate-100 ring-1 ring-slate-200 select-none',
        selecionada && 'ring-2 ring-marca-600',
        arrastada && 'opacity-50',
      )}
    >
      <div className="flex items-center gap-1.5 px-2 py-1 text-xs text-slate-600">
        <GripVertical aria-hidden size={14} className="shrink-0" />
        <span className="min-w-0 flex-1 truncate">{titulo}</span>
        {motivo && (
          <span title={motivo} className="text-amber-700">
            <TriangleAlert aria-label={motivo} size={14} />
          </span>
        )}
      </div>
      <div inert data-bloco={peca.id} className="peer flex min-w-0 grow flex-col empty:hidden">
        <CelulaDoCartao peca={peca} periodoDaTela="atual" />
      </div>
      <p className="hidden px-4 pt-1 pb-4 text-center text-sm text-slate-600 peer-empty:block">nada a mostrar agora</p>
      {selecionada && (
        <span
          aria-hidden
          title="Arraste para mudar a largura"
          className="absolute inset-y-2 -right-1.5 w-3 cursor-ew-resize rounded-full bg-marca-600"
          onPointerDown={evento => {
            // Without this the press would also reach the card and start a move instead of a
            // widening.
            evento.stopPropagation()
            // The handle captures the pointer, and its moves and release still bubble to the
            // card's handlers, which carry on the gesture.
            evento.currentTarget.setPointerCapture(evento.pointerId)
            aoAlargar()
          }}
        />
      )}
      {alvo && <span aria-hidden className={juntarClasses('absolute rounded-full bg-marca-600', estiloDoAlvo(alvo))} />}
    </div>
  )
}
