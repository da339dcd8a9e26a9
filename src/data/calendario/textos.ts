import { FUSO_DO_NEGOCIO } from '@nuvem/comum/fuso'
import { comInicialMaiuscula } from '../texto/basico'
import { ehDiaIso, ehMes } from './dias'
import { diaNoFuso, horaDoInstante, paraMs } from './fuso'

const DIA_E_HORA = new Intl.DateTimeFormat('pt-BR', {
  dateStyle: 'short',
  timeStyle: 'short',
  timeZone: FUSO_DO_NEGOCIO,
})
// Sem fuso de propósito: quem monta uma data no aparelho pensa no dia do aparelho.
const DIA_DO_APARELHO = new Intl.DateTimeFormat('pt-BR')

const inverter = (dia: string) => dia.split('-').reverse().join('/')

export function dataHoraBr(instante: unknown): string {
  const ms = paraMs(instante)
  return ms === null ? '—' : DIA_E_HORA.format(ms)
}

/** "hh:mm:ss" no fuso do negócio, ou "". */
export function horaComSegundos(instante: unknown): string {
  const ms = paraMs(instante)
  return ms === null ? '' : `${horaDoInstante(ms)}:${String(new Date(ms).getUTCSeconds()).padStart(2, '0')}`
}

/** "21/10/2026, 05:40:12", ou "—". */
export const dataHoraInteira = (instante: unknown): string =>
  paraMs(instante) === null ? '—' : `${diaBr(instante)}, ${horaComSegundos(instante)}`

export const dataHoraBrAs = (instante: unknown): string => dataHoraBr(instante).replace(', ', ' às ')

/** "dd/mm/aaaa" do dia do negócio em que caiu o valor, ou "". */
export const diaBr = (valor: unknown): string => inverter(diaNoFuso(typeof valor === 'string' ? valor : paraMs(valor)))

/** "dd/mm", ou "". */
export const diaEMes = (valor: unknown): string => diaBr(valor).slice(0, 5)

/** "mm/aaaa", ou "" quando não é um mês. */
export const mesBr = (mes: unknown): string => (ehMes(mes) ? inverter(mes) : '')

const MES_E_ANO = new Intl.DateTimeFormat('pt-BR', { month: 'long', year: 'numeric', timeZone: 'UTC' })

/** "fevereiro de 2026"; o que não é um mês volta como veio. */
export const competenciaPorExtenso = (mes: unknown): string =>
  ehMes(mes) ? MES_E_ANO.format(new Date(`${mes}-15T12:00:00Z`)) : String(mes ?? '')

export const quantidadeComNome = (n: number, singular: string, plural: string): string =>
  `${n.toLocaleString('pt-BR')} ${n === 1 ? singular : plural}`

/** Minutos como "7h05", com o sinal de menos na frente quando negativos. */
export function duracaoEmHoras(minutos: number): string {
  const total = Math.abs(Math.round(minutos))
  return `${minutos < 0 && total > 0 ? '-' : ''}${Math.floor(total / 60)}h${String(total % 60).padStart(2, '0')}`
}

/** Uma espera: "menos de 1 h", "5 h", "3 dias". */
export function formatarHoras(horas: number | null): string {
  if (horas === null) return '—'
  if (horas < 1) return 'menos de 1 h'
  return horas < 48 ? `${Math.round(horas)} h` : `${Math.round(horas / 24)} dias`
}

export function formatarData(valor: unknown): string {
  if (valor === null || valor === undefined || valor === '') return '--/--/----'
  if (ehDiaIso(valor)) return inverter(valor)
  const ms = typeof valor === 'boolean' ? null : paraMs(valor)
  return ms === null ? textoSimplesDoValor(valor) : DIA_DO_APARELHO.format(ms)
}

export function textoSimplesDoValor(valor: unknown): string {
  if (valor === null || valor === undefined) return ''
  if (typeof valor !== 'object') return String(valor)
  const temData = valor instanceof Date || ('seconds' in valor && typeof valor.seconds === 'number')
  const ms = temData ? paraMs(valor) : null
  return ms === null ? '' : DIA_DO_APARELHO.format(ms)
}

/** Centavos de um valor digitado ou colado: "R$ 4.567,89", "4.567" e "12,5" são lidos como quem escreveu quis. */
export function centavosDoTexto(texto: unknown): number {
  const escrito = String(texto ?? '').replace(/[^\d.,-]/g, '')
  const semSinal = escrito.replaceAll('-', '')
  const decimais = /^(.*)[.,](\d{1,2})$/.exec(semSinal)
  const inteiro = Number((decimais?.[1] ?? semSinal).replace(/[.,]/g, ''))
  const total = inteiro * 100 + Number((decimais?.[2] ?? '0').padEnd(2, '0'))
  if (!Number.isFinite(total) || total === 0) return 0
  return escrito.startsWith('-') ? -total : total
}

/** Do domingo ao sábado, como `diaDaSemana` os conta. */
export const DIAS_DA_SEMANA = ['domingo', 'segunda', 'terça', 'quarta', 'quinta', 'sexta', 'sábado'] as const
export const DIAS_POR_EXTENSO = DIAS_DA_SEMANA.map((dia, n) => (n % 6 ? `${dia}-feira` : dia))
export const DIAS_CURTOS = DIAS_DA_SEMANA.map(dia => dia.slice(0, 3))
/** "Seg", como se escreve num botão. */
export const DIAS_DA_SEMANA_CURTOS = DIAS_CURTOS.map(comInicialMaiuscula)

export const MESES_CURTOS = ['jan', 'fev', 'mar', 'abr', 'mai', 'jun', 'jul', 'ago', 'set', 'out', 'nov', 'dez']
