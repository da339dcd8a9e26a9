const ENTRE_AVISOS_MS = 10_000

/** O que falha a todos os pedidos ao mesmo tempo diz-se uma vez no registro, e de novo enquanto durar. */
export function avisoEspacado(): (frase: string) => void {
  let avisadoEm = 0
  return frase => {
    if (Date.now() - avisadoEm <= ENTRE_AVISOS_MS) return
    avisadoEm = Date.now()
    console.error(frase)
  }
}
