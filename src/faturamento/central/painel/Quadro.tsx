/*
 * Gives the panel's blocks one look: a card with a title, an optional supporting note and its
 * content stacked in a column.
 */
import type { ReactNode } from 'react'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'

export const Quadro = ({ titulo, apoio, children }: { titulo: string; apoio?: ReactNode; children: ReactNode }) => (
  <Cartao className="min-w-0">
    <CabecalhoDoCartao apoio={apoio}>{titulo}</CabecalhoDoCartao>
    <div className="flex flex-col gap-3">{children}</div>
  </Cartao>
)
