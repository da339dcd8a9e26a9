import type { ComDatasDoServidor } from './anteriores'
import type { Instante, MarcaDeEscrita } from './valores'

/** O que cada coleção guarda, pelo nome. Cada sala acrescenta as suas no `colecoes.ts` dela. */
export interface Colecoes {
  /** Cada documento tem a sua forma. */
  config: { id: string }
}

/** As coleções de que já se confere o que se grava. */
type Conferidas = never

type Data = Date | Instante | MarcaDeEscrita | string | null

/** O que se pode gravar em qualquer registro, diga-o ou não o tipo dele. */
type DeQualquerRegistro = ComDatasDoServidor<{ criadoEm?: Data; atualizadoEm?: Data; demo?: boolean | null }>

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

type Gravaveis<Registro> = DeQualquerRegistro & {
  readonly [Campo in Exclude<CampoDe<Registro>, keyof DeQualquerRegistro>]?:
    | Especie<ValorDe<Registro, Campo>>
    | MarcaDeEscrita
    | null
}

type CampoDeMapa<Registro> = {
  [Campo in CampoDe<Registro>]: object extends Especie<ValorDe<Registro, Campo>> ? Campo : never
}[CampoDe<Registro>]

type DentroDosMapas<Registro> = { readonly [Caminho in `${CampoDeMapa<Registro>}.${string}`]?: unknown }

/** O que se pode gravar numa coleção. De um nome que só se sabe ser texto, ou sem tipo, aceita tudo. */
export type CamposDe<Nome extends string> = Nome extends Conferidas & keyof Colecoes
  ? Gravaveis<Colecoes[Nome]>
  : object

/** O mesmo, e também "endereco.cidade", que muda só uma parte do mapa. */
export type PartesDe<Nome extends string> = Nome extends Conferidas & keyof Colecoes
  ? Gravaveis<Colecoes[Nome]> & DentroDosMapas<Colecoes[Nome]>
  : object

/** A coleção de um caminho, `orgs/x/postos/y` ou `${raiz}/postos/y`. Uma que está dentro de um registro não é a de fora. */
type ColecaoEm<Caminho extends string> = Caminho extends `orgs/${string}/${infer Nome}/${infer Id}`
  ? Id extends `${string}/${string}`
    ? string
    : Nome
  : Caminho extends `${infer _Raiz}/${infer Nome}/${infer Id}`
    ? Id extends `${string}/${string}`
      ? string
      : Nome
    : string

export type CamposEm<Caminho extends string> = CamposDe<ColecaoEm<Caminho>>
export type PartesEm<Caminho extends string> = PartesDe<ColecaoEm<Caminho>>
