import type { Readable } from 'node:stream'
import { ErroDaNuvem, recusa } from '../../comum/erros'
import { MENSAGEM_DE_UM_ESTRANHO } from '../../comum/protocolo'
import type { ContextoPublico, PelosBytes, QuemManda } from '../funcoes/funcao'
import { redeDe, Tentativas } from '../tentativas'
import { receberCorpo } from './pedido'

/** Dos que só se provam depois de chegar inteiros. */
const SEM_PROVA_AO_MESMO_TEMPO = 8
/** Quem os manda é outro servidor: não há sinal fraco que explique um a conta-gotas, a ocupar a vez dos outros. */
const PRAZO_SEM_PROVA_MS = 30_000

/** O que todos os estranhos partilham. Uma rede só não passa de metade: quem a enchesse fecharia a porta a todos os outros. */
class Partilha {
  #ocupado = 0
  readonly #porRede = new Map<string, number>()

  constructor(private readonly maximo: number) {}

  ocupar(rede: string, quanto: number): boolean {
    const dela = (this.#porRede.get(rede) ?? 0) + quanto
    if (this.#ocupado + quanto > this.maximo || dela > this.maximo / 2) return false
    this.#ocupado += quanto
    this.#porRede.set(rede, dela)
    return true
  }

  largar(rede: string, quanto: number): void {
    const dela = (this.#porRede.get(rede) ?? 0) - quanto
    this.#ocupado -= quanto
    if (dela > 0) this.#porRede.set(rede, dela)
    else this.#porRede.delete(rede)
  }
}

const muitosEnvios = (codigo: ErroDaNuvem['code']) =>
  new ErroDaNuvem(codigo, 'Há muitos envios ao mesmo tempo. Tente de novo em instantes.')

interface PedidoDeEstranho<Prova> {
  fluxo: Readable | undefined
  corpoMaximo?: number | undefined
  quemManda?: QuemManda<Prova> | PelosBytes | undefined
  /** Nula, quando a página não a trouxe. */
  prova: Prova | null
  contexto: ContextoPublico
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

  /** A memória do pedido só fica livre para outro no fim do trabalho. */
  async receber<Prova, R>(pedido: PedidoDeEstranho<Prova>, trabalho: (corpo: Buffer) => Promise<R>): Promise<R> {
    const { fluxo, quemManda, corpoMaximo = MENSAGEM_DE_UM_ESTRANHO } = pedido
    const rede = redeDe(pedido.contexto.origem)
    let ocupada = 0
    let largarVez = () => {}
    const maximo = async () => {
      if (quemManda === 'pelos-bytes') largarVez = this.#ocuparVez(fluxo, rede)
      else if (quemManda) await this.#conferir(quemManda, pedido)
      return corpoMaximo
    }
    const guardar = (bytes: number) => {
      if (!this.#memoria.ocupar(rede, bytes - ocupada)) throw muitosEnvios('resource-exhausted')
      ocupada = bytes
    }
    try {
      return await trabalho(await receberCorpo(fluxo, maximo, guardar))
    } finally {
      this.#memoria.largar(rede, ocupada)
      largarVez()
    }
  }

  async #conferir<Prova>(quemManda: QuemManda<Prova>, { prova, contexto }: PedidoDeEstranho<Prova>): Promise<void> {
    if (prova === null) throw recusa('Esta página é de uma versão antiga. Abra o link de novo.')
    await this.#erros.seErrar(redeDe(contexto.origem), async () => {
      if (!(await quemManda(prova, contexto)))
        throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite fazer isto.')
    })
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
