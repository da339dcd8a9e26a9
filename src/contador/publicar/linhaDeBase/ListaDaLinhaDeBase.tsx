/*
 * One titled card of the baseline, listing items with their value, their origin and, when pode is
 * true, a button to check them. It keeps no state: the parent decides which items belong here and
 * receives the clicked one through editar. The seal follows the justification: an item that has
 * one appears as a decision, and one without it as inherited.
 */
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { SeloDaOrigem } from '../../pecas/SeloDaOrigem'
import type { ItemDoLote } from '../../valores/tipos'
import { faltaEscolher, type Nomes, valorDoItem } from '../textosDoItem'

interface Props {
  titulo: string
  ajuda: string
  vazio: string
  itens: readonly ItemDoLote[]
  nomes: Nomes
  /**
   * When false the rows lose their button and the list is for reading only.
   */
  pode: boolean
  editar: (item: ItemDoLote) => void
}

/**
 * With no items the empty text appears and the list element, having no children, is hidden by its
 * own class, so its negative margin does not affect the card. The scope is written out only for
 * contract items; the others show just the name of the key.
 */
export const ListaDaLinhaDeBase = ({ titulo, ajuda, vazio, itens, nomes, pode, editar }: Props) => (
  <Cartao>
    <CabecalhoDoCartao apoio={ajuda}>{titulo}</CabecalhoDoCartao>
    {itens.length === 0 && <p className="text-sm text-slate-600">{vazio}</p>}
    <ul className="-my-2 divide-y divide-slate-100 text-sm empty:hidden">
      {itens.map(item => (
        <li key={item.id} className="flex flex-wrap items-center gap-x-4 gap-y-1 py-2">
          <span className="min-w-0 flex-1 basis-64 text-slate-700">
            {nomes.chave(item.chave)}
            {item.escopo.tipo === 'contrato' && ` · ${nomes.escopo(item.escopo)}`}
          </span>
          <span className={faltaEscolher(item) ? 'font-medium text-amber-700' : 'font-medium text-slate-900'}>
            {valorDoItem(item)}
          </span>
          <span className="sm:w-56">
            <SeloDaOrigem tipo={item.justificativa ? 'decisao' : 'herdado'} />
          </span>
          {pode && (
            <Botao
              variante="escritorio"
              aria-label={`Conferir ${nomes.chave(item.chave)}`}
              onClick={() => editar(item)}
            >
              Conferir
            </Botao>
          )}
        </li>
      ))}
    </ul>
  </Cartao>
)
