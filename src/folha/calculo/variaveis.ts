import type { ParametrosDoDp } from '@/cadastro/parametros'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { cargaDaEscala } from '@/escalas/jornada/escala'
import type { DiaTrabalhado } from '@/ponto/frequencia/diasTrabalhados'
import { calcularAdicionalNoturno, normalizarParametrosNoturno } from '../adicionais/adicionalNoturno'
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
}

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

export const noturnoDoMes = ({ competencia, remuneracao, trabalho, lancadas, config }: PedidoDasVariaveis) =>
  calcularAdicionalNoturno(trabalho.turnos, remuneracao, normalizarParametrosNoturno(config.noturno), {
    minutos: lancadas.noturno,
    dia: ultimoDiaDoMes(competencia),
  })

export function extrasDoMes({ competencia, remuneracao, trabalho, lancadas, config }: PedidoDasVariaveis) {
  const parametros = normalizarParametrosHoraExtra(config.horaExtra)
  const { turnos, jornada, ...opcoes } = trabalho
  const dia = ultimoDiaDoMes(competencia)
  return {
    ...calcularHoraExtra(turnos, jornada, remuneracao, parametros, {
      ...opcoes,
      diasNoMes: Number(dia.slice(8)),
      manuais: { comunsMin: lancadas.extraComum, domFerMin: lancadas.extraDomFer, dia },
    }),
    percentuais: { comum: parametros.percentualComum, domFer: parametros.percentualDomingoFeriado },
  }
}
