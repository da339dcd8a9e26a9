/*
 * Checks a percentage as it is typed and returns either a number within the limits or null with
 * the reason. "5," is reported as incomplete without an error, so typing isn't interrupted, while
 * "0,9 %" gives 0.9.
 */
import { percentualEmTexto } from '@/data/texto/numeros'

export interface LimitesDoPercentual {
  min?: number
  max?: number
  minExclusivo?: boolean
  aceitaVazio?: boolean
}

export interface PercentualDigitado {
  valor: number | null
  /** Parou na vírgula: ainda está digitando. */
  incompleto: boolean
  erro: string | null
}

export function percentualDigitado(texto: string, limites: LimitesDoPercentual = {}): PercentualDigitado {
  const { min = 0, max = 100, minExclusivo, aceitaVazio } = limites
  const semValor = (erro: string | null, incompleto = false) => ({ valor: null, incompleto, erro })
  const limpo = texto.trim().replace(/\s*%$/, '')
  if (!limpo) return semValor(aceitaVazio ? null : 'Preencha o percentual.')
  if (/^\d{1,3}[.,]$/.test(limpo)) return semValor(null, true)
  if (!/^\d{1,3}([.,]\d{1,4})?$/.test(limpo)) return semValor('Use só números e vírgula (ex.: 0,9).')
  const valor = Number(limpo.replace(',', '.'))
  if (valor <= max && (minExclusivo ? valor > min : valor >= min)) return { valor, incompleto: false, erro: null }
  // The last character, the percent sign, is cut so the range reads "de 0 a 100%".
  const de = percentualEmTexto(min).slice(0, -1)
  const ate = percentualEmTexto(max)
  const faixa = minExclusivo ? `maior que ${de} e até ${ate}` : `de ${de} a ${ate}`
  return semValor(`Use um percentual ${faixa} — confira a vírgula (0,9 e não 9).`)
}
