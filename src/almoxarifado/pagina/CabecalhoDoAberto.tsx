import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'

interface Props {
  /** O nome da lista de onde se veio. */
  lista: string
  aoVoltar: () => void
  titulo: ReactNode
  apoio?: ReactNode
  children?: ReactNode
}

/** O alto do que tomou o lugar da lista: a volta, o nome e o que se pode fazer com ele. */
export const CabecalhoDoAberto = ({ lista, aoVoltar, titulo, apoio, children }: Props) => (
  <div className="flex flex-wrap items-center gap-2">
    <Botao
      variante="fantasma"
      icone={<ArrowLeft aria-hidden size={16} />}
      onClick={aoVoltar}
      className="-ml-2 px-2! max-sm:-mb-2"
    >
      {lista}
    </Botao>
    <div className="min-w-0 flex-1 max-sm:basis-full">
      <h2 className="flex flex-wrap items-center gap-2 text-base font-semibold text-slate-900">{titulo}</h2>
      {apoio && <p className="text-sm text-slate-600">{apoio}</p>}
    </div>
    {children}
  </div>
)
