import { esperar, proximaTarefa } from '@nuvem/cliente/tarefas'

export interface Andamento {
  feitos: number
  total: number
}

export interface Acompanhamento {
  sinal?: AbortSignal
  aoAvancar?: (andamento: Andamento) => void
}

interface Ritmo extends Acompanhamento {
  /** Ninguém espera por esta conta: descansa mais do que trabalha, e o que outros pedem leva quase o tempo de sempre. */
  semPressa?: boolean
}

/** Na página, menos que um quadro. No servidor, menos ainda: um pedido de outra pessoa espera por várias destas. */
const FATIA_MS = typeof setImmediate === 'function' ? 4 : 12

/** Uma simulação, que não tem mais ninguém à espera, não descansa. */
export const descanso = { ms: 4 * FATIA_MS }

/** Entre dois passos curtos de um trabalho por que ninguém espera. */
export const descansar = (): Promise<void> => esperar(descanso.ms)

const ENTRE_AVISOS_MS = 250

/** Para quem redesenha uma tela grande a cada aviso: mostrar a conta custaria mais do que a fazer. */
export function espacado(avisar: (andamento: Andamento) => void): (andamento: Andamento) => void {
  let dito = Number.NEGATIVE_INFINITY
  return andamento => {
    const agora = performance.now()
    if (agora - dito < ENTRE_AVISOS_MS && andamento.feitos < andamento.total) return
    dito = agora
    avisar(andamento)
  }
}

/** Um `map` que não prende a página nem o servidor. Parado, rejeita com o motivo do sinal: meio resultado não sai daqui. */
export async function emFatias<Item, Resultado>(
  itens: readonly Item[],
  calcular: (item: Item, posicao: number) => Resultado | Promise<Resultado>,
  { sinal, aoAvancar, semPressa }: Ritmo = {},
): Promise<Resultado[]> {
  const resultados: Resultado[] = []
  const avisar = () => aoAvancar?.({ feitos: resultados.length, total: itens.length })
  avisar()
  let fimDaFatia = performance.now() + FATIA_MS
  for (const item of itens) {
    if (performance.now() >= fimDaFatia) {
      avisar()
      await (semPressa ? descansar() : proximaTarefa())
      fimDaFatia = performance.now() + FATIA_MS
    }
    sinal?.throwIfAborted()
    const resultado = calcular(item, resultados.length)
    // Esperar pelo que já está pronto, milhares de vezes, demorava mais do que muitas das contas.
    resultados.push(resultado instanceof Promise ? await resultado : resultado)
  }
  avisar()
  return resultados
}
