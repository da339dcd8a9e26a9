/*
 * Draws the item rows as a grid of cards through ListaLonga. Each card holds two sibling controls:
 * a button that hands the whole row to aoAbrir, and a checkbox laid over its corner whose state
 * lives in marcados, outside this component. The photo part keeps a small state of its own, so a
 * broken image in one card falls back to the category icon without touching the others.
 */
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import type { useMarcados } from '@/data/ui/listas/useMarcados'
import { IconeDaCategoria } from '../itens/MiniaturaDoItem'
import { QuantidadeComUnidade, SeloDaSituacao } from '../itens/saldoNaTela'
import { rotuloDaCategoria } from '../saldos/vocabulario'
import { tomNoCartao } from './colunasDosItens'
import { caPedeAtencao, type LinhaDoItem } from './linhaDoItem'

interface Props {
  linhas: readonly LinhaDoItem[]
  marcados: ReturnType<typeof useMarcados>
  aoAbrir: (linha: LinhaDoItem) => void
}

function Foto({ item }: Pick<LinhaDoItem, 'item'>) {
  // An item with no list or an empty one gives undefined here, which leads to the category icon.
  const foto = item.fotos?.[0]
  // Holds the URL that failed, not a yes or no. If 'a.jpg' fails the icon appears, and when the
  // first photo later becomes 'b.jpg' the two differ, so the new one gets its chance.
  const [falhou, setFalhou] = useState('')
  return (
    <span className="flex aspect-4/3 w-full items-center justify-center overflow-hidden bg-slate-50 text-slate-400">
      {foto && foto !== falhou ? (
        <img src={foto} alt="" loading="lazy" onError={() => setFalhou(foto)} className="size-full object-cover" />
      ) : (
        <IconeDaCategoria categoria={item.categoria} lado={36} />
      )}
    </span>
  )
}

export const CartoesDosItens = ({ linhas, marcados, aoAbrir }: Props) => (
  <ListaLonga
    itens={linhas}
    idDe={({ item }) => item.id}
    alturaDoItem={60}
    className="grid grid-cols-2 gap-3 pb-3 sm:grid-cols-3 lg:grid-cols-4 xl:grid-cols-6"
  >
    {linha => {
      // The quantity shows disponivel while the situation badge receives saldoTotal and the
      // minimum, so the two may tell different stories on one card.
      const { item, saldoTotal, disponivel, ca } = linha
      // Marks are keyed by item.id, the same key the list uses, so they follow the item when the
      // rows are sorted or filtered.
      const { checked, aoMudar } = marcados.marca(item.id)
      // The label sits beside the button, not inside it, so ticking the box does not also open the
      // item. Only an explicit ativo of false dims the card; a missing value counts as active.
      return (
        <div
          className={juntarClasses(
            'group relative h-full overflow-hidden rounded-lg border bg-white shadow-xs',
            checked ? 'border-marca-600 bg-marca-50' : 'border-slate-200',
            item.ativo === false && 'apagado',
          )}
        >
          <button type="button" onClick={() => aoAbrir(linha)} className="flex h-full w-full flex-col text-left">
            <Foto item={item} />
            <span className="flex min-w-0 flex-1 flex-col gap-1 p-2.5">
              <span className="line-clamp-2 text-sm font-medium text-slate-900">{item.nome}</span>
              <span className="truncate text-xs text-slate-600">
                {[item.codigo, rotuloDaCategoria(item.categoria)].filter(Boolean).join(' · ')}
              </span>
              <span className="mt-auto flex flex-wrap items-center gap-1.5">
                <QuantidadeComUnidade valor={disponivel} unidade={item.unidade} tom={tomNoCartao(linha)} />
                <SeloDaSituacao curto saldo={saldoTotal} minimo={item.minimo} />
                {caPedeAtencao(linha) &&
                  (ca.situacao === 'vencido' ? (
                    <Selo tom="grave">CA vencido</Selo>
                  ) : (
                    <Selo tom="atencao">CA vencendo</Selo>
                  ))}
              </span>
            </span>
          </button>
          <label
            className={juntarClasses(
              'absolute top-1 right-1 flex size-9 items-center justify-center rounded-md bg-white/85 pointer-coarse:size-11',
              !checked && 'pointer-fine:opacity-0 pointer-fine:group-hover:opacity-100 has-focus-visible:opacity-100',
            )}
          >
            <input
              type="checkbox"
              aria-label={`Marcar ${item.nome}`}
              checked={checked}
              onChange={({ target }) => aoMudar(target.checked)}
              className="size-4 accent-marca-600"
            />
          </label>
        </div>
      )
    }}
  </ListaLonga>
)
