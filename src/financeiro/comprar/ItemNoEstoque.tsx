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
  const { data } = useCollection('almox_itens')
  return useMemo(
    () => data.filter(({ ativo }) => ativo !== false).sort((a, b) => compararTexto(a.nome, b.nome)),
    [data],
  )
}

const tamanhosDe = (item: ItemDoAlmoxarifado | undefined): string[] => item?.grade?.filter(Boolean) ?? []

export const faltaOTamanho = (
  { almoxItemId, almoxTamanho }: NoEstoque,
  itens: readonly ItemDoAlmoxarifado[],
): boolean => !almoxTamanho && tamanhosDe(itens.find(({ id }) => id === almoxItemId)).length > 0

interface Props {
  valor: NoEstoque
  itens: readonly ItemDoAlmoxarifado[]
  erro?: string | false | null
  aoMudar: (mudanca: NoEstoque, item: ItemDoAlmoxarifado | undefined) => void
}

/** Em que item do almoxarifado a entrega entra, e em que tamanho. */
export function ItemNoEstoque({ valor, itens, erro, aoMudar }: Props) {
  const item = itens.find(({ id }) => id === valor.almoxItemId)
  const tamanhos = tamanhosDe(item)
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
      {item && tamanhos.length > 0 && (
        <CampoForm label="Tamanho" required error={erro}>
          <Selecao
            value={valor.almoxTamanho ?? ''}
            aoEscolher={almoxTamanho => aoMudar({ almoxItemId: item.id, almoxTamanho }, item)}
            vazio="Escolha"
            opcoes={tamanhos}
          />
        </CampoForm>
      )}
    </>
  )
}
