/** Sem acentos nem maiúsculas, para comparar o que se digita com o que está escrito. */
export const normalizarBusca = (texto: string): string =>
  texto
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .trim()

/** Dos dois já normalizados: 0 começa igual, 1 uma palavra começa igual, 2 contém; nulo não serve. */
export function pesoDaBusca(texto: string, busca: string): 0 | 1 | 2 | null {
  if (texto.startsWith(busca)) return 0
  if (texto.split(/[\s.@-]+/).some(palavra => palavra.startsWith(busca))) return 1
  return texto.includes(busca) ? 2 : null
}
