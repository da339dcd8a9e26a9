/*
 * Turns a deadline rule from the base and a reference month or year into a due date.
 * `vencimentoDaRegra` runs `diaDoPrazo` with the full calendar and, if there is one, with the
 * calendar that leaves out the unconfirmed days. `diaDoPrazo` validates the input and picks the
 * calculation by `tipoPrazo`. Each calculation weighs a banking calendar against a minimum one
 * and, when they disagree, shows the earlier date and explains the later one. A rule that cannot
 * be read gives null, not an exception.
 */
import { ehMapa } from '@nuvem/comum/valores'
import {
  type Dia,
  ehDiaIso,
  ehMes,
  type Mes,
  montarDia,
  somarDias,
  somarMeses,
  ultimoDiaDoMes,
} from '../calendario/dias'
import { diaBr } from '../calendario/textos'
import type { CalendarioDaBase } from './calendarioDaBase'

/** O valor de uma linha de prazo da base. Vem de fora: cada campo é conferido antes do uso. */
export type RegraDePrazo = {
  tipoPrazo?: unknown
  dia?: unknown
  diaMes?: unknown
  data?: unknown
  n?: unknown
  mes?: unknown
  mesesDepois?: unknown
  referencia?: unknown
  diaNaoUtil?: unknown
  calendario?: unknown
}

export type ReferenciaDoPrazo = { tipo: 'competencia'; competencia: Mes } | { tipo: 'ano'; ano: number }

export type AjusteDoDiaNaoUtil = 'antecipa' | 'prorroga' | 'nenhuma' | 'nao_diz'
export type AlternativaDoPrazo = { dia: Dia; texto: string }
export type VencimentoCalculado = {
  dia: Dia
  /** O dia antes de qualquer ajuste. */
  nominal: Dia
  regra: AjusteDoDiaNaoUtil
  alternativa: AlternativaDoPrazo | null
  /** Cai em dia sem expediente e a norma não diz se adia. */
  semRegra: boolean
}

type NaoUtil = (dia: Dia) => boolean

const MOVIMENTOS = 20
const DIAS_PROCURADOS = 40

export const dataBr = (dia: unknown): string => (ehDiaIso(dia) ? diaBr(dia) : '—')

const inteiroEntre = (valor: unknown, min: number, max: number): valor is number =>
  Number.isInteger(valor) && Number(valor) >= min && Number(valor) <= max

/** Os limites impedem que um calendário que marca tudo como feriado prenda a conta. */
export function deslocarDia(dia: Dia, passo: 1 | -1, naoUtil: NaoUtil): Dia {
  let atual = dia
  // After 20 steps the last day reached is returned even if it is still a non-working day.
  for (let i = 0; i < MOVIMENTOS && naoUtil(atual); i++) atual = somarDias(atual, passo)
  return atual
}

/**
 * Counts from the 1st and advances `uteis` on working days alone. Null means the 40-day window
 * held fewer than `n` of them.
 */
function enesimoDiaUtil(mes: Mes, n: number, naoUtil: NaoUtil): Dia | null {
  let uteis = 0
  for (let i = 0; i < DIAS_PROCURADOS; i++) {
    const dia = somarDias(`${mes}-01`, i)
    if (!naoUtil(dia) && ++uteis === n) return dia
  }
  return null
}

function primeiroNome(de: Dia, ate: Dia, nomeDoDia: (dia: Dia) => string | null): string | null {
  for (let dia = de; dia && dia <= ate; dia = somarDias(dia, 1)) {
    const nome = nomeDoDia(dia)
    if (nome) return nome
  }
  return null
}

/**
 * The day that caused the difference may come before both dates: a holiday on the 3rd shifts a
 * fifth working day that falls on the 7th or 8th. Hence the search 40 days back.
 */
const nomeAteQuarentaDiasAntes = (de: Dia, ate: Dia, nomeDoDia: (dia: Dia) => string | null) =>
  primeiroNome(somarDias(de, -DIAS_PROCURADOS), ate, nomeDoDia) ?? 'data móvel'

/**
 * Expects `de` to be the earlier date, the one shown, since the text promises that. Equal dates
 * mean there is no doubt to explain.
 */
function alternativaPara(de: Dia, ate: Dia, conta: 'contar' | 'não contar', calendario: CalendarioDaBase) {
  if (de === ate) return null
  const { nomeDoMovel } = calendario
  const nome = primeiroNome(de, ate, nomeDoMovel) ?? nomeAteQuarentaDiasAntes(de, ate, nomeDoMovel)
  const texto =
    `Se a ${nome} ${conta} como dia útil para este prazo, ele vai a ${dataBr(ate)} — ` +
    'a Receita ainda não confirmou; o sistema mostra a data mais cedo.'
  return { dia: ate, texto }
}

