import type { ComDatasDoServidor } from './anteriores'
import type { MarcaDeEscrita } from './valores'

/** O que cada coleção guarda, pelo nome. Cada sala acrescenta as suas no `colecoes.ts` dela. */
export interface Colecoes {
  /** Cada documento tem a sua forma, em `Documentos`. */
  config: Documentos['*']
}

/** O que guarda cada documento de `config`, pelo id dele. Cada sala acrescenta os seus, como faz com as coleções. */
export interface Documentos {
  /** Qualquer um. */
  '*': { id: string }
}

/** O que se grava numa coleção sem ser dos registros dela: um recado ao servidor, ou o que se guarda noutra. */
export interface AlemDoRegistro {
  /** Em qualquer uma, diga-o ou não o tipo do registro. */
  '*': ComDatasDoServidor<{ criadoEm?: unknown; atualizadoEm?: unknown; demo?: unknown }>
}

type DeQualquerRegistro = AlemDoRegistro['*']

/** Um registro pode ter várias formas: vale o campo que qualquer delas tenha. */
type CampoDe<Registro> = Registro extends unknown ? Extract<keyof Registro, string> : never
type ValorDe<Registro, Campo> = Registro extends unknown
  ? Campo extends keyof Registro
    ? Registro[Campo]
    : never
  : never

/** Texto, número, sim ou não, lista ou mapa. O que vai dentro, e as escolhas exatas, não se conferem. */
type Especie<Valor> = unknown extends Valor
  ? unknown
  : Valor extends string
    ? string
    : Valor extends number
      ? number
      : Valor extends boolean
        ? boolean
        : Valor extends readonly unknown[]
          ? readonly unknown[]
          : Valor extends object
            ? object
            : never

declare const deUmDia: unique symbol

/** Um registro como era num dia: serve para julgar, e nenhuma gravação o aceita, nem espalhado noutro. */
export type NoDia<R> = R & { readonly [deUmDia]?: true }

type Gravaveis<Registro> = DeQualquerRegistro & { readonly [deUmDia]?: never } & {
  readonly [Campo in Exclude<CampoDe<Registro>, keyof DeQualquerRegistro>]?:
    | Especie<ValorDe<Registro, Campo>>
    | MarcaDeEscrita
    | null
}

type CampoDeMapa<Registro> = {
  [Campo in CampoDe<Registro>]: object extends Especie<ValorDe<Registro, Campo>> ? Campo : never
}[CampoDe<Registro>]

type GravaveisEmPartes<Registro> = Gravaveis<Registro> & {
  readonly [Caminho in `${CampoDeMapa<Registro>}.${string}`]?: unknown
}

/** Por onde se acha o tipo de um documento: o nome da coleção ou, em `config`, `config/dp`. */
export type LugarDe<Nome extends string, Id extends string> = Nome extends 'config'
  ? string extends Id
    ? string
    : `config/${Id}`
  : Nome

type Guardado = {
  [Nome in Exclude<keyof Colecoes, 'config'>]: Colecoes[Nome]
} & {
  [Id in Exclude<keyof Documentos, '*'> as `config/${Id}`]: Documentos[Id]
}
type ComTipo = keyof Guardado
type RegistroDe<Lugar extends ComTipo> =
  Guardado[Lugar] | (Lugar extends keyof AlemDoRegistro ? AlemDoRegistro[Lugar] : never)

type Campos<Lugar extends string, SemTipo> = Lugar extends ComTipo ? Gravaveis<RegistroDe<Lugar>> : SemTipo
type Partes<Lugar extends string, SemTipo> = Lugar extends ComTipo ? GravaveisEmPartes<RegistroDe<Lugar>> : SemTipo

/** Um nome que não é de coleção nenhuma, quase sempre por uma letra trocada. */
export interface ColecaoDesconhecida<Nome> {
  colecaoDesconhecida: Nome
}
type NadaEm<Nome extends string> = string extends Nome ? object : ColecaoDesconhecida<Nome>

/** O que se pode gravar numa coleção: nada, se não existe; tudo, se do nome dela só se sabe que é texto. */
export type CamposDe<Lugar extends string> = Campos<Lugar, NadaEm<Lugar>>

/** O mesmo, e também "endereco.cidade", que muda só uma parte do mapa. */
export type PartesDe<Lugar extends string> = Partes<Lugar, NadaEm<Lugar>>

/** O que há num caminho, `orgs/x/postos/y` ou `${raiz}/postos/y`. Uma coleção que está dentro de um registro não é a de fora. */
type LugarEm<Caminho extends string> = Caminho extends `orgs/${string}/${infer Nome}/${infer Id}`
  ? Id extends `${string}/${string}`
    ? string
    : LugarDe<Nome, Id>
  : Caminho extends `${infer _Raiz}/${infer Nome}/${infer Id}`
    ? Id extends `${string}/${string}`
      ? string
      : LugarDe<Nome, Id>
    : string

/** A coleção de um caminho, `orgs/x/postos` ou `${raiz}/postos`. */
type ColecaoEm<Caminho extends string> = Caminho extends `orgs/${string}/${infer Nome}`
  ? Nome
  : Caminho extends `${infer _Raiz}/${infer Nome}`
    ? Nome
    : string

type SeTemTipo<Caminho, Lugar extends string> = [Lugar] extends [ComTipo] ? Caminho : never

/** Um caminho que diz o que lá se guarda. */
export type DocumentoComTipo<Caminho extends string> = SeTemTipo<Caminho, LugarEm<Caminho>>
export type ColecaoComTipo<Caminho extends string> = SeTemTipo<Caminho, ColecaoEm<Caminho>>

type LidoDe<Lugar extends string> = Lugar extends ComTipo ? Guardado[Lugar] & { id: string } : never

/** O que se lê de um documento, pelo caminho dele. */
export type RegistroEm<Caminho extends string> = LidoDe<LugarEm<Caminho>>
/** O que guarda cada registro de uma coleção, pelo caminho dela. */
export type RegistroDa<Caminho extends string> = LidoDe<ColecaoEm<Caminho>>

/** O mesmo, por um caminho. Também os há na raiz, sem coleção: onde não há tipo, cabe tudo. */
export type CamposEm<Caminho extends string> = Campos<LugarEm<Caminho>, object>
export type PartesEm<Caminho extends string> = Partes<LugarEm<Caminho>, object>
