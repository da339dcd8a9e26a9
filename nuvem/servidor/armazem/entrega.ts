import type { Ouvintes } from './ouvintes'
import type { Commit } from './porta'

/**
 * Leva a este processo os commits de todos, cada um uma vez e na ordem da sequência do seu ambiente. As sequências não
 * têm buracos: se falta uma, ela está no diário, escrita por outro processo.
 */
export class Entrega {
  /** Até onde cada ambiente já foi entregue. */
  readonly #feitas = new Map<string, number>()
  readonly #emCurso = new Map<string, Promise<void>>()
  /** Os commits deste processo, que não precisam de voltar do banco. */
  readonly #proprios = new Map<string, Commit>()

  constructor(
    private readonly ouvintes: Ouvintes,
    private readonly lerDiario: (ambiente: string, depoisDe: number) => Promise<Commit[]>,
  ) {}

  comecarEm(ambiente: string, seq: number): void {
    this.#feitas.set(ambiente, seq)
  }

  feitaAte = (ambiente: string): number => this.#feitas.get(ambiente) ?? 0

  /** Volta quando os ouvintes já têm tudo até às sequências de uma gravação deste processo. */
  async entregar(seqs: Record<string, number>, commits: Commit[]): Promise<void> {
    const nomes = commits.map(c => `${c.seq} ${c.ambiente}`)
    for (const [i, nome] of nomes.entries()) this.#proprios.set(nome, commits[i]!)
    try {
      for (const [ambiente, seq] of Object.entries(seqs)) await this.alcancar(ambiente, seq)
    } finally {
      for (const nome of nomes) this.#proprios.delete(nome)
    }
  }

  async alcancar(ambiente: string, seq: number): Promise<void> {
    while (this.feitaAte(ambiente) < seq) {
      const emCurso = this.#emCurso.get(ambiente) ?? this.#avancar(ambiente, seq)
      await emCurso
    }
  }

  #avancar(ambiente: string, ate: number): Promise<void> {
    const passo = this.#passo(ambiente, ate).finally(() => this.#emCurso.delete(ambiente))
    this.#emCurso.set(ambiente, passo)
    return passo
  }

  async #passo(ambiente: string, ate: number): Promise<void> {
    const feita = this.feitaAte(ambiente)
    const proprio = this.#proprios.get(`${feita + 1} ${ambiente}`)
    const commits = proprio ? [proprio] : await this.lerDiario(ambiente, feita)
    for (const commit of commits) {
      this.#feitas.set(ambiente, commit.seq)
      this.ouvintes.entregar(commit)
    }
    // Só depois de dias sem banco o diário já não tem o que falta; as sessões deste processo venceram muito antes, e
    // as páginas que voltam perguntam pelo que mudou.
    if (!commits.length) this.#feitas.set(ambiente, ate)
  }
}
