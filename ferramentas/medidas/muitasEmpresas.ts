import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as esperar } from 'node:timers/promises'
import { INTERVALO_DA_PODA, prazosDaPoda } from '@nuvem/servidor/armazem/poda'
import type { PostgresDeTeste } from '@nuvem/servidor/armazem/postgresDeTeste'
import { gatilhoDaFila } from '@nuvem/servidor/gatilhos/disparos'
import type { Servidor } from '@nuvem/servidor/servidor'
import pg from 'pg'
import { abrirServidor } from '@/servidor'
import { mediana } from './medida'

export const BATIDAS_POR_SEGUNDO = 28

/** Cada gravação demora mais 15 ms a ficar no disco. */
const DISCO_DEMORADO = `
  CREATE FUNCTION demorar() RETURNS trigger LANGUAGE plpgsql AS 'BEGIN PERFORM pg_sleep(0.015); RETURN NULL; END';
  CREATE CONSTRAINT TRIGGER demorar AFTER INSERT ON diario DEFERRABLE INITIALLY DEFERRED
    FOR EACH ROW EXECUTE FUNCTION demorar()`

const empresa = (n: number): string => `orgs/empresa-${n}`

/** Quantos comandos este processo manda ao PostgreSQL enquanto dura o trabalho. */
async function contarComandos<T>(trabalho: () => Promise<T>): Promise<{ resultado: T; comandos: number }> {
  const { query } = pg.Client.prototype
  let comandos = 0
  pg.Client.prototype.query = function (this: pg.Client, ...pedido: unknown[]) {
    comandos++
    return Reflect.apply(query, this, pedido)
  } as typeof query
  try {
    return { resultado: await trabalho(), comandos }
  } finally {
    pg.Client.prototype.query = query
  }
}

/**
 * Um servidor num PostgreSQL só dele, com empresas que têm um nome e mais nada. Contam-se gravações e comandos, e não segundos: uma
 * máquina ocupada não os muda.
 */
export class MuitasEmpresas {
  #gravacoes = 0
  #nasEmpresas = 0
  /** As mudanças que ainda esperam pelo seu gatilho. */
  #porAtender = 0
  #batidas = 0

  private constructor(
    private readonly quantas: number,
    private readonly lugar: { databaseUrl: string; dados: string },
    private readonly servidor: Servidor,
    /** Quantos custou abrir o servidor, já com as empresas lá. */
    readonly comandosAoAbrir: number,
  ) {
    servidor.armazem.ouvir(({ ambiente, mudancas }) => {
      this.#gravacoes++
      if (ambiente) this.#nasEmpresas++
      for (const { colecao, antes, depois } of mudancas)
        if (gatilhoDaFila(colecao)) this.#porAtender += Number(!antes) - Number(!depois)
    })
  }

  static async abrir(postgres: PostgresDeTeste, quantas: number): Promise<MuitasEmpresas> {
    const lugar = { databaseUrl: await postgres.novoBanco(), dados: mkdtempSync(join(tmpdir(), 'empresas-')) }
    const abrir = () => abrirServidor({ porta: 0, registro: 'calado', ...lugar })
    const primeiro = await abrir()
    const lote = primeiro.banco.lote()
    for (let n = 0; n < quantas; n++)
      lote.gravar(empresa(n), { nome: `Empresa ${n}` }).gravar(`${empresa(n)}/config/dp`, {})
    await primeiro.banco.semGatilhos().escrever(lote)
    await primeiro.fechar()
    const { resultado: servidor, comandos } = await contarComandos(abrir)
    const empresas = new MuitasEmpresas(quantas, lugar, servidor, comandos)
    // Uma rotina não deve as horas de antes de o servidor a conhecer.
    await empresas.#rotinasDas('14:28')
    return empresas
  }

  async fechar(): Promise<void> {
    await this.servidor.fechar()
    rmSync(this.lugar.dados, { recursive: true, force: true })
  }

  /** O que as rotinas gravam quando nada se passa: num minuto qualquer, e no que traz também as de cada quarto de hora. */
  async emSossego() {
    return {
      minuto: await this.#contarGravacoes(() => this.#rotinasDas('14:29')),
      // Sem as de hora a hora.
      quartoDeHora: await this.#contarGravacoes(() => this.#rotinasDas('14:30')),
    }
  }

