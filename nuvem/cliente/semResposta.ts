import { novoId } from '../comum/caminhos'
import { ErroDaNuvem } from '../comum/erros'

/** Quem pede o mesmo mais tarde já não está a tentar outra vez. */
const TENTA_POR_MS = 5 * 60_000

interface SemResposta {
  numero: string
  ate: number
}

/** De cada página, as chamadas a que ninguém respondeu: o servidor pode tê-las atendido. */
let semResposta = new WeakMap<object, Map<string, SemResposta>>()

/** O servidor pode ter feito o que se pediu: só o mesmo pedido, sem mudar nada, o diz. */
export const ninguemRespondeu = (erro: unknown): boolean =>
  erro instanceof ErroDaNuvem && (erro.code === 'unavailable' || erro.code === 'deadline-exceeded')

function daPagina(pagina: object): Map<string, SemResposta> {
  const dela = semResposta.get(pagina) ?? new Map<string, SemResposta>()
  semResposta.set(pagina, dela)
  for (const [pedido, { ate }] of dela) if (ate <= Date.now()) dela.delete(pedido)
  return dela
}

/** Faz a chamada com um número novo, ou com o que já levou, se ninguém respondeu ao mesmo `pedido`. */
export async function comNumero<R>(pagina: object, pedido: string, fazer: (numero: string) => Promise<R>): Promise<R> {
  const numero = daPagina(pagina).get(pedido)?.numero ?? novoId()
  try {
    const resposta = await fazer(numero)
    daPagina(pagina).delete(pedido)
    return resposta
  } catch (erro) {
    // Uma recusa não o esquece: pode ser da sessão que acabou, ou de pedidos a mais, e da primeira vez continua a não se saber.
    if (ninguemRespondeu(erro)) daPagina(pagina).set(pedido, { numero, ate: Date.now() + TENTA_POR_MS })
    throw erro
  }
}

/** A pessoa fez outra coisa, que pode ter desfeito a primeira: se pedir o mesmo agora, é para se fazer de novo. */
export const esquecerSemResposta = (): void => {
  semResposta = new WeakMap()
}
