import { type SecaoDoMenu, secoesDoMenu } from '@/sessao/permissoes/registro'
import type { ItemDoMenu } from '@/sessao/permissoes/telas/definicao'

export interface ItemNoMenu extends ItemDoMenu {
  /** A seção em que aparece; vazia para o item que não achou o seu lugar. */
  secao: string
}

const PASSADAS = 20

/** Onde entra um item que mora em outro lugar; nulo enquanto o vizinho dele também espera. */
function lugarDoItem({ morava }: ItemNoMenu, postos: readonly ItemNoMenu[]) {
  const { secao, depoisDe } = morava!
  if (depoisDe === null) {
    const primeiro = postos.findIndex(p => !p.morava && p.secao === secao)
    return primeiro < 0 ? null : { indice: primeiro, secao }
  }
  const vizinho = postos.findIndex(p => p.key === depoisDe)
  return vizinho < 0 ? null : { indice: vizinho + 1, secao: postos[vizinho]!.secao }
}

export function ordenarItens(secoes: readonly Pick<SecaoDoMenu, 'id' | 'items'>[]): ItemNoMenu[] {
  const todos = secoes.flatMap(({ id, items }) => items.map(item => ({ ...item, secao: id })))
  const postos: ItemNoMenu[] = todos.filter(item => !item.morava)
  let esperando = todos.filter(item => item.morava)
  for (let passada = 0; passada < PASSADAS && esperando.length > 0; passada++)
    esperando = esperando.filter(item => {
      const lugar = lugarDoItem(item, postos)
      if (lugar) postos.splice(lugar.indice, 0, { ...item, secao: lugar.secao })
      return !lugar
    })
  return [...postos, ...esperando.map(item => ({ ...item, secao: '' }))]
}

const emOrdem = ordenarItens(secoesDoMenu)
/** O menu inteiro, numa lista só e na ordem em que aparece. */
export const ordenarMenu = (): readonly ItemNoMenu[] => emOrdem
