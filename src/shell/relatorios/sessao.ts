/** Cada relatório tem a sua entrada: a de um não abre o outro. */
const chaveDaPagina = (): string => `tarvo-relatorio-sessao:${globalThis.location?.pathname ?? ''}`

export function lerSessaoDoRelatorio(): string {
  try {
    return localStorage.getItem(chaveDaPagina()) ?? ''
  } catch {
    return ''
  }
}

export function guardarSessaoDoRelatorio(sessao: string): void {
  try {
    localStorage.setItem(chaveDaPagina(), sessao)
  } catch {
    // Sem onde guardar, a entrada vale enquanto a página estiver aberta.
  }
}

export function apagarSessaoDoRelatorio(): void {
  try {
    localStorage.removeItem(chaveDaPagina())
  } catch {
    // Um navegador que não guarda também não tem o que apagar.
  }
}
