/*
 * Computes a month's overtime pay: the excess of each worked day is split into common hours and
 * Sunday or holiday hours, priced with its surcharge, and topped up with the weekly-rest share
 * (DSR). Hand-entered minutes join the two groups as extra entries and are priced the same way.
 * Percentages and divisors may change within the month, so amounts are grouped by them before
 * rounding. For 12x36 schedules the result also carries comparisons against monthly ceilings,
 * which do not alter the total.
 */
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { CargaDaEscala } from '@/escalas/jornada/escala'
import { divisorDeHorasNaData } from '@/escalas/jornada/jornadaLegal'
import { type DiaTrabalhado, type ExtraDoDia, extraDoDia, juntarTurnosDoDia } from '@/ponto/frequencia/diasTrabalhados'
import {
  type ComparacaoPeloTeto,
  comparacaoPeloTeto,
  type MesPagoPorTurno,
  mesDosDias,
  tetoPelaMediaDoDecreto,
} from './tetoMensal'
import { formatarHorasDecimais, normalizarDivisor } from './valorDaHora'

export const PERCENTUAL_MINIMO_HORA_EXTRA = 50
/** Desde este mês o DSR divide pelos dias do calendário; antes, por 30. */
const COMPETENCIA_DOS_DIAS_REAIS: Mes = '2026-11'
const MES_COMERCIAL = 30
/**
 * 744 hours, the most a month can hold; a configured monthly limit above it is ignored.
 */
const HORAS_DO_MAIOR_MES = 31 * 24

/** `config/dp.horaExtra`. */
export interface ParametrosHoraExtra {
  percentualComum: number
  percentualDomingoFeriado: number
  divisorHoras: number
  pagarDsr: boolean
  /** No 12x36, a extra de domingo e feriado é paga como a comum. */
  regra12x36: boolean
}

/**
 * The Sunday and holiday percentage can't fall below the common one: with 60 common and 50
 * configured, it becomes 60. Left out, it is 100, and a common percentage above that still wins.
 */
export function normalizarParametrosHoraExtra(dados?: Partial<ParametrosHoraExtra> | null): ParametrosHoraExtra {
  const percentualComum = Math.max(PERCENTUAL_MINIMO_HORA_EXTRA, Number(dados?.percentualComum) || 0)
  return {
    percentualComum,
    percentualDomingoFeriado: Math.max(percentualComum, Number(dados?.percentualDomingoFeriado ?? 100) || 0),
    divisorHoras: normalizarDivisor(dados?.divisorHoras),
    pagarDsr: dados?.pagarDsr ?? true,
    regra12x36: dados?.regra12x36 ?? true,
  }
}

/** O que `cargaDaEscala` responde. */
export type JornadaDoDia = Pick<CargaDaEscala, 'minutos' | 'origem'>

export interface OpcoesDaHoraExtra {
  feriados?: ReadonlySet<Dia>
  /**
   * Null, undefined, zero or a negative means no usable expectation for the day, and the
   * schedule's own minutes are used instead.
   */
  previstoDoDia?: (dia: Dia) => number | null | undefined
  jornada12x36?: boolean
  /** Para quem trocou de jornada no mês; sem isto, vale `jornada12x36` em todos os dias. */
  doze36NoDia?: (dia: Dia) => boolean
  /** De quem mudou de convenção no mês. As lançadas à mão valem pelos do resto da conta. */
  parametrosNoDia?: (dia: Dia) => ParametrosHoraExtra
  /** Lançadas na Prévia; `dia` diz por que divisor valem. */
  manuais?: { comunsMin?: number; domFerMin?: number; dia?: Dia }
  diasDeRepouso?: number
  diasNoMes?: number
  limiteMensalHorasDaCct?: number | null
  convencaoDoLimite?: string | null
}

/** Um só, ou os de cada convenção que a pessoa teve no mês. */
export interface PercentuaisDaHoraExtra {
  /**
   * An array appears just when overtime was paid at more than one percentage; readers must handle
   * both shapes.
   */
  comum: number | number[]
  domFer: number | number[]
}

