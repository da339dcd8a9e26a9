/*
 * Checks a value of the Base against its unit and writes it out for the screen. Both jobs start
 * from the unit's id: counted units share one integer check, the others have a check each, and
 * refusals borrow the wording of the labels table. The validator returns the end of a sentence, so
 * the caller puts the subject before it.
 */
import { ehDiaIso } from '../calendario/dias'
import { diaBr } from '../calendario/textos'
import { formatarCentavos } from '../texto/dinheiro'
import { taxaEmTexto } from '../texto/numeros'

/** Como cada unidade aparece numa frase de recusa: "não é um percentual válido". */
const ROTULOS_DAS_UNIDADES = {
  percentual: 'um percentual',
  pontos_percentuais: 'um número de pontos percentuais',
  centavos: 'um valor em reais',
  multiplicador: 'um multiplicador',
  dias_corridos: 'um número de dias corridos',
  dias_uteis: 'um número de dias úteis',
  dia_do_mes: 'um dia do mês',
  quantidade: 'uma quantidade',
  booleano: 'sim ou não',
  data: 'uma data',
  texto: 'um texto',
  codigo: 'um código',
  competencia: 'uma competência',
  tabela: 'uma tabela',
  fracao: 'uma fração',
}

/**
 * Derived from the labels, so a new unit starts as a line there; a counted one must also enter
 * NUMERICAS, or it goes without the integer and range checks.
 */
export type UnidadeDaBase = keyof typeof ROTULOS_DAS_UNIDADES
export type FaixaDoValor = { min: number; max: number }

/**
 * Typed as a set of string so that has() takes any unit, while satisfies still refuses a misspelt
 * id in the list.
 */
const NUMERICAS = new Set<string>([
  'percentual',
  'pontos_percentuais',
  'centavos',
  'multiplicador',
  'dias_corridos',
  'dias_uteis',
  'dia_do_mes',
  'quantidade',
] satisfies UnidadeDaBase[])

/**
 * The null test is needed because typeof null is also "object". Arrays pass too.
 */
const ehObjeto = (valor: unknown): valor is object => typeof valor === 'object' && valor !== null

/**
 * The denominator must be above zero, so 1/0 is refused; the numerator may be zero or negative.
 */
const ehFracao = (valor: unknown): valor is { numerador: number; denominador: number } =>
  ehObjeto(valor) &&
  'numerador' in valor &&
  'denominador' in valor &&
  Number.isSafeInteger(valor.numerador) &&
  Number.isSafeInteger(valor.denominador) &&
  Number(valor.denominador) > 0

/**
 * Builds the check for one unit, so that the refusal carries that unit's own label.
 */
const naoEhTexto = (unidade: UnidadeDaBase) => (valor: unknown) =>
  typeof valor === 'string' ? null : `não é ${ROTULOS_DAS_UNIDADES[unidade]}`

/**
 * Partial, so looking up a unit without a check gives undefined and the validator must cope with
 * that.
 */
const CONFERIR: Partial<Record<string, (valor: unknown) => string | null>> = {
  booleano: valor => (typeof valor === 'boolean' ? null : 'não é sim ou não'),
  data: valor => (ehDiaIso(valor) ? null : 'não é uma data válida'),
  texto: naoEhTexto('texto'),
  codigo: naoEhTexto('codigo'),
  competencia: naoEhTexto('competencia'),
  tabela: valor => (ehObjeto(valor) ? null : 'não é uma tabela'),
  fracao: valor => (ehFracao(valor) ? null : 'não é uma fração válida'),
}

const rotuloDaUnidade = (unidade: string) =>
  Object.entries(ROTULOS_DAS_UNIDADES).find(([id]) => id === unidade)?.[1] ?? null

/** O que há de errado com o valor para a sua unidade, ou null quando ele serve. */
export function validarValorDaBase(
  valor: unknown,
  unidade: string,
  faixa?: FaixaDoValor | null,
  aceitaVazio = false,
): string | null {
  // Emptiness is settled first, so the checks below get a real value. An empty string is not empty
  // here: for a text unit it passes.
  if (valor === null || valor === undefined)
    return aceitaVazio ? null : `está vazio (esperava ${rotuloDaUnidade(unidade) ?? 'um valor'})`
  // A unit that is in neither table is accepted as it is.
  if (!NUMERICAS.has(unidade)) return CONFERIR[unidade]?.(valor) ?? null
  // Counted values are whole and not negative: 1.5 and -1 are refused, 0 passes.
  if (!Number.isSafeInteger(valor) || Number(valor) < 0)
    return `não é ${rotuloDaUnidade(unidade) ?? 'um número'} válido`
  // Both ends belong to the range, in the same scale as the stored value: with min 20,000 and max
  // 50,000, 50,000 passes and 50,001 does not.
  const fora = faixa && (Number(valor) < faixa.min || Number(valor) > faixa.max)
  return fora ? 'está fora da faixa que a lei permite' : null
}

/** O valor como a tela o mostra. */
export function valorDaBaseEmTexto(valor: unknown, unidade: string): string {
  if (valor === null || valor === undefined || valor === '') return '—'
  if (typeof valor === 'boolean') return valor ? 'Sim' : 'Não'
  // Has to come before the general object case, which would otherwise show a fraction as a table.
  if (unidade === 'fracao' && ehFracao(valor)) return `${valor.numerador}/${valor.denominador}`
  if (typeof valor === 'object') return 'tabela (confira na fonte)'
  if (unidade === 'data' && ehDiaIso(valor)) return diaBr(valor)
  if (typeof valor !== 'number') return String(valor)
  if (unidade === 'centavos') return formatarCentavos(valor)
  if (unidade === 'percentual' || unidade === 'pontos_percentuais') return taxaEmTexto(valor)
  // Multipliers are stored in millionths: 1,500,000 appears as 1,5.
  return (unidade === 'multiplicador' ? valor / 1_000_000 : valor).toLocaleString('pt-BR', { maximumFractionDigits: 6 })
}
