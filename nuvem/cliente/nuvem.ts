import type { ConsultaCrua } from '../comum/consulta'
import { ErroDaNuvem } from '../comum/erros'
import type { Escrita } from '../comum/escrita'
import { ROTA_DO_CANAL } from '../comum/rotas'
import { bancosDoAparelho } from './bancoDoAparelho'
import type { Soquete } from './canal'
import { Disco } from './disco'
import type { Assinante } from './escuta'
import type { EscritaRecusada, Esperando } from './fila'
import { type AcertarOQueEspera, Nucleo } from './nucleo'
import type { Banco } from './referencias'
import { Autenticacao, type Guardador, type Guardados, type Usuario } from './sessao'

export interface OpcoesDaNuvem {
  /** A origem do servidor, sem barra no fim; vazia é a da própria página. */
  endereco: string
  guardados?: Guardados
  criarSoquete?: (url: string) => Soquete
  /** O começo do nome dos bancos locais; nulo não guarda nada no aparelho. */
  disco?: string | null
  congelar?: boolean
}

export const semConta = (): ErroDaNuvem => new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')

/** Tudo o que uma página tem da plataforma. A de verdade tem uma; um teste abre várias no mesmo processo. */
export class Nuvem {
  readonly endereco: string
  readonly autenticacao: Autenticacao
  readonly banco: Banco = { nuvem: this }
  /** Recebe o que cada gravação desta página escreveu, quando o servidor a aceita: uma vez só, também a que esperou sem sinal. */
  aoGravar: ((escritas: readonly Escrita[]) => void) | undefined
  acertarOQueEspera: AcertarOQueEspera = () => null
  private nucleoAtual: Nucleo | null = null
  private usuario: Usuario | null = null
  private ambiente: string | undefined
  /** De cada conta que saiu, quando já não usa o que este aparelho guarda dela: outra aba parada pode segurá-lo. */
  private readonly largando = new Map<string, Promise<void>>()
  private readonly assinaturas = new Map<Assinante, () => void>()
  private readonly ouvintesDeRecusa = new Set<(recusa: EscritaRecusada) => void>()
  private readonly ouvintesDaConexao = new Set<() => void>()
  private readonly ouvintesDaEspera = new Set<() => void>()

  constructor(private readonly opcoes: OpcoesDaNuvem) {
    this.endereco = opcoes.endereco
    this.autenticacao = new Autenticacao(opcoes.endereco, opcoes.guardados ?? guardadosDoNavegador())
    this.autenticacao.antesDeSair = async () => this.nucleoAtual?.assentar()
    this.trocarConta(this.autenticacao.usuario)
    this.autenticacao.aoMudar(usuario => this.trocarConta(usuario))
    globalThis.addEventListener?.('storage', this.aoMudarGuardado)
    globalThis.addEventListener?.('pageshow', this.aoVoltarAPagina)
  }

  get nucleo(): Nucleo {
    if (!this.nucleoAtual) throw semConta()
    return this.nucleoAtual
  }

  assinar(consulta: ConsultaCrua, assinante: Assinante): () => void {
    if (this.nucleoAtual) this.assinaturas.set(assinante, this.nucleoAtual.assinar(consulta, assinante))
    else queueMicrotask(() => assinante.aoFalhar(semConta()))
    return () => {
      this.assinaturas.get(assinante)?.()
      this.assinaturas.delete(assinante)
    }
  }

  /** Para quem pode entrar em vários ambientes: tudo o que se pede a seguir vale para este. */
  escolherAmbiente(ambiente: string | undefined): void {
    if (ambiente === this.ambiente) return
    this.ambiente = ambiente
    this.nucleoAtual?.trocarAmbiente(ambiente)
  }

  get ambienteEscolhido(): string | undefined {
    return this.ambiente
  }

