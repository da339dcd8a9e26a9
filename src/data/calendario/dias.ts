import { lembrando } from '../texto/lembrando'

/** Dia do calendário, "AAAA-MM-DD". Não tem hora nem fuso. */
export type Dia = string
/** Mês do calendário, "AAAA-MM". */
export type Mes = string
export type Periodo = { de: Dia; ate: Dia }

const MS_POR_DIA = 86_400_000
const LETRAS_DO_DIA = 10
const FORMA_DO_DIA = /^\d{4}-\d{2}-\d{2}$/
const FORMA_DO_MES = /^(\d{4})-(0[1-9]|1[0-2])$/

const doisDigitos = (n: number) => String(n).padStart(2, '0')
// Um mês de milhares de pessoas lê os mesmos poucos dias milhões de vezes.
const meiaNoiteUtc = lembrando(dia => Date.parse(`${dia}T00:00:00Z`))
const existe = lembrando(dia => {
  const ms = FORMA_DO_DIA.test(dia) ? meiaNoiteUtc(dia) : Number.NaN
  return !Number.isNaN(ms) && new Date(ms).toISOString().startsWith(dia)
})

export const montarDia = (ano: number, mes: number, dia: number): Dia =>
  `${String(ano).padStart(4, '0')}-${doisDigitos(mes)}-${doisDigitos(dia)}`

/** Verdadeiro só para um dia que existe: 30 de fevereiro não passa. */
export const ehDiaIso = (valor: unknown): valor is Dia =>
  typeof valor === 'string' && valor.length === LETRAS_DO_DIA && existe(valor)

export const ehMes = (valor: unknown): valor is Mes => typeof valor === 'string' && FORMA_DO_MES.test(valor)

/** O dia n dias depois (antes, com n negativo); "" quando o texto não é um dia. */
export const somarDias = (dia: Dia, n: number): Dia =>
  ehDiaIso(dia) && Number.isFinite(n)
    ? new Date(meiaNoiteUtc(dia) + Math.trunc(n) * MS_POR_DIA).toISOString().slice(0, 10)
    : ''

export const ultimoDiaDoMes = lembrando((mes): Dia => somarDias(`${proximaCompetencia(mes)}-01`, -1))

export const diasDoMes = lembrando((mes): readonly Dia[] =>
  Array.from({ length: Number(ultimoDiaDoMes(mes).slice(8)) }, (_, i) => somarDias(`${mes}-01`, i)),
)

/** O mesmo dia n meses depois; num mês mais curto, o último dia dele. */
export function somarMeses(dia: Dia, n: number): Dia {
  if (!ehDiaIso(dia) || !Number.isInteger(n)) return ''
  const meses = Number(dia.slice(0, 4)) * 12 + Number(dia.slice(5, 7)) - 1 + n
  const ano = Math.floor(meses / 12)
  const mes = (meses % 12) + 1
  const ultimo = new Date(Date.UTC(2000 + (ano % 400), mes, 0)).getUTCDate()
  return montarDia(ano, mes, Math.min(Number(dia.slice(8)), ultimo))
}

/** 0 é domingo e 6 é sábado. */
export const diaDaSemana = (dia: Dia): number => new Date(meiaNoiteUtc(dia)).getUTCDay()

/** A da semana do dia, que vai de segunda a domingo. */
export const segundaFeira = (dia: Dia): Dia => somarDias(dia, -((diaDaSemana(dia) + 6) % 7))

/** Quantos dias vão do primeiro ao segundo; nulo quando um deles não é um dia. */
export const diasEntre = (de: unknown, ate: unknown): number | null =>
  ehDiaIso(de) && ehDiaIso(ate) ? Math.round((meiaNoiteUtc(ate) - meiaNoiteUtc(de)) / MS_POR_DIA) : null

export const mesAnterior = (mes: Mes, n = 1): Mes => somarMeses(`${mes}-01`, -n).slice(0, 7)

export function proximaCompetencia(mes: Mes): Mes {
  const partes = /^(\d{4})-(\d{2})$/.exec(mes)
  if (!partes) throw new Error(`Competência inválida: "${mes}" (esperado aaaa-mm).`)
  const ano = Number(partes[1])
  const numero = Number(partes[2])
  if (numero < 1 || numero > 12) throw new Error(`Competência inválida: mês ${numero} não existe.`)
  return numero === 12 ? montarDia(ano + 1, 1, 1).slice(0, 7) : montarDia(ano, numero + 1, 1).slice(0, 7)
}

export function mesesEntre(de: Mes, ate: string, maximo = 240): Mes[] {
  const meses: Mes[] = []
  if (!ehMes(de)) return meses
  for (let mes = de; mes <= ate.slice(0, 7) && meses.length < maximo; mes = proximaCompetencia(mes)) meses.push(mes)
  return meses
}

/**
 * Idade em anos completos na data do relógio do aparelho. Quem nasceu em 29 de fevereiro faz anos em 1º de março nos
 * anos comuns.
 */
export function idade(dataISO: unknown, agora: Date = new Date()): number | null {
  const partes = /^(\d{4})-(\d{2})-(\d{2})$/.exec(String(dataISO ?? '').trim())
  if (!partes) return null
  const ano = Number(partes[1])
  const mes = Number(partes[2])
  const dia = Number(partes[3])
  if (!ano || !mes || !dia || mes > 12 || dia > 31) return null
  const fezAnos = (agora.getMonth() + 1) * 100 + agora.getDate() >= mes * 100 + dia
  const anos = agora.getFullYear() - ano - (fezAnos ? 0 : 1)
  return anos >= 0 && anos < 130 ? anos : null
}
