type Partes<Valor> = NonNullable<Valor> extends readonly (infer Item)[] ? NonNullable<Item> : NonNullable<Valor>

/**
 * Quem lê cada campo de um registro que sai da casa; o que só se lê em parte tem uma tabela das partes. Um campo novo não compila até
 * alguém o dizer: o que ninguém pensou em esconder iria junto com os outros.
 */
export type Leitores<Registro, Quem extends string> = {
  readonly [Campo in keyof Registro]-?: Quem | LeitoresDasPartes<Partes<Registro[Campo]>, Quem>
}

type LeitoresDasPartes<Valor, Quem extends string> = [keyof Valor] extends [never]
  ? never
  : Valor extends object
    ? Leitores<Valor, Quem>
    : never

/** De quem contrata a empresa, ou só dela. */
export type LeitoresComOCliente<Registro> = Leitores<Registro, 'cliente' | 'casa'>

export interface TabelaDeLeitores<Quem extends string> {
  readonly [campo: string]: Quem | TabelaDeLeitores<Quem>
}

/** Os campos que só estes leem, e as partes, como "contestacao.motivo". */
export const camposSoDe = <Quem extends string>(quem: NoInfer<Quem>, leitores: TabelaDeLeitores<Quem>): string[] =>
  Object.entries(leitores).flatMap(([campo, le]) =>
    typeof le === 'string' ? (le === quem ? campo : []) : camposSoDe(quem, le).map(parte => `${campo}.${parte}`),
  )
