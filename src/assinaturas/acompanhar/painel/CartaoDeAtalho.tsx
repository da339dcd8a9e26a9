/*
 * Draws a link card with an icon, a title and a line of text. Its two looks depend on destaque
 * alone: filled with white text, or white with a border. The caller decides which card stands out.
 */
import { ArrowRight, type LucideIcon } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'

interface Props {
  para: string
  icone: LucideIcon
  titulo: string
  texto: string
  /** O único na cor da empresa. */
  destaque?: boolean
}

/**
 * icone is renamed to Icone because JSX reads a lowercase tag as a plain HTML element. The icon
 * and the arrow are hidden from screen readers, so titulo and texto give the link its name.
 */
export const CartaoDeAtalho = ({ para, icone: Icone, titulo, texto, destaque }: Props) => (
  <LinkDeRota
    to={para}
    className={juntarClasses(
      'group flex items-start gap-3 rounded-lg border p-4 shadow-xs transition-colors',
      destaque
        ? 'border-transparent bg-marca-600 text-white hover:bg-marca-700'
        : 'border-slate-200 bg-white text-slate-900 hover:border-slate-400',
    )}
  >
    <span
      aria-hidden
      className={juntarClasses(
        'flex size-9 shrink-0 items-center justify-center rounded-md',
        destaque ? 'bg-white/20' : 'bg-marca-50 text-marca-700',
      )}
    >
      <Icone size={18} />
    </span>
    <span className="min-w-0">
      <span className="flex items-center gap-1 text-sm font-semibold">
        {titulo}
        <ArrowRight aria-hidden size={14} className="transition-transform group-hover:translate-x-1" />
      </span>
      <span className={juntarClasses('block text-xs leading-4', destaque ? 'text-white/90' : 'text-slate-600')}>
        {texto}
      </span>
    </span>
  </LinkDeRota>
)
