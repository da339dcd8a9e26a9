import { ErroDaNuvem } from '../../comum/erros'

/** Quem está sem rede insiste de minuto a minuto, com o mesmo número, até ela voltar. */
const LEMBRADO_POR_MS = 60 * 60_000
/** O que o mapa gasta com cada uma, fora o texto. */
const PESO_DE_CADA = 500

interface Feito {
  resposta: string
  mudou: boolean
}

interface AtoLembrado {
  resposta: string
  ate: number
  /** Se quem o pediu, depois de o fazer, ainda tinha a porta aberta. */
  abria: boolean
}

type Porta = () => Promise<unknown>

const estaAberta = (porta: Porta): Promise<boolean> =>
  porta().then(
    () => true,
    () => false,
  )

const pesoDe = ({ resposta }: AtoLembrado): number => 2 * resposta.length + PESO_DE_CADA

/**
 * O que se fez há pouco, e o que se respondeu. Quem não ouviu a resposta repete o pedido com o mesmo número, e ouve-a em vez
 * de o fazer outra vez.
 */
export class AtosRecentes {
  readonly #emCurso = new Map<string, Promise<Feito>>()
  readonly #lembrados = new Map<string, AtoLembrado>()
  #ocupado = 0

  constructor(
    private readonly memoria = 20 * 1_048_576,
    private readonly maiorResposta = 8_192,
  ) {}

  /** Se há pouco se fez um ato cuja chave começa assim. */
  lembra(comeco: string): boolean {
    for (const [chave, { ate }] of this.#lembrados) if (chave.startsWith(comeco) && ate > Date.now()) return true
    return false
  }

  /**
   * `fazer` diz quando mudou alguma coisa: só isso se lembra. Uma leitura repetida quer o que é verdade agora, e o que se recusou
   * antes pode já não ter razão de ser recusado. Sem `chave`, faz sempre. `porta` lança a quem já não pode pedir nada.
   */
  async responder(
    chave: string | null,
    fazer: (aoMudar: () => void) => Promise<string>,
    jaNinguemEspera: () => boolean = () => false,
    porta?: Porta,
  ): Promise<string> {
    if (!chave) return fazer(() => {})
    for (let outro = this.#emCurso.get(chave); outro; outro = this.#emCurso.get(chave)) {
      const feito = await outro.catch(() => null)
      if (feito?.mudou) return feito.resposta
      // Quem desiste e repete sem parar deixaria uma fila de trabalhos para ninguém.
      if (jaNinguemEspera()) throw new ErroDaNuvem('cancelled', 'O pedido parou no meio.')
    }
    const lembrado = this.#lembrados.get(chave)
    if (lembrado && lembrado.ate > Date.now()) {
      if (lembrado.abria) await porta?.()
      return lembrado.resposta
    }
    const trabalho = this.#fazer(chave, fazer, porta)
    this.#emCurso.set(chave, trabalho)
    return (await trabalho).resposta
  }

  async #fazer(chave: string, fazer: (aoMudar: () => void) => Promise<string>, porta?: Porta): Promise<Feito> {
    let mudou = false
    try {
      // A quem nunca a abriu não se sabe, depois, se ela se fechou: cada pedido seu faz-se de novo, e a função confere-o.
      const entrou = !porta || (await estaAberta(porta))
      const resposta = await fazer(() => {
        mudou = true
      })
      if (entrou && mudou && resposta.length <= this.maiorResposta) {
        // O link que serve uma vez fecha-se com o próprio ato; o que outro fecha depois já não deixa ouvir nada.
        const abria = !!porta && (await estaAberta(porta))
        this.#lembrar(chave, { resposta, abria, ate: Date.now() + LEMBRADO_POR_MS })
      }
      return { resposta, mudou }
    } finally {
      this.#emCurso.delete(chave)
    }
  }

  #lembrar(chave: string, lembrado: AtoLembrado): void {
    this.#largar(chave)
    this.#lembrados.set(chave, lembrado)
    this.#ocupado += pesoDe(lembrado)
    for (const [antiga, { ate }] of this.#lembrados) {
      if (ate > Date.now() && this.#ocupado <= this.memoria) break
      this.#largar(antiga)
    }
  }

  #largar(chave: string): void {
    const lembrado = this.#lembrados.get(chave)
    if (lembrado && this.#lembrados.delete(chave)) this.#ocupado -= pesoDe(lembrado)
  }
}
