/*
 * Shared pieces of the vacation lists: the address of a person's vacation tab, a titled section
 * that reveals its items in steps, and the row drawn inside it. The section knows nothing about
 * its items and leaves each one to the children function, which normally returns the row.
 */
import { TriangleAlert } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'

/**
 * The id is encoded so that characters such as & or # in it cannot cut the query short or add
 * parameters.
 */
export const enderecoDasFerias = (funcionarioId: string): string =>
  `/app/funcionarios?ficha=${encodeURIComponent(funcionarioId)}&aba=ferias`

interface PropsDaSecao<T> {
  titulo: string
  alerta?: boolean
  acoes?: ReactNode
  itens: readonly T[]
  vazia: string
  /**
   * Passed straight to map, so the element it returns must carry its own key.
   */
  children: (item: T) => ReactNode
}

const POR_VEZ = 30

export function SecaoDaListaDeFerias<T>({ titulo, alerta, acoes, itens, vazia, children }: PropsDaSecao<T>) {
  // Counts how many items may show, not how many exist. With 70 items it shows 30, then 60, then
  // all, and the button reads 40, then 10, then goes away. The count lasts while the section stays
  // mounted, even if itens changes.
  const [aVista, setAVista] = useState(POR_VEZ)
  return (
    <section aria-label={titulo} className={juntarClasses('cartao min-w-0', alerta && 'border-red-300')}>
      <CartaoTitulo acoes={acoes}>
        {alerta && <TriangleAlert aria-hidden size={15} className="mr-1.5 inline align-[-2px] text-red-600" />}
        {titulo}
      </CartaoTitulo>
      {itens.length ? (
        <ul className="divide-y divide-slate-100">{itens.slice(0, aVista).map(children)}</ul>
      ) : (
        <p className="py-2 text-sm text-slate-600">{vazia}</p>
      )}
      {itens.length > aVista && (
        <Botao variante="fantasma" onClick={() => setAVista(aVista + POR_VEZ)}>
          Mostrar mais ({itens.length - aVista})
        </Botao>
      )}
    </section>
  )
}

interface PropsDaLinha {
  funcionarioId: string
  nome: string
  detalhe?: string
  texto: ReactNode
  chip?: string
  acoes?: ReactNode
  marcada?: boolean
  /**
   * Its presence, not the value of marcada, is what makes the checkbox appear; a missing marcada
   * then shows as unchecked.
   */
  aoMarcar?: () => void
}

export const LinhaDaListaDeFerias = ({
  funcionarioId,
  nome,
  detalhe,
  texto,
  chip,
  acoes,
  marcada,
  aoMarcar,
}: PropsDaLinha) => (
  <li className="flex flex-wrap items-center gap-x-4 gap-y-1.5 py-2.5 text-sm">
    <div className="flex min-w-0 flex-1 basis-60 items-center gap-3">
      {aoMarcar && <CaixaDaLinha rotulo={`Marcar ${nome} para o lote`} checked={!!marcada} aoMudar={aoMarcar} />}
      <div className="min-w-0">
        <p className="flex flex-wrap items-center gap-x-2 font-medium text-slate-900">
          {nome}
          {chip && <Selo tom={chip === 'Paga' ? 'ok' : 'info'}>{chip}</Selo>}
        </p>
        {detalhe && <p className="truncate text-xs text-slate-600">{detalhe}</p>}
      </div>
    </div>
    <p className="min-w-0 flex-1 basis-72 text-slate-700 tabular-nums">{texto}</p>
    <div className="flex items-center gap-3 sm:w-52 sm:justify-end">
      {acoes}
      <LinkDeRota to={enderecoDasFerias(funcionarioId)}>Abrir a ficha</LinkDeRota>
    </div>
  </li>
)
