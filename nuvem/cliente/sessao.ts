import { type CodigoDeErro, ErroDaNuvem } from '../comum/erros'
import { type ContaDaNuvem, type RotasJson, type SessaoAberta, SINAIS_GUARDADOS } from '../comum/rotas'
import { pedir } from './http'

/** O que o navegador guarda entre uma abertura e outra; em testes, um mapa com o mesmo jeito. */
export type Guardador = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>
export interface Guardados {
  aparelho: Guardador
  sessao: Guardador
}

/** "sessao": a entrada acaba quando o navegador fecha; "aparelho": continua até sair. */
export type Permanencia = keyof Guardados

export type Claims = Readonly<Record<string, unknown>>

export interface OpcoesDaEntrada {
  /** Nada do que a conta ler ou gravar fica no aparelho: o que não chegou ao servidor se perde com a página. */
  soNaMemoria?: boolean
}

export interface Usuario extends Readonly<ContaDaNuvem>, Readonly<Required<OpcoesDaEntrada>> {
  /** O token de agora; com `renovar`, um novo, com as permissões que o servidor acabou de dar. */
  token(renovar?: boolean): Promise<string>
  claims(renovar?: boolean): Promise<Claims>
  recarregar(): Promise<void>
}

interface SessaoGuardada extends SessaoAberta, OpcoesDaEntrada {
  /** No relógio do aparelho, que pode estar errado: só as diferenças importam. */
  recebidaEm: number
}

const CHAVE = 'nuvem:sessao'
/** Ficam depois de sair: não dizem de quem são, e com eles as senhas que um estranho errou não fecham a porta a quem volta. */
const SINAIS = 'nuvem:sinais'
const FOLGA_MS = 5 * 60_000
/** Com um sinal que não leva nada, o navegador esperaria minutos, e com ele tudo o que precisa do token. */
const PRAZO_DA_RENOVACAO_MS = 20_000

function claimsDoToken(token: string): Claims & { exp?: number; iat?: number } {
  const base64 = (token.split('.')[1] ?? '').replace(/-/g, '+').replace(/_/g, '/')
  const bytes = Uint8Array.from(atob(base64), letra => letra.charCodeAt(0))
  return JSON.parse(new TextDecoder().decode(bytes))
}

function tempoDeVida(token: string): number {
  const { exp = 0, iat = 0 } = claimsDoToken(token)
  return (exp - iat) * 1000
}

const restaDoToken = ({ token, recebidaEm }: SessaoGuardada) => recebidaEm + tempoDeVida(token) - Date.now()

const PASSAGEIROS = new Set<CodigoDeErro>([
  'auth/network-request-failed',
  'auth/too-many-requests',
  'auth/internal-error',
])

const CODIGO_NA_ENTRADA: Partial<Record<CodigoDeErro, CodigoDeErro>> = {
  unavailable: 'auth/network-request-failed',
  'deadline-exceeded': 'auth/network-request-failed',
  'resource-exhausted': 'auth/too-many-requests',
  internal: 'auth/internal-error',
}

const comCodigoDaEntrada = (erro: unknown): unknown => {
  const codigo = erro instanceof ErroDaNuvem && CODIGO_NA_ENTRADA[erro.code]
  return codigo ? new ErroDaNuvem(codigo, erro.message, erro.details) : erro
}

/** O que a conta é e pode, sem o que muda a cada token. */
function identidade({ conta, token, soNaMemoria = false }: SessaoGuardada): string {
  const { iat: _, exp: __, auth_time: ___, sid: ____, ...marcas } = claimsDoToken(token)
  return JSON.stringify([conta, marcas, soNaMemoria])
}

const mesmaConta = (a: SessaoGuardada | null, b: SessaoGuardada | null) =>
  a === b || (!!a && !!b && identidade(a) === identidade(b))

/** Quem está usando esta página, e o segredo que renova a entrada. */
export class Autenticacao {
  private guardada: SessaoGuardada | null = null
  private permanencia: Permanencia = 'aparelho'
  private renovando: Promise<void> | null = null
  private readonly ouvintes = new Set<(usuario: Usuario | null) => void>()
  usuario: Usuario | null = null
  /** Chamado antes de a conta sair, enquanto ela ainda pode falar com o servidor. */
  antesDeSair: () => Promise<void> = async () => {}