  /** As recusas que chegam tarde: a tela que gravou pode já ter sido fechada, ou a página reaberta. */
  aoRecusarGuardada(ouvinte: (recusa: EscritaRecusada) => void): () => void {
    this.ouvintesDeRecusa.add(ouvinte)
    for (const recusa of this.nucleoAtual?.fila.porContar ?? []) ouvinte(recusa)
    return () => this.ouvintesDeRecusa.delete(ouvinte)
  }

  /** Para quem deixou de entrar: das telas que já fechou não fica nada neste aparelho. */
  async esquecerOQueNaoEstaAberto(): Promise<void> {
    await this.nucleoAtual?.esquecerOQueNaoEstaAberto()
  }

  /** Quem a fez já sabe da recusa: ela sai do aparelho. */
  esquecerRecusada(id: string): void {
    this.nucleoAtual?.fila.esquecerRecusada(id)
  }

  repetirRecusada(id: string): void {
    this.nucleoAtual?.fila.repetirRecusada(id)
  }

  /** As gravações desta conta que esperam neste aparelho sem ninguém nesta página que as acompanhe. */
  get esperandoDeAntes(): readonly Pick<Esperando, 'escritas' | 'criadaEm'>[] {
    return this.nucleoAtual?.fila.semQuemEspere ?? []
  }

  /** Quantas gravações ainda não chegaram ao servidor. */
  get quantasEsperam(): number {
    return this.nucleoAtual?.fila.esperando ?? 0
  }

  /** Quem saiu da conta deixou neste aparelho o que só ela pode mandar. */
  async ficouPorEnviar(): Promise<boolean> {
    const { disco = 'nuvem' } = this.opcoes
    if (!disco) return false
    await Promise.all(this.largando.values())
    for (const nome of await bancosDoAparelho()) {
      if (!nome.startsWith(`${disco}:`)) continue
      const guardado = await Disco.abrir(nome)
      const tem = await guardado?.temPorEnviar()
      await guardado?.fechar()
      if (tem) return true
    }
    return false
  }

  /** Alguma gravação espera, e já ficou guardada. */
  get esperaGuardado(): boolean {
    return this.nucleoAtual?.fila.esperaGuardado ?? false
  }

  /** Fechar a página agora perderia o que o aparelho não guardou. */
  get perderiaAoFechar(): boolean {
    return this.nucleoAtual?.fila.soNaMemoria ?? false
  }

  /** Avisa quando muda o que espera neste aparelho. */
  aoMudarEspera(ouvinte: () => void): () => void {
    this.ouvintesDaEspera.add(ouvinte)
    return () => this.ouvintesDaEspera.delete(ouvinte)
  }

  /** Falso também num wi-fi em que o servidor não responde: o que se vê é a cópia do aparelho. */
  get temServidor(): boolean {
    return !this.nucleoAtual?.canal.semRede
  }

  /** O servidor responde, mas falha ao ler o que alguma tela mostra: ela fica como estava até ele o conseguir. */
  get temLeiturasAtrasadas(): boolean {
    return this.nucleoAtual?.temAtrasadas ?? false
  }

  /**
   * Para antes de uma função que confere o que está guardado no servidor: o que esta página, ou a que foi recarregada,
   * ainda tem por mandar não contaria. Falso se não chegou a tempo.
   */
  esvaziarFila(prazoMs: number): Promise<boolean> {
    return this.nucleo.esvaziarFila(prazoMs)
  }

  aoMudarConexao(ouvinte: () => void): () => void {
    this.ouvintesDaConexao.add(ouvinte)
    return () => this.ouvintesDaConexao.delete(ouvinte)
  }

  private readonly avisarConexao = () => {
    for (const ouvinte of this.ouvintesDaConexao) ouvinte()
  }

  /** Como fechar a aba: o que está guardado no aparelho fica. */
  async fechar(): Promise<void> {
    globalThis.removeEventListener?.('storage', this.aoMudarGuardado)
    globalThis.removeEventListener?.('pageshow', this.aoVoltarAPagina)
    const nucleo = this.nucleoAtual
    this.nucleoAtual = null
    nucleo?.fechar()
    await nucleo?.terminado
  }

