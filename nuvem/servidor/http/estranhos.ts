import type { Readable } from 'node:stream'
import { ErroDaNuvem, recusa } from '../../comum/erros'
import { MENSAGEM_DE_UM_ESTRANHO } from '../../comum/protocolo'
import type { ContextoPublico, PelosBytes, QuemManda } from '../funcoes/funcao'
import { muitosEnvios, Partilha } from '../partilha'
import { redeDe, Tentativas } from '../tentativas'
import { receberCorpo } from './pedido'

/** Dos que só se provam depois de chegar inteiros. */
const SEM_PROVA_AO_MESMO_TEMPO = 8
/** Quem os manda é outro servidor: não há sinal fraco que explique um a conta-gotas, a ocupar a vez dos outros. */
const PRAZO_SEM_PROVA_MS = 30_000

interface PedidoDeEstranho<Prova> {
  fluxo: Readable | undefined
  corpoMaximo?: number | undefined
  quemManda?: QuemManda<Prova> | PelosBytes | undefined
  /** Nula, quando a página não a trouxe. */
  prova: Prova | null
  contexto: ContextoPublico
}

export async function conferirQuemManda<Prova>(
  quemManda: QuemManda<Prova>,
  prova: Prova,
  contexto: ContextoPublico,
): Promise<void> {
  if (!(await quemManda(prova, contexto)))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite fazer isto.')
}

/**
 * Os pedidos de quem não tem conta. O que passa de 16 kB só se recebe de quem prova que o pode mandar, e todos juntos têm
 * um teto na memória deste processo.
 */
export class Estranhos {
  readonly #erros = new Tentativas(60, 10 * 60_000, 'resource-exhausted')
  readonly #semProva = new Partilha(SEM_PROVA_AO_MESMO_TEMPO)
  readonly #memoria: Partilha

  constructor(memoria = 256 * 1_048_576) {
    this.#memoria = new Partilha(memoria)
  }

  async receber<Prova, R>(pedido: PedidoDeEstranho<Prova>, trabalho: (corpo: Buffer) => Promise<R>): Promise<R> {
    const { fluxo, quemManda, corpoMaximo = MENSAGEM_DE_UM_ESTRANHO } = pedido
    const rede = redeDe(pedido.contexto.origem)
    let largarVez = () => {}
    const maximo = async () => {
      if (quemManda === 'pelos-bytes') largarVez = this.#ocuparVez(fluxo, rede)
      else if (quemManda) await this.#conferir(quemManda, pedido)
      return corpoMaximo
    }
    try {
      return await this.#memoria.emprestar(
        () => rede,
        async guardar => trabalho(await receberCorpo(fluxo, maximo, guardar)),
      )
    } finally {
      largarVez()
    }
  }

  async #conferir<Prova>(quemManda: QuemManda<Prova>, { prova, contexto }: PedidoDeEstranho<Prova>): Promise<void> {
    if (prova === null) throw recusa('Esta página é de uma versão antiga. Abra o link de novo.')
    await this.#erros.seErrar(redeDe(contexto.origem), () => conferirQuemManda(quemManda, prova, contexto))
  }

  #ocuparVez(fluxo: Readable | undefined, rede: string): () => void {
    if (!this.#semProva.ocupar(rede, 1)) throw muitosEnvios('unavailable')
    const relogio = setTimeout(() => fluxo?.destroy(), PRAZO_SEM_PROVA_MS)
    return () => {
      clearTimeout(relogio)
      this.#semProva.largar(rede, 1)
    }
  }
}
