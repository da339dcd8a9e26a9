import type { FaseDoRoteiro } from './tipos'

const comInicialMinuscula = (texto: string) => texto.charAt(0).toLowerCase() + texto.slice(1)

/** O que o cliente precisa mandar, cada coisa uma vez, no primeiro momento em que serve. */
export function itensDoQuePedir(fases: readonly FaseDoRoteiro[]): { titulo: string; itens: string[] }[] {
  const pedidos = new Set<string>()
  return fases
    .map(({ titulo, etapas }) => ({
      titulo,
      itens: etapas.flatMap(({ pedir = [], quando }) =>
        pedir.flatMap(item => {
          if (pedidos.has(item)) return []
          pedidos.add(item)
          return quando ? `${item} — ${comInicialMinuscula(quando)}` : item
        }),
      ),
    }))
    .filter(({ itens }) => itens.length > 0)
}
