const CHAVE = 'portal:compartilhado'

/** A pessoa disse, ao entrar, que o aparelho é de mais gente. */
export function dispositivoCompartilhado(): boolean {
  try {
    return sessionStorage.getItem(CHAVE) === '1'
  } catch {
    return false
  }
}

export function guardarDispositivoCompartilhado(compartilhado: boolean): void {
  try {
    if (compartilhado) sessionStorage.setItem(CHAVE, '1')
    else sessionStorage.removeItem(CHAVE)
  } catch {
    // Navegador que proíbe guardar: entra-se do mesmo jeito.
  }
}
