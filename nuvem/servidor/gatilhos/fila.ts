import { setTimeout as esperar } from 'node:timers/promises'
import type { OrigemDoAlerta } from '../alertas'
import type { Busca, Registro } from '../banco'
import { comPrazo } from '../comPrazo'
import { rastroDoErro } from '../falhas'
import { AindaNao, type Gatilho, type Meios } from '../funcoes/funcao'
import { semNinguemAEsperar } from '../ninguemEspera'
import { deRelogioErrado, PRAZO_DA_VEZ_MS, type Vez } from '../vez'
import { abrirDisparo, type DisparoGuardado, filaDoGatilho } from './disparos'
import type { VezDasFilas } from './vezDasFilas'

const PAGINA = 100
/** Quem não tem a vez volta a olhar até ver a fila vazia: o dono dela pode ter morrido. */
const ESPERA_PELA_VEZ_MS = 1_000
const ESPERA_PELO_BANCO_MS = 5_000
/** Quase todos os disparos acabam antes disto. */
const ESPERA_AO_FECHAR_MS = 1_000
const PRAZO_DO_DISPARO_MS = 5 * 60_000
const MAIOR_ESPERA_MS = 60 * 60_000
/** O que falha há mais tempo que isto não se resolve sozinho. */
const PRESO_DEPOIS_DE_MS = 60 * 60_000

const esperaDepoisDe = (falhas: number): number => Math.min(1_000 * 2 ** (falhas - 1), MAIOR_ESPERA_MS)

/** Os disparos de um gatilho num ambiente, atendidos um de cada vez pelo processo que tem a vez. */
export class Fila {
  readonly caminho: string
  readonly #origem: OrigemDoAlerta
  /** A volta em curso neste processo. */
  atendendo: Promise<void> | null = null
  #emCurso = ''
  #haMais = false
  #fechada = false
  #despertador?: NodeJS.Timeout

  constructor(
    private readonly meios: Meios,
    private readonly ambiente: string,
    readonly nome: string,
    private readonly gatilho: Gatilho,
    private readonly vez: VezDasFilas,
  ) {
    this.caminho = filaDoGatilho(ambiente, nome)
    this.#origem = { especie: 'gatilho', nome }
  }

