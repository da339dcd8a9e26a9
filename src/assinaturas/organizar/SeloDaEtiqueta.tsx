import { X } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import type { EtiquetaDeAssinatura } from '../tipos'
import { corDaEtiqueta } from './etiquetas'

interface Props {
  etiqueta: Pick<EtiquetaDeAssinatura, 'nome' | 'cor'>
  pequena?: boolean
  aoTirar?: () => void
}

export const SeloDaEtiqueta = ({ etiqueta: { nome, cor }, pequena, aoTirar }: Props) => (
  <span
    title={nome}
    className={juntarClasses(
      'inline-flex max-w-full min-w-0 items-center gap-1 rounded-full border font-medium',
      pequena ? 'px-1.5 text-[11px] leading-4' : 'px-2 py-0.5 text-xs',
      corDaEtiqueta(cor).selo,
    )}
  >
    <span className="truncate">{nome}</span>
    {aoTirar && (
      <button
        type="button"
        aria-label={`Tirar a etiqueta ${nome}`}
        onClick={aoTirar}
        className="-mr-1 shrink-0 rounded-full p-0.5 hover:bg-black/10"
      >
        <X aria-hidden size={12} />
      </button>
    )}
  </span>
)
