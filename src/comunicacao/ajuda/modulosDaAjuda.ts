/*
 * Splits articles and lessons by the parts of the menu, for the help's own pages. The menu is read
 * once, when the module loads, into a lookup from screen key to item and position. Everything else
 * goes through that lookup: the first of an item's `telas` found in the menu decides its module,
 * its group and its place in the order.
 */
import type { Artigo } from '@/data/salas/artigo'
import { itemVisivel } from '@/sessao/permissoes/decidir'
import { secoesDoMenu } from '@/sessao/permissoes/registro'
import type { PapelBase, Permissoes } from '@/sessao/tipos'
import { type ItemNoMenu, ordenarMenu } from '@/shell/casca/ordenarMenu'
import type { Aula } from './tipos'

const menu = ordenarMenu()
const porChave = new Map<string, { item: ItemNoMenu; ordem: number }>()
menu.forEach((item, ordem) => {
  // A key that is in the menu twice keeps its first place; without this check the later one would
  // win.
  if (!porChave.has(item.key)) porChave.set(item.key, { item, ordem })
})
/**
 * A section without a title still needs a name in the help, so it gets this one.
 */
const titulos = new Map(secoesDoMenu.map(({ id, title }) => [id, title ?? 'Primeiros passos']))

/** A primeira destas telas que está no menu: é o lugar do artigo ou da aula. */
const telaNoMenu = (chaves: readonly string[]) =>
  chaves.map(chave => porChave.get(chave)).find(achada => achada !== undefined)

export const tituloDoModulo = (id: string): string => titulos.get(id) ?? ''

/**
 * Gives undefined when none of the screens is in the menu, while `tituloDoModulo` gives an empty
 * text for an id it doesn't know.
 */
export const moduloDasTelas = (chaves: readonly string[]): string | undefined => {
  const tela = telaNoMenu(chaves)
  return tela && tituloDoModulo(tela.item.secao)
}

export interface ModuloDaAjuda {
  /** O da parte do menu. */
  id: string
  titulo: string
  icone: string
  artigos: readonly Artigo[]
  aulas: readonly Aula[]
}

const DA_PLATAFORMA = 'saas'

/** A ajuda repartida como o menu; o que tem mais a ler vem primeiro. */
export function modulosDaAjuda(
  role: PapelBase | null,
  permissoes: Permissoes | null,
  isSuperAdmin: boolean,
  artigos: readonly Artigo[],
  aulas: readonly Aula[],
): ModuloDaAjuda[] {
  // An item has one place only, so it never counts in two modules. One whose screens are all
  // outside the menu is in no module at all.
  const daSecao = (id: string) => (item: { telas: readonly string[] }) => telaNoMenu(item.telas)?.item.secao === id
  const tamanho = (modulo: ModuloDaAjuda) => modulo.artigos.length + modulo.aulas.length
  // A module with nothing to read stays if the person can see at least one of its menu items.
  // Articles and lessons are not filtered by permission here, only counted: 3 articles and 2
  // lessons put a module ahead of one with 4. Ties keep the menu's order because the sort is
  // stable, and it works on the new array, so `secoesDoMenu` is not reordered.
  return secoesDoMenu
    .filter(({ id }) => id !== DA_PLATAFORMA || isSuperAdmin)
    .map(({ id, icon }) => ({
      id,
      titulo: tituloDoModulo(id),
      icone: icon,
      artigos: artigos.filter(daSecao(id)),
      aulas: aulas.filter(daSecao(id)),
    }))
    .filter(
      modulo =>
        tamanho(modulo) > 0 ||
        menu.some(
          item => item.secao === modulo.id && !item.foraDoMenu && itemVisivel(item, role, permissoes, isSuperAdmin),
        ),
    )
    .sort((a, b) => tamanho(b) - tamanho(a))
}

export interface GrupoDaTela<T> {
  chave: string
  rotulo: string
  itens: T[]
}

/** O que há de cada tela, na ordem em que elas estão no menu. */
export function agruparPorTela<T extends { telas: readonly string[] }>(itens: readonly T[]): GrupoDaTela<T>[] {
  const grupos = new Map<string, GrupoDaTela<T> & { ordem: number }>()
  for (const item of itens) {
    const tela = telaNoMenu(item.telas)
    // Items with no screen in the menu all share the empty key, and so end up together in one
    // group.
    const { key: chave, rotulo } = tela?.item ?? { key: '', rotulo: 'Outras' }
    // `menu.length` is one past the last position, which puts "Outras" after all the real screens.
    const grupo = grupos.get(chave) ?? { chave, rotulo, itens: [], ordem: tela?.ordem ?? menu.length }
    grupo.itens.push(item)
    grupos.set(chave, grupo)
  }
  // `ordem` serves only the sorting and is taken out before the groups are handed over.
  return [...grupos.values()].sort((a, b) => a.ordem - b.ordem).map(({ ordem: _ordem, ...grupo }) => grupo)
}

export const ehAdminDaAjuda = (role: string | null, isSuperAdmin: boolean): boolean => isSuperAdmin || role === 'Admin'
