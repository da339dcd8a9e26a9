import { ehDiaIso } from '../../calendario/dias'

/** Põe as barras enquanto se digita; aceita também "5/3/2024" e a data colada de uma planilha (2024-03-05). */
export function mascararData(texto: string): string {
  const iso = /^\s*(\d{4})-(\d{2})-(\d{2})/.exec(texto)
  if (iso) return `${iso[3]}/${iso[2]}/${iso[1]}`
  const digitos = texto
    .replace(/\d+(?=\D)/g, parte => parte.padStart(2, '0'))
    .replace(/\D/g, '')
    .slice(0, 8)
  return [digitos.slice(0, 2), digitos.slice(2, 4), digitos.slice(4)].filter(Boolean).join('/')
}

export const digitosDaData = (texto: string): number => texto.replace(/\D/g, '').length

/** O dia em ISO de um "dd/mm/aaaa" completo que existe no calendário; senão "". */
export function diaDigitado(texto: string): string {
  const partes = /^(\d{2})\/(\d{2})\/(\d{4})$/.exec(texto)
  if (!partes) return ''
  const dia = `${partes[3]}-${partes[2]}-${partes[1]}`
  return ehDiaIso(dia) ? dia : ''
}

export function textoDoDia(dia: string | null | undefined): string {
  const partes = /^(\d{4})-(\d{2})-(\d{2})$/.exec(dia ?? '')
  return partes ? `${partes[3]}/${partes[2]}/${partes[1]}` : ''
}

export const FALTAM_NUMEROS = 'Faltam números — escreva dia, mês e ano (ex.: 25/12/1981).'

/** O que está errado numa data de nascimento digitada, ou null quando ela serve. */
export function validarNascimento(texto: string, hojeISO: string): string | null {
  if (!texto) return null
  if (digitosDaData(texto) < 8) return FALTAM_NUMEROS
  const dia = diaDigitado(mascararData(texto))
  if (!dia) return 'Esta data não existe no calendário — confira o dia e o mês.'
  if (dia > hojeISO) return 'A data de nascimento não pode ser no futuro.'
  const idade = Number(hojeISO.slice(0, 4)) - Number(dia.slice(0, 4))
  if (idade > 100) return 'Mais de 100 anos? Confira o ano.'
  if (idade < 16) return 'Menor de 16 anos não pode ser cadastrado.'
  return null
}

/** "0700" e "7:00" viram "07:00" ao digitar. */
export function mascararHora(texto: string): string {
  const digitos = texto
    .replace(/^\s*(\d)(?=\D)/, '0$1')
    .replace(/\D/g, '')
    .slice(0, 4)
  return digitos.length > 2 ? `${digitos.slice(0, 2)}:${digitos.slice(2)}` : digitos
}

export const ehHoraDigitada = (texto: string): boolean => /^([01]\d|2[0-3]):[0-5]\d$/.test(texto)

const EM_PARTES = /^(?:\d{0,2}\/\d{0,2}\/\d{0,4}|\d{0,2}:\d{0,2})$/

/** Quem troca só o dia, ou só a hora, não vê os números das outras partes mudarem de lugar enquanto escreve. */
export function mascararAoDigitar(
  { value, selectionStart }: Pick<HTMLInputElement, 'value' | 'selectionStart'>,
  mascarar: (texto: string) => string,
): string {
  const noMeio = selectionStart !== null && selectionStart < value.length
  return noMeio && EM_PARTES.test(value) ? value : mascarar(value)
}
