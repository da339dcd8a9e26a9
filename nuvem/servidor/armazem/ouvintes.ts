import type { Commit } from './porta'

/** Quem ouve os commits deste processo. O erro de um não tira a notícia dos outros nem desfaz o que já foi gravado. */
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
        ouvinte(commit)
      } catch (erro) {
        console.error('[armazém] um ouvinte falhou', erro)
      }
  }
}
