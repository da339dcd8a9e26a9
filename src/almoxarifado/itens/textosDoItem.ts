/*
 * Turns units, quantities, money, dates and percentages into Brazilian Portuguese text for the
 * screens. Missing quantities and invalid dates come out as a dash.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarQuantidade } from '../saldos/quantidades'

const PLURAIS: Readonly<Record<string, string>> = {
  par: 'pares',
  kit: 'kits',
  rolo: 'rolos',
  fardo: 'fardos',
  galão: 'galões',
  resma: 'resmas',
}

/** "un", "kg", "PCT" e "cx." são siglas, e não mudam. */
const ehSigla = (unidade: string): boolean => unidade.length <= 3 || /[\p{Lu}.]/u.test(unidade)

export function unidadeNoPlural(unidade: string | null | undefined, quantidade: number): string {
  if (!unidade || Math.abs(quantidade) === 1) return unidade ?? ''
  // The table comes before the abbreviation test because "par" and "kit" have three letters and
  // would otherwise be left unchanged.
  if (Object.hasOwn(PLURAIS, unidade)) return PLURAIS[unidade]!
  if (ehSigla(unidade)) return unidade
  // Must precede the vowel rule: "cartão" also ends in a vowel and would become "cartãos" instead
  // of "cartões".
  if (unidade.endsWith('ão')) return `${unidade.slice(0, -2)}ões`
  return /[aeiouáéíóú]$/.test(unidade) ? `${unidade}s` : unidade
}

const ESPACO_QUE_NAO_QUEBRA = '\u00A0'

/** "3 pares", que não se separam no fim da linha. */
export function quantidadeComUnidade(
  quantidade: number | null | undefined,
  unidade: string | null | undefined,
): string {
  const numero = formatarQuantidade(quantidade)
  // A dash stands alone, without a unit. Returning here is also what allows the non-null assertion
  // below.
  if (numero === '—' || !unidade) return numero
  return numero + ESPACO_QUE_NAO_QUEBRA + unidadeNoPlural(unidade, quantidade!)
}

/**
 * A missing amount is passed on as NaN, so that it is not taken for zero cents.
 */
export const dinheiroDoAlmox = (centavos: number | null | undefined): string => formatarCentavos(centavos ?? Number.NaN)

/** "31/03/2026 22:05"; sem a hora, só o dia. */
export const dataHoraDoAlmox = (instante: string | null | undefined): string =>
  [diaBr(instante), (instante?.length ?? 0) > 10 && horaDoInstante(instante)].filter(Boolean).join(' ') || '—'

export const dataDoAlmox = (dia: unknown): string => (ehDiaIso(dia) ? diaBr(dia) : '—')

/**
 * At most one decimal: 0.255 gives "25,5%" and 0.5 gives "50%". A fraction that is not finite is
 * written as "0%".
 */
const COM_UMA_CASA = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 1 })

/** 0,255 é "25,5%". */
export const percentualDoAlmox = (fracao: number): string =>
  `${COM_UMA_CASA.format(Number.isFinite(fracao) ? fracao * 100 : 0)}%`
