export const LIMITE_DO_NOME_DA_PASTA = 60
const NIVEIS = 4

/** O caminho como se guarda; "" é nenhuma pasta, e nulo, um caminho que não serve. */
export function normalizarPasta(texto: unknown): string | null {
  const niveis = String(texto ?? '')
    .split('/')
    .map(nivel => nivel.trim().replace(/\s+/g, ' '))
    .filter(Boolean)
  const serve =
    niveis.length <= NIVEIS && niveis.every(nivel => nivel.length <= LIMITE_DO_NOME_DA_PASTA && !/[\\<>]/.test(nivel))
  return serve ? niveis.join('/') : null
}
