/*
 * Looks up agreements in the library by id and translates their tables into the shape that clauses
 * use, so both can be searched in the same way. Values typed as text pass through one numeric
 * reader, which separates "nothing usable" from a real zero.
 */
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { AdicionaisDaVersao } from '../instrumentos'
import type { ConvencaoDaBiblioteca } from '../tipos'
import { umaVezPor } from './registro'
import { CAMPOS_ADICIONAIS, type CampoAdicional, temValor } from './temas'

export type Biblioteca = readonly ConvencaoDaBiblioteca[]

const porId = umaVezPor((convencoes: Biblioteca) => mapaPorId(convencoes))

/**
 * The id is trimmed before the lookup; a missing, blank or unknown one gives null.
 */
export const daBiblioteca = (convencoes: Biblioteca, id: string | null | undefined): ConvencaoDaBiblioteca | null =>
  (id && porId(convencoes).get(id.trim())) || null

/**
 * The trim check matters because Number('') is 0, and a blank field would become a real zero. " 20
 * " gives 20, "12,5" gives null because of the comma, and 0 stays 0.
 */
export const numeroDigitado = (valor: unknown): number | null =>
  (typeof valor === 'number' || (typeof valor === 'string' && valor.trim())) && Number.isFinite(Number(valor))
    ? Number(valor)
    : null

/** As tabelas do registro, na forma das cláusulas. */
export function adicionaisDaTabela(registro: ConvencaoDaBiblioteca | null | undefined): AdicionaisDaVersao {
  // A missing rule gives null, not false: "the table doesn't say" must stay distinct from "the
  // hour is not reduced", or the search would stop here.
  const regraDaHora = registro?.noturno?.regraDaHora
  return {
    noturnoPercentual: numeroDigitado(registro?.noturno?.percentual),
    horaNoturnaReduzida: regraDaHora ? regraDaHora.startsWith('reduzida') : null,
    divisor12x36: numeroDigitado(registro?.escala12x36?.divisorHora),
    feriado12x36: registro?.escala12x36?.feriado,
  }
}

export function camposDaTabelaDaBiblioteca(registro: ConvencaoDaBiblioteca | null): CampoAdicional[] {
  const tabela = adicionaisDaTabela(registro)
  return CAMPOS_ADICIONAIS.filter(campo => temValor(tabela[campo]))
}
