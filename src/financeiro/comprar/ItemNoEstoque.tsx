/*
 * Ties a purchase item to a warehouse item and, where that item has sizes, to one of them. The
 * fields hold no state: each choice goes up through aoMudar and comes back as valor. The size
 * check is exported apart from the fields so that a form can validate with the same list of sizes
 * the user picks from.
 */
import { useMemo } from 'react'
import type { ItemDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao, SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import type { ItemDaCompra } from './tipos'

type NoEstoque = Pick<ItemDaCompra, 'almoxItemId' | 'almoxTamanho'>

/** Os itens em uso do almoxarifado, por nome. */
export function useItensDoEstoque(): ItemDoAlmoxarifado[] {
  // An item without the ativo field counts as in use; just an explicit false removes it. The
  // filter builds a new array, so the sort doesn't reorder the shared collection data.
  const { data } = useCollection('almox_itens')
  return useMemo(
    () => data.filter(({ ativo }) => ativo !== false).sort((a, b) => compararTexto(a.nome, b.nome)),
    [data],
  )
}

/**
 * Blank sizes are dropped, so an item whose grade holds nothing but blanks behaves like one
 * without sizes.
 */
const tamanhosDe = (item: ItemDoAlmoxarifado | undefined): string[] => item?.grade?.filter(Boolean) ?? []

/**
 * With sizes P and M, a missing size or "G" gives true and "M" gives false. An item absent from
 * itens gives false, which is also the result while the list is still empty.
 */
export const faltaOTamanho = (
  { almoxItemId, almoxTamanho = '' }: NoEstoque,
  itens: readonly ItemDoAlmoxarifado[],
): boolean => {
  const tamanhos = tamanhosDe(itens.find(({ id }) => id === almoxItemId))
  return tamanhos.length > 0 && !tamanhos.includes(almoxTamanho)
}

interface PropsDoTamanho {
  rotulo?: string
  item: ItemDoAlmoxarifado | undefined
  valor: string | undefined
  erro?: string | false | null
  aoEscolher: (tamanho: string) => void
}

/** Nada, se o item não tem tamanhos. */
export function TamanhoNoEstoque({ rotulo = 'Tamanho', item, valor = '', erro, aoEscolher }: PropsDoTamanho) {
  const tamanhos = tamanhosDe(item)
  if (!tamanhos.length) return null
  return (
    <CampoForm label={rotulo} required error={erro}>
      <Selecao value={valor} aoEscolher={aoEscolher} vazio="Escolha" opcoes={tamanhos} />
    </CampoForm>
  )
}

interface Props {
  valor: NoEstoque
  itens: readonly ItemDoAlmoxarifado[]
  erro?: string | false | null
  aoMudar: (mudanca: NoEstoque, item: ItemDoAlmoxarifado | undefined) => void
}

/** Em que item do almoxarifado a entrega entra, e em que tamanho. */
export function ItemNoEstoque({ valor, itens, erro, aoMudar }: Props) {
  const item = itens.find(({ id }) => id === valor.almoxItemId)
  // Sizes belong to an item, so changing the item clears the size. The empty option arrives as ''
  // and is stored as undefined, meaning the delivery doesn't enter stock.
  const escolher = (id: string) =>
    aoMudar(
      { almoxItemId: id || undefined, almoxTamanho: undefined },
      itens.find(um => um.id === id),
    )
  return (
    <>
      <CampoForm label="Entra no almoxarifado como" className="col-span-full sm:col-span-2">
        <SelecaoComBusca
          value={valor.almoxItemId ?? ''}
          aoEscolher={escolher}
          vazio="Não entra no estoque"
          opcoes={itens}
        />
      </CampoForm>
      <TamanhoNoEstoque
        item={item}
        valor={valor.almoxTamanho}
        erro={erro}
        aoEscolher={almoxTamanho => aoMudar({ almoxItemId: valor.almoxItemId, almoxTamanho }, item)}
      />
    </>
  )
}
