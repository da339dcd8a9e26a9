import { setTimeout as esperar } from 'node:timers/promises'
import { Cron } from 'croner'
import { ErroDaNuvem } from '../../comum/erros'
import { FUSO_DO_NEGOCIO } from '../../comum/fuso'
import type { Banco } from '../banco'
import { comPrazo } from '../comPrazo'
import { rastroDoErro } from '../falhas'
import { semNinguemAEsperar } from '../ninguemEspera'
import { deRelogioErrado, type Posse, PRAZO_DA_VEZ_MS, temDono, Vez } from '../vez'
import type { HoraDaRotina, Meios, Rotina } from './funcao'

/** Quantas vezes se tenta a mesma hora marcada, contando as que o processo morreu no meio. */
const TENTATIVAS = 3
/** Um ambiente de cada vez; o que demora mais que isto continua, sem que os seguintes esperem por ele. */
const ESPERA_POR_AMBIENTE_MS = 5_000
/** A que travou renovaria a vez para sempre, e aquele ambiente nunca mais a teria. */
const PRAZO_DA_ROTINA_MS = 30 * 60_000
/** A que roda a todo minuto não grava a todo minuto que rodou. */
const ENTRE_ANOTACOES_MS = 5 * 60_000

const LARGADA = 'Três tentativas não chegaram ao fim: esta hora já não se tenta.'

interface Andamento {
  /** A última hora marcada que alguém começou, e quantas vezes. */
  marcada: number
  tentativas: number
  /** A última que alguém terminou. */
  feita: number
  /** Quantas tentativas seguidas não terminaram, contando a que está em curso. */
  falhas: number
}

/** Como ficou uma hora marcada num ambiente; a largada já não se tenta, embora ninguém a tenha acabado. */
type Desfecho = 'feita' | 'largada' | 'por fazer'

const caminhoDaVez = (nome: string, ambiente: string): string =>
  ambiente ? `orgs/${ambiente}/vezes_das_rotinas/${nome}` : `vezes_das_rotinas/${nome}`

function estaResolvida(
  { feita = 0, marcada = 0, tentativas = 0 }: Partial<Andamento>,
  hora: number,
  agora = Date.now(),
): boolean {
  if (deRelogioErrado(Math.max(feita, marcada), Math.max(hora, agora))) return false
  return feita >= hora || marcada > hora || (marcada === hora && tentativas >= TENTATIVAS)
}

/** Toma a vez de rodar uma hora marcada: de todos os processos, só um consegue, e só enquanto ela não foi feita. */
export const tomarAVez = (banco: Banco, caminho: string, hora: number, agora = Date.now()): Promise<Vez | null> =>
  Vez.tomar<Andamento>(
    banco,
    caminho,
    andamento => {
      if (estaResolvida(andamento, hora, agora)) return null
      return {
        marcada: hora,
        tentativas: andamento.marcada === hora ? (andamento.tentativas ?? 0) + 1 : 1,
        falhas: (andamento.falhas ?? 0) + 1,
      }
    },
    agora,
  )

/** Achar uma hora no calendário leva milésimos, e cada rotina a pergunta a todo minuto: vale até chegar a seguinte. */
const horasDe = new Map<string, { ultima: number; seguinte: number }>()

/** A hora marcada mais recente que já chegou. */
function ultimaHora({ quando }: Rotina, agora: number): number {
  const conhecidas = horasDe.get(quando)
  if (conhecidas && conhecidas.ultima <= agora && agora < conhecidas.seguinte) return conhecidas.ultima
  const horario = new Cron(quando, { timezone: FUSO_DO_NEGOCIO })
  // O cron só responde o que vem antes do segundo dado.
  const ultima = horario.previousRuns(1, new Date(agora + 1_000))[0]?.getTime() ?? 0
  horasDe.set(quando, { ultima, seguinte: horario.nextRun(new Date(agora))?.getTime() ?? Infinity })
  return ultima
}

export class Rotinas {
  /** A hora marcada de cada rotina que já não pede nada, em nenhum ambiente. */
  readonly #emDia = new Map<string, number>()
  readonly #emCurso = new Map<string, Promise<void>>()
  /** Quando se gravou pela última vez que cada rotina rodou. */
  readonly #anotadas = new Map<string, number>()
  /** As vezes cuja última tentativa falhou: só outra que dê certo acaba com a conta das seguidas. */
  readonly #falharam = new Set<string>()
  #relogio?: Cron
  #fechadas = false

  constructor(
    private readonly meios: () => Meios,
    private readonly carregar: () => Promise<readonly (readonly [nome: string, rotina: Rotina])[]>,
  ) {}

