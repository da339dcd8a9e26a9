/** De cada grupo, na ordem, vai à barra a primeira que a pessoa tem. */
const PREFERIDAS: readonly (readonly string[])[] = [
  ['ponto-celular'],
  ['minha-ronda', 'minha-rota', 'minha-escolta', 'tarefas'],
  ['mensagens'],
  ['minha-escala'],
]

interface AbasDaBarra<Item> {
  /** Na ordem em que vieram. */
  naBarra: Item[]
  /** As outras ficam atrás de uma aba "Mais". */
  temMais: boolean
}

export function abasDaBarra<Item extends { key: string }>(itens: readonly Item[], maximo = 5): AbasDaBarra<Item> {
  if (itens.length <= maximo) return { naBarra: [...itens], temMais: false }
  const daChave = (key: string) => itens.find(item => item.key === key)
  const preferidas = PREFERIDAS.map(grupo => grupo.map(daChave).find(item => item !== undefined))
  const emOrdem = [daChave('campo'), ...preferidas, ...itens].filter(item => item !== undefined)
  const escolhidas = new Set([...new Set(emOrdem)].slice(0, maximo - 1))
  return { naBarra: itens.filter(item => escolhidas.has(item)), temMais: true }
}
