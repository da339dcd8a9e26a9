/*
 * Lists a band's elements as layers, front one first, and lets the user select or lock them from
 * there. It holds no state: the highlighted rows come from selecao, and clicks go back to the
 * parent. Names and icons are borrowed from the element panel, so both places show an element the
 * same way.
 */
import { Lock, LockKeyhole, LockOpen } from 'lucide-react'
import type { ElementoDoLayout } from '@/data/papel/desenho'
import { juntarClasses } from '@/data/texto/basico'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { ICONES, nomeDoElemento } from './PainelDoElemento'

interface Props {
  elementos: readonly ElementoDoLayout[]
  selecao: readonly string[]
  /**
   * Receives the full new selection, not an addition: a click on a row sends an array with that
   * one id.
   */
  aoSelecionar: (ids: string[]) => void
  aoTravar: (elemento: ElementoDoLayout) => void
}

/**
 * The array runs from back to front, so the list is reversed for display: [a, b, c] shows c on
 * top. toReversed copies; an in-place reverse would reorder the parent's drawing.
 */
export const Camadas = ({ elementos, selecao, aoSelecionar, aoTravar }: Props) => (
  <section className="border-t border-slate-200 pt-3">
    <h3 className="mb-1 text-sm font-medium text-slate-900">Camadas ({elementos.length}) — a de cima fica na frente</h3>
    <ul className="flex max-h-72 flex-col overflow-y-auto">
      {elementos.toReversed().map(elemento => (
        <li key={elemento.id} className="flex items-center gap-1">
          <button
            type="button"
            aria-pressed={selecao.includes(elemento.id)}
            onClick={() => aoSelecionar([elemento.id])}
            className={juntarClasses(
              'alvo flex min-w-0 flex-1 items-center gap-2 rounded-md px-2 text-left text-sm [&_svg]:shrink-0',
              selecao.includes(elemento.id) ? 'bg-marca-50 text-marca-900' : 'text-slate-700 hover:bg-slate-100',
            )}
          >
            {ICONES[elemento.tipo]}
            <span className="min-w-0 flex-1 truncate">{nomeDoElemento(elemento)}</span>
            {elemento.grupo && <span className="text-xs text-slate-500">grupo</span>}
            {elemento.obrigatorio && (
              <LockKeyhole aria-label="Campo do documento" size={13} className="text-slate-400" />
            )}
          </button>
          <BotaoIcone
            title={`${elemento.travado ? 'Destravar' : 'Travar'}: ${nomeDoElemento(elemento)}`}
            onClick={() => aoTravar(elemento)}
          >
            {elemento.travado ? <Lock aria-hidden size={15} /> : <LockOpen aria-hidden size={15} />}
          </BotaoIcone>
        </li>
      ))}
    </ul>
  </section>
)
