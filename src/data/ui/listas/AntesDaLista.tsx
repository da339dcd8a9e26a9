import { ChevronDown } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { juntarClasses } from '../../texto/basico'

/** Os números e avisos de cima de uma lista: no celular ficam atrás de uma linha, e a lista aparece logo. */
export function AntesDaLista({ titulo = 'Resumo', children }: { titulo?: string; children?: ReactNode }) {
  const [aberto, setAberto] = useState(false)
  return (
    <div className="flex flex-col gap-4 has-[>div:empty]:hidden">
      <button
        type="button"
        aria-expanded={aberto}
        onClick={() => setAberto(!aberto)}
        className="flex min-h-11 items-center justify-between gap-2 rounded-lg border border-slate-200 bg-white px-3 text-left font-medium text-slate-700 shadow-xs sm:hidden"
      >
        {titulo}
        <ChevronDown
          aria-hidden
          size={16}
          className={juntarClasses('shrink-0 text-slate-500 transition-transform', !aberto && '-rotate-90')}
        />
      </button>
      <div className={juntarClasses('flex flex-col gap-4', !aberto && 'max-sm:hidden')}>{children}</div>
    </div>
  )
}
