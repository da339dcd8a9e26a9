/*
 * Keeps summaries of stored collections in memory and refreshes them at each question. `Memoria`
 * finds or creates one `Colecao` per summarizer key and collection name; that one queues its
 * questions, applies the changes since the last sequence number it saw, and rereads everything
 * when it can't. Ten minutes without a question drop it.
 */
import type { Armazem, DocumentoGuardado } from './armazem/porta'

const GUARDAR_SEM_USO_MS = 10 * 60_000

type Resumir<R> = (documento: DocumentoGuardado) => R | null

class Colecao<R> {
  private resumos = new Map<string, R>()
  /**
   * The point in the store that `resumos` reflects; null until the first full read ends.
   */
  private seq: number | null = null
  private vez: Promise<unknown> = Promise.resolve()
  private relogio?: NodeJS.Timeout

  constructor(
    private readonly armazem: Armazem,
    private readonly colecao: string,
    private readonly resumir: Resumir<R>,
  ) {}

  /** Uma de cada vez: quem gravou antes de perguntar encontra o que gravou. */
  emDia(aoEsquecer: () => void): Promise<ReadonlyMap<string, R>> {
    // Each question restarts the countdown, and `unref` keeps the timer from holding the process
    // open.
    clearTimeout(this.relogio)
    this.relogio = setTimeout(aoEsquecer, GUARDAR_SEM_USO_MS).unref()
    const resumos = this.vez.then(async () => {
      if (!(await this.acompanhar())) await this.lerTudo()
      return this.resumos
    })
    // The queue keeps a version that never rejects, so one failed read doesn't fail the questions
    // after it; the caller still gets the error.
    this.vez = resumos.catch(() => {})
    return resumos
  }

  private guardar(resumos: Map<string, R>, docs: readonly DocumentoGuardado[]): void {
    for (const documento of docs) {
      const resumo = this.resumir(documento)
      // A changed document may no longer deserve a summary, so null also removes the old one.
      if (resumo === null) resumos.delete(documento.id)
      else resumos.set(documento.id, resumo)
    }
  }

  private async acompanhar(): Promise<boolean> {
    const consulta = { colecao: this.colecao, filtros: [], ordem: [] }
    const mudancas = this.seq === null ? null : await this.armazem.mudancasDesde(consulta, this.seq)
    if (!mudancas) return false
    this.guardar(this.resumos, mudancas.docs)
    for (const id of mudancas.sairam) this.resumos.delete(id)
    this.seq = mudancas.seq
    return true
  }

  /**
   * Builds a separate map and swaps it in at the end: a failure midway leaves the old summaries
   * with their matching `seq`.
   */
  private async lerTudo(): Promise<void> {
    const resumos = new Map<string, R>()
    let lida = 0
    for await (const { seq, docs } of this.armazem.fatias({ colecao: this.colecao, filtros: [], ordem: [] }, true)) {
      this.guardar(resumos, docs)
      lida = seq
    }
    this.resumos = resumos
    this.seq = lida
  }
}

/** Coleções resumidas na memória deste processo, em dia a cada pergunta e esquecidas quando ninguém pergunta. */
export class Memoria {
  private readonly porQuemResume = new Map<unknown, Map<string, Colecao<unknown>>>()
  constructor(private readonly armazem: Armazem) {}

  /** `quem` distingue os resumos que se fazem da mesma coleção. */
  ler<R>(colecao: string, quem: unknown, resumir: Resumir<R>): Promise<ReadonlyMap<string, R>> {
    const colecoes = this.porQuemResume.get(quem) ?? new Map<string, Colecao<unknown>>()
    this.porQuemResume.set(quem, colecoes)
    // `resumir` counts only when the entry is created; later questions with the same `quem` and
    // collection reuse the first one.
    const guardada = (colecoes.get(colecao) ?? new Colecao(this.armazem, colecao, resumir)) as Colecao<R>
    colecoes.set(colecao, guardada)
    return guardada.emDia(() => colecoes.delete(colecao))
  }
}
