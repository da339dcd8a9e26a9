/*
 * Draws a tag as a small rounded label in its colour, cutting a long name short and keeping it
 * whole in the title.
 */
import { juntarClasses } from '@/data/texto/basico'
import type { EtiquetaDeAssinatura } from '../tipos'
import { corDaEtiqueta } from './etiquetas'

interface Props {
  /**
   * Just name and colour, so a tag without an id can be previewed.
   */
  etiqueta: Pick<EtiquetaDeAssinatura, 'nome' | 'cor'>
  pequena?: boolean
}

export const SeloDaEtiqueta = ({ etiqueta: { nome, cor }, pequena }: Props) => (
  <span
    title={nome}
    className={juntarClasses(
      'inline-flex max-w-full min-w-0 items-center gap-1 rounded-full border font-medium',
      pequena ? 'px-1.5 text-[11px] leading-4' : 'px-2 py-0.5 text-xs',
      corDaEtiqueta(cor).selo,
    )}
  >
    <span className="truncate">{nome}</span>
  </span>
)