  acordar(): void {
    if (this.#fechada) return
    this.#haMais = true
    this.atendendo ??= semNinguemAEsperar(() => this.#atender())
  }

  /**
   * Depois disto a vez pode ser de outro processo, mesmo com um disparo a meio: fica guardado nele que ainda não se repete, e só as
   * outras mudanças do mesmo registro esperam que acabe.
   */
  async fechar(): Promise<void> {
    this.#fechada = true
    clearTimeout(this.#despertador)
    await Promise.race([this.atendendo, esperar(ESPERA_AO_FECHAR_MS, null, { ref: false })])
    if (!this.atendendo) return
    const reservar = () =>
      this.meios.banco
        .atualizar(`${this.caminho}/${this.#emCurso}`, { retomarEm: Date.now() + PRAZO_DA_VEZ_MS })
        // Acabou entretanto.
        .catch(() => {})
    const relogio = setInterval(reservar, PRAZO_DA_VEZ_MS / 3)
    void this.atendendo.finally(() => clearInterval(relogio))
    await reservar()
  }

  async #atender(): Promise<void> {
    while (this.#haMais && !this.#fechada) {
      this.#haMais = false
      clearTimeout(this.#despertador)
      const voltarEm = await this.#darUmaVolta().catch(erro => {
        this.#registrar({}, erro, 'a fila do gatilho não andou')
        return Date.now() + ESPERA_PELO_BANCO_MS
      })
      if (!Number.isFinite(voltarEm)) continue
      // O relógio pode ter sido acertado durante a volta.
      const falta = deRelogioErrado(voltarEm, Date.now()) ? 0 : voltarEm - Date.now()
      this.#despertador = setTimeout(() => this.acordar(), falta).unref()
    }
    this.atendendo = null
  }

  /** Responde quando é preciso voltar; infinito, se não ficou nada. */
  async #darUmaVolta(): Promise<number> {
    const voltarEm = await this.vez.usar(vez => this.#percorrer(vez))
    if (voltarEm !== null) return voltarEm
    const [porAtender] = await this.meios.banco.buscar(this.caminho, { limite: 1 })
    return porAtender ? Date.now() + ESPERA_PELA_VEZ_MS : Number.POSITIVE_INFINITY
  }

  async #percorrer(vez: Vez): Promise<number> {
    let voltarEm = Number.POSITIVE_INFINITY
    // Depois de uma falha, só as outras mudanças do mesmo registro esperam por ela.
    const parados = new Set<string>()
    /** Os registros cuja última mudança já acabou e ainda está a sair da fila. */
    const aSair = new Map<string, Promise<void>>()
    let falhaASair: unknown
    try {
      for await (const guardado of this.#guardados()) {
        const registro = `${guardado.colecao}/${guardado.registro}`
        if (parados.has(registro)) continue
        // Se ela não chegar a sair, repete-se: depois desta, o gatilho via o registro voltar atrás.
        await aSair.get(registro)
        if (falhaASair) throw falhaASair
        // Acabou a meio, com um disparo demorado ou um acerto do relógio: renova-se já, se não é de outro.
        if (this.#fechada || !vez.vale) return Date.now()
        const { retomarEm = 0 } = guardado
        const espera = retomarEm > Date.now() && !deRelogioErrado(retomarEm, Date.now())
        this.#emCurso = guardado.id
        const adiadoPara = espera ? retomarEm : await this.#disparar(guardado)
        if (adiadoPara === null) {
          const saiu = this.vez.tirar(this.caminho, guardado).then(
            () => void aSair.delete(registro),
            erro => {
              falhaASair = erro
            },
          )
          aSair.set(registro, saiu)
          continue
        }
        parados.add(registro)
        voltarEm = Math.min(voltarEm, adiadoPara)
      }
    } finally {
      await Promise.all(aSair.values())
    }
    if (falhaASair) throw falhaASair
    if (!parados.size) await this.meios.alertas.resolver(this.#origem, this.ambiente)
    return voltarEm
  }

  /** Aos poucos, sem prender uma leitura do banco enquanto os gatilhos trabalham. */
  async *#guardados(): AsyncGenerator<Registro<DisparoGuardado>> {
    let adiante: Busca = {}
    for (;;) {
      const pagina = await this.meios.banco.buscar<DisparoGuardado>(this.caminho, { limite: PAGINA, ...adiante })
      yield* pagina
      if (pagina.length < PAGINA) return
      adiante = { depoisDe: { valores: [], id: pagina.at(-1)!.id } }
    }
  }

  /** Nulo quando deu certo; senão, a hora da próxima tentativa. */
  async #disparar(guardado: Registro<DisparoGuardado>): Promise<number | null> {
    const { banco } = this.meios
    const disparo = await abrirDisparo(banco, this.ambiente, this.caminho, guardado)
    try {
      await this.meios.uso.medir(this.nome, () =>
        comPrazo(this.gatilho.executar(disparo, this.meios), PRAZO_DO_DISPARO_MS, 'O gatilho'),
      )
    } catch (erro) {
      const falhas = (guardado.falhas ?? 0) + 1
      const retomarEm = Date.now() + esperaDepoisDe(falhas)
      this.#registrar({ registro: `${disparo.colecao}/${disparo.id}`, falhas }, erro, 'o gatilho falhou')
      await banco.atualizar(`${this.caminho}/${guardado.id}`, {
        falhas,
        retomarEm,
        erro: rastroDoErro(erro).slice(0, 2_000),
      })
      if (!(erro instanceof AindaNao) && Date.now() - guardado.em >= PRESO_DEPOIS_DE_MS)
        await this.meios.alertas.levantar(this.#origem, this.ambiente, erro)
      return retomarEm
    }
    return null
  }

  #registrar(dados: object, erro: unknown, frase: string): void {
    const { nome: gatilho, ambiente } = this
    this.meios.registro.error({ gatilho, ambiente, ...dados, erro: rastroDoErro(erro) }, frase)
  }
}
