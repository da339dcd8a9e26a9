import type { ReactNode } from 'react'
import { Cartao } from '@/data/ui/pagina/Cartao'

/** Cada passo da entrada é um cartão no meio da página. */
export const Portao = ({ titulo, children }: { titulo?: string; children: ReactNode }) => (
  <main className="mx-auto w-full max-w-lg px-4 py-8 sm:py-14">
    <Cartao className="flex flex-col gap-4 text-sm text-slate-700 sm:p-6">
      {titulo && <h2 className="text-lg font-semibold tracking-tight text-slate-900">{titulo}</h2>}
      {children}
    </Cartao>
  </main>
)