  /** Daqui em diante cada rotina roda na sua hora; a que passou com o servidor parado roda já, uma vez só. */
  async marcar(): Promise<void> {
    // Uma rotina com defeito no horário impede a partida, em vez de nunca rodar.
    for (const [, rotina] of await this.carregar()) ultimaHora(rotina, Date.now())
    this.#relogio = new Cron('* * * * *', { unref: true }, () => void this.porEmDia())
    void this.porEmDia()
  }

  async porEmDia(agora = Date.now()): Promise<void> {
    const todas = await this.carregar()
    await Promise.all(
      todas.map(([nome, rotina]) => {
        const emCurso =
          this.#emCurso.get(nome) ??
          semNinguemAEsperar(() => this.#porEmDia(nome, rotina, agora))
            .catch(erro => this.#registrar(nome, '', erro))
            .finally(() => this.#emCurso.delete(nome))
        this.#emCurso.set(nome, emCurso)
        return emCurso
      }),
    )
  }

  /** Fora do horário, e sem contar como a hora marcada; espera quem a estiver rodando. */
  async rodar(nome: string, ambiente?: string, marcada = new Date()): Promise<void> {
    const [, rotina] = (await this.carregar()).find(([outro]) => outro === nome) ?? []
    if (!rotina) throw new ErroDaNuvem('not-found', `A rotina "${nome}" não existe.`)
    const erros: unknown[] = []
    for (const onde of ambiente && rotina.porAmbiente ? [ambiente] : await this.#ambientes(rotina)) {
      const vez = await this.#esperarAVez(caminhoDaVez(nome, onde))
      try {
        await this.#executar(nome, rotina, { ambiente: onde, marcada })
      } catch (erro) {
        erros.push(erro)
      }
      await vez.soltar()
    }
    if (erros.length) throw erros[0]
  }

  /** A que estiver no meio não é esperada: o prazo da vez acaba, e ela é retomada. */
  fechar(): void {
    this.#fechadas = true
    this.#relogio?.stop()
  }

  async #porEmDia(nome: string, rotina: Rotina, agora: number): Promise<void> {
    const hora = ultimaHora(rotina, agora)
    if (this.#emDia.get(nome) === hora) return
    const deve = hora > (await this.#conhecidaDesde(nome, agora))
    if (!deve || (await this.#percorrer(nome, rotina, hora))) this.#emDia.set(nome, hora)
  }

  /** Verdadeiro quando a hora já não pede nada em nenhum ambiente. */
  async #percorrer(nome: string, rotina: Rotina, hora: number): Promise<boolean> {
    const todos = await this.#ambientes(rotina)
    const comTrabalho = await this.#comTrabalho(nome, rotina, hora, todos)
    let emDia = true
    // Só se anota que rodou depois de passar por todos, e se nem todos falharam: onde não havia nada a fazer, nada falhou.
    let passouPorTodos = false
    let algumFeito = !todos.length || comTrabalho.length < todos.length
    const anotar = async () => {
      if (passouPorTodos && algumFeito) await this.#anotarRodada(nome)
    }
    for (const ambiente of comTrabalho) {
      if (this.#fechadas) return false
      const cumprir = async (): Promise<boolean> => {
        const desfecho = await this.#cumprir(nome, rotina, ambiente, hora)
        if (desfecho === 'feita') {
          algumFeito = true
          this.#falharam.delete(caminhoDaVez(nome, ambiente))
        }
        // O que demorou mais do que se esperou por ele acaba depois da volta.
        await anotar()
        return desfecho !== 'por fazer'
      }
      const cumprida = cumprir().catch(async erro => {
        this.#falharam.add(caminhoDaVez(nome, ambiente))
        this.#registrar(nome, ambiente, erro)
        await this.#alertar(nome, ambiente, erro)
        return false
      })
      const resolvida = await Promise.race([cumprida, esperar(ESPERA_POR_AMBIENTE_MS, false, { ref: false })])
      emDia &&= resolvida
    }
    passouPorTodos = true
    await anotar()
    return emDia
  }

  /** Onde a rotina tem o que fazer, e onde falhou até agora: só outra vez dela resolve o alerta. */
  async #comTrabalho(nome: string, { ondeHaTrabalho }: Rotina, hora: number, todos: string[]): Promise<string[]> {
    if (!ondeHaTrabalho) return todos
    const { banco, alertas } = this.meios()
    const comTrabalho = await banco.ambientesCom(ondeHaTrabalho(new Date(hora)))
    for (const ambiente of await alertas.ambientesDe({ especie: 'rotina', nome })) comTrabalho.add(ambiente)
    return todos.filter(ambiente => comTrabalho.has(ambiente) || this.#falharam.has(caminhoDaVez(nome, ambiente)))
  }

  /** Uma rotina nova não deve as horas de antes de existir. */
  #conhecidaDesde(nome: string, agora: number): Promise<number> {
    return this.meios().banco.transacao(async t => {
      const { desde } = (await t.ler<{ desde?: number }>(`rotinas/${nome}`)) ?? {}
      if (desde !== undefined && !deRelogioErrado(desde, agora)) return desde
      t.gravar(`rotinas/${nome}`, { desde: agora })
      return agora
    })
  }

  async #cumprir(nome: string, rotina: Rotina, ambiente: string, hora: number): Promise<Desfecho> {
    const meios = this.meios()
    const caminho = caminhoDaVez(nome, ambiente)
    const vez = await tomarAVez(meios.banco, caminho, hora)
    if (!vez) return this.#comoFicou(nome, ambiente, hora)
    let notas = {}
    try {
      await meios.uso.medir(nome, () => this.#executar(nome, rotina, { ambiente, marcada: new Date(hora) }))
      notas = { feita: hora, falhas: 0 }
    } finally {
      await vez.soltar(notas)
    }
    await meios.alertas.resolver({ especie: 'rotina', nome }, ambiente)
    return 'feita'
  }

  /** A que morre com o processo não avisa ninguém: di-lo quem depois a acha largada. */
  async #comoFicou(nome: string, ambiente: string, hora: number): Promise<Desfecho> {
    const { banco, alertas } = this.meios()
    const andamento: Partial<Andamento & Posse> = (await banco.ler(caminhoDaVez(nome, ambiente))) ?? {}
    if (!estaResolvida(andamento, hora)) return 'por fazer'
    const { feita = 0, marcada } = andamento
    if (feita >= hora) return 'feita'
    if (marcada !== hora) return 'largada'
    if (temDono(andamento)) return 'por fazer'
    await alertas.levantarSeFalta({ especie: 'rotina', nome }, ambiente, LARGADA)
    return 'largada'
  }

  async #alertar(nome: string, ambiente: string, erro: unknown): Promise<void> {
    if (this.#fechadas) return
    const { banco, alertas } = this.meios()
    const { falhas = 0 } = (await banco.ler<Partial<Andamento>>(caminhoDaVez(nome, ambiente))) ?? {}
    if (falhas >= TENTATIVAS) await alertas.levantar({ especie: 'rotina', nome }, ambiente, erro)
  }

  async #anotarRodada(nome: string): Promise<void> {
    const agora = Date.now()
    if (agora - (this.#anotadas.get(nome) ?? 0) < ENTRE_ANOTACOES_MS) return
    this.#anotadas.set(nome, agora)
    await this.meios().banco.mesclar(`rotinas/${nome}`, { ultimaRodadaEm: new Date(agora).toISOString() })
  }

  #executar(nome: string, rotina: Rotina, hora: Omit<HoraDaRotina, 'ultimaFeita'>): Promise<unknown> {
    const meios = this.meios()
    const ultimaFeita = async () => {
      const { feita } = (await meios.banco.ler<Partial<Andamento>>(caminhoDaVez(nome, hora.ambiente))) ?? {}
      const agora = Math.max(hora.marcada.getTime(), Date.now())
      return feita && !deRelogioErrado(feita, agora) ? new Date(feita) : null
    }
    return comPrazo(rotina.executar({ ...hora, ultimaFeita }, meios), PRAZO_DA_ROTINA_MS, 'A rotina')
  }

  async #esperarAVez(caminho: string): Promise<Vez> {
    for (const ate = Date.now() + 2 * PRAZO_DA_VEZ_MS; Date.now() < ate; await esperar(200)) {
      const vez = await Vez.tomar(this.meios().banco, caminho)
      if (vez) return vez
    }
    throw new ErroDaNuvem('unavailable', 'Esta rotina já está rodando. Tente de novo daqui a pouco.')
  }

  async #ambientes({ porAmbiente }: Rotina): Promise<string[]> {
    return porAmbiente ? (await this.meios().banco.buscar('orgs')).map(({ id }) => id) : ['']
  }

  #registrar(rotina: string, ambiente: string, erro: unknown): void {
    if (!this.#fechadas) this.meios().registro.error({ rotina, ambiente, erro: rastroDoErro(erro) }, 'a rotina falhou')
  }
}
