/*
 * Keeps documents and small collections in memory, one shared mirror per path. Opening a path
 * reuses its mirror or starts a read, whose end `pronto` tells; the last closing drops it. A
 * commit given to `aoGravar` changes the mirrors it touches and only then calls their listeners.
 */
import { caminhoDaColecao } from '../comum/caminhos'
import type { DadosCrus } from '../comum/valores'
import type { Armazem, Commit, Mudanca } from './armazem/porta'
import { consultaDoDocumento } from './banco'

/** Um documento, ou uma coleção pequena, mantido na memória em dia com os commits e na ordem deles. */
export class Espelho {
  readonly docs = new Map<string, DadosCrus>()
  readonly ouvintes = new Set<() => void>()
  usos = 0
  /**
   * Stays at -1 until the first read lands, then keeps that read's number without advancing: the
   * changes of one commit share a `seq`, and all of them must get in.
   */
  private seq = -1
  private readonly antesDeLer: { seq: number; mudanca: Mudanca }[] = []

  constructor(
    armazem: Armazem,
    readonly caminho: string,
  ) {
    this.pronto = this.ler(armazem)
  }
  readonly pronto: Promise<void>

  /** O único documento, quando o espelho é de um documento só. */
  get dados(): DadosCrus | null {
    return this.docs.values().next().value ?? null
  }

  private async ler(armazem: Armazem): Promise<void> {
    const ehDocumento = this.caminho.split('/').length % 2 === 0
    const consulta = ehDocumento ? consultaDoDocumento(this.caminho) : { colecao: this.caminho, filtros: [], ordem: [] }
    const { seq, docs } = await armazem.consultar(consulta)
    for (const { id, texto } of docs) this.docs.set(id, JSON.parse(texto))
    this.seq = seq
    // `seq` has to be set by now, or `mudar` would queue these again. After a read at 7, queued
    // changes 6 and 7 are skipped and 8 is applied.
    for (const { seq, mudanca } of this.antesDeLer.splice(0)) this.mudar(seq, mudanca)
  }

  mudar(seq: number, mudanca: Mudanca): void {
    if (this.seq < 0) {
      this.antesDeLer.push({ seq, mudanca })
      return
    }
    if (seq <= this.seq) return
    if (mudanca.depois) this.docs.set(mudanca.id, mudanca.depois)
    else this.docs.delete(mudanca.id)
  }
}

export class Espelhos {
  private readonly porCaminho = new Map<string, Espelho>()
  constructor(private readonly armazem: Armazem) {}

  abrir(caminho: string, aoMudar: () => void): Espelho {
    let espelho = this.porCaminho.get(caminho)
    if (!espelho) {
      espelho = new Espelho(this.armazem, caminho)
      // A failed read leaves the map, so the next opening reads again instead of inheriting the
      // rejection.
      espelho.pronto.catch(() => this.porCaminho.delete(caminho))
      this.porCaminho.set(caminho, espelho)
    }
    espelho.usos++
    espelho.ouvintes.add(aoMudar)
    return espelho
  }

  fechar(espelho: Espelho, aoMudar: () => void): void {
    espelho.ouvintes.delete(aoMudar)
    if (--espelho.usos === 0) this.porCaminho.delete(espelho.caminho)
  }

  aoGravar({ ambiente, seq, mudancas }: Commit): void {
    // A set, so a listener on several touched mirrors runs once per commit.
    const avisar = new Set<() => void>()
    for (const mudanca of mudancas) {
      const colecao = caminhoDaColecao(ambiente, mudanca.colecao)
      for (const caminho of [colecao, `${colecao}/${mudanca.id}`]) {
        const espelho = this.porCaminho.get(caminho)
        if (!espelho) continue
        espelho.mudar(seq, mudanca)
        for (const ouvinte of espelho.ouvintes) avisar.add(ouvinte)
      }
    }
    for (const ouvinte of avisar) ouvinte()
  }
}
