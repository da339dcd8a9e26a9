import { FUSO_DO_NEGOCIO } from '@nuvem/comum/fuso'
import { type Dia, ehDiaIso, montarDia, type Periodo, somarDias } from './dias'

export type PartesNoFuso = {
  ano: number
  mes: number
  dia: number
  hora: number
  minuto: number
  diaSemana: number
  minutosDoDia: number
  dataISO: Dia
}

const MS_POR_MINUTO = 60_000
const MS_POR_HORA = 3_600_000
const MS_POR_DIA = 86_400_000

function medirDeslocamento(ms: number, formatador: Intl.DateTimeFormat): number {
  const campo: Partial<Record<Intl.DateTimeFormatPartTypes, string>> = {}
  for (const { type, value } of formatador.formatToParts(ms)) campo[type] = value
  const relogio = Date.UTC(
    Number(campo.year),
    Number(campo.month) - 1,
    Number(campo.day),
    // Há motores que escrevem a meia-noite como 24.
    Number(campo.hour) % 24,
    Number(campo.minute),
    Number(campo.second),
  )
  return Math.round((relogio - ms) / MS_POR_MINUTO)
}

type RelogioDoFuso = { formatador: Intl.DateTimeFormat; porDia: Map<number, number | null> }
const relogios = new Map<string, RelogioDoFuso>()

function relogioDoFuso(fuso: string): RelogioDoFuso {
  let relogio = relogios.get(fuso)
  if (!relogio) {
    const numero = '2-digit'
    const formatador = new Intl.DateTimeFormat('en-US', {
      timeZone: fuso,
      hourCycle: 'h23',
      year: 'numeric',
      month: numero,
      day: numero,
      hour: numero,
      minute: numero,
      second: numero,
    })
    relogio = { formatador, porDia: new Map() }
    relogios.set(fuso, relogio)
  }
  return relogio
}

/** Minutos que o relógio do fuso está à frente do UTC naquele instante; no Brasil, negativo. */
export function deslocamentoDoFuso(instante: Date | number, fuso = FUSO_DO_NEGOCIO): number {
  const ms = Number(instante)
  const { formatador, porDia } = relogioDoFuso(fuso)
  // Perguntar ao motor custa dez microssegundos e uma folha lê centenas de milhares de batidas: a resposta vale para o
  // dia inteiro, menos nos dias em que o relógio muda.
  const dia = Math.floor(ms / MS_POR_DIA)
  let doDia = porDia.get(dia)
  if (doDia === undefined) {
    const noComeco = medirDeslocamento(dia * MS_POR_DIA, formatador)
    doDia = noComeco === medirDeslocamento((dia + 1) * MS_POR_DIA, formatador) ? noComeco : null
    porDia.set(dia, doDia)
  }
  return doDia ?? medirDeslocamento(ms, formatador)
}

export function partesNoFuso(instante: Date | number, fuso = FUSO_DO_NEGOCIO): PartesNoFuso {
  const relogio = new Date(Number(instante) + deslocamentoDoFuso(instante, fuso) * MS_POR_MINUTO)
  const ano = relogio.getUTCFullYear()
  const mes = relogio.getUTCMonth() + 1
  const dia = relogio.getUTCDate()
  const hora = relogio.getUTCHours()
  const minuto = relogio.getUTCMinutes()
  return {
    ano,
    mes,
    dia,
    hora,
    minuto,
    diaSemana: relogio.getUTCDay(),
    minutosDoDia: hora * 60 + minuto,
    dataISO: montarDia(ano, mes, dia),
  }
}

/** O instante em que o relógio do negócio marca a hora dada. */
export function instanteNoFuso(ano: number, mes: number, dia: number, hora: number, minuto = 0): Date {
  const palpite = Date.UTC(ano, mes - 1, dia, hora, minuto)
  const corrigido = palpite - deslocamentoDoFuso(palpite) * MS_POR_MINUTO
  return new Date(palpite - deslocamentoDoFuso(corrigido) * MS_POR_MINUTO)
}

/** O instante, em milissegundos, de tantos minutos depois da meia-noite do dia. */
export function instanteDoDia(dia: Dia, minutos = 0): number {
  const [ano, mes, numero] = dia.split('-').map(Number) as [number, number, number]
  return +instanteNoFuso(ano, mes, numero, 0, minutos)
}

const HORA_SEM_FUSO = /^(\d{4})-(\d{2})-(\d{2})[T ](\d{2}):(\d{2})(?::(\d{2})(?:\.(\d+))?)?$/

function lerInstante(texto: string): number | null {
  const limpo = texto.trim()
  if (!ehDiaIso(limpo.slice(0, 10))) return null
  // Uma hora escrita sem fuso é a do negócio; o motor a leria no fuso do aparelho.
  const semFuso = limpo.endsWith('Z') ? null : HORA_SEM_FUSO.exec(limpo)
  if (semFuso) {
    const [ano, mes, dia, hora, minuto, segundo] = semFuso.slice(1, 7).map(n => Number(n ?? 0)) as [
      number,
      number,
      number,
      number,
      number,
      number,
    ]
    const milesimos = Number((semFuso[7] ?? '').slice(0, 3).padEnd(3, '0'))
    return hora < 24 && minuto < 60 ? +instanteNoFuso(ano, mes, dia, hora, minuto) + segundo * 1000 + milesimos : null
  }
  const ms = Date.parse(limpo)
  return Number.isNaN(ms) ? null : ms
}

const numeroOuNulo = (valor: unknown): number | null =>
  typeof valor === 'number' && Number.isFinite(valor) ? valor : null