/**
 * Lets through months 3, 6, 9 and 12; for 2026-05, 5 % 3 is 2 and the rule yields no deadline.
 */
const foraDoTrimestre = (regra: RegraDePrazo, referencia: ReferenciaDoPrazo) =>
  regra.referencia === 'fim_do_trimestre' &&
  referencia.tipo === 'competencia' &&
  Number(referencia.competencia.slice(5)) % 3 !== 0

const mesDoAno = (ano: number, mes: number): Mes => montarDia(ano, mes, 1).slice(0, 7)

/**
 * A year reference needs `mes` and ignores `mesesDepois`. A month reference adds the offset to day
 * 1, so a short month cannot clip it: 2026-11 plus 2 gives 2027-01.
 */
function mesDoPrazo(regra: RegraDePrazo, referencia: ReferenciaDoPrazo): Mes | null {
  const anoDepois = regra.referencia === 'ano_seguinte' ? 1 : 0
  if (referencia.tipo === 'ano')
    return inteiroEntre(regra.mes, 1, 12) ? mesDoAno(referencia.ano + anoDepois, regra.mes) : null
  const { competencia } = referencia
  const base =
    anoDepois && inteiroEntre(regra.mes, 1, 12) ? mesDoAno(Number(competencia.slice(0, 4)) + 1, regra.mes) : competencia
  const mesesDepois = Number.isInteger(regra.mesesDepois) ? Number(regra.mesesDepois) : 0
  return somarMeses(`${base}-01`, mesesDepois).slice(0, 7) || null
}

function diaNominal(regra: RegraDePrazo, referencia: ReferenciaDoPrazo): Dia | null {
  if (regra.tipoPrazo === 'data_unica') return ehDiaIso(regra.data) ? regra.data : null
  if (regra.tipoPrazo === 'data_fixa_anual') {
    const ano = referencia.tipo === 'ano' ? referencia.ano : Number(referencia.competencia.slice(0, 4))
    // `diaMes` has to be in MM-DD form for the joined text to pass as an ISO date.
    const dia = `${ano + (regra.referencia === 'ano_seguinte' ? 1 : 0)}-${regra.diaMes}`
    return ehDiaIso(dia) ? dia : null
  }
  const mes = mesDoPrazo(regra, referencia)
  if (!mes || !inteiroEntre(regra.dia, 1, 31)) return null
  const ultimo = ultimoDiaDoMes(mes)
  // Day 31 in 2026-02 becomes 2026-02-28 instead of an impossible date.
  return `${mes}-${String(Math.min(regra.dia, Number(ultimo.slice(8)))).padStart(2, '0')}`
}

const AJUSTES: readonly unknown[] = ['antecipa', 'prorroga', 'nenhuma'] satisfies AjusteDoDiaNaoUtil[]
/**
 * Missing or unknown text becomes `nao_diz`, so a bad rule never moves a date by itself.
 */
const lerAjuste = (valor: unknown): AjusteDoDiaNaoUtil =>
  AJUSTES.includes(valor) ? (valor as AjusteDoDiaNaoUtil) : 'nao_diz'

type Calcular = (
  regra: RegraDePrazo,
  referencia: ReferenciaDoPrazo,
  calendario: CalendarioDaBase,
) => Omit<VencimentoCalculado, 'regra'> | null

const contadoNoMinimo = ({ calendario }: RegraDePrazo) => calendario === 'fiscal' || calendario === 'municipal'

/**
 * Moving back uses the banking calendar and moving forward the minimum one. As long as the banking
 * calendar closes on at least the same days, both choices give the earlier date; only the forward
 * move reports the other.
 */
const diaMarcado: Calcular = (regra, referencia, calendario) => {
  const nominal = diaNominal(regra, referencia)
  if (!nominal) return null
  const { naoUtilMinimo, naoUtilBancario } = calendario
  const ajuste = lerAjuste(regra.diaNaoUtil)
  const parado = { dia: nominal, nominal, alternativa: null, semRegra: false }
  if (ajuste === 'antecipa') return { ...parado, dia: deslocarDia(nominal, -1, naoUtilBancario) }
  if (ajuste !== 'prorroga') return { ...parado, semRegra: ajuste === 'nao_diz' && naoUtilBancario(nominal) }
  const dia = deslocarDia(nominal, 1, naoUtilMinimo)
  const outro = deslocarDia(nominal, 1, naoUtilBancario)
  return { ...parado, dia, alternativa: alternativaPara(dia, outro, 'não contar', calendario) }
}

