/*
 * Speaks the channel's JSON protocol over a real WebSocket and keeps a live copy of what each
 * listener shows. Every incoming message goes through receber, which updates respostas, stores the
 * message in recebidas and then wakes whoever waits in esperar. Requests take their n from one
 * counter, and pedir finds its reply by that number. Instances come only from ligar, which waits
 * for the reply to 'entrar' before handing one over.
 */
import { WebSocket } from 'ws'
import { novoId } from '../../comum/caminhos'
import type { ConsultaCrua, DocumentoCru } from '../../comum/consulta'
import { doTransito } from '../../comum/erros'
import type { Escrita } from '../../comum/escrita'
import type { DoCliente, DoServidor } from '../../comum/protocolo'
import { ROTA_DO_CANAL } from '../../comum/rotas'
import type { DadosCrus } from '../../comum/valores'

/**
 * The conditional type is applied to each member of the union in turn, so every request keeps its
 * own fields; a plain Omit on the union would keep only the shared ones.
 */
type SemN<T> = T extends { n: number } ? Omit<T, 'n'> : never

/** O canal cru, como o protocolo o descreve, para os testes do servidor. */
export class FioDeTeste {
  readonly recebidas: DoServidor[] = []
  /** O que cada escuta mostra agora. */
  readonly respostas = new Map<number, Map<string, DadosCrus>>()
  private readonly esperas = new Set<() => void>()
  /**
   * Listeners whose current answer has begun to arrive but has not had its last part.
   */
  private readonly pelaMetade = new Set<number>()
  private n = 0

  private constructor(readonly soquete: WebSocket) {
    soquete.on('message', dados => this.receber(JSON.parse(String(dados))))
    soquete.on('close', () => this.acordar())
  }

  static async ligar(endereco: string, token: string, ambiente?: string): Promise<FioDeTeste> {
    const soquete = new WebSocket(endereco.replace('http', 'ws') + ROTA_DO_CANAL)
    const fio = new FioDeTeste(soquete)
    await new Promise((ok, falhou) => soquete.once('open', ok).once('error', falhou))
    fio.enviar({ t: 'entrar', token, ...(ambiente === undefined ? {} : { ambiente }) })
    // A refusal ends the wait too: ligar still resolves, and the 'saiu' message is found in
    // recebidas.
    await fio.esperar(m => m.t === 'entrou' || m.t === 'saiu')
    return fio
  }

  enviar(mensagem: DoCliente | string): void {
    this.soquete.send(typeof mensagem === 'string' ? mensagem : JSON.stringify(mensagem))
  }

  /**
   * Searches everything received since the connection opened, so a message that came before the
   * call also counts and the oldest match wins. The search precedes the check for a closed socket,
   * so a last message sent before closing is still found.
   */
  async esperar(procurada: (m: DoServidor) => boolean): Promise<DoServidor> {
    while (true) {
      const achada = this.recebidas.find(procurada)
      if (achada) return achada
      if (this.soquete.readyState === WebSocket.CLOSED) throw new Error('o canal fechou')
      await new Promise<void>(seguir => this.esperas.add(seguir))
    }
  }

  async pedir(pedido: SemN<DoCliente>): Promise<DoServidor> {
    const n = ++this.n
    this.enviar({ ...pedido, n } as DoCliente)
    const resposta = await this.esperar(m => 'n' in m && m.n === n && (m.t !== 'retrato' || m.fim))
    if (resposta.t === 'erro') throw doTransito(resposta.erro)
    return resposta
  }

  gravar = (...escritas: Escrita[]) => this.pedir({ t: 'gravar', gravacao: { id: novoId(), escritas } })

  /** Abre a escuta e devolve o que ela mostra, sempre em dia. */
  async ouvir(consulta: Partial<ConsultaCrua> & { colecao: string }, desde?: number): Promise<Map<string, DadosCrus>> {
    const pedido = { t: 'ouvir' as const, consulta: { filtros: [], ordem: [], ...consulta } }
    // Foresees the number pedir will take. The map must exist before the first part arrives,
    // because aplicar ignores unknown numbers; nothing awaits in between, so no other request can
    // take the number.
    const n = this.n + 1
    this.respostas.set(n, new Map())
    await this.pedir(desde === undefined ? pedido : { ...pedido, desde })
    return this.respostas.get(n)!
  }

  fechar(): void {
    this.soquete.terminate()
  }

  private receber(m: DoServidor): void {
    if (m.t === 'retrato') {
      // Only the first part of a whole answer clears the map. With three parts, the first clears
      // and fills, and the other two add to it.
      if (m.inteira && !this.pelaMetade.has(m.n)) this.respostas.get(m.n)?.clear()
      if (m.fim) this.pelaMetade.delete(m.n)
      else this.pelaMetade.add(m.n)
      this.aplicar(m)
    }
    if (m.t === 'mudou') for (const escuta of m.escutas) this.aplicar(escuta)
    // Stored after the maps are updated, so whoever esperar wakes already sees the new content.
    this.recebidas.push(m)
    this.acordar()
  }

  private aplicar({ n, docs, sairam }: { n: number; docs: DocumentoCru[]; sairam: string[] }): void {
    const resposta = this.respostas.get(n)
    for (const { id, dados } of docs) resposta?.set(id, dados)
    for (const id of sairam) resposta?.delete(id)
  }

  private acordar(): void {
    for (const seguir of this.esperas) seguir()
    this.esperas.clear()
  }
}
