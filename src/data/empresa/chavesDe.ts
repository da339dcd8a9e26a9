/**
 * Lists a table's own keys, typed as its string keys.
 */
export const chavesDe = <T extends object>(tabela: T) => Object.keys(tabela) as (keyof T & string)[]