  /** Quantas das gravações do próprio servidor ainda se lembram daqui a um dia. */
  async lembradasAmanha(): Promise<number> {
    const { rows } = await this.#mandar('SELECT em FROM gravacoes')
    // Só depois de as ler: a que entrou neste milésimo de segundo também faz um dia amanhã.
    const { gravacoes } = prazosDaPoda(Date.now() + INTERVALO_DA_PODA)
    return rows.filter(({ em }) => Number(em) >= gravacoes).length
  }

  /** Uma batida de um telefone, sempre na mesma empresa, com tudo o que desencadeia. */
  async umaBatida(): Promise<{ gravacoes: number; comandos: number }> {
    const { resultado, todas } = await this.#contarGravacoes(() =>
      contarComandos(async () => {
        await this.#bater(0)
        await this.#acabarGatilhos()
      }),
    )
    return { gravacoes: todas, comandos: resultado.comandos }
  }

  /** Cada uma de muitas batidas ao mesmo tempo na mesma empresa, com tudo o que desencadeiam. */
  async deUmaVez(quantas: number): Promise<{ gravacoes: number; planos: number }> {
    const baterTodas = async () => {
      await Promise.all(Array.from({ length: quantas }, () => this.#bater(0)))
      await this.#acabarGatilhos()
    }
    // As conexões que só se abrem com tanta gente ainda não têm plano nenhum.
    await baterTodas()
    const planosAntes = await this.#planosFeitos()
    const { todas } = await this.#contarGravacoes(baterTodas)
    return { gravacoes: todas / quantas, planos: ((await this.#planosFeitos()) - planosAntes) / quantas }
  }

  /** Quantas gravações entram até a batida do meio ter resposta, com a dela, em sossego e à hora cheia, num disco que demora. */
  async ateAResposta(): Promise<{ emSossego: number; aHoraCheia: number }> {
    await this.#mandar(DISCO_DEMORADO)
    // A primeira de cada empresa ainda toma a vez dos gatilhos dela.
    await Promise.all(Array.from({ length: this.quantas }, () => this.#bater()))
    await this.#acabarGatilhos()
    return {
      emSossego: await this.#baterEnquanto(esperar((this.quantas / BATIDAS_POR_SEGUNDO) * 1_000)),
      aHoraCheia: await this.#baterEnquanto(this.#rotinasDas('15:00')),
    }
  }

  async #baterEnquanto(trabalho: Promise<unknown>): Promise<number> {
    let acabou = false
    const fim = trabalho.finally(() => {
      acabou = true
    })
    const ateAResposta: Promise<number>[] = []
    while (!acabou) {
      ateAResposta.push(this.#contarGravacoes(() => this.#bater()).then(({ todas }) => todas))
      await esperar(1_000 / BATIDAS_POR_SEGUNDO)
    }
    await fim
    const contadas = await Promise.all(ateAResposta)
    await this.#acabarGatilhos()
    return mediana(contadas)
  }

  #bater(n = this.#batidas % this.quantas) {
    const nsr = ++this.#batidas
    return this.servidor.banco.gravar(`${empresa(n)}/pontos/${nsr}`, {
      funcionarioId: 'ana',
      postoId: 'matriz',
      tipo: 'Entrada',
      metodo: 'facial',
      data: new Date().toISOString(),
      dispositivoId: 'cel-ana',
      nsr,
    })
  }

  async #acabarGatilhos(): Promise<void> {
    while (this.#porAtender) await esperar(5)
  }

  #rotinasDas(hora: string): Promise<void> {
    return this.servidor.rotinas.porEmDia(Date.parse(`2030-03-05T${hora}-03:00`))
  }

  async #contarGravacoes<T>(trabalho: () => Promise<T>) {
    const [todas, nasEmpresas] = [this.#gravacoes, this.#nasEmpresas]
    const resultado = await trabalho()
    return { resultado, todas: this.#gravacoes - todas, nasEmpresas: this.#nasEmpresas - nasEmpresas }
  }

  async #planosFeitos(): Promise<number> {
    await this.#mandar('CREATE EXTENSION IF NOT EXISTS pg_stat_statements')
    const { rows } = await this.#mandar(`SELECT sum(plans)::int AS planos FROM pg_stat_statements
      WHERE dbid = (SELECT oid FROM pg_database WHERE datname = current_database())`)
    return rows[0].planos
  }

  async #mandar(sql: string): Promise<pg.QueryResult> {
    const banco = new pg.Client(this.lugar.databaseUrl)
    await banco.connect()
    try {
      return await banco.query(sql)
    } finally {
      await banco.end()
    }
  }
}
