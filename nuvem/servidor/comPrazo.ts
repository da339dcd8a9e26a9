/** Passado o prazo, deixa de esperar e falha; o trabalho em si não há como interromper. */
export function comPrazo<R>(trabalho: Promise<R>, prazoMs: number, quem: string): Promise<R> {
  let relogio: NodeJS.Timeout
  const prazo = new Promise<never>((_, falhar) => {
    relogio = setTimeout(() => falhar(new Error(`${quem} não terminou no prazo.`)), prazoMs).unref()
  })
  return Promise.race([trabalho, prazo]).finally(() => clearTimeout(relogio))
}
