import { isMainThread, parentPort } from 'node:worker_threads'
import { ErroDaNuvem, type ErroEmTransito, paraTransito } from '../../comum/erros'
import { estaAParte, fazerAParte, vigiarLinha } from './aParte'
import { executorDe, type PedidoDeTrabalho, type TrabalhosDasSalas } from './trabalho'

/** O que uma linha diz a quem lhe deu o trabalho. */
export type AvisoDaLinha =
  { andou: number } | { parte: unknown } | { saida: unknown } | { recusa: ErroEmTransito } | { defeito: Error }

/** A resposta a cada parte: a seguinte já pode vir. */
export const PARTE_TRATADA = 'parte tratada'

const ENTRE_ANDAMENTOS_MS = 100

/** O corpo de uma linha de trabalho: faz um de cada vez, à medida que chegam. */
export function atenderTrabalhos(trabalhos: TrabalhosDasSalas): void {
  if (isMainThread) {
    vigiarLinha()
    return
  }
  const porta = parentPort!
  const executar = executorDe(trabalhos, estaAParte ? undefined : fazerAParte)
  const avisar = (aviso: AvisoDaLinha) => porta.postMessage(aviso)
  let aoTratar = () => {}

  const atender = async (pedido: PedidoDeTrabalho): Promise<void> => {
    let anterior = Promise.resolve()
    let dito = 0
    try {
      const saida = await executar(pedido, {
        andar(feito) {
          const agora = performance.now()
          if (agora - dito < ENTRE_ANDAMENTOS_MS) return
          dito = agora
          avisar({ andou: feito })
        },
        async entregar(parte) {
          await anterior
          anterior = new Promise(tratada => {
            aoTratar = tratada
          })
          avisar({ parte })
        },
      })
      await anterior
      avisar({ saida })
    } catch (erro) {
      // Enquanto a última parte não está tratada, a linha ainda é deste trabalho.
      await anterior
      if (erro instanceof ErroDaNuvem) avisar({ recusa: paraTransito(erro) })
      else avisar({ defeito: erro instanceof Error ? erro : new Error(String(erro)) })
    }
  }
  porta.on('message', (dito: PedidoDeTrabalho | typeof PARTE_TRATADA) =>
    dito === PARTE_TRATADA ? aoTratar() : void atender(dito),
  )
}