export interface HoraExtraDoMes {
  minutosComuns: number
  minutosDomingoFeriado: number
  valorComumCentavos: number
  valorDomingoFeriadoCentavos: number
  dsrCentavos: number
  totalCentavos: number
  percentuais: PercentuaisDaHoraExtra
  diasAcimaDoLimite: Dia[]
  origemJornada: JornadaDoDia['origem']
  explicacao: string
  comparacaoMensal?: ComparacaoPeloTeto
  comparacaoMediaDoDecreto?: ComparacaoPeloTeto
}

/**
 * Common shape for a day's overtime and a hand-entered amount, so both go through the same
 * pricing. `dia` is undefined when the manual entry came without one.
 */
interface Extra {
  dia: Dia | undefined
  minutosExtras: number
  parametros: ParametrosHoraExtra
}

type QualPercentual = 'percentualComum' | 'percentualDomingoFeriado'

const minutosDe = (extras: readonly Extra[]): number => extras.reduce((soma, extra) => soma + extra.minutosExtras, 0)

/** A hora inteira com o adicional, arredondada uma vez para cada valor que teve no mês. */
function valorDe(extras: readonly Extra[], baseCentavos: number, qual: QualPercentual): number {
  const divisorDe = ({ dia, parametros }: Extra) => divisorDeHorasNaData(parametros.divisorHoras, dia)
  // The key joins percentage and divisor, the two things that set the price of an hour here.
  // Entries sharing both are summed before rounding, so splitting the same minutes over more days
  // does not change the amount.
  const porValor = agruparPor(extras, extra => `${extra.parametros[qual]} ${divisorDe(extra)}`)
  return somaDe([...porValor.values()], iguais => {
    // Any entry of the group would do, since all share the percentage and the divisor; grouping
    // leaves none empty.
    const [uma] = iguais as [Extra]
    // 6000 is 60 minutes times 100 percent. For 240 minutes, a base of 220000 cents, 100% and
    // divisor 220: 240 × 220000 × 200 / (6000 × 220) = 8000 cents.
    return Math.round((minutosDe(iguais) * baseCentavos * (100 + uma.parametros[qual])) / (6000 * divisorDe(uma)))
  })
}

/** As horas que cada percentual pagou; sem nenhuma, o que as pagaria. */
function porPercentual(extras: readonly Extra[], qual: QualPercentual, parametros: ParametrosHoraExtra) {
  // The manual entry is present in the list even with 0 minutes; without this filter it would add
  // its percentage to the text though it paid nothing.
  const pagas = extras.filter(({ minutosExtras }) => minutosExtras)
  const grupos = [...agruparPor(pagas, extra => extra.parametros[qual])].sort(([a], [b]) => a - b)
  return grupos.length ? grupos : [[parametros[qual], pagas] as const]
}

type PorPercentual = ReturnType<typeof porPercentual>

function percentuaisDe(grupos: PorPercentual): number | number[] {
  const todos = grupos.map(([percentual]) => percentual)
  return todos.length > 1 ? todos : todos[0]!
}

export const percentuaisEmTexto = (percentuais: number | number[]): string =>
  emLista([percentuais].flat().map(percentual => `${formatarHorasDecimais(percentual)}%`))

/**
 * The hours are spelled out per percentage when there are several; with a single one they would
 * repeat the total already given in the sentence.
 */
const comAsHoras = (grupos: PorPercentual): string =>
  grupos.length > 1
    ? emLista(grupos.map(([pct, delas]) => `${percentuaisEmTexto(pct)} em ${duracaoEmHoras(minutosDe(delas))}`))
    : percentuaisEmTexto(percentuaisDe(grupos))

function diasDoMesNoDsr(mes: Mes | undefined, { jornada12x36, diasNoMes = 0 }: OpcoesDaHoraExtra): number {
  // Without worked days there may be no month to go by, so the 30-day month applies. Comparing as
  // text works because the format is year then month, both zero-padded.
  if (jornada12x36 || !mes || mes < COMPETENCIA_DOS_DIAS_REAIS) return MES_COMERCIAL
  // A given day count is accepted from 28 to 31; anything else, including the default 0, falls
  // back to the last day of the month, such as 30 from 2026-11-30.
  return diasNoMes >= 28 && diasNoMes <= 31 ? Math.round(diasNoMes) : Number(ultimoDiaDoMes(mes).slice(8))
}

