import 'fake-indexeddb/auto'
import type { Socket } from 'node:net'
import { afterAll, onTestFinished, vi } from 'vitest'
import { WebSocket as SoqueteDoNode } from 'ws'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { novoId } from '../comum/caminhos'
import { rotaDaFuncao } from '../comum/rotas'
import { type PapelDeTeste, SENHA_DE_TESTE, type ServidorDeTeste } from '../servidor/paraTestes'
import type { Soquete } from './canal'
import { criarNuvem, guardadorNaMemoria, type Nuvem, usarNuvem } from './nuvem'
import type { Banco } from './referencias'
import type { Guardados } from './sessao'

export interface OpcoesDaPagina {
  /** O aparelho: duas páginas com o mesmo são duas abas dele. */
  aparelho?: AparelhoDeTeste
  /** Janela privada: nada fica guardado. */
  privada?: boolean
  /** Como o navegador de quem não está no computador do servidor, que comprime tudo o que manda. */
  deLonge?: boolean
  /** Como na página de quem a usa: congelar os dados abriria as listas que a cópia do aparelho deixa por abrir. */
  semCongelar?: boolean
}

export interface AparelhoDeTeste {
  nome: string
  guardados: Guardados
}

export const novoAparelho = (): AparelhoDeTeste => ({
  nome: `aparelho-${novoId(8)}`,
  guardados: { aparelho: guardadorNaMemoria(), sessao: guardadorNaMemoria() },
})

const DE_LONGE = { perMessageDeflate: { threshold: 0 }, headers: { 'x-forwarded-for': '203.0.113.7' } }

/**
 * Quanto demora a sair o que a página manda: só com tempo se vê o teste que lê do servidor o que a tela já mostra. Com uma semente,
 * "150:7", cada mensagem e cada pedido demora o seu, até tanto, à ida e à volta: assim muda quem responde primeiro.
 */
const [REDE_LENTA_MS = 0, SEMENTE_DA_REDE] = (process.env.REDE_LENTA ?? '').split(':').map(Number)
// O de verdade, ainda que o teste pare o relógio.
const { setTimeout: adiar } = globalThis
const sorteioDaRede = criarSorteio(`rede ${SEMENTE_DA_REDE}`)
const demorar = () => new Promise(pronto => adiar(pronto, sorteioDaRede.inteiro(0, REDE_LENTA_MS)))

/** Num fio, nada passa à frente do que já lá ia. */
function fioIncerto() {
  let anterior: Promise<unknown> = Promise.resolve()
  return (chegar: () => void) => {
    anterior = Promise.all([anterior, demorar()]).then(chegar)
  }
}

function baralhar(soquete: SoqueteDoNode): void {
  const mandar = soquete.send.bind(soquete)
  const ida = fioIncerto()
  soquete.send = (dados: string) => ida(() => mandar(dados))
  const avisar = soquete.emit.bind(soquete)
  const volta = fioIncerto()
  soquete.emit = (...aviso: Parameters<typeof avisar>) => {
    volta(() => avisar(...aviso))
    return true
  }
}

if (SEMENTE_DA_REDE !== undefined) {
  const pedir = globalThis.fetch
  vi.stubGlobal('fetch', async (...pedido: Parameters<typeof fetch>) => {
    await demorar()
    const resposta = await pedir(...pedido)
    await demorar()
    return resposta
  })
}

const bytesDoFio = (soquete: SoqueteDoNode): number =>
  (soquete as unknown as { _socket: Socket | null })._socket?.bytesWritten ?? 0

const abertas = new Set<PaginaDeTeste>()

// A que um teste deixa aberta procuraria o servidor sem fim durante o arquivo seguinte, e ao ritmo do relógio que ele parasse.
afterAll(() => {
  for (const pagina of abertas) void pagina.fechar()
})

/** Uma página como a do navegador: recarrega sem perder o que o aparelho guarda, perde a rede e a recupera. */
export class PaginaDeTeste {
  nuvem: Nuvem
  private readonly aparelho: AparelhoDeTeste
  private readonly soquetes = new Set<SoqueteDoNode>()
  private comRede = true
  /** O que saiu pelas conexões que já acabaram. */
  private bytesDeAntes = 0