/** Milissegundos de um instante guardado em qualquer das formas em que o sistema o guarda; nulo quando ilegível. */
export function paraMs(valor: unknown): number | null {
  if (typeof valor === 'string') return lerInstante(valor)
  if (valor instanceof Date) return numeroOuNulo(valor.getTime())
  if (typeof valor !== 'object' || valor === null) return numeroOuNulo(valor)
  if ('toMillis' in valor && typeof valor.toMillis === 'function') return numeroOuNulo(valor.toMillis())
  const segundos =
    ('seconds' in valor ? numeroOuNulo(valor.seconds) : null) ??
    ('_seconds' in valor ? numeroOuNulo(valor._seconds) : null)
  return segundos === null ? null : segundos * 1000
}

const MAIOR_INSTANTE = 8.64e15
const MAXIMO_DE_DIAS = 4096

/** O instante como texto ISO; "" quando ilegível. */
export function paraISO(valor: unknown): string {
  const ms = paraMs(valor)
  return ms === null || Math.abs(ms) > MAIOR_INSTANTE ? '' : new Date(ms).toISOString()
}

let desvioDoAparelhoMs = 0

/** O quanto o relógio do aparelho está atrás do servidor: daqui em diante, toda hora que a página escreve já o desconta. */
export function acertarPeloServidor(desvioMs: number): void {
  desvioDoAparelhoMs = desvioMs
}

/** A hora certa em milissegundos, esteja como estiver o relógio do aparelho. Para contar uma espera basta `Date.now()`. */
export const agoraEmMs = (): number => Date.now() + desvioDoAparelhoMs

export const agoraEmISO = (): string => new Date(agoraEmMs()).toISOString()

/** De que relógio são as horas que um papel diz: "Brasília", ou "UTC-4" noutro fuso. */
export function nomeDoRelogio(em?: unknown): string {
  if (FUSO_DO_NEGOCIO === 'America/Sao_Paulo') return 'Brasília'
  const horas = deslocamentoDoFuso(paraMs(em) ?? agoraEmMs()) / 60
  return `UTC${horas < 0 ? '-' : '+'}${Math.abs(horas)}`
}

/** Hoje, no relógio do negócio. */
export const hoje = (): Dia => partesNoFuso(agoraEmMs()).dataISO

const diasPorNumero = new Map<number, Dia>()

/** O mesmo que `partesNoFuso` dá, sem montar o que não se pede: uma folha pergunta o dia de cada batida. */
function diaDoInstante(ms: number): Dia {
  const numero = Math.floor((ms + deslocamentoDoFuso(ms) * MS_POR_MINUTO) / MS_POR_DIA)
  let dia = diasPorNumero.get(numero)
  if (dia === undefined) {
    if (diasPorNumero.size >= MAXIMO_DE_DIAS) diasPorNumero.clear()
    dia = partesNoFuso(ms).dataISO
    diasPorNumero.set(numero, dia)
  }
  return dia
}

/** O dia do negócio em que caiu o valor; um dia puro volta como veio, e o que não é data dá "". */
export function diaNoFuso(valor: unknown): Dia {
  if (typeof valor === 'string') {
    const texto = valor.trim()
    const dia = texto.slice(0, 10)
    if (!ehDiaIso(dia)) return ''
    if (texto === dia || HORA_SEM_FUSO.test(texto)) return dia
  } else if (typeof valor !== 'number' && !(valor instanceof Date)) return ''
  const ms = paraMs(valor)
  return ms === null || Math.abs(ms) > MAIOR_INSTANTE ? '' : diaDoInstante(ms)
}

/** O dia do calendário em UTC; serve a quem anda de dia em dia somando milissegundos. */
export const diaUtc = (valor: unknown): Dia => paraISO(valor).slice(0, 10)

export const lerDataIso = (valor: unknown): Dia | null => diaNoFuso(valor) || null

/** "HH:MM" no relógio do negócio; "" quando ilegível ou quando o valor só diz o dia. */
export function horaDoInstante(valor: unknown): string {
  const iso = ehDiaIso(valor) ? '' : paraISO(valor)
  if (!iso) return ''
  const { hora, minuto } = partesNoFuso(new Date(iso))
  return `${String(hora).padStart(2, '0')}:${String(minuto).padStart(2, '0')}`
}

/** Milissegundos das 23:59:59 do dia no relógio do negócio; nulo quando o dia não existe. */
export function fimDoDiaNoFuso(dia: unknown): number | null {
  if (!ehDiaIso(dia)) return null
  const fimEmUtc = Date.parse(`${dia}T23:59:59Z`)
  for (let horas = -14; horas <= 14; horas++) {
    const ms = fimEmUtc + horas * MS_POR_HORA
    if (diaNoFuso(ms) === dia && diaNoFuso(ms + 1000) === somarDias(dia, 1)) return ms
  }
  return null
}

/**
 * Do primeiro ao último instante do período, para filtrar um campo de instante. Comparar um instante com o dia puro
 * perderia o último dia inteiro.
 */
export function limitesDoPeriodo({ de, ate }: Periodo): { de: string; ate: string } {
  // O dia começa um segundo depois do fim da véspera: já houve meia-noite que não existiu, na virada do horário de verão.
  const inicio = fimDoDiaNoFuso(somarDias(de, -1))
  const fim = fimDoDiaNoFuso(ate)
  return { de: paraISO(inicio === null ? null : inicio + 1000), ate: paraISO(fim === null ? null : fim + 999) }
}

export function dentroDoPeriodo(instante: unknown, { de, ate }: Periodo): boolean {
  const dia = diaNoFuso(instante)
  return dia !== '' && dia >= de && dia <= ate
}