interface ContaDasExtras {
  comuns: number
  domFer: number
  percentuais: Record<keyof PercentuaisDaHoraExtra, PorPercentual>
  aMao: number
  /** Houve extra de domingo ou feriado paga como comum. */
  peloRegime: boolean
  repousos: number
}

function explicar(conta: ContaDasExtras, jornada: JornadaDoDia, parametros: ParametrosHoraExtra): string {
  const { comuns, domFer, aMao, peloRegime, repousos, percentuais } = conta
  if (!comuns && !domFer) return 'Nenhuma hora extra no mês.'
  // Each conditional piece may come out as 0, false or text; the filter at the end drops the empty
  // ones so the sentence has no stray words or spaces.
  return [
    `${duracaoEmHoras(comuns + domFer)} de hora extra sobre a jornada de ${duracaoEmHoras(jornada.minutos)} por dia`,
    domFer && `(${duracaoEmHoras(domFer)} em domingo ou feriado, a ${comAsHoras(percentuais.domFer)})`,
    `— adicional de ${comAsHoras(percentuais.comum)}.`,
    aMao && `Inclui ${duracaoEmHoras(aMao)} lançadas à mão na Prévia (o motivo está na trilha da pessoa).`,
    jornada.origem === 'padrao' &&
      'ATENÇÃO: a jornada não está preenchida na escala nem reconhecida pelo tipo — o cálculo usou o padrão de 8 horas, e pode estar errado. Preencha o horário na escala.',
    peloRegime &&
      'Houve extra em domingo ou feriado, mas a jornada é 12x36: não gera o adicional maior (art. 59-A, parágrafo único) — o descanso de 36 horas já compensa.',
    parametros.pagarDsr &&
      !repousos &&
      'O DSR sobre estas horas (Súmula 172) NÃO foi somado: os dias de repouso do mês não foram informados.',
  ]
    .filter(Boolean)
    .join(' ')
}

function comparacoesDo12x36(turnos: readonly DiaTrabalhado[], mes: MesPagoPorTurno, opcoes: OpcoesDaHoraExtra) {
  const horas = Number(opcoes.limiteMensalHorasDaCct)
  const convencao = opcoes.convencaoDoLimite ? ` (${opcoes.convencaoDoLimite})` : ''
  const pelaConvencao = (texto: string) =>
    `Pela regra mensal da convenção${convencao}, só é extra o que passa de ${formatarHorasDecimais(horas)} h no mês: ${texto}`
  // A limit left undefined turns into NaN, which fails this test, so no comparison is produced.
  const comparacaoMensal =
    horas <= HORAS_DO_MAIOR_MES && comparacaoPeloTeto(mes, Math.round(horas * 60), pelaConvencao, horas)

  // There may be no ceiling to compare with; the guard further down then leaves the field out.
  const teto = tetoPelaMediaDoDecreto(turnos)
  const peloDecreto = (texto: string) =>
    `Pela média do mês do Decreto 13.173/2026 (art. 3º), é extra o que passa do limite semanal da lei na média (${teto?.texto}): ${texto} Como a convenção distribui isso no 12x36 ainda é a confirmar.`
  const comparacaoMediaDoDecreto =
    teto && comparacaoPeloTeto(mes, teto.tetoMin, peloDecreto, Number((teto.tetoMin / 60).toFixed(2)))
  // Spreading a falsy value adds no key, so an absent comparison is a missing field and not one
  // holding `false`.
  return {
    ...(comparacaoMensal && { comparacaoMensal }),
    ...(comparacaoMediaDoDecreto && { comparacaoMediaDoDecreto }),
  }
}

/** O que passou da jornada em cada dia trabalhado. */
export const extrasDosDias = (
  turnos: readonly DiaTrabalhado[],
  jornada: JornadaDoDia,
  { previstoDoDia, feriados }: OpcoesDaHoraExtra,
): ExtraDoDia[] =>
  juntarTurnosDoDia(turnos).map(turno => {
    // Turns of one day are joined beforehand, so the expected minutes are subtracted once a day
    // and not once per turn.
    const previsto = Number(previstoDoDia?.(turno.dia))
    return extraDoDia(turno, Number.isFinite(previsto) && previsto > 0 ? previsto : jornada.minutos, feriados)
  })