  constructor(
    private readonly endereco: string,
    private readonly guardados: Guardados,
  ) {
    this.lerGuardada()
  }

  /** Outra aba entrou, saiu ou renovou: esta acompanha. */
  acompanhar(chave: string | null): void {
    if ((chave === CHAVE || chave === null) && this.permanencia === 'aparelho') this.lerGuardada()
  }

  /** Avisa quem está agora, e de novo a cada mudança. */
  aoMudar(ouvinte: (usuario: Usuario | null) => void): () => void {
    this.ouvintes.add(ouvinte)
    queueMicrotask(() => this.ouvintes.has(ouvinte) && ouvinte(this.usuario))
    return () => this.ouvintes.delete(ouvinte)
  }

  /** Vale para esta entrada e para as próximas desta página. */
  definirPermanencia(permanencia: Permanencia): void {
    if (permanencia === this.permanencia) return
    this.guardados[this.permanencia].removeItem(CHAVE)
    this.permanencia = permanencia
    if (this.guardada) this.guardar(CHAVE, this.guardada)
  }

  async entrar(email: string, senha: string, opcoes: OpcoesDaEntrada = {}): Promise<Usuario> {
    const pedido = { email, senha, sinais: this.lerSinais() }
    const { sinais, ...sessao } = await this.pedir('/api/contas/entrar', pedido)
    this.guardarSinais(sinais)
    return this.abrir(sessao, opcoes)
  }

  private guardarSinais(novos: readonly string[]): void {
    this.guardar(SINAIS, [...new Set([...novos, ...this.lerSinais()])].slice(0, SINAIS_GUARDADOS), 'aparelho')
  }

  private lerSinais(): string[] {
    try {
      const lidos: unknown = JSON.parse(this.guardados.aparelho.getItem(SINAIS) ?? '[]')
      return Array.isArray(lidos) ? lidos.filter(sinal => typeof sinal === 'string').slice(0, SINAIS_GUARDADOS) : []
    } catch {
      return []
    }
  }

  async entrarAnonimo(): Promise<Usuario> {
    return this.abrir(await this.pedir('/api/contas/anonima', {}), {})
  }

  async sair(): Promise<void> {
    const saindo = this.guardada
    if (!saindo) return
    await this.antesDeSair().catch(() => {})
    if (this.guardada?.renovacao === saindo.renovacao) this.esquecer()
    // Sem rede a sessão fica aberta no servidor até vencer: o segredo dela já não existe em lugar nenhum.
    await this.pedir('/api/contas/sair', { renovacao: saindo.renovacao }).catch(() => {})
  }

  /** Confere a senha de quem já está dentro, antes de um ato que pede certeza. */
  async reautenticar(senha: string): Promise<void> {
    this.abrir(await this.pedir('/api/contas/reautenticar', { senha }, await this.token()))
  }

  async trocarSenha(senha: string): Promise<void> {
    const { sinais, ...sessao } = await this.pedir('/api/contas/trocar-senha', { senha }, await this.token())
    this.guardarSinais(sinais)
    this.abrir(sessao)
  }

  /** O e-mail com o código de confirmação; `voltarPara` é o caminho que o link abre depois. */
  async enviarCodigo(voltarPara: string): Promise<void> {
    await this.pedir('/api/contas/enviar-codigo', { voltarPara }, await this.token())
  }

  async confirmarCodigo(codigo: string): Promise<{ email: string }> {
    return this.pedir('/api/contas/confirmar-codigo', { codigo })
  }

  /** O servidor não aceita mais esta sessão. */
  encerrar(): void {
    this.esquecer()
  }

