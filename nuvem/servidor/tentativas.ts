import { isIPv6 } from 'node:net'
import { ErroDaNuvem } from '../comum/erros'

interface Conta {
  soma: number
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

export const muitasTentativas = (
  codigo: ErroDaNuvem['code'],
  frase = 'Muitas tentativas. Aguarde alguns minutos e tente de novo.',
): ErroDaNuvem => new ErroDaNuvem(codigo, frase)

/** Conta por chave, dentro de uma janela de tempo, tentativas ou o que se gasta; a memória que ocupa tem teto. */
export class Tentativas {
  private readonly contas = new Map<string, Conta>()
  constructor(
    private readonly maximo: number,
    private readonly janelaMs: number,
    private readonly codigo: ErroDaNuvem['code'] = 'auth/too-many-requests',
    private readonly frase?: string,
  ) {}

  /**
   * Conta já antes do trabalho, e diz quanto vai: mil pedidos ao mesmo tempo não passam todos. `maximo` é para a chave que
   * tem direito a menos do que as outras.
   */
  contar(chave: string, quanto = 1, maximo = this.maximo): number {
    const agora = Date.now()
    let conta = this.contas.get(chave)
    if (!conta || conta.ate <= agora) {
      this.abrirEspaco(agora)
      conta = { soma: 0, ate: agora + this.janelaMs }
      this.contas.set(chave, conta)
    }
    if (conta.soma + quanto > maximo) throw muitasTentativas(this.codigo, this.frase)
    conta.soma += quanto
    return conta.soma
  }

  esgotou(chave: string): boolean {
    const conta = this.contas.get(chave)
    return !!conta && conta.ate > Date.now() && conta.soma >= this.maximo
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

  /** A tentativa deu certo, ou nada se gastou: não conta contra quem vem a seguir. */
  devolver(chave: string, quanto = 1): void {
    const conta = this.contas.get(chave)
    // Entretanto a janela pode ter recomeçado.
    if (conta) conta.soma = Math.max(0, conta.soma - quanto)
  }

  perdoar(chave: string): void {
    this.contas.delete(chave)
  }

  perdoarAsQueComecam(comeco: string): void {
    for (const chave of this.contas.keys()) if (chave.startsWith(comeco)) this.contas.delete(chave)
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
