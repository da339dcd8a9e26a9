/*
 * Averages night pay and overtime over a period, for use where variable pay must be reflected in a
 * single monthly figure. Punches become worked days, daily-rate work is taken out, and each
 * remaining month is run through the same night and overtime calculations used for a month's pay,
 * with that month's hand-entered hours. The sums are then divided by the number of months counted.
 * Night work can be averaged by amounts or by hours, depending on the mode.
 */
import { type Dia, ehMes, type Mes, proximaCompetencia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { agruparTurnos, type OpcoesDoResumo } from '@/escalas/batidas/turnosDeBatidas'
import { divisorDeHorasNaData } from '@/escalas/jornada/jornadaLegal'
import { folgaNaData, type JornadaComHistorico } from '@/escalas/jornada/jornadaPorData'
import { nosDiasDaEscala } from '@/ponto/frequencia/diaDaEscala'
import { turnosDasBatidas } from '@/ponto/frequencia/diasTrabalhados'
import type { Batida } from '@/ponto/tipos'
import type { HorasDosLancamentos } from '../lancamentos/lancamentosDoMes'
import { calcularAdicionalNoturno, type ParametrosNoturno, valorDoAdicionalNoturno } from './adicionalNoturno'
import { calcularHoraExtra, type JornadaDoDia, type ParametrosHoraExtra } from './horaExtra'
import { type Diaria, semAsDiarias } from './semAsDiarias'

/** Como se tira a média do noturno: do que cada mês valeu, ou das horas, pagas pela hora do fim do período. */
export type ModoDaMedia = 'valores' | 'quantidades'

export interface ExtraDaMedia {
  jornada: JornadaDoDia
  params: ParametrosHoraExtra
  jornada12x36?: boolean
  /** Sem isto, quem trocou de jornada no período teria a antiga medida pela nova. */
  previstoDoDia?: (dia: Dia) => number
  doze36NoDia?: (dia: Dia) => boolean
}

interface HorasParaAMedia extends OpcoesDoResumo {
  batidas: readonly Batida[]
  inicio: Dia
  fim: Dia
  salarioCentavos: number
  noturno: ParametrosNoturno
  modo?: ModoDaMedia
  extra?: ExtraDaMedia
  escala?: JornadaComHistorico
  diarias?: readonly Diaria[]
  /** As que a folha de cada mês somou às do ponto: a folga que se cobriu só se paga assim. */
  lancadas?: ReadonlyMap<Mes, HorasDosLancamentos>
  /** Os que um afastamento levou inteiros: sem horas que se pudessem fazer, baixariam a média. */
  semTrabalho?: readonly Mes[]
}

export interface MediaDeVariaveis {
  mediaCentavos: number
  mediaNoturnoCentavos: number
  mediaExtraCentavos: number
  minutosExtraTotais: number
  /**
   * Tells overtime that was calculated and came to zero apart from overtime that was not
   * calculated because no `extra` was given.
   */
  apurouExtra: boolean
  mesesComNoturno: number
  /** Os do relógio, na faixa noturna. */
  minutosTotais: number
  modo: ModoDaMedia
  explicacao: string
}

const MAXIMO_DE_MESES = 24

/**
 * Accepts days or months, since just the first seven characters count: 2026-01-15 to 2026-03-02
 * gives January, February and March. An invalid end or a reversed period gives an empty list, and
 * a long one stops at 24 months.
 */
export function competenciasDoPeriodo(inicio: Dia | Mes, fim: Dia | Mes): Mes[] {
  const primeiro = inicio.slice(0, 7)
  const ultimo = fim.slice(0, 7)
  if (!ehMes(primeiro) || !ehMes(ultimo)) return []
  const meses: Mes[] = []
  for (let mes = primeiro; mes <= ultimo && meses.length < MAXIMO_DE_MESES; mes = proximaCompetencia(mes))
    meses.push(mes)
  return meses
}

const COMO_SE_TIROU: Readonly<Record<ModoDaMedia, string>> = {
  quantidades: 'A média das horas foi aplicada ao valor da hora de HOJE — protege contra dissídio no meio do período.',
  valores: 'Média do que foi recebido, dividida por 12 (art. 142 §6º).',
}

function explicar(media: Omit<MediaDeVariaveis, 'explicacao'>, meses: number): string {
  const { minutosTotais, minutosExtraTotais, mesesComNoturno, modo } = media
  if (!minutosTotais && !minutosExtraTotais) return 'Nenhuma hora noturna no período aquisitivo — não há média a somar.'
  const extra = minutosExtraTotais ? ` Mais ${duracaoEmHoras(minutosExtraTotais)} de hora extra no período.` : ''
  return `${duracaoEmHoras(minutosTotais)} de horas noturnas em ${meses} meses (${mesesComNoturno} com noturno). ${COMO_SE_TIROU[modo]}${extra}`
}

export function mediaDeVariaveisDoAquisitivo({
  batidas,
  inicio,
  fim,
  salarioCentavos,
  noturno,
  modo = 'valores',
  extra,
  escala = {},
  diarias = [],
  lancadas,
  semTrabalho = [],
  ...opcoes
}: HorasParaAMedia): MediaDeVariaveis {
  // The order matters: turns are first assigned to their schedule day, then turned into worked
  // days, then stripped of daily-rate work. Grouping by month comes last, so a turn near the
  // month's edge counts in the month of its schedule day.
  const daEscala = nosDiasDaEscala(agruparTurnos(batidas, opcoes.tetoTurnoMin), escala)
  const emFolga = (dia: Dia) => folgaNaData(escala, dia, false)
  const turnos = semAsDiarias(turnosDasBatidas(daEscala, opcoes, escala), diarias, emFolga, escala)
  const porMes = agruparPor(turnos, ({ dia }) => dia.slice(0, 7))
  // Excluded months leave both the sum and the divisor, along with any hours in them.
  const trabalhados = competenciasDoPeriodo(inicio, fim).filter(mes => !semTrabalho.includes(mes))
  // A month without punches stays in as an empty list: it adds nothing but still counts in the
  // divisor, lowering the average.
  const deCadaMes = trabalhados.map(mes => ({
    dias: porMes.get(mes) ?? [],
    aMao: lancadas?.get(mes),
    dia: ultimoDiaDoMes(mes),
  }))
  // Keeps the divisions below valid when the period is empty or every month was excluded.
  const meses = Math.max(1, deCadaMes.length)
  const noites = deCadaMes.map(({ dias, aMao, dia }) =>
    calcularAdicionalNoturno(dias, salarioCentavos, noturno, aMao && { minutos: aMao.noturno, dia }),
  )
  // Contra uma jornada presumida, todo plantão de 12 horas viraria quatro de extra.
  const temJornada = extra?.jornada.origem !== 'padrao'
  // With a presumed schedule the punched days are withheld, but the hand-entered hours still go
  // through, as they don't depend on any expected workday.
  const extras = extra
    ? deCadaMes.map(({ dias, aMao, dia }) =>
        calcularHoraExtra(temJornada ? dias : [], extra.jornada, salarioCentavos, extra.params, {
          jornada12x36: extra.jornada12x36,
          previstoDoDia: extra.previstoDoDia,
          doze36NoDia: extra.doze36NoDia,
          ...(aMao && { manuais: { comunsMin: aMao.extraComum, domFerMin: aMao.extraDomFer, dia } }),
        }),
      )
    : []

  const minutosTotais = somaDe(noites, mes => mes.minutosRelogio)
  // Pricing by hours uses the divisor in force at the end of the period, whatever each month used.
  const noFim = { ...noturno, divisorHoras: divisorDeHorasNaData(noturno.divisorHoras, fim) }
  // By hours, the average minutes are priced once: 4200 minutes over 12 months are 350, and at a
  // salary of 220000 cents, 20%, the reduced hour and divisor 220 that gives 1333 cents. By
  // amounts, each month is priced with its own divisors first and the cents are averaged.
  const mediaNoturnoCentavos =
    modo === 'quantidades'
      ? valorDoAdicionalNoturno(minutosTotais / meses, salarioCentavos, noFim)
      : Math.round(somaDe(noites, mes => mes.valorCentavos) / meses)
  // Overtime is averaged by amounts in both modes, and its monthly totals already include the
  // weekly-rest share.
  const mediaExtraCentavos = Math.max(0, Math.round(somaDe(extras, mes => mes.totalCentavos) / meses))
  // The total adds the two averages after rounding, so the parts shown match it to the cent.
  const media = {
    mediaCentavos: mediaNoturnoCentavos + mediaExtraCentavos,
    mediaNoturnoCentavos,
    mediaExtraCentavos,
    minutosExtraTotais: somaDe(extras, mes => mes.minutosComuns + mes.minutosDomingoFeriado),
    apurouExtra: !!extra,
    mesesComNoturno: noites.filter(mes => mes.minutosRelogio).length,
    minutosTotais,
    modo,
  }
  return { ...media, explicacao: explicar(media, meses) }
}
