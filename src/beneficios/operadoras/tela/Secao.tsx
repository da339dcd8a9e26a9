/*
 * Draws one titled section of an operator's form in one of two shapes: an open form subsection, or
 * a native details element that the browser opens and closes without React state.
 */
import { ChevronDown, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { SecaoDaOperadora } from '../campos'

export function Secao({
  Icone,
  titulo,
  frase,
  dobrada,
  children,
}: SecaoDaOperadora & { Icone: LucideIcon; children: ReactNode }) {
  // Built once so both shapes show the same heading.
  const nome = (
    <span className="flex items-center gap-1.5">
      <Icone aria-hidden size={15} className="shrink-0 text-slate-500" />
      {titulo}
    </span>
  )
  if (!dobrada)
    return (
      <SubsecaoDoFormulario titulo={nome} descricao={frase}>
        {children}
      </SubsecaoDoFormulario>
    )
  // The details element carries no open attribute, so a folded section starts closed.
  return (
    <details className="group border-t border-slate-200 pt-2">
      <summary className="alvo flex cursor-pointer list-none items-center justify-between gap-2 text-sm font-medium text-slate-900">
        {nome}
        <ChevronDown
          aria-hidden
          size={16}
          className="shrink-0 text-slate-500 transition-transform group-open:rotate-180"
        />
      </summary>
      <p className="mb-3 text-xs text-slate-600">{frase}</p>
      {children}
    </details>
  )
}
