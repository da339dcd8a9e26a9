/*
 * Turns one month of work into the two variable parts of the pay, the night premium and the
 * overtime. Both calculations read the same request: the turns come from `trabalho`, the hours
 * entered by hand from `lancadas`, and the current rules from `config`. Someone who changed
 * agreement mid-month carries `adicionaisDeAntes`, which says day by day which earlier rules still
 * applied. Night work is split by agreement and added up again, while overtime goes through one
 * calculation that asks for the rules of each day.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { BaseDosAdicionais } from '@/convencoes/regua/adicionais'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { cargaDaEscala } from '@/escalas/jornada/escala'
import type { DiaTrabalhado } from '@/ponto/frequencia/diasTrabalhados'
import {
  type AdicionalNoturno,
  calcularAdicionalNoturno,
  normalizarParametrosNoturno,
} from '../adicionais/adicionalNoturno'
import { calcularHoraExtra, type JornadaDoDia, normalizarParametrosHoraExtra } from '../adicionais/horaExtra'
import type { HorasDosLancamentos } from '../lancamentos/lancamentosDoMes'

/** Os turnos que a folha paga, e a jornada contra a qual se medem. */
export interface TrabalhoDoMes {
  turnos: DiaTrabalhado[]
  jornada: JornadaDoDia
  jornada12x36?: boolean
  doze36NoDia?: (dia: Dia) => boolean
  previstoDoDia?: (dia: Dia) => number
  feriados: Set<Dia>
  diasDeRepouso: number
  /** De quem mudou de convenção no mês: o que no dia ainda era outro. */
  adicionaisDeAntes?: (dia: Dia) => Partial<BaseDosAdicionais>
}

/**
 * With no turns there is nothing to measure, but the holidays and rest days still come from the
 * real calendar of the month.
 */
export function mesSemPonto(competencia: Mes): TrabalhoDoMes {
  const { feriados, diasDeRepouso } = calendarioDoMes(competencia)
  return { turnos: [], jornada: cargaDaEscala({}), feriados, diasDeRepouso }
}

interface PedidoDasVariaveis {
  competencia: Mes
  remuneracao: number
  trabalho: TrabalhoDoMes
  lancadas: HorasDosLancamentos
  config: ParametrosDoDp
}

const somar = (partes: readonly AdicionalNoturno[]): AdicionalNoturno => ({
  minutosRelogio: somaDe(partes, ({ minutosRelogio }) => minutosRelogio),
  horasDePagamento: somaDe(partes, ({ horasDePagamento }) => horasDePagamento),
  valorCentavos: somaDe(partes, ({ valorCentavos }) => valorCentavos),
  explicacao: partes.map(({ explicacao }) => explicacao).join(' '),
})

/** As horas lançadas à mão valem pela última convenção do mês. */
export function noturnoDoMes({ competencia, remuneracao, trabalho, lancadas, config }: PedidoDasVariaveis) {
  const { turnos, adicionaisDeAntes } = trabalho
  // Turns whose day has no earlier night rule fall under the key `undefined`, which stands for the
  // current agreement.
  const porConvencao = agruparPor(turnos, ({ dia }) => adicionaisDeAntes?.(dia).noturno)
  // Computed even without turns, because it carries the hours entered by hand and is also the
  // answer when nobody worked at night.
  const daUltima = calcularAdicionalNoturno(
    porConvencao.get(undefined) ?? [],
    remuneracao,
    normalizarParametrosNoturno(config.noturno),
    { minutos: lancadas.noturno, dia: ultimoDiaDoMes(competencia) },
  )
  const dasOutras = [...porConvencao].flatMap(([noturno, dela]) =>
    noturno ? calcularAdicionalNoturno(dela, remuneracao, noturno) : [],
  )
  // Parts without minutes are dropped so that their explanations don't end up in the joined text.
  const comHoras = [...dasOutras, daUltima].filter(({ minutosRelogio }) => minutosRelogio)
  return comHoras.length ? somar(comHoras) : daUltima
}

export function extrasDoMes({ competencia, remuneracao, trabalho, lancadas, config }: PedidoDasVariaveis) {
  const { turnos, jornada, adicionaisDeAntes, ...opcoes } = trabalho
  const parametros = normalizarParametrosHoraExtra(config.horaExtra)
  // The last day dates the manual hours and also gives the month's length: '2026-11-30' cut from
  // position 8 is 30.
  const dia = ultimoDiaDoMes(competencia)
  return calcularHoraExtra(turnos, jornada, remuneracao, parametros, {
    ...opcoes,
    parametrosNoDia: quando => adicionaisDeAntes?.(quando).extra ?? parametros,
    diasNoMes: Number(dia.slice(8)),
    manuais: { comunsMin: lancadas.extraComum, domFerMin: lancadas.extraDomFer, dia },
  })
}