  async token(renovar = false): Promise<string> {
    const atual = this.guardada
    if (!atual) throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
    const resta = restaDoToken(atual)
    if (!renovar && resta > FOLGA_MS && atual.recebidaEm <= Date.now()) return atual.token
    try {
      this.renovando ??= this.renovar(atual).finally(() => {
        this.renovando = null
      })
      await this.renovando
    } catch (erro) {
      if (renovar || resta <= 0 || !this.guardada) throw erro
    }
    // Outra pessoa pode ter entrado durante a renovação: o que esta pediu não sai em nome dela.
    if (this.guardada?.conta.uid !== atual.conta.uid)
      throw new ErroDaNuvem('unauthenticated', 'A sua sessão terminou. Entre de novo.')
    if (restaDoToken(this.guardada) <= 0) return this.token()
    return this.guardada.token
  }

  private semRede(erro: unknown, renovar: boolean | undefined): string {
    const passageiro = erro instanceof ErroDaNuvem && PASSAGEIROS.has(erro.code)
    if (!renovar && passageiro && this.guardada) return this.guardada.token
    throw erro
  }

  private async renovar({ renovacao }: SessaoGuardada): Promise<void> {
    // Não a hora da resposta: o computador pode adormecer à espera dela, e o token vence entretanto.
    const pedidaEm = Date.now()
    try {
      const prazo = AbortSignal.timeout(PRAZO_DA_RENOVACAO_MS)
      const nova = await this.pedir('/api/contas/renovar', { renovacao }, undefined, prazo)
      if (this.guardada?.renovacao === renovacao) this.abrir(nova, undefined, pedidaEm)
    } catch (erro) {
      const recusada = erro instanceof ErroDaNuvem && !PASSAGEIROS.has(erro.code)
      if (recusada && this.guardada?.renovacao === renovacao) this.esquecer()
      throw erro
    }
  }

  private async pedir<R extends keyof RotasJson>(
    rota: R,
    corpo: RotasJson[R]['pede'],
    token?: string,
    sinal?: AbortSignal,
  ): Promise<RotasJson[R]['responde']> {
    try {
      return await pedir(this.endereco, rota, corpo, token, sinal)
    } catch (erro) {
      throw comCodigoDaEntrada(erro)
    }
  }

  /** Sem opções, é a mesma entrada com outro token, e continua como a pessoa a pediu. */
  private abrir(
    sessao: SessaoAberta,
    { soNaMemoria = false }: OpcoesDaEntrada = this.guardada ?? {},
    recebidaEm = Date.now(),
  ): Usuario {
    const guardada = { ...sessao, soNaMemoria, recebidaEm }
    this.guardar(CHAVE, guardada)
    return this.assumir(guardada)!
  }

  private guardar(chave: string, dados: unknown, permanencia = this.permanencia): void {
    try {
      this.guardados[permanencia].setItem(chave, JSON.stringify(dados))
    } catch {
      // Sem onde guardar (janela privada, disco cheio), a sessão vale até fechar a página.
    }
  }

  private esquecer(): void {
    this.guardados.aparelho.removeItem(CHAVE)
    this.guardados.sessao.removeItem(CHAVE)
    this.assumir(null)
  }

  /** Passa a ser de quem este navegador diz que está dentro. */
  lerGuardada(): void {
    for (const permanencia of ['sessao', 'aparelho'] as const) {
      const texto = this.guardados[permanencia].getItem(CHAVE)
      if (!texto) continue
      try {
        const sessao: SessaoGuardada = JSON.parse(texto)
        tempoDeVida(sessao.token)
        this.permanencia = permanencia
        this.assumir(sessao)
        return
      } catch {
        this.guardados[permanencia].removeItem(CHAVE)
      }
    }
    this.assumir(null)
  }

  private assumir(sessao: SessaoGuardada | null): Usuario | null {
    const igual = mesmaConta(this.guardada, sessao)
    this.guardada = sessao
    if (igual) return this.usuario
    this.usuario = sessao && {
      ...sessao.conta,
      soNaMemoria: sessao.soNaMemoria ?? false,
      token: renovar => this.token(renovar),
      // Sem rede, valem as do último token: a página abre com o que o aparelho sabe.
      claims: async renovar => claimsDoToken(await this.token(renovar).catch(erro => this.semRede(erro, renovar))),
      recarregar: async () => {
        await this.token(true)
      },
    }
    for (const ouvinte of [...this.ouvintes]) ouvinte(this.usuario)
    return this.usuario
  }
}
