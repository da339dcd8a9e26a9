import type { ReactNode } from 'react'
import { juntarClasses } from '../../texto/basico'

interface Props {
  marca?: { nome: string; logo?: string | null } | null
  titulo: ReactNode
  apoio?: ReactNode
  /** Para a que mostra um documento. */
  larga?: boolean
  children?: ReactNode
}

/** A página que alguém sem conta abre por um link, quase sempre no celular. */
export const PaginaDoLink = ({ marca, titulo, apoio, larga, children }: Props) => (
  <main className="min-h-dvh bg-slate-50 p-4 sm:py-10">
    <div className={juntarClasses('cartao mx-auto flex flex-col gap-5 p-5 sm:p-8', larga ? 'max-w-5xl' : 'max-w-2xl')}>
      <header>
        {marca?.logo && <img src={marca.logo} alt="" className="mb-3 max-h-12 max-w-44 object-contain" />}
        {marca && <p className="text-sm font-medium text-slate-600">{marca.nome}</p>}
        <h1 className="text-xl font-semibold text-slate-900">{titulo}</h1>
        {apoio && <p className="text-sm text-slate-600">{apoio}</p>}
      </header>
      {children}
    </div>
  </main>
)
