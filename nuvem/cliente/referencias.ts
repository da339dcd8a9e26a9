import { colecaoDoDocumento, conferirColecao, conferirDocumento, idDoCaminho } from '../comum/caminhos'
import { CAMPO_ID, type ConsultaCrua, chaveDaConsulta } from '../comum/consulta'
import type { Dados } from '../comum/valores'
import type { Nuvem } from './nuvem'

/** O banco de uma página. O da página de verdade é `bancoDeDados`; um teste abre vários. */
export interface Banco {
  readonly nuvem: Nuvem
}

export class Consulta {
  constructor(
    readonly banco: Banco,
    readonly crua: ConsultaCrua,
  ) {}
  /** O caminho da coleção consultada. */
  get caminho(): string {
    return this.crua.colecao
  }
}

export class ReferenciaDaColecao extends Consulta {
  constructor(banco: Banco, caminho: string) {
    super(banco, { colecao: conferirColecao(caminho), filtros: [], ordem: [] })
  }
  /** O último segmento do caminho: "funcionarios". */
  get id(): string {
    return idDoCaminho(this.caminho)
  }
}

/** `Colecao` é o nome dela, onde o tipo o sabe: dele se tira o que se pode gravar no documento. */
export class ReferenciaDoDocumento<Colecao extends string = string> {
  declare readonly nomeDaColecao?: Colecao
  constructor(
    readonly banco: Banco,
    readonly caminho: string,
  ) {
    conferirDocumento(caminho)
  }
  get id(): string {
    return idDoCaminho(this.caminho)
  }
  get colecao(): ReferenciaDaColecao {
    return new ReferenciaDaColecao(this.banco, colecaoDoDocumento(this.caminho))
  }
}

export type Alvo = Consulta | ReferenciaDoDocumento

export const consultaDoAlvo = (alvo: Alvo): ConsultaCrua =>
  alvo instanceof Consulta
    ? alvo.crua
    : { colecao: colecaoDoDocumento(alvo.caminho), filtros: [[CAMPO_ID, '==', alvo.id]], ordem: [] }

/** Se perguntam a mesma coisa ao mesmo banco, ainda que montados em momentos diferentes. */
export const mesmoAlvo = (a: Alvo | null | undefined, b: Alvo | null | undefined): boolean =>
  a === b ||
  (!!a &&
    !!b &&
    a instanceof Consulta === b instanceof Consulta &&
    a.banco.nuvem === b.banco.nuvem &&
    chaveDaConsulta(consultaDoAlvo(a)) === chaveDaConsulta(consultaDoAlvo(b)))

export interface DocumentoDaConsulta {
  readonly id: string
  readonly ref: ReferenciaDoDocumento
  /** Traz escrita deste aparelho que o servidor ainda não confirmou. */
  readonly temPendencias: boolean
  exists(): boolean
  /** Os dados são os mesmos para todas as telas: não se mudam no lugar. */
  data<T = Dados>(): T
}

/** Um documento lido pelo seu caminho, que pode não existir. */
export interface RetratoDoDocumento extends Omit<DocumentoDaConsulta, 'data'> {
  /** Veio da cópia do aparelho, sem conferir com o servidor. */
  readonly daCopia: boolean
  data<T = Dados>(): T | undefined
}

export interface MudancaNaConsulta {
  tipo: 'added' | 'modified' | 'removed'
  doc: DocumentoDaConsulta
}

export interface RetratoDaConsulta {
  readonly docs: readonly DocumentoDaConsulta[]
  readonly empty: boolean
  readonly size: number
  readonly temPendencias: boolean
  readonly daCopia: boolean
  /** O servidor responde, mas há algum tempo que não consegue ler isto: é o último que ele disse. */
  readonly atrasada: boolean
  /** O que mudou desde o retrato anterior deste ouvinte; no primeiro, tudo entrou. */
  mudancas(): MudancaNaConsulta[]
}