/**
 * Walking back from the month's end, the calendar with more closed days gives the earlier date, so
 * the banking one is shown and the minimum one can only supply a later alternative.
 */
const ultimoDiaUtil: Calcular = (regra, referencia, calendario) => {
  const mes = mesDoPrazo(regra, referencia)
  if (!mes) return null
  const nominal = ultimoDiaDoMes(mes)
  const dia = deslocarDia(nominal, -1, calendario.naoUtilBancario)
  const outro = contadoNoMinimo(regra) ? deslocarDia(nominal, -1, calendario.naoUtilMinimo) : dia
  return { dia, nominal, alternativa: alternativaPara(dia, outro, 'contar', calendario), semRegra: false }
}

/**
 * When the rule counts by the banking calendar, `dia` equals `bancario` and no alternative
 * appears. There is no date before adjustment, so `nominal` repeats the result.
 */
const diaUtilDoMes: Calcular = (regra, referencia, calendario) => {
  const mes = mesDoPrazo(regra, referencia)
  if (!mes || !inteiroEntre(regra.n, 1, 23)) return null
  const minimo = enesimoDiaUtil(mes, regra.n, calendario.naoUtilMinimo)
  const bancario = enesimoDiaUtil(mes, regra.n, calendario.naoUtilBancario)
  if (!minimo || !bancario) return null
  const dia = contadoNoMinimo(regra) ? minimo : bancario
  return { dia, nominal: dia, alternativa: alternativaPara(dia, bancario, 'não contar', calendario), semRegra: false }
}

const TIPOS_DE_PRAZO: Record<string, Calcular> = {
  dia_fixo: diaMarcado,
  data_fixa_anual: diaMarcado,
  data_unica: diaMarcado,
  ultimo_dia_util: ultimoDiaUtil,
  n_esimo_dia_util: diaUtilDoMes,
}

function diaDoPrazo(
  regra: unknown,
  referencia: ReferenciaDoPrazo,
  calendario: CalendarioDaBase,
): VencimentoCalculado | null {
  // `Object.hasOwn` keeps a type such as "toString" from finding an inherited function.
  if (!ehMapa(regra) || !Object.hasOwn(TIPOS_DE_PRAZO, String(regra.tipoPrazo))) return null
  if (referencia.tipo === 'competencia' && !ehMes(referencia.competencia)) return null
  if (foraDoTrimestre(regra, referencia)) return null
  const calculado = TIPOS_DE_PRAZO[String(regra.tipoPrazo)]?.(regra, referencia, calendario)
  return calculado ? { ...calculado, regra: lerAjuste(regra.diaNaoUtil) } : null
}

/**
 * O vencimento de uma regra da base. Enquanto ninguém confirma se um dia móvel conta como útil, mostra a data mais
 * cedo e explica a outra: quem segue o sistema nunca atrasa.
 */
export function vencimentoDaRegra(
  regra: unknown,
  referencia: ReferenciaDoPrazo,
  calendario: CalendarioDaBase,
): VencimentoCalculado | null {
  const comEles = diaDoPrazo(regra, referencia, calendario)
  const semEles = calendario.semOsAConfirmar && diaDoPrazo(regra, referencia, calendario.semOsAConfirmar)
  if (!comEles || !semEles || comEles.dia === semEles.dia) return comEles
  const semElesAntes = semEles.dia < comEles.dia
  const [cedo, tarde] = semElesAntes ? [semEles, comEles.dia] : [comEles, semEles.dia]
  // There is room for one alternative: if the earlier result already points to a different day,
  // that explanation stays.
  if (cedo.alternativa && cedo.alternativa.dia !== tarde) return cedo
  const nome = nomeAteQuarentaDiasAntes(cedo.dia, tarde, calendario.nomeDoAConfirmar)
  // If leaving the unconfirmed days out gives the earlier date, the later one holds when the day
  // does not count as working; otherwise the condition is reversed.
  const texto =
    `Se a ${nome} ${semElesAntes ? 'não contar' : 'contar'} como dia útil para este prazo, ele vai a ${dataBr(tarde)} — ` +
    `a ${nome} não está na lista federal de dias sem expediente bancário (Res. CMN 4.880, art. 6º) nem é feriado ` +
    'nacional em lei (é feriado municipal, Lei 9.093/1995, art. 2º); o sistema mostra a data mais cedo.'
  return { ...cedo, alternativa: { dia: tarde, texto } }
}
