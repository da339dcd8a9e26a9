import { ShieldCheck } from 'lucide-react'
import type { ReactNode } from 'react'
import { corPadrao, naCor } from './cor'

interface Props {
  cor?: string
  logo?: string | null
  empresa?: string
  children?: ReactNode
  /** No lugar da primeira letra da empresa, quando não há logo. */
  icone?: ReactNode
  selo?: boolean
}

/** A moldura das páginas de quem não tem conta: pensada para um celular, numa mão só e ao sol. */
export const MolduraPublica = ({ cor = corPadrao, logo, empresa = '', children, icone, selo }: Props) => (
  <div className="flex min-h-dvh flex-col bg-slate-100 text-base text-slate-900">
    <header className="border-t-4 border-b border-b-slate-200 bg-white" style={{ borderTopColor: cor }}>
      <div className="mx-auto flex max-w-2xl items-center gap-3 px-4 py-2.5">
        {logo ? (
          <img src={logo} alt="" referrerPolicy="no-referrer" className="h-9 max-w-32 object-contain" />
        ) : (
          <span aria-hidden className="grid size-9 shrink-0 place-items-center rounded-md font-bold" style={naCor(cor)}>
            {icone ?? (empresa.trim().charAt(0).toUpperCase() || '•')}
          </span>
        )}
        <p className="min-w-0 truncate font-semibold">{empresa.trim() || 'Assinatura eletrônica'}</p>
      </div>
    </header>
    <main className="mx-auto flex w-full max-w-2xl flex-1 flex-col gap-4 px-3 pt-4 pb-28 sm:px-4">
      {children}
      {selo && (
        <p className="flex items-center justify-center gap-1.5 pt-2 text-center text-sm text-slate-600">
          <ShieldCheck aria-hidden size={16} className="shrink-0" />
          {empresa.trim() ? `Assinatura eletrônica de ${empresa.trim()}` : 'Assinatura eletrônica'}
        </p>
      )}
    </main>
  </div>
)
