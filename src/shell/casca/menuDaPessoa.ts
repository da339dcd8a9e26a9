import { itemVisivel } from '@/sessao/permissoes/decidir'
import { secoesDoMenu } from '@/sessao/permissoes/registro'
import type { Permissoes } from '@/sessao/tipos'
import { type ItemNoMenu, ordenarMenu } from './ordenarMenu'

export interface QuemVeOMenu {
  role: string | null
  permissoes: Permissoes | null
  isSuperAdmin: boolean
}

export interface GrupoDoMenu {
  id: string
  titulo: string
  icone: string
  itens: ItemNoMenu[]
}

export const itensDaPessoa = ({ role, permissoes, isSuperAdmin }: QuemVeOMenu): ItemNoMenu[] =>
  ordenarMenu().filter(item => !item.foraDoMenu && itemVisivel(item, role, permissoes, isSuperAdmin))

const secaoPorId = new Map(secoesDoMenu.map(secao => [secao.id, secao]))

/** Os itens seguidos da mesma seção, debaixo do título dela. */
export function agruparPorSecao(itens: readonly ItemNoMenu[]): GrupoDoMenu[] {
  const grupos: GrupoDoMenu[] = []
  for (const item of itens) {
    const ultimo = grupos.at(-1)
    if (ultimo?.id === item.secao) {
      ultimo.itens.push(item)
      continue
    }
    const { title = '', icon = '' } = secaoPorId.get(item.secao) ?? {}
    grupos.push({ id: item.secao, titulo: title, icone: icon, itens: [item] })
  }
  return grupos
}
