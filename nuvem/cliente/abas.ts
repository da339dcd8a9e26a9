import type { ErroEmTransito } from '../comum/erros'
import type { Esperando } from './fila'

/** O que as abas de uma conta contam umas às outras sobre a fila que dividem. */
export type Recado =
  | { t: 'nova'; escrita: Esperando }
  /** Mudou antes de sair. */
  | { t: 'acertada'; escrita: Esperando }
  | { t: 'enviando'; id: string }
  /** A conexão caiu com elas a caminho. */
  | { t: 'largou'; ids: string[] }
  | { t: 'gravada'; id: string; seqs: Record<string, number> }
  | { t: 'recusada'; id: string; erro: ErroEmTransito }
  /** A aba que fez a escrita está viva e já contou a recusa a quem a pediu. */
  | { t: 'assumida'; id: string }
  | { t: 'orfa'; escrita: Esperando; erro: ErroEmTransito }

const PACIENCIA_MS = 10_000

export class Abas {
  private canal: BroadcastChannel | null

  constructor(
    private readonly nome: string,
    aoReceber: (recado: Recado) => void,
  ) {
    this.canal = typeof BroadcastChannel === 'undefined' ? null : new BroadcastChannel(nome)
    if (this.canal) this.canal.onmessage = ({ data }) => aoReceber(data)
  }

  dizer(recado: Recado): void {
    this.canal?.postMessage(recado)
  }

  /**
   * Uma aba de cada vez envia a fila. A que dorme com a vez na mão (o telefone congela abas escondidas) perde-a; e onde
   * não há travas todas enviam: o servidor reconhece a gravação repetida pelo id.
   */
  async comVez(trabalho: () => Promise<void>): Promise<void> {
    const travas = globalThis.navigator?.locks
    if (!travas) return trabalho()
    let comecou = false
    const comecar = () => {
      comecou = true
      return trabalho()
    }
    try {
      await travas.request(this.nome, { signal: AbortSignal.timeout(PACIENCIA_MS) }, comecar)
    } catch (erro) {
      if (!comecou) await travas.request(this.nome, { steal: true }, comecar).catch(() => {})
      else if (!(erro instanceof DOMException)) throw erro
    }
  }

  fechar(): void {
    this.canal?.close()
    this.canal = null
  }
}
