/*
 * Works out the day on which a company pays salary, advance, vacation, thirteenth salary or
 * termination. Each exported payment function takes the version in force through `versaoDosDias`
 * and reads one optional block of it; without that block the answer is null. Salary and advance
 * then move back to a day with banks open, while the other three keep the plain date. Salary days
 * are cached per settings object, so changed settings must arrive as a new object.
 */
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import {
  type Dia,
  diaDaSemana,
  ehMes,
  type Mes,
  proximaCompetencia,
  somarDias,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { ultimoDiaDePagarAte } from '@/data/calendario/diasUteis'
import { type Calendario, calendarioDoMes } from '@/data/calendario/feriados'
import type { FormaDoSalario } from './formasDoSalario'

export interface VersaoDosDias {
  aPartirDe: Mes
  salario?: { forma: FormaDoSalario; n?: number; dia?: number }
  adiantamento?: { dia: number }
  ferias?: { diasAntes: number }
  /** "MM-DD". */
  decimo?: { primeira: string; segunda: string }
  rescisao?: { diasDepois: number }
}

/** As versões de cada empresa, pelo id dela, da mais antiga para a mais nova. */
export type DiasDePagamento = Readonly<Record<string, readonly VersaoDosDias[]>>

type Ajustes = { diasDePagamento?: DiasDePagamento } & NonNullable<Parameters<typeof calendarioDoPosto>[1]>
type EmpresaId = string | null | undefined

/**
 * A fixed day up to 15 falls in the following month, a later one in the month itself.
 */
const ULTIMO_DIA_DO_MES_SEGUINTE = 15

/**
 * The last match wins, so the list must stay in ascending order. "YYYY-MM" texts compare correctly
 * as strings, and a malformed month finds no version.
 */
export const versaoDosDias = (
  { diasDePagamento }: Ajustes,
  empresaId: EmpresaId,
  mes: Mes,
): VersaoDosDias | undefined =>
  ehMes(mes) ? diasDePagamento?.[empresaId ?? '']?.findLast(({ aPartirDe }) => aPartirDe <= mes) : undefined

const diasDoMes = (mes: Mes): number => Number(ultimoDiaDoMes(mes).slice(8))

/** Num mês mais curto, o último dia dele. */
const diaDoMes = (mes: Mes, dia: number): Dia => somarDias(`${mes}-01`, Math.min(dia, diasDoMes(mes)) - 1)

/** Com o banco fechado, paga-se antes: atrasar nunca é o certo. */
const comBancoAberto = (dia: Dia, config: Ajustes): Dia | null =>
  ultimoDiaDePagarAte(dia, { ...calendarioDoPosto(null, config), bancario: true }) || null

/** CLT, art. 459, § 1º: para este prazo só não contam domingos e feriados. */
function enesimoDiaUtil(mes: Mes, n: number, calendario: Calendario): Dia {
  const { feriados } = calendarioDoMes(mes, calendario)
  const dias = Array.from({ length: diasDoMes(mes) }, (_, i) => diaDoMes(mes, i + 1))
  // Saturdays stay in the count. For October 2026 and n = 5 the days are 1, 2, 3, 5 and 6, so the
  // 6th. An n beyond the month gives an empty string.
  return dias.filter(dia => diaDaSemana(dia) !== 0 && !feriados.has(dia))[n - 1] ?? ''
}

function diaNominalDoSalario(salario: NonNullable<VersaoDosDias['salario']>, mes: Mes, config: Ajustes): Dia {
  const { forma, n, dia } = salario
  const seguinte = proximaCompetencia(mes)
  if (forma === 'diaUtil' && n) return enesimoDiaUtil(seguinte, n, calendarioDoPosto(null, config))
  // Day 30 for "2027-02" stays in February and becomes the 28th; day 5 for "2027-03" becomes
  // 2027-04-05.
  if (forma === 'diaFixo' && dia) return diaDoMes(dia <= ULTIMO_DIA_DO_MES_SEGUINTE ? seguinte : mes, dia)
  return forma === 'ultimoDiaUtil' ? ultimoDiaDoMes(mes) : ''
}

export const diaDoSalarioPelaForma = (
  salario: NonNullable<VersaoDosDias['salario']>,
  mes: Mes,
  config: Ajustes,
): Dia | null => comBancoAberto(diaNominalDoSalario(salario, mes, config), config)

// A folha pergunta pelo dia a cada pessoa, sempre com os mesmos ajustes.
const diasDoSalario = new WeakMap<Ajustes, Map<string, Dia | null>>()

export function diaDePagamentoDoSalario(config: Ajustes, empresaId: EmpresaId, competencia: Mes): Dia | null {
  const salario = versaoDosDias(config, empresaId, competencia)?.salario
  if (!salario) return null
  const prontos = diasDoSalario.get(config) ?? new Map<string, Dia | null>()
  diasDoSalario.set(config, prontos)
  const chave = `${empresaId} ${competencia}`
  // Asks `has`, not the value, because null is also a result worth keeping.
  if (!prontos.has(chave)) prontos.set(chave, diaDoSalarioPelaForma(salario, competencia, config))
  return prontos.get(chave) ?? null
}

export function diaDePagamentoDoAdiantamento(config: Ajustes, empresaId: EmpresaId, competencia: Mes): Dia | null {
  const adiantamento = versaoDosDias(config, empresaId, competencia)?.adiantamento
  if (!adiantamento) return null
  const nominal = diaDoMes(competencia, adiantamento.dia)
  const antecipado = comBancoAberto(nominal, config)
  // The advance may not slip into the previous month: day 1 of November 2026 is a Sunday, and
  // going back would land in October, so the nominal day stands.
  return antecipado?.startsWith(competencia) ? antecipado : nominal
}

export function diaDePagamentoDasFerias(config: Ajustes, empresaId: EmpresaId, inicio: Dia): Dia | null {
  const ferias = versaoDosDias(config, empresaId, inicio.slice(0, 7))?.ferias
  return (ferias && somarDias(inicio, -ferias.diasAntes)) || null
}

/**
 * These months choose the version in force; the month of payment comes from the stored date
 * itself.
 */
const MES_DA_PARCELA = { primeira: '11', segunda: '12' }

export function diaDePagamentoDoDecimo(
  config: Ajustes,
  empresaId: EmpresaId,
  ano: number,
  parcela: keyof typeof MES_DA_PARCELA,
): Dia | null {
  const data = versaoDosDias(config, empresaId, `${ano}-${MES_DA_PARCELA[parcela]}`)?.decimo?.[parcela]
  // "02-31" in 2026 becomes 2026-02-28.
  return data ? diaDoMes(`${ano}-${data.slice(0, 2)}`, Number(data.slice(3))) : null
}

export function diaDePagamentoDaRescisao(config: Ajustes, empresaId: EmpresaId, saida: Dia): Dia | null {
  const rescisao = versaoDosDias(config, empresaId, saida.slice(0, 7))?.rescisao
  return (rescisao && somarDias(saida, rescisao.diasDepois)) || null
}
