import { createServer, connect as ligar, type Socket } from 'node:net'
import { esperar } from '@nuvem/cliente/tarefas'

/** O que um telefone e o servidor deixam a caminho sem que o outro lado o confirme. */
const A_CAMINHO = 64_000
const PACOTE = 1_400
const SEM_DEMORA = { kbitPorSegundo: Number.POSITIVE_INFINITY, idaEVoltaMs: 0, atrasadosPorCento: 0 }

interface Opcoes {
  /** Em cada sentido, para todas as ligações juntas. Sem ela, passa tudo o que houver. */
  kbitPorSegundo?: number
  /** Quanto demora uma ida e volta. */
  idaEVoltaMs?: number
  /** De cada cem pacotes, os que vêm uma ida e volta mais tarde: os seguintes esperam por eles. */
  atrasadosPorCento?: number
}

interface Corte {
  arquivo: RegExp
  depoisDe: number
  vezes: number
}

export interface LinhaFraca {
  /** O do servidor, visto do outro lado da linha. */
  endereco: string
  /** Os bytes que chegaram por ela ao aparelho. */
  trazidos: () => number
  /** Deixa passar os primeiros bytes da resposta a quem pedir este arquivo, e corta a ligação por onde vinha. */
  cortar: (arquivo: RegExp, opcoes?: { depoisDe?: number; vezes?: number }) => void
  /** Sem sinal nenhum, até se dizer que voltou. */
  semSinal: (sim: boolean) => void
  fechar: () => Promise<void>
}

/** Um sentido da linha: uma fila só, por ordem de chegada, como a antena que todos os pedidos dividem. */
class Sentido {
  #livreEm = 0
  #pacotes = 0
  #entrega = Promise.resolve()
  bytes = 0

  constructor(private readonly opcoes: Required<Opcoes>) {}

  levar(pacote: Buffer, entregar: (pacote: Buffer) => void): Promise<void> {
    const { kbitPorSegundo, idaEVoltaMs, atrasadosPorCento } = this.opcoes
    this.#livreEm = Math.max(performance.now(), this.#livreEm) + (pacote.length * 8) / kbitPorSegundo
    const atrasado = ++this.#pacotes % Math.round(100 / atrasadosPorCento) === 0
    const chegaEm = this.#livreEm + idaEVoltaMs * (atrasado ? 1.5 : 0.5)
    this.#entrega = this.#entrega.then(async () => {
      const falta = chegaEm - performance.now()
      if (falta > 0) await esperar(falta)
      this.bytes += pacote.length
      entregar(pacote)
    })
    return this.#entrega
  }
}

/**
 * A linha de um telefone com pouco sinal, posta à frente do servidor. A rede lenta do próprio navegador não chega ao
 * trabalhador da página nem ao canal vivo; por aqui passa tudo.
 */
export async function abrirLinhaFraca(servidor: string, opcoes: Opcoes = {}): Promise<LinhaFraca> {
  const { hostname, port } = new URL(servidor)
  const todas = { ...SEM_DEMORA, ...opcoes }
  const porPacote = Number.isFinite(todas.kbitPorSegundo) ? PACOTE : A_CAMINHO
  const ida = new Sentido(todas)
  const volta = new Sentido(todas)
  const cortes: Corte[] = []
  const abertas = new Set<Socket>()
  const derrubar = () => {
    for (const lado of abertas) lado.destroy()
  }
  let muda = false

  const porta = createServer(aparelho => {
    if (muda) return void aparelho.destroy()
    const longe = ligar(Number(port), hostname)
    const lados = [aparelho, longe]
    const cair = () => {
      for (const lado of lados) lado.destroy()
    }
    for (const lado of lados) {
      abertas.add(lado)
      lado.setNoDelay()
      lado.on('error', cair).once('close', () => abertas.delete(lado))
    }

    const passar = (de: Socket, para: Socket, sentido: Sentido, entregar: (pacote: Buffer) => void) => {
      let aCaminho = 0
      let ultima = Promise.resolve()
      de.on('data', (dados: Buffer) => {
        for (let i = 0; i < dados.length; i += porPacote) {
          const pacote = dados.subarray(i, i + porPacote)
          aCaminho += pacote.length
          ultima = sentido.levar(pacote, entregar).then(() => {
            aCaminho -= pacote.length
            if (aCaminho < A_CAMINHO) de.resume()
          })
        }
        if (aCaminho >= A_CAMINHO) de.pause()
      })
      de.once('end', () => void ultima.then(() => para.end()))
    }

    // Numa ligação responde-se a um pedido de cada vez.
    let pedido = ''
    let vindos = 0
    passar(aparelho, longe, ida, pacote => {
      const caminho = /^[A-Z]+ (\S+) HTTP\//.exec(pacote.toString('latin1', 0, 2_000))?.[1]
      if (caminho) [pedido, vindos] = [caminho, 0]
      longe.write(pacote)
    })
    passar(longe, aparelho, volta, pacote => {
      vindos += pacote.length
      const corte = cortes.find(({ arquivo, depoisDe }) => vindos > depoisDe && arquivo.test(pedido))
      if (!corte) return void aparelho.write(pacote)
      if (--corte.vezes === 0) cortes.splice(cortes.indexOf(corte), 1)
      // Sem nem um byte da resposta, o próprio navegador pediria outra vez.
      aparelho.end(pacote.subarray(0, Math.max(1, pacote.length - (vindos - corte.depoisDe))))
      longe.destroy()
    })
  })
  await new Promise<void>(pronta => porta.listen(0, '127.0.0.1', pronta))

  return {
    endereco: `http://127.0.0.1:${(porta.address() as { port: number }).port}`,
    trazidos: () => volta.bytes,
    cortar: (arquivo, { depoisDe = 5_000, vezes = 1 } = {}) => void cortes.push({ arquivo, depoisDe, vezes }),
    semSinal(sim) {
      muda = sim
      if (sim) derrubar()
    },
    async fechar() {
      derrubar()
      await new Promise(fechada => porta.close(fechada))
      // Um arquivo que mudou de nome deixaria o percurso passar sem queda nenhuma.
      if (cortes.length) throw new Error(`Não chegou a cortar-se ${cortes.map(({ arquivo }) => arquivo).join(', ')}.`)
    },
  }
}
