import { type Dia, diasEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import { soma, somaDe } from '@/data/empresa/somaDe'

/* O que a lei manda a qualquer um, para quem conta à parte o que se deve. */

export interface Tabelas {
  minimo: number
  inss: readonly (readonly [de: number, ate: number, taxa: number])[]
  irrf: { simplificado: number; faixas: readonly (readonly [ate: number, taxa: number, deduz: number])[] }
  /** O salário-família. */
  familia: readonly [teto: number, cota: number]
}

export const DE_2026: Tabelas = {
  // Portaria Interministerial MPS/MF nº 13, de 2026.
  minimo: 1621_00,
  inss: [
    [0, 1621_00, 0.075],
    [1621_00, 2902_84, 0.09],
    [2902_84, 4354_27, 0.12],
    [4354_27, 8475_55, 0.14],
  ],
  familia: [1980_38, 67_54],
  // Lei 15.191, de 2025.
  irrf: {
    simplificado: 607_20,
    faixas: [
      [2428_80, 0, 0],
      [2826_65, 0.075, 182_16],
      [3751_05, 0.15, 394_16],
      [4664_68, 0.225, 675_49],
      [Infinity, 0.275, 908_73],
    ],
  },
}

export const inssDe = (base: number, { inss } = DE_2026) =>
  Math.round(somaDe(inss, ([de, ate, taxa]) => Math.max(0, Math.min(base, ate) - de) * taxa))

const POR_DEPENDENTE = 189_59

export function irrfDe(bruto: number, inss: number, dependentes = 0, pensao = 0, { irrf } = DE_2026): number {
  const daLei = inss + dependentes * POR_DEPENDENTE + pensao
  const base = Math.max(0, bruto - Math.max(daLei, Math.min(irrf.simplificado, bruto)))
  const [, taxa, deduz] = irrf.faixas.find(([ate]) => base <= ate)!
  // Lei 15.270.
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

interface Saida {
  /** O começo do ano de trabalho mais antigo de que não tirou férias. */
  feriasDesde: Dia
  dia: Dia
  /** Com os dias do aviso que se indeniza. */
  fim: Dia
  /** Os que já gozou ou vendeu. */
  tirados: number
  /** Os dias a que dá direito o ano que começa neste dia. */
  direitoDe: (comeca: Dia) => number
}

/** Os dias de férias que se pagam a quem sai. */
export function feriasNaSaida({ feriasDesde, dia, fim, tirados, direitoDe }: Saida) {
  const direitos: number[] = []
  let emCurso = feriasDesde
  while (somarDias(somarMeses(emCurso, 12), -1) <= dia) {
    direitos.push(direitoDe(emCurso))
    emCurso = somarMeses(feriasDesde, direitos.length * 12)
  }
  const porTirar = soma(direitos) - tirados
  // Passado mais um ano, o que ainda se deve do primeiro é em dobro.
  const emDobro = somarMeses(feriasDesde, 24) <= dia ? Math.max(0, porTirar - soma(direitos.slice(1))) : 0
  return { porTirar, emDobro, proporcionais: (direitoDe(emCurso) * avosDasFerias(emCurso, fim)) / 12 }
}
