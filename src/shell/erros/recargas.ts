const CHAVE = 'tarvo:erros:recargas'
const ESQUECER_MS = 60 * 60_000
const ESPERA_MAXIMA_MS = 10 * 60_000

/** Cada tentativa espera o dobro da anterior: uma versão quebrada não deixa a página recarregando sem parar. */
export const tentarDeNovoEmMs = (tentativa: number, baseMs: number): number =>
  Math.max(baseMs, Math.min(baseMs * 2 ** tentativa, ESPERA_MAXIMA_MS))

export function recargasTentadas(): number {
  try {
    const [vezes, quando] = (sessionStorage.getItem(CHAVE) ?? '').split(' ').map(Number)
    return vezes && Date.now() - (quando ?? 0) < ESQUECER_MS ? vezes : 0
  } catch {
    return 0
  }
}

/** Falso quando a conta não sobreviveria à recarga: então só a pessoa recarrega. */
export function contarRecarga(): boolean {
  try {
    sessionStorage.setItem(CHAVE, `${recargasTentadas() + 1} ${Date.now()}`)
    return true
  } catch {
    return false
  }
}
