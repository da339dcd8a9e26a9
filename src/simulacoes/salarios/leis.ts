import { type Dia, diasEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'

/* O que a lei manda a qualquer um, para quem conta à parte o que se deve. */

// Portaria Interministerial MPS/MF nº 13, de 2026.
const INSS = [
  [0, 1621_00, 0.075],
  [1621_00, 2902_84, 0.09],
  [2902_84, 4354_27, 0.12],
  [4354_27, 8475_55, 0.14],
] as const

export const inssDe = (base: number) =>
  Math.round(somaDe(INSS, ([de, ate, taxa]) => Math.max(0, Math.min(base, ate) - de) * taxa))

// Lei 15.191, de 2025, e a redução da Lei 15.270.
const IRRF = [
  [2428_80, 0, 0],
  [2826_65, 0.075, 182_16],
  [3751_05, 0.15, 394_16],
  [4664_68, 0.225, 675_49],
  [Infinity, 0.275, 908_73],
] as const
const [SIMPLIFICADO, POR_DEPENDENTE] = [607_20, 189_59]

export function irrfDe(bruto: number, inss: number, dependentes = 0, pensao = 0): number {
  const daLei = inss + dependentes * POR_DEPENDENTE + pensao
  const base = Math.max(0, bruto - Math.max(daLei, Math.min(SIMPLIFICADO, bruto)))
  const [, taxa, deduz] = IRRF.find(([ate]) => base <= ate)!
  const reducao = bruto <= 5000_00 ? 312_89 : bruto <= 7350_00 ? 978_62 - 0.133145 * bruto : 0
  return Math.max(0, Math.round(base * taxa - deduz - reducao))
}

/** Com a jornada de 42 horas semanais, a hora passa a valer mais. */
export const divisorEm = (dia: Dia) => (dia >= '2026-12-16' ? 210 : 220)

export const feriasComFaltas = (faltas: number) =>
  faltas <= 5 ? 30 : faltas <= 14 ? 24 : faltas <= 23 ? 18 : faltas <= 32 ? 12 : 0

/** De um aniversário da admissão em diante, os meses completos, e mais um pela fração de quinze dias. */
export function avosDasFerias(de: Dia, ate: Dia): number {
  let meses = 0
  while (somarDias(somarMeses(de, meses + 1), -1) <= ate) meses++
  return meses + Number(diasEntre(somarMeses(de, meses), ate)! + 1 >= 15)
}
