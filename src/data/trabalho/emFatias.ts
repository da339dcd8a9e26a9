export interface Andamento {
  feitos: number
  total: number
}

export interface Acompanhamento {
  sinal?: AbortSignal
  aoAvancar?: (andamento: Andamento) => void
}

/** Menos que um quadro: a tela responde, e o servidor atende os outros. */
const FATIA_MS = 12

// Por mensagem, e não por relógio: numa aba escondida o navegador só acorda os relógios uma vez por segundo.
const darAVez = () =>
  new Promise<void>(seguir => {
    if (typeof setImmediate === 'function') return void setImmediate(seguir)
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      seguir()
    }
    port2.postMessage(null)
  })

/** Um `map` que não prende a página nem o servidor. Parado, rejeita com o motivo do sinal: meio resultado não sai daqui. */
export async function emFatias<Item, Resultado>(
  itens: readonly Item[],
  calcular: (item: Item, posicao: number) => Resultado | Promise<Resultado>,
  { sinal, aoAvancar }: Acompanhamento = {},
): Promise<Resultado[]> {
  const resultados: Resultado[] = []
  const avisar = () => aoAvancar?.({ feitos: resultados.length, total: itens.length })
  avisar()
  let fimDaFatia = performance.now() + FATIA_MS
  for (const item of itens) {
    if (performance.now() >= fimDaFatia) {
      avisar()
      await darAVez()
      fimDaFatia = performance.now() + FATIA_MS
    }
    sinal?.throwIfAborted()
    resultados.push(await calcular(item, resultados.length))
  }
  avisar()
  return resultados
}
