import { comAlguemAEsperar } from '../ninguemEspera'
import type { Commit } from './porta'

/**
 * Quem ouve os commits deste processo. O erro de um não tira a notícia dos outros nem desfaz o que já foi gravado; e o que
 * ele faz com a notícia é para quem tem a página aberta, tenha gravado quem gravou.
 */
export class Ouvintes {
  readonly #todos = new Set<(commit: Commit) => void>()

  somar(ouvinte: (commit: Commit) => void): () => void {
    const proprio = (commit: Commit) => ouvinte(commit)
    this.#todos.add(proprio)
    return () => this.#todos.delete(proprio)
  }

  entregar(commit: Commit): void {
    for (const ouvinte of this.#todos)
      try {
        comAlguemAEsperar(() => ouvinte(commit))
      } catch (erro) {
        console.error('[armazém] um ouvinte falhou', erro)
      }
  }
}