  private readonly aoMudarGuardado = ({ key }: StorageEvent) => this.autenticacao.acompanhar(key)

  /** Guardada para o "voltar", não ouviu quem entretanto saiu ou entrou: mostraria a conta de um a outro. */
  private readonly aoVoltarAPagina = ({ persisted }: PageTransitionEvent) => {
    if (persisted) this.autenticacao.lerGuardada()
  }

  private trocarConta(usuario: Usuario | null): void {
    const anterior = this.usuario
    this.usuario = usuario
    if (usuario?.uid === anterior?.uid && usuario?.soNaMemoria === anterior?.soNaMemoria) {
      // A mesma conta com outras marcas, como um tablet recém-pareado: o canal ainda a conhece pelas antigas.
      this.nucleoAtual?.canal.recomecar()
      return
    }
    const ouviam = this.nucleoAtual?.fechar(true) ?? []
    if (this.nucleoAtual && anterior) this.largando.set(anterior.uid, this.nucleoAtual.terminado)
    this.assinaturas.clear()
    this.ambiente = undefined
    this.nucleoAtual = usuario && this.abrirNucleo(usuario)
    this.avisarConexao()
    for (const { consulta, assinante } of ouviam)
      if (this.nucleoAtual) this.assinaturas.set(assinante, this.nucleoAtual.assinar(consulta, assinante))
      else assinante.aoFalhar(semConta())
  }

  private abrirNucleo({ uid, soNaMemoria }: Usuario): Nucleo {
    const { disco = 'nuvem', criarSoquete = url => new WebSocket(url), congelar = false } = this.opcoes
    const origem = this.endereco || location.origin
    return new Nucleo(this.banco, {
      uid,
      disco: soNaMemoria ? null : disco && `${disco}:${uid}`,
      aparelhoLivre: this.largando.get(uid),
      congelar,
      canal: {
        url: origem.replace(/^http/, 'ws') + ROTA_DO_CANAL,
        criarSoquete,
        token: renovar => this.autenticacao.token(renovar),
        ambiente: () => this.ambiente,
      },
      aoMudarConexao: this.avisarConexao,
      aoGravar: escritas => {
        // A gravação já entrou: uma falha de quem a conta faria a página esperar por ela, ou repeti-la.
        try {
          this.aoGravar?.(escritas)
        } catch (erro) {
          console.error('[banco] falhou quem conta as gravações:', erro)
        }
      },
      acertarOQueEspera: (...entrada) => this.acertarOQueEspera(...entrada),
      aoRecusarGuardada: recusa => {
        for (const ouvinte of this.ouvintesDeRecusa) ouvinte(recusa)
      },
      aoMudarEspera: () => {
        for (const ouvinte of this.ouvintesDaEspera) ouvinte()
      },
    })
  }
}

export function guardadorNaMemoria(): Guardador {
  const guardado = new Map<string, string>()
  return {
    getItem: chave => guardado.get(chave) ?? null,
    setItem: (chave, valor) => void guardado.set(chave, valor),
    removeItem: chave => void guardado.delete(chave),
  }
}

function guardadosDoNavegador(): Guardados {
  try {
    return { aparelho: localStorage, sessao: sessionStorage }
  } catch {
    // Navegador que proíbe guardar: a entrada vale até fechar a página.
    return { aparelho: guardadorNaMemoria(), sessao: guardadorNaMemoria() }
  }
}

export const criarNuvem = (opcoes: OpcoesDaNuvem): Nuvem => new Nuvem(opcoes)

let atual: Nuvem | undefined

export function nuvemAtual(): Nuvem {
  atual ??= criarNuvem({ endereco: '' })
  return atual
}

/** Em testes e no aplicativo do aparelho, que fala com um servidor de outro endereço. */
export const usarNuvem = (nuvem: Nuvem | undefined): void => {
  atual = nuvem
}
