import { ErroDaNuvem } from '../../comum/erros'

/** Muito mais do que a página se lembra do número de um pedido a que ninguém respondeu. */
const LEMBRADO_POR_MS = 10 * 60_000
const MAIOR_RESPOSTA = 8_192
/** O que o mapa gasta com cada uma, fora o texto. */
const PESO_DE_CADA = 500

interface AtoFeito {
  resposta: string
  ate: number
}

const pesoDe = ({ resposta }: AtoFeito): number => 2 * resposta.length + PESO_DE_CADA

/**
 * O que se fez há pouco, e o que se respondeu. Quem não ouviu a resposta repete o pedido com o mesmo número, e ouve-a em vez
 * de o fazer outra vez.
 */
export class AtosRecentes {
  readonly #emCurso = new Map<string, Promise<string>>()
  readonly #feitos = new Map<string, AtoFeito>()
  #ocupado = 0

  constructor(private readonly memoria = 20 * 1_048_576) {}

  /**
   * `fazer` diz quando mudou alguma coisa: só isso se lembra. Uma leitura repetida quer o que é verdade agora, e o que se recusou
   * antes pode já não ter razão de ser recusado. Sem `chave`, faz sempre.
   */
  async responder(
    chave: string | null,
    fazer: (aoMudar: () => void) => Promise<string>,
    jaNinguemEspera: () => boolean = () => false,
  ): Promise<string> {
    if (!chave) return fazer(() => {})
    for (let outro = this.#emCurso.get(chave); outro; outro = this.#emCurso.get(chave)) {
      await outro.catch(() => {})
      // Quem desiste e repete sem parar deixaria uma fila de trabalhos para ninguém.
      if (jaNinguemEspera()) throw new ErroDaNuvem('cancelled', 'O pedido parou no meio.')
    }
    const feito = this.#feitos.get(chave)
    if (feito && feito.ate > Date.now()) return feito.resposta
    const trabalho = this.#fazer(chave, fazer)
    this.#emCurso.set(chave, trabalho)
    return trabalho
  }

  async #fazer(chave: string, fazer: (aoMudar: () => void) => Promise<string>): Promise<string> {
    let mudou = false
    try {
      const resposta = await fazer(() => {
        mudou = true
      })
      if (mudou && resposta.length <= MAIOR_RESPOSTA) this.#lembrar(chave, resposta)
      return resposta
    } finally {
      this.#emCurso.delete(chave)
    }
  }

  #lembrar(chave: string, resposta: string): void {
    this.#largar(chave)
    const feito = { resposta, ate: Date.now() + LEMBRADO_POR_MS }
    this.#feitos.set(chave, feito)
    this.#ocupado += pesoDe(feito)
    for (const [antiga, { ate }] of this.#feitos) {
      if (ate > Date.now() && this.#ocupado <= this.memoria) break
      this.#largar(antiga)
    }
  }

  #largar(chave: string): void {
    const feito = this.#feitos.get(chave)
    if (feito && this.#feitos.delete(chave)) this.#ocupado -= pesoDe(feito)
  }
}
