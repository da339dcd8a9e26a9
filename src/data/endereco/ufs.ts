/*
 * Holds the 27 Brazilian federation units with their state names and capitals, and turns free text
 * into a typed abbreviation. `UFS` is the root: the `Uf` type, the two tables and the lookup set
 * derive from it. Text that matches no unit gives "", never an exception.
 */
import { normalizarTexto } from '../texto/basico'

/**
 * `as const` keeps the literal abbreviations, from which `Uf` is built.
 */
export const UFS = [
  'AC',
  'AL',
  'AP',
  'AM',
  'BA',
  'CE',
  'DF',
  'ES',
  'GO',
  'MA',
  'MT',
  'MS',
  'MG',
  'PA',
  'PB',
  'PR',
  'PE',
  'PI',
  'RJ',
  'RN',
  'RS',
  'RO',
  'RR',
  'SC',
  'SP',
  'SE',
  'TO',
] as const

export type Uf = (typeof UFS)[number]

/**
 * `Record<Uf, string>` makes the compiler demand one name per abbreviation, so a new entry in
 * `UFS` must be added here and in `CAPITAIS`.
 */
export const ESTADOS: Record<Uf, string> = {
  AC: 'Acre',
  AL: 'Alagoas',
  AP: 'Amapá',
  AM: 'Amazonas',
  BA: 'Bahia',
  CE: 'Ceará',
  DF: 'Distrito Federal',
  ES: 'Espírito Santo',
  GO: 'Goiás',
  MA: 'Maranhão',
  MT: 'Mato Grosso',
  MS: 'Mato Grosso do Sul',
  MG: 'Minas Gerais',
  PA: 'Pará',
  PB: 'Paraíba',
  PR: 'Paraná',
  PE: 'Pernambuco',
  PI: 'Piauí',
  RJ: 'Rio de Janeiro',
  RN: 'Rio Grande do Norte',
  RS: 'Rio Grande do Sul',
  RO: 'Rondônia',
  RR: 'Roraima',
  SC: 'Santa Catarina',
  SP: 'São Paulo',
  SE: 'Sergipe',
  TO: 'Tocantins',
}

export const CAPITAIS: Record<Uf, string> = {
  AC: 'Rio Branco',
  AL: 'Maceió',
  AP: 'Macapá',
  AM: 'Manaus',
  BA: 'Salvador',
  CE: 'Fortaleza',
  DF: 'Brasília',
  ES: 'Vitória',
  GO: 'Goiânia',
  MA: 'São Luís',
  MT: 'Cuiabá',
  MS: 'Campo Grande',
  MG: 'Belo Horizonte',
  PA: 'Belém',
  PB: 'João Pessoa',
  PR: 'Curitiba',
  PE: 'Recife',
  PI: 'Teresina',
  RJ: 'Rio de Janeiro',
  RN: 'Natal',
  RS: 'Porto Alegre',
  RO: 'Porto Velho',
  RR: 'Boa Vista',
  SC: 'Florianópolis',
  SP: 'São Paulo',
  SE: 'Aracaju',
  TO: 'Palmas',
}

/**
 * Typed as a set of `string` so that `has` accepts text not yet known to be a `Uf`.
 */
const SIGLAS: ReadonlySet<string> = new Set(UFS)
const ehUf = (sigla: string): sigla is Uf => SIGLAS.has(sigla)

/** A sigla em maiúsculas, ou "" quando o texto não é uma unidade da federação. */
export function ufValida(texto: unknown): Uf | '' {
  // " sp " becomes "SP"; a value that is not a string becomes "" and fails the lookup.
  const sigla = typeof texto === 'string' ? texto.trim().toUpperCase() : ''
  return ehUf(sigla) ? sigla : ''
}

/** A sigla do estado escrito por extenso. */
export function ufPeloNome(texto: string): Uf | '' {
  // The typed name and the table's name go through the same normalisation before they are
  // compared.
  const nome = normalizarTexto(texto.trim())
  return UFS.find(uf => normalizarTexto(ESTADOS[uf]) === nome) ?? ''
}