export function calcularHoraExtra(
  turnos: readonly DiaTrabalhado[],
  jornada: JornadaDoDia,
  baseCentavos: number,
  parametros: ParametrosHoraExtra,
  opcoes: OpcoesDaHoraExtra = {},
): HoraExtraDoMes {
  const { jornada12x36, manuais, parametrosNoDia = () => parametros } = opcoes
  // All days are kept here, with or without overtime, because the monthly comparisons receive the
  // full list.
  const dias = extrasDosDias(turnos, jornada, opcoes)
  // Each day takes the parameters in force on it, so a change of convention during the month
  // affects just the days after it.
  const comExtra = dias.flatMap(dia => (dia.minutosExtras ? { ...dia, parametros: parametrosNoDia(dia.dia) } : []))
  // The day's own answer wins when `doze36NoDia` is given, even if it is false; the month-wide
  // flag is used otherwise. The convention of that day must also have the rule switched on.
  const compensado = ({ dia, parametros: { regra12x36 } }: (typeof comExtra)[number]) =>
    regra12x36 && (opcoes.doze36NoDia?.(dia) ?? jornada12x36 === true)
  const aMao = (minutos: number | undefined): Extra => ({
    dia: manuais?.dia,
    minutosExtras: inteiroPositivo(minutos),
    parametros,
  })
  const comunsAMao = aMao(manuais?.comunsMin)
  const domFerAMao = aMao(manuais?.domFerMin)
  // The two filters are exact opposites, so a day lands in one group and not both. A compensated
  // Sunday is therefore paid at the common percentage.
  const comuns = [...comExtra.filter(dia => !dia.domingoOuFeriado || compensado(dia)), comunsAMao]
  const domFer = [...comExtra.filter(dia => dia.domingoOuFeriado && !compensado(dia)), domFerAMao]

  const valorComumCentavos = valorDe(comuns, baseCentavos, 'percentualComum')
  const valorDomingoFeriadoCentavos = valorDe(domFer, baseCentavos, 'percentualDomingoFeriado')
  const repousos = inteiroPositivo(opcoes.diasDeRepouso)
  // The floor of 1 prevents division by zero when the rest days reach the length of the month.
  const uteis = Math.max(1, diasDoMesNoDsr(mesDosDias(turnos), opcoes) - repousos)
  // With 30 days and 5 of rest, 8000 cents give 8000 × 5 / 25 = 1600. Zero rest days give 0, which
  // the explanation points out. The function is also handed to the comparisons, so they apply the
  // same rest share.
  const dsrSobre = (centavos: number) => (parametros.pagarDsr ? Math.round((centavos * repousos) / uteis) : 0)
  const dsrCentavos = dsrSobre(valorComumCentavos + valorDomingoFeriadoCentavos)
  const totalCentavos = valorComumCentavos + valorDomingoFeriadoCentavos + dsrCentavos

  const conta = {
    comuns: minutosDe(comuns),
    domFer: minutosDe(domFer),
    aMao: minutosDe([comunsAMao, domFerAMao]),
    peloRegime: comExtra.some(dia => dia.domingoOuFeriado && compensado(dia)),
    repousos,
    percentuais: {
      comum: porPercentual(comuns, 'percentualComum', parametros),
      domFer: porPercentual(domFer, 'percentualDomingoFeriado', parametros),
    },
  }
  // Days over the limit come from the punched days before the split, so compensated Sundays are
  // included and hand-entered minutes, which belong to no single turn, are not.
  return {
    minutosComuns: conta.comuns,
    minutosDomingoFeriado: conta.domFer,
    valorComumCentavos,
    valorDomingoFeriadoCentavos,
    dsrCentavos,
    totalCentavos,
    percentuais: {
      comum: percentuaisDe(conta.percentuais.comum),
      domFer: percentuaisDe(conta.percentuais.domFer),
    },
    diasAcimaDoLimite: comExtra.filter(dia => dia.acimaDoLimite).map(({ dia }) => dia),
    origemJornada: jornada.origem,
    explicacao: explicar(conta, jornada, parametros),
    ...(jornada12x36 &&
      comparacoesDo12x36(
        turnos,
        { dias, baseCentavos, parametrosNoDia, dsrSobre, porTurnoCentavos: totalCentavos },
        opcoes,
      )),
  }
}
