import { itemVisivel } from '@/sessao/permissoes/decidir'
import { ehContaDoPosto } from '@/sessao/permissoes/perfil'
import { secoesDoMenu } from '@/sessao/permissoes/registro'
import type { PerfilDeUsuario, Permissoes } from '@/sessao/tipos'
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

const DA_PESSOA = new Set(
  ordenarMenu()
    .filter(({ daPessoa }) => daPessoa)
    .map(({ key }) => key),
)

/** O telefone do posto é de todos: ali não se lista a tela que só teria o que mostrar a quem tem ficha. */
export const listaPara = (perfil: PerfilDeUsuario | null, key: string): boolean =>
  !(DA_PESSOA.has(key) && ehContaDoPosto(perfil))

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
