/*
 * Works out whether a post's daily hours fit a scale, in how many shifts and with how many
 * holders. Scales with a fixed duty length go through dividirEmPlantoes, which may refuse the
 * post; the others go through dividirEmTurnos, which may add overtime. encaixeDaEscala then turns
 * the split into the monthly hours per person that pricing needs, and avisosDaEscala adds notices
 * without changing whether the scale fits. Lengths within a day are in minutes, and the monthly
 * figures are in hours.
 */
import type { Dia } from '@/data/calendario/dias'
import { doisRepousosValendo, repousosDaEscala } from '@/escalas/jornada/escalaLei'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'
import { intervaloPadraoDaJornada } from '@/escalas/jornada/intervaloDaJornada'
import { horasSemanaisLegais, JORNADAS_LEGAIS, limiteDiarioDaEscala } from '@/escalas/jornada/jornadaLegal'
import { comCasas } from '@/faturamento/tributos/parametrosDosTributos'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import { DIAS_DO_MES, diasPorMes } from '../precos/diasDaEscala'
import { duracaoDoTurno, feriadosNosDias, horasComoSeDiz, lerHora, minutosComoHora } from '../precos/horas'
import type { ItemDaProposta } from '../precos/tipos'

export interface PostoAComparar
  extends Pick<ItemDaProposta, 'periculosidade' | 'insalubridadePct' | 'armamento' | 'vtDiaCentavos' | 'todosOsDias'> {
  funcao: string
  horaInicio: string
  horaFim: string
}

export interface RegrasDaComparacao {
  /** Contrata gente inteira; sem isto, a cobertura se divide com outros postos. */
  pessoasInteiras: boolean
  /** 0 é domingo. */
  diasDaSemana: readonly number[]
  /** Os de um ano, se o posto trabalha neles. */
  feriados: readonly Dia[]
  /** A convenção paga a mais o plantão de 12 horas que cai no feriado. */
  feriadoPagoNo12x36: boolean
  /** O posto não fica vazio no intervalo, e ele se paga. */
  intervaloPago: boolean
}

export interface TurnoDoEncaixe {
  inicio: string
  fim: string
  brutoMin: number
  /**
   * Holders of this shift alone, possibly with a fraction; the monthly hours below are per person.
   */
  titulares: number
  horasExtrasMes?: number
  feriadoHorasMes?: number
  feriadoFatorPct?: number
  intervaloIndenizadoHorasMes?: number
}

export interface EncaixeDaEscala {
  tipo: string
  cabe: boolean
  motivo?: string
  comoResolver?: string
  turnos: TurnoDoEncaixe[]
  titulares: number
  diasPorPessoaMes: number
  /** Os graves põem a escala fora da lei. */
  avisos: { texto: string; grave: boolean }[]
  sobra: { texto: string } | null
}

const SEMANA = 7
const JORNADA_COMUM = 8 * 60
/** CLT, art. 59. */
const EXTRA_POR_DIA = 2 * 60
/** Menos que isto por dia não é sobra que se diga. */
const SOBRA_QUE_SE_DIZ = 30
const JORNADA_CHEIA = JORNADAS_LEGAIS[0].horasSemanais

/** Quanto se trabalha num dia sem hora extra, em minutos. */
function limitePorDia(tipo: string, dia: Dia | undefined): number {
  // The scale's own limit wins when there is one. Otherwise the even positions of corridas are the
  // runs of work: with 44 legal hours a week, [6, 1] in a 7-day cycle gives 440 minutes a day,
  // while [5, 2] gives 528 and is held at 480. Rounding down keeps the week within the legal
  // hours.
  const semanal = limiteDiarioDaEscala(tipo, dia)
  if (semanal) return semanal
  const { corridas, cicloDias } = familiaDaEscala(tipo)
  const deTrabalho = corridas?.filter((_, i) => i % 2 === 0).reduce((soma, dias) => soma + dias, 0) ?? SEMANA
  const diasPorSemana = (SEMANA * deTrabalho) / (cicloDias ?? SEMANA)
  return Math.min(JORNADA_COMUM, Math.floor((horasSemanaisLegais(dia) * 60) / diasPorSemana))
}

