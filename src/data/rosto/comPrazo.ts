/** Falha com a frase dada se o trabalho não acabar a tempo. O trabalho não para: só deixa de ser esperado. */
export function comPrazo<T>(trabalho: Promise<T>, ms: number, frase: string): Promise<T> {
  let relogio: ReturnType<typeof setTimeout>
  const demorou = new Promise<never>((_, falhar) => {
    relogio = setTimeout(() => falhar(new Error(frase)), ms)
  })
  return Promise.race([trabalho, demorou]).finally(() => clearTimeout(relogio))
}
