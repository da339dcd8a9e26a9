import { Check, Lock } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { type CorDaCaixa, coresDasCaixas } from './cores'

interface Props {
  ligado: boolean
  onClick?: () => void
  titulo: ReactNode
  ajuda?: ReactNode
  /** De onde vem um direito que não se tira aqui: "do grupo Portaria". */
  travadoPor?: string
  /** A dica de quem está travado, quando diz mais do que o texto de baixo. */
  origemInteira?: string
  /** Não se mexe aqui, por outro motivo. */
  preso?: boolean
  cor?: CorDaCaixa
}

/** Um direito que se liga e desliga, com a explicação dele embaixo do nome. */
export function BotaoDeLigar(props: Props) {
  const { ligado, onClick, titulo, ajuda, travadoPor, origemInteira = travadoPor, cor = 'indigo' } = props
  const preso = !!travadoPor || props.preso
  const estilo = coresDasCaixas[cor]
  return (
    <button
      type="button"
      role="switch"
      aria-checked={ligado}
      disabled={preso}
      title={travadoPor && `Vem ${origemInteira} — para tirar, edite o grupo`}
      onClick={onClick}
      className={juntarClasses(
        'alvo flex w-full items-start gap-2.5 rounded-lg border px-3 py-2.5 text-left text-sm leading-5 transition-colors disabled:cursor-not-allowed',
        ligado ? estilo.caixa : 'border-slate-200 bg-white',
        !preso && 'hover:border-slate-400',
      )}
    >
      <span
        aria-hidden
        className={juntarClasses(
          'mt-0.5 grid size-4 shrink-0 place-items-center rounded border',
          ligado ? juntarClasses('border-transparent text-white', estilo.ladrilho) : 'border-slate-400 bg-white',
          preso && 'opacity-70',
        )}
      >
        {ligado && (preso ? <Lock size={10} strokeWidth={3} /> : <Check size={12} strokeWidth={3} />)}
      </span>
      <span className="min-w-0">
        <span className="block font-medium text-slate-900">{titulo}</span>
        {(travadoPor || ajuda) && (
          <span className="block text-xs leading-4 text-slate-600">{travadoPor ? `vem ${travadoPor}` : ajuda}</span>
        )}
      </span>
    </button>
  )
}
