/** O que o navegador não quis guardar (janela privada, telefone cheio) vale até fechar a página. */
const naMemoria = new Map<string, string>()

export function lerDoAparelho(chave: string): string | null {
  try {
    return naMemoria.get(chave) ?? localStorage.getItem(chave)
  } catch {
    return null
  }
}

export function guardarNoAparelho(chave: string, valor: string | null): void {
  naMemoria.delete(chave)
  try {
    if (valor === null) localStorage.removeItem(chave)
    else localStorage.setItem(chave, valor)
  } catch {
    if (valor !== null) naMemoria.set(chave, valor)
  }
}
