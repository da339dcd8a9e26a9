import { AsyncLocalStorage } from 'node:async_hooks'
import type { EscritaRecusada } from '@nuvem/cliente/fila'
import { guardadorNaMemoria, type Nuvem, nuvemAtual, usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { Guardador } from '@nuvem/cliente/sessao'
import { AMBIENTE_DE_TESTE, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, vi } from 'vitest'
import { acertarPeloServidor, agoraEmMs } from '@/data/calendario/fuso'
import type { Posicao } from '@/data/mapa/posicao'
import { lerAtorAtual, ligarAtor } from '@/sessao/atual'
import { type Ator, montarAtor } from '@/sessao/permissoes/ator'
import { criarPessoa } from '@/sessao/servidor/ambientes'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { acertarOQueEspera, seguirRelogio } from '@/shell/aparelho/horaDoRelogio'
import type { Vida } from '../paraTestes'
import { estrear } from './rua'

/** O que o navegador tem de cada telefone: o relógio, o sinal, o que guarda, onde está. */
interface NoNavegador {
  nuvem: Nuvem
  ator: Ator
  localStorage: Guardador
  eventos: EventTarget
  navigator: object
  comSinal: boolean
  /** Quanto o relógio está adiantado, e o que a página lhe soma. */
  erroMs: number
  desvioMs: number
  /** O que a página aberta sabe e não guarda. */
  memoria: Map<string, unknown>
}

/** O dia em que um relógio apagado volta a andar. */
const NO_PRINCIPIO_MS = Date.UTC(2015, 0, 1)

const naMao = new AsyncLocalStorage<NoNavegador>()

/** A de cada conta; sem ela, a de sempre. */
const senhas = new Map<string, string>()

/** Quem estava dentro com a antiga sai, e entra de novo; sem sinal, só dá por isso quando ele voltar. */
export async function trocarASenha({ casa }: Vida, uid: string, telefones: readonly Telefone[]): Promise<void> {
  const senha = `outra-${crypto.randomUUID()}`
  senhas.set(uid, senha)
  await casa.servidor.contas.definirSenha(uid, senha)
  for (const telefone of telefones) if (telefone.uid === uid && telefone.comSinal) await telefone.acharSinal()
}

/** Lido dentro de um telefone é o dele; fora, o do escritório. */
function deCadaUm<T extends object>(doTelefone: (telefone: NoNavegador) => T, doEscritorio: T): T {
  const qual = (): T => {
    const telefone = naMao.getStore()
    return telefone ? doTelefone(telefone) : doEscritorio
  }
  return new Proxy({} as T, {
    get(_, campo) {
      const valor = Reflect.get(qual(), campo, qual())
      return typeof valor === 'function' ? valor.bind(qual()) : valor
    },
    has: (_, campo) => Reflect.has(qual(), campo),
    ownKeys: () => Reflect.ownKeys(qual()),
    getOwnPropertyDescriptor: (_, campo) => Reflect.getOwnPropertyDescriptor(qual(), campo),
  })
}

const desvioDeCadaUm = { valueOf: () => naMao.getStore()?.desvioMs ?? 0 } as unknown as number

/** Cada página sabe do seu desvio, e aqui estão todas na mesma. */
function comAHoraDele<T>(conferir: () => T): T {
  const conferido = conferir()
  naMao.getStore()!.desvioMs = agoraEmMs() - Date.now()
  acertarPeloServidor(desvioDeCadaUm)
  return conferido
}

/** Quem grava sem sinal espera um pouco por um servidor que não vai responder. */
const ESPERAS_PELO_SERVIDOR = { de: 2_000, ate: 10_000 }

/** Todos os telefones vivem neste processo, com o servidor: cada um com o seu relógio, a sua rede e o que guarda. */
export function ligarTelefones(): void {
  const { Date: certa, setTimeout: esperar, fetch: pedir, navigator: doEscritorio } = globalThis
  const adiantado = () => naMao.getStore()?.erroMs ?? 0
  const agora = () => certa.now() + adiantado()
  vi.stubGlobal(
    'Date',
    new Proxy(certa, {
      construct: (data, partes, qual) => Reflect.construct(data, partes.length ? partes : [agora()], qual),
      get: (data, campo) => (campo === 'now' ? agora : Reflect.get(data, campo)),
    }),
  )
  vi.stubGlobal(
    'setTimeout',
    new Proxy(esperar, {
      apply(fazer, quem, [oQue, ms = 0, ...resto]) {
        const { de, ate } = ESPERAS_PELO_SERVIDOR
        const semResposta = naMao.getStore()?.comSinal === false && ms >= de && ms <= ate
        return Reflect.apply(fazer, quem, [oQue, semResposta ? 1 : ms, ...resto])
      },
    }),
  )
  vi.stubGlobal('fetch', (...pedido: Parameters<typeof fetch>) =>
    naMao.getStore()?.comSinal === false ? Promise.reject(new TypeError('fetch failed')) : pedir(...pedido),
  )
  const eventos = () => naMao.getStore()?.eventos
  vi.stubGlobal('addEventListener', (...a: Parameters<EventTarget['addEventListener']>) =>
    eventos()?.addEventListener(...a),
  )
  vi.stubGlobal('removeEventListener', (...a: Parameters<EventTarget['removeEventListener']>) =>
    eventos()?.removeEventListener(...a),
  )
  vi.stubGlobal('dispatchEvent', (evento: Event) => eventos()?.dispatchEvent(evento))
  vi.stubGlobal(
    'navigator',
    deCadaUm(telefone => telefone.navigator, doEscritorio ?? {}),
  )
  vi.stubGlobal(
    'localStorage',
    deCadaUm(telefone => telefone.localStorage, guardadorNaMemoria()),
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  usarNuvem(deCadaUm(telefone => telefone.nuvem, nuvemAtual()))
  ligarAtor(deCadaUm(telefone => telefone.ator, lerAtorAtual()!))
  // Uma soma lê-o como número: o de cada telefone é outro.
  acertarPeloServidor(desvioDeCadaUm)
}

type Perfil = Required<Pick<PerfilDeUsuario, 'nome' | 'role'>> & Partial<PerfilDeUsuario>

export class Telefone {
  readonly recusas: EscritaRecusada[] = []
  onde: Posicao = { lat: 0, lng: 0 }
  private constructor(
    readonly ator: Ator,
    private readonly pagina: PaginaDeTeste,
    private navegador: NoNavegador,
  ) {}

  /** Com a conta de outro telefone, são dois da mesma pessoa, ou do mesmo posto. */
  static async abrir({ casa }: Vida, perfil: Perfil, erroMs = 0, outro?: Telefone): Promise<Telefone> {
    const email = outro?.ator.email ?? `${perfil.nome.toLowerCase().replace(/\W+/g, '-')}@alfa.example`
    const uid =
      outro?.ator.uid ??
      (await criarPessoa(casa.servidor, AMBIENTE_DE_TESTE, { ...perfil, email, senha: SENHA_DE_TESTE })).uid
    const ator = montarAtor({
      conta: { uid, email, tipo: 'pessoa', daEquipe: false, funcionarioId: null },
      orgId: AMBIENTE_DE_TESTE,
      perfil: { ativo: true, permissoesModelo: 'soma', ...perfil, uid },
      grupos: [],
    })
    const navegador = {
      ...{ ator, localStorage: guardadorNaMemoria(), eventos: new EventTarget(), comSinal: true },
      ...{ erroMs, desvioMs: 0, memoria: new Map() },
    } as NoNavegador
    const pagina = naMao.run(navegador, () => new PaginaDeTeste(casa.servidor.endereco))
    const telefone = new Telefone(ator, pagina, navegador)
    navegador.navigator = {
      get onLine() {
        return telefone.comSinal
      },
      geolocation: {
        getCurrentPosition: (ler: (lida: object) => void) =>
          ler({ coords: { latitude: telefone.onde.lat, longitude: telefone.onde.lng, accuracy: 8 } }),
      },
    }
    await naMao.run(navegador, async () => {
      telefone.ouvir()
      await telefone.entrar()
    })
    onTestFinished(() => naMao.run(telefone.navegador, () => pagina.fechar()))
    return telefone
  }

  get uid(): string {
    return this.ator.uid
  }

  get comSinal(): boolean {
    return this.navegador.comSinal
  }

  /** Quantas gravações ainda guarda. */
  get porEnviar(): number {
    return this.pagina.nuvem.quantasEsperam
  }

  /** O que se faz com este telefone na mão. */
  fazer<T>(gesto: () => Promise<T>): Promise<T> {
    return naMao.run(this.navegador, async () => {
      comAHoraDele(seguirRelogio)
      if (this.comSinal && !this.pagina.nuvem.autenticacao.usuario) await this.entrar()
      return gesto()
    })
  }

  /** Até a página se fechar, é sempre o mesmo. */
  lembrar<T>(oQue: string, comecar: () => T): T {
    const { memoria } = naMao.getStore()!
    if (!memoria.has(oQue)) memoria.set(oQue, comecar())
    return memoria.get(oQue) as T
  }

  perderSinal(): Promise<void> {
    return this.fazer(async () => {
      this.navegador.comSinal = false
      this.pagina.semRede()
    })
  }

  /** Resolve quando já mandou tudo o que guardava. */
  acharSinal(): Promise<void> {
    return this.fazer(async () => {
      this.navegador.comSinal = true
      this.pagina.voltarRede()
      const { nuvem } = this.pagina
      await nuvem.autenticacao.token(true).catch(() => this.entrar())
      await this.ligar()
      await nuvem.nucleo.fila.assentar()
    })
  }

  /**
   * Outra pessoa entra neste telefone com a conta dela, faz o que tem a fazer, e devolve-o. O que o dono ainda não tinha mandado espera
   * que ele volte.
   */
  async emprestar<T>(a: Telefone, gesto: (comEle: Telefone) => Promise<T>): Promise<T> {
    const comEle = new Telefone(a.ator, this.pagina, this.navegador)
    const sair = () => this.pagina.nuvem.autenticacao.sair()
    await this.fazer(sair)
    this.navegador.ator = a.ator
    const feito = await comEle.fazer(async () => {
      const resposta = await gesto(comEle)
      await this.pagina.nuvem.nucleo.fila.assentar()
      await sair()
      return resposta
    })
    this.navegador.ator = this.ator
    await this.fazer(async () => {})
    return feito
  }

  /** Quem ouve que o aparelho perdeu a hora põe-lhe a do seu relógio de pulso. */
  acertarAHora(): void {
    this.navegador.erroMs = 0
  }

  /**
   * A página fecha-se a meio do que fazia, e abre de novo com o que o aparelho guardou. Às vezes o relógio também se apaga: volta a
   * andar de um dia qualquer.
   */
  ficarSemBateria(perdeAHora = false): Promise<void> {
    const erroMs = perdeAHora ? NO_PRINCIPIO_MS - Date.now() : this.navegador.erroMs
    const fechada = this.navegador
    this.navegador = { ...fechada, memoria: new Map(), erroMs }
    // O que a página fechada ainda tivesse por fazer não se faz na nova, nem muda o que o aparelho guardou.
    fechada.localStorage = guardadorNaMemoria()
    return this.fazer(async () => {
      await this.pagina.recarregar()
      this.ouvir()
      if (this.comSinal) await this.ligar()
    })
  }

  private async entrar(): Promise<void> {
    await this.pagina.nuvem.autenticacao.entrar(this.ator.email!, senhas.get(this.uid) ?? SENHA_DE_TESTE)
    await this.ligar()
    await estrear(this)
  }

  /** O relógio de todos salta minutos de uma vez: só com a página já ligada. */
  private ligar(): Promise<void> {
    return vi.waitFor(() => expect(this.pagina.nuvem.nucleo.canal.pronto).toBe(true), 30_000)
  }

  private ouvir(): void {
    this.navegador.nuvem = this.pagina.nuvem
    this.pagina.nuvem.acertarOQueEspera = (...entrada) => comAHoraDele(() => acertarOQueEspera(...entrada))
    this.pagina.nuvem.aoRecusarGuardada(recusa => this.recusas.push(recusa))
  }
}