interface Divisao {
  turnos: number
  extraPorDiaMin: number
  sobraPorDiaMin: number
}

/**
 * Told apart from Divisao by the presence of motivo, so Divisao must not gain a field with that
 * name.
 */
type NaoCabe = { motivo: string; comoResolver: string }

function dividirEmPlantoes(janela: number, horas: number, todosOsDias: boolean): Divisao | NaoCabe {
  const plantao = horas * 60
  if (!todosOsDias)
    return {
      motivo: 'o plantão anda pelo calendário, e o posto fecha em alguns dias da semana.',
      comoResolver: 'Use uma escala de semana, ou cubra os sete dias.',
    }
  // A post shorter than the duty is accepted as one shift with time to spare: 10 hours in a
  // 12-hour duty leave 120 minutes. A longer one needs an exact multiple, so 24 hours give 2
  // shifts and 18 are refused.
  if (janela > plantao && janela % plantao)
    return {
      motivo: `${horasComoSeDiz(janela)} por dia não se dividem em plantões de ${horas} h.`,
      comoResolver: `Cubra ${horas} h ou 24 h, ou use uma escala de semana.`,
    }
  const turnos = Math.max(1, janela / plantao)
  return { turnos, extraPorDiaMin: 0, sobraPorDiaMin: Math.max(0, plantao - janela) }
}

/** O menor número de turnos em que ninguém passa das duas horas extras por dia. */
function dividirEmTurnos(janela: number, limite: number): Divisao {
  // The longest stay is the limit, the overtime and the interval. With a limit of 480 and
  // 60-minute intervals that is 660, so 1440 minutes need 3 shifts of 480, with 420 worked and 60
  // to spare.
  const maior = limite + EXTRA_POR_DIA
  const turnos = Math.ceil(janela / (maior + intervaloPadraoDaJornada(maior)))
  const bruto = janela / turnos
  const trabalhado = bruto - intervaloPadraoDaJornada(bruto)
  return {
    turnos,
    extraPorDiaMin: Math.max(0, Math.round(trabalhado - limite)),
    sobraPorDiaMin: Math.max(0, Math.round(limite - trabalhado)),
  }
}

function avisosDaEscala(tipo: string, { extraPorDiaMin }: Divisao, dia: Dia | undefined): EncaixeDaEscala['avisos'] {
  const { horasDoPlantao, cicloDias } = familiaDaEscala(tipo)
  const { situacao, motivo } = repousosDaEscala({ tipoJornada: tipo })
  // Twelve hours in a 2-day cycle give 42 a week; 24 in a 3-day cycle give 56. Scales without a
  // fixed duty stay at 0 and skip the weekly check.
  const porSemana = horasDoPlantao && cicloDias ? (horasDoPlantao * SEMANA) / cicloDias : 0
  const avisos = [
    doisRepousosValendo(dia) &&
      situacao === 'descumpre' && {
        texto: `Descumpre os dois repousos semanais (EC 141/2026): ${motivo}.`,
        grave: true,
      },
    doisRepousosValendo(dia) &&
      situacao === 'depende-da-convencao' && { texto: `Esta escala ${motivo}.`, grave: false },
    porSemana > JORNADA_CHEIA && {
      texto: `Dá ${Math.round(porSemana)} horas por semana, acima da jornada da lei.`,
      grave: true,
    },
    horasDoPlantao === 24 && { texto: 'Plantão de 24 horas só com convenção ou acordo coletivo.', grave: false },
    extraPorDiaMin > 0 && {
      texto: `Cada pessoa faz ${horasComoSeDiz(extraPorDiaMin)} de hora extra por dia, todo dia.`,
      grave: false,
    },
  ]
  return avisos.filter(aviso => !!aviso)
}

