/** Sem armazenamento (janela privada), o que se guardou vale até fechar a página. */
const naMemoria = new Map<string, string>()

export function lerDoAparelho(chave: string): string | null {
  try {
    return localStorage.getItem(chave)
  } catch {
    return naMemoria.get(chave) ?? null
  }
}

export function guardarNoAparelho(chave: string, valor: string | null): void {
  try {
    if (valor === null) localStorage.removeItem(chave)
    else localStorage.setItem(chave, valor)
  } catch {
    if (valor === null) naMemoria.delete(chave)
    else naMemoria.set(chave, valor)
  }
}
