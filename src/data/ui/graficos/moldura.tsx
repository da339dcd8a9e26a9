import { type ReactNode, Suspense } from 'react'
import { useLarguraDoConteiner } from './useLarguraDoConteiner'

interface PropsDaMoldura {
  nome: string
  altura: number
  children: (largura: number) => ReactNode
}

/** Guarda o lugar do desenho enquanto ele é baixado, e lhe diz a largura que tem. */
export function MolduraDoGrafico({ nome, altura, children }: PropsDaMoldura) {
  const [caixa, largura] = useLarguraDoConteiner()
  return (
    <div ref={caixa} role="img" aria-label={nome} style={{ height: altura }} className="relative tabular-nums">
      <Suspense fallback={<div className="size-full animate-pulse rounded-md bg-slate-100" />}>
        {/* Fora do fluxo: com a largura antiga, o desenho não deixaria a caixa encolher. */}
        {largura > 0 && <div className="absolute inset-0">{children(largura)}</div>}
      </Suspense>
    </div>
  )
}

export const SemDados = ({ children }: { children: ReactNode }) => (
  <p className="py-6 text-center text-sm text-slate-600">{children}</p>
)

export const Legenda = ({ itens }: { itens: readonly { nome: ReactNode; cor: string }[] }) => (
  <ul className="flex flex-wrap gap-x-4 gap-y-1 text-xs text-slate-700">
    {itens.map(({ nome, cor }, i) => (
      <li key={i} className="flex items-center gap-1.5">
        <span aria-hidden className="size-2.5 shrink-0 rounded-xs" style={{ backgroundColor: cor }} />
        {nome}
      </li>
    ))}
  </ul>
)
