/*
 * Turns a typed day and hour into the text stored for a moment, and turns that text back into a
 * short label for the screen. The device clock comes in as an argument, so the check reads no
 * global time. The link builders at the end are separate and give an empty text when the number
 * cannot be used.
 */
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { linkDoWhatsApp } from '@/data/texto/linkDoWhatsApp'
import { numeroComPais } from '@/data/texto/telefone'
import { ehHoraDigitada } from '@/data/ui/formulario/dataDigitada'

/** Os minutos que o relógio deste aparelho está à frente do UTC naquele dia; no Brasil, negativo. */
export const deslocamentoDoAparelho = (dia: Dia): number => -new Date(`${dia}T12:00:00`).getTimezoneOffset()

/**
 * The sign is written apart and the division uses the absolute value, because flooring a negative
 * would round away from zero: -210 gives 3 and 30, so "-03:30", not -4 hours.
 */
function escreverFuso(minutos: number): string {
  const horas = Math.floor(Math.abs(minutos) / 60)
  const resto = Math.abs(minutos) % 60
  return `${minutos < 0 ? '-' : '+'}${String(horas).padStart(2, '0')}:${String(resto).padStart(2, '0')}`
}

export interface RelogioDoAparelho {
  hoje: Dia
  /** "HH:MM". */
  hora: string
  deslocamento: (dia: Dia) => number
}

/** O instante do dia e da hora escolhidos, só o dia se não há hora, ou o que há de errado com eles. */
export function quandoAconteceu(
  { dia, hora }: { dia: string; hora: string },
  aparelho: RelogioDoAparelho,
): { em: string } | { erro: string } {
  if (!ehDiaIso(dia)) return { erro: 'Escolha o dia.' }
  if (!ehDiaIso(aparelho.hoje)) return { erro: 'Não deu para ler a data de hoje do aparelho.' }
  // ISO days sort as text in calendar order, which is why both were validated first.
  if (dia > aparelho.hoje) return { erro: 'A data não pode ser no futuro.' }
  if (!hora.trim()) return { em: dia }
  if (!ehHoraDigitada(hora)) return { erro: 'Hora inválida: use 14:30, por exemplo.' }
  // Only today needs the hour compared; the current minute itself is accepted.
  if (dia === aparelho.hoje && hora > aparelho.hora) return { erro: 'Essa hora ainda não chegou.' }
  return { em: `${dia}T${hora}:00${escreverFuso(aparelho.deslocamento(dia))}` }
}

/** "hoje 14:30", "ontem", "03/02 09:00", "15/12/2026". */
export function rotuloDoQuando(em: string, hoje: Dia): string {
  const dia = diaNoFuso(em)
  if (!dia) return ''
  // Yesterday escapes the year test, so on 2027-01-01 the day 2026-12-31 still reads "ontem".
  if (dia.slice(0, 4) !== hoje.slice(0, 4) && dia !== somarDias(hoje, -1)) return diaBr(dia)
  const nome = dia === hoje ? 'hoje' : dia === somarDias(hoje, -1) ? 'ontem' : diaEMes(dia)
  return `${nome} ${horaDoInstante(em)}`.trim()
}

export function linkDeLigacao(telefone: string | undefined): string {
  const numero = numeroComPais(telefone)
  const digitos = soDigitos(telefone)
  // Without a country number, 8 or 9 digits are dialled as a local call; any other length gives no
  // link.
  return numero ? `tel:+${numero}` : /^\d{8,9}$/.test(digitos) ? `tel:${digitos}` : ''
}

export const linkDeWhatsApp = (telefone: string | undefined): string =>
  numeroComPais(telefone) && linkDoWhatsApp('', telefone)