/** Se as horas do posto cabem na escala, em que turnos e com quantas pessoas, sem contar férias e faltas. */
export function encaixeDaEscala(
  tipo: string,
  posto: PostoAComparar,
  regras: RegrasDaComparacao,
  { diaDaJornada }: Pick<ParametrosDoPreco, 'diaDaJornada'>,
): EncaixeDaEscala {
  const naoCabe = ({ motivo, comoResolver }: NaoCabe): EncaixeDaEscala => ({
    tipo,
    cabe: false,
    motivo,
    comoResolver,
    turnos: [],
    titulares: 0,
    diasPorPessoaMes: 0,
    avisos: [],
    sobra: null,
  })
  const janela = duracaoDoTurno(posto.horaInicio, posto.horaFim)
  const diasDaEscala = diasPorMes(tipo)
  // An empty week stops here too, since the post's days become a divisor further down.
  if (janela === null || !regras.diasDaSemana.length)
    return naoCabe({ motivo: 'falta o horário do posto.', comoResolver: 'Diga a que horas ele começa e termina.' })
  if (!diasDaEscala)
    return naoCabe({ motivo: 'esta escala não diz os dias de trabalho.', comoResolver: 'Escolha outra escala.' })

  const todosOsDias = regras.diasDaSemana.length === SEMANA
  const { horasDoPlantao } = familiaDaEscala(tipo)
  const divisao = horasDoPlantao
    ? dividirEmPlantoes(janela, horasDoPlantao, todosOsDias)
    : dividirEmTurnos(janela, limitePorDia(tipo, diaDaJornada))
  if ('motivo' in divisao) return naoCabe(divisao)

  const diasDoPosto = (regras.diasDaSemana.length * DIAS_DO_MES) / SEMANA
  // A post open 30 days, on a scale of 15 days per person, needs 2 holders per shift. When the
  // post opens on fewer days than the scale works, it still needs one whole holder, who works just
  // the post's days.
  const diasPorPessoa = Math.min(diasDaEscala, diasDoPosto)
  const titulares = Math.max(1, diasDoPosto / diasDaEscala)
  const brutoMin = Math.round(janela / divisao.turnos)
  const intervaloMin = intervaloPadraoDaJornada(brutoMin)
  const pagaOFeriado = horasDoPlantao !== 12 || regras.feriadoPagoNo12x36
  // The year's holidays become a monthly average. Only the 12-hour duty depends on the
  // convention's rule here.
  const feriadosPorMes = pagaOFeriado ? feriadosNosDias(regras.feriados, regras.diasDaSemana) / 12 : 0
  // A person's share of the holidays follows their share of the days: one holiday a month, 15 of
  // 30 days and 660 worked minutes give 5.5 hours.
  const feriadoHorasMes = comCasas((feriadosPorMes * diasPorPessoa * (brutoMin - intervaloMin)) / diasDoPosto / 60, 2)
  const horasExtrasMes = comCasas((divisao.extraPorDiaMin * diasPorPessoa) / 60, 2)
  const inicio = lerHora(posto.horaInicio)!
  // brutoMin is rounded, so the last shift ends at the start plus janela and takes up the
  // difference: 1000 minutes in 3 shifts of 333 would otherwise end a minute early.
  const turnos = Array.from(
    { length: divisao.turnos },
    (_, i): TurnoDoEncaixe => ({
      inicio: minutosComoHora(inicio + i * brutoMin),
      fim: minutosComoHora(i === divisao.turnos - 1 ? inicio + janela : inicio + (i + 1) * brutoMin),
      brutoMin,
      titulares,
      ...(horasExtrasMes > 0 && { horasExtrasMes }),
      ...(feriadoHorasMes > 0 && { feriadoHorasMes, feriadoFatorPct: 100 }),
      ...(regras.intervaloPago &&
        intervaloMin > 0 && { intervaloIndenizadoHorasMes: comCasas((intervaloMin * diasPorPessoa) / 60, 2) }),
    }),
  )
  // The total is one shift's holders times the shifts, so it matches the sum over turnos; comPreco
  // relies on that when it divides its weighted sums.
  return {
    tipo,
    cabe: true,
    turnos,
    titulares: titulares * divisao.turnos,
    diasPorPessoaMes: Math.round(diasPorPessoa),
    avisos: avisosDaEscala(tipo, divisao, diaDaJornada),
    sobra:
      divisao.sobraPorDiaMin >= SOBRA_QUE_SE_DIZ
        ? { texto: `Cada pessoa podia trabalhar mais ${horasComoSeDiz(divisao.sobraPorDiaMin)} por dia.` }
        : null,
  }
}