  constructor(
    private endereco: string,
    private readonly opcoes: OpcoesDaPagina = {},
  ) {
    this.aparelho = opcoes.aparelho ?? novoAparelho()
    this.nuvem = this.abrir()
    abertas.add(this)
  }

  get banco(): Banco {
    return this.nuvem.banco
  }

  /** Fecha como quem fecha a aba no meio do que fazia, e abre de novo. */
  async recarregar(endereco = this.endereco): Promise<void> {
    this.endereco = endereco
    await this.nuvem.fechar()
    this.nuvem = this.abrir()
  }

  semRede(): void {
    this.comRede = false
    this.cortar()
  }

  voltarRede(): void {
    this.comRede = true
    globalThis.dispatchEvent?.(new Event('online'))
  }

  /** A conexão some sem aviso; o que estava a caminho pode ter chegado ou não. */
  cortar(): void {
    for (const soquete of this.soquetes) soquete.terminate()
  }

  /** Tudo o que o canal desta página pôs no fio. */
  get bytesMandados(): number {
    return [...this.soquetes].reduce((soma, soquete) => soma + bytesDoFio(soquete), this.bytesDeAntes)
  }

  fechar(): Promise<void> {
    abertas.delete(this)
    return this.nuvem.fechar()
  }

  private abrir(): Nuvem {
    return criarNuvem({
      endereco: this.endereco,
      guardados: this.aparelho.guardados,
      disco: this.opcoes.privada ? null : this.aparelho.nome,
      congelar: !this.opcoes.semCongelar,
      criarSoquete: url => this.ligar(url),
    })
  }

  private ligar(url: string): Soquete {
    const soquete = new SoqueteDoNode(this.comRede ? url : 'ws://127.0.0.1:1', this.opcoes.deLonge ? DE_LONGE : {})
    if (SEMENTE_DA_REDE !== undefined) baralhar(soquete)
    else if (REDE_LENTA_MS) {
      const mandar = soquete.send.bind(soquete)
      soquete.send = (dados: string) => void adiar(mandar, REDE_LENTA_MS, dados)
    }
    this.soquetes.add(soquete)
    soquete.on('close', () => {
      this.bytesDeAntes += bytesDoFio(soquete)
      this.soquetes.delete(soquete)
    })
    return soquete
  }
}

/** O servidor atende as próximas chamadas, e a resposta perde-se no caminho. */
export function perderRespostas(quantas = 1): void {
  const { fetch: pedir } = globalThis
  let porPerder = quantas
  const fio = vi.spyOn(globalThis, 'fetch').mockImplementation(async (...pedido) => {
    const resposta = await pedir(...pedido)
    if (!String(pedido[0]).includes(rotaDaFuncao('')) || porPerder-- <= 0) return resposta
    await resposta.text()
    throw new TypeError('fetch failed')
  })
  onTestFinished(() => fio.mockRestore())
}

/** Uma página em que a pessoa deste papel já entrou. */
export async function abrirPagina(
  servidor: ServidorDeTeste,
  papel: PapelDeTeste = 'Admin',
  opcoes?: OpcoesDaPagina,
): Promise<PaginaDeTeste> {
  const pagina = new PaginaDeTeste(servidor.endereco, opcoes)
  await pagina.nuvem.autenticacao.entrar(servidor.emailDe(papel), SENHA_DE_TESTE)
  return pagina
}

/** A mesma página, usada por tudo o que fala com `bancoDeDados` e `autenticacao()`: os ganchos e as telas. */
export async function entrarComo(
  servidor: ServidorDeTeste,
  papel: PapelDeTeste = 'Admin',
  opcoes?: OpcoesDaPagina,
): Promise<PaginaDeTeste> {
  const pagina = await abrirPagina(servidor, papel, opcoes)
  usarNuvem(pagina.nuvem)
  return pagina
}

/** O mesmo, até o fim do teste que a abre. */
export async function entrarNoTeste(...comoQuem: Parameters<typeof entrarComo>): Promise<PaginaDeTeste> {
  const pagina = await entrarComo(...comoQuem)
  onTestFinished(() => pagina.fechar())
  return pagina
}
