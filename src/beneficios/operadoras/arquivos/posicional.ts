/*
 * Builds the pieces of fixed-column files: text and number fields of exact width, dates, line
 * endings and time stamps. Text is first reduced to one-byte characters and only then cut and
 * padded, because a later substitution could change its length. The numeric field drops excess
 * digits silently, so the fit has to be tested beforehand.
 */
import { type Dia, ehDiaIso, ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { soDigitos } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import { diaEHoraLocal } from '../arquivoDaOperadora'

/**
 * Tabs, line breaks and the non-breaking space also fall outside these ranges and get replaced.
 * The u flag makes an emoji count as one character and not two halves.
 */
const FORA_DO_LATIN1 = /[^\x20-\x7e\xa1-\xff]/gu
/**
 * These marks have no accent to strip, so without the table they would turn into spaces.
 */
const PARECIDOS: Readonly<Record<string, string>> = { '‘': "'", '’': "'", '“': '"', '”': '"', '–': '-', '—': '-' }

/**
 * NFD splits a letter from its accent, and the mark alone is then removed: "ção" becomes "cao".
 */
export const semAcentos = (texto: string): string => texto.normalize('NFD').replace(/\p{M}/gu, '')

/** Uma linha só, e um byte por letra: o que não cabe perde o acento ou vira espaço, e nenhuma coluna sai do lugar. */
export const emLatin1 = (texto: unknown): string =>
  String(texto ?? '')
    .normalize('NFC')
    .replace(FORA_DO_LATIN1, letra => PARECIDOS[letra] ?? semAcentos(letra).replace(FORA_DO_LATIN1, ' '))
    .replace(/ {2,}/g, ' ')
    .trim()

export const brancos = (largura: number): string => ' '.repeat(largura)

/**
 * Cuts on the right and pads on the right: "João" in 6 gives "João" plus two spaces, and in 3
 * gives "Joã".
 */
export const campoA = (texto: unknown, largura: number): string => emLatin1(texto).slice(0, largura).padEnd(largura)

/**
 * Keeps the rightmost digits, so 12345 in a width of 3 becomes "345", a different number. Check
 * with cabeEm first wherever that matters.
 */
export const campoN = (valor: unknown, largura: number): string =>
  soDigitos(valor).slice(-largura).padStart(largura, '0')

/**
 * The limit is exclusive: a width of 3 accepts 999 and refuses 1000.
 */
export const cabeEm = (valor: number, largura: number): boolean => inteiroPositivo(valor) < 10 ** largura

/** DDMMAAAA. */
export const campoD = (dia: string | null | undefined): string =>
  ehDiaIso(dia) ? dia.split('-').reverse().join('') : brancos(8)

/**
 * The last record gets its CRLF too, so splitting the text again yields one empty item at the end,
 * which readers must discard.
 */
export const emLinhas = (registros: readonly string[]): string => registros.map(linha => `${linha}\r\n`).join('')

export const linhasDoTexto = (texto: string): string[] => texto.split(/\r?\n/)

export const doisDigitos = (numero: number): string => String(numero).padStart(2, '0')

export function carimboDoArquivo(instante: Date): string {
  const { dia, hora } = diaEHoraLocal(instante)
  return `${soDigitos(dia)}_${hora}`
}

/** Num mês mais curto, o último dia dele. */
export function diaDoMesDeUso(competencia: Mes, dia: number): Dia {
  // An invalid month falls back to 28, a day found in any month. Day 31 in 2026-02 gives
  // 2026-02-28. Only the upper end is limited, so dia must already be 1 or more.
  const ultimo = ehMes(competencia) ? Number(ultimoDiaDoMes(competencia).slice(8)) : 28
  return `${competencia}-${doisDigitos(Math.min(dia, ultimo))}`
}
