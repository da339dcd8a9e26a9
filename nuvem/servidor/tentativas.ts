import { isIPv6 } from 'node:net'
import { ErroDaNuvem } from '../comum/erros'

interface Conta {
  vezes: number
  ate: number
}

const MAXIMO_DE_CHAVES = 50_000

/** Uma casa com IPv6 tem endereços sem conta, e troca de um para outro à vontade: o que se limita é a rede dela. */
export function redeDe(origem: string): string {
  if (!isIPv6(origem) || origem.startsWith('::')) return origem
  const [antes = '', depois] = origem.split('::')
  const inicio = antes.split(':')
  const fim = depois?.split(':') ?? []
  const zeros = Array.from({ length: 8 - inicio.length - fim.length }, () => '0')
  return [...inicio, ...zeros, ...fim].slice(0, 4).join(':')
}

export const muitasTentativas = (codigo: ErroDaNuvem['code']): ErroDaNuvem =>
  new ErroDaNuvem(codigo, 'Muitas tentativas. Aguarde alguns minutos e tente de novo.')

/** Conta tentativas por chave dentro de uma janela de tempo; a memória que ocupa tem teto. */
export class Tentativas {
  private readonly contas = new Map<string, Conta>()
  constructor(
    private readonly maximo: number,
    private readonly janelaMs: number,
    private readonly codigo: ErroDaNuvem['code'] = 'auth/too-many-requests',
  ) {}

  /** Conta mais uma já antes do trabalho, e diz quantas vão: mil pedidos ao mesmo tempo não passam todos. */
  contar(chave: string, agora = Date.now()): number {
    const conta = this.contas.get(chave)
    if (!conta || conta.ate <= agora) {
      this.abrirEspaco(agora)
      this.contas.set(chave, { vezes: 1, ate: agora + this.janelaMs })
      return 1
    }
    if (conta.vezes >= this.maximo) throw muitasTentativas(this.codigo)
    return ++conta.vezes
  }

  esgotou(chave: string, agora = Date.now()): boolean {
    const conta = this.contas.get(chave)
    return !!conta && conta.ate > agora && conta.vezes >= this.maximo
  }

  /** Para o segredo que não se adivinha: quem o traz certo passa sempre, por mais que errem outros do mesmo lugar. */
  async seErrar<R>(chave: string, abrir: () => Promise<R>): Promise<R> {
    try {
      return await abrir()
    } catch (erro) {
      this.contar(chave)
      throw erro
    }
  }

  /** A tentativa deu certo: não conta contra os outros que vêm do mesmo lugar. */
  devolver(chave: string): void {
    const conta = this.contas.get(chave)
    if (conta) conta.vezes--
  }

  perdoar(chave: string): void {
    this.contas.delete(chave)
  }

  private abrirEspaco(agora: number): void {
    if (this.contas.size < MAXIMO_DE_CHAVES) return
    for (const [chave, { ate }] of this.contas) if (ate <= agora) this.contas.delete(chave)
    for (const chave of this.contas.keys()) {
      if (this.contas.size < MAXIMO_DE_CHAVES) break
      this.contas.delete(chave)
    }
  }
}
