import { type ConsultaCrua, comparadorDaConsulta, type DocumentoCru, pertence } from '../comum/consulta'
import { aplicarEscrita, type Escrita } from '../comum/escrita'
import { type Dados, type DadosCrus, decodificar } from '../comum/valores'
import type { Camada } from './fila'
import {
  type Banco,
  type DocumentoDaConsulta,
  type MudancaNaConsulta,
  ReferenciaDoDocumento,
  type RetratoDaConsulta,
  type RetratoDoDocumento,
} from './referencias'

/** De um documento com escritas deste aparelho por cima: nenhuma versão do servidor é essa. */
export const VERSAO_DAQUI = -1

/** Um documento pronto para as telas: o mesmo objeto enquanto nada nele mudar. */
export class DocumentoNaTela implements DocumentoDaConsulta, DocumentoCru {
  readonly id: string
  readonly versao: number
  readonly dados: DadosCrus

  constructor(
    private readonly banco: Banco,
    private readonly colecao: string,
    { id, versao, dados }: DocumentoCru,
    readonly temPendencias = false,
    /** O que a pessoa podia ver quando ele veio assim. */
    public acesso = '',
  ) {
    this.id = id
    this.versao = versao
    this.dados = dados
  }
  get ref(): ReferenciaDoDocumento {
    return new ReferenciaDoDocumento(this.banco, `${this.colecao}/${this.id}`)
  }
  exists(): boolean {
    return true
  }
  data<T = Dados>(): T {
    return this.dados as T
  }
}

/**
 * Dois documentos com o mesmo id, a mesma versão e o mesmo acesso têm os mesmos dados, ainda que lidos em dias diferentes.
 * Nula enquanto há escritas deste aparelho por cima.
 */
export const origemDoDocumento = (doc: DocumentoDaConsulta): { versao: number; acesso: string } | null =>
  doc instanceof DocumentoNaTela && doc.versao !== VERSAO_DAQUI ? doc : null

/** A resposta de uma consulta num momento, com as escritas deste aparelho por cima. */
export interface Vista {
  docs: readonly DocumentoDaConsulta[]
  temPendencias: boolean
  daCopia: boolean
  /** O servidor responde, mas há algum tempo que não consegue ler isto. */
  atrasada: boolean
}

/** O que se sabe de um documento e a sequência até onde isso vale. */
export interface Conhecido {
  dados: DadosCrus
  versao: number
  seq: number
}

type Passo = Omit<Camada, 'daColecao'> & { passo: Escrita }

/** As escritas de cada documento, em ordem. */
export function camadasPorDocumento(camadas: Camada[]): Map<string, Passo[]> {
  const porId = new Map<string, Passo[]>()
  for (const { escrita, entrouEm, daColecao } of camadas)
    for (const passo of daColecao) {
      const id = passo.caminho.slice(passo.caminho.lastIndexOf('/') + 1)
      const doId = porId.get(id)
      if (doId) doId.push({ escrita, entrouEm, passo })
      else porId.set(id, [{ escrita, entrouEm, passo }])
    }
  return porId
}

/** O documento com as escritas por cima. A que o servidor vai recusar (criar o que existe, mudar o que não há) não aparece. */
export function comEscritas(base: DadosCrus | null, passos: Passo[]): DadosCrus | null {
  let dados = base
  for (const { escrita, passo } of passos)
    try {
      dados = aplicarEscrita(dados, passo, escrita.criadaEm)
    } catch {}
  return dados && dados !== base ? decodificar<DadosCrus>(dados) : dados
}

/** Junta documentos a uma lista já ordenada. */
export function ordenarJuntos<D extends DocumentoCru>(ordenados: D[], novos: D[], consulta: ConsultaCrua): D[] {
  const comparar = comparadorDaConsulta(consulta)
  if (novos.length > 32 || novos.length > ordenados.length) return [...ordenados, ...novos].sort(comparar)
  const lista = [...ordenados]
  for (const novo of novos) {
    let [inicio, fim] = [0, lista.length]
    while (inicio < fim) {
      const meio = (inicio + fim) >> 1
      if (comparar(lista[meio]!, novo) < 0) inicio = meio + 1
      else fim = meio
    }
    lista.splice(inicio, 0, novo)
  }
  return lista
}

export const cabe = (consulta: ConsultaCrua, id: string, dados: DadosCrus): boolean => pertence(consulta, { id, dados })

function compararRetratos(
  antes: readonly DocumentoDaConsulta[],
  depois: readonly DocumentoDaConsulta[],
): MudancaNaConsulta[] {
  if (antes === depois) return []
  const anteriores = new Map(antes.map(doc => [doc.id, doc]))
  const mudancas: MudancaNaConsulta[] = []
  for (const doc of depois) {
    const anterior = anteriores.get(doc.id)
    if (!anterior) mudancas.push({ tipo: 'added', doc })
    else if (anterior !== doc) mudancas.push({ tipo: 'modified', doc })
    anteriores.delete(doc.id)
  }
  return [...[...anteriores.values()].map(doc => ({ tipo: 'removed' as const, doc })), ...mudancas]
}

/** Um documento lido pelo caminho, exista ou não. */
export class DocumentoLido implements RetratoDoDocumento {
  constructor(
    readonly ref: ReferenciaDoDocumento,
    private readonly dados: DadosCrus | undefined,
    readonly temPendencias: boolean,
    readonly daCopia: boolean,
  ) {}
  get id(): string {
    return this.ref.id
  }
  exists(): boolean {
    return this.dados !== undefined
  }
  data<T = Dados>(): T | undefined {
    return this.dados as T | undefined
  }
}

/** O que um ouvinte recebe: a vista de agora e, se ele perguntar, o que mudou desde a anterior. */
export class RetratoDaVista implements RetratoDaConsulta {
  readonly docs: readonly DocumentoDaConsulta[]
  readonly temPendencias: boolean
  readonly daCopia: boolean
  readonly atrasada: boolean
  constructor(
    { docs, temPendencias, daCopia, atrasada }: Vista,
    private readonly anteriores: readonly DocumentoDaConsulta[],
  ) {
    this.docs = docs
    this.temPendencias = temPendencias
    this.daCopia = daCopia
    this.atrasada = atrasada
  }
  get empty(): boolean {
    return !this.docs.length
  }
  get size(): number {
    return this.docs.length
  }
  mudancas(): MudancaNaConsulta[] {
    return compararRetratos(this.anteriores, this.docs)
  }
}
