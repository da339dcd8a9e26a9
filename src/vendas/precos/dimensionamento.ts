import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'
import { intervaloPadraoDaJornada } from '@/escalas/jornada/intervaloDaJornada'
import { limiteDiarioDaEscala } from '@/escalas/jornada/jornadaLegal'
import { DIAS_COMUNS, DIAS_DO_MES, diasPorMes } from './diasDaEscala'
import { diasDaSemanaValidos, duracaoDoTurno } from './horas'
import type { ItemDaProposta } from './tipos'

const JORNADA_COMUM = 8 * 60
const MAIOR_TURNO_DE_UMA_PESSOA = 12 * 60

export interface Dimensionamento {
  /** Quem preenche as horas do posto, sem contar férias e faltas; pode ser 4,2. */
  titulares: number
  /** Os dias que cada um trabalha no mês. */
  diasPorPessoa: number
  /** Que parte do horário do posto é de uma pessoa só. */
  parteDoTurno: number
}

/** Quanto uma pessoa trabalha num dia desta escala, já sem o intervalo, em minutos. */
const minutosPorDia = (jornada: string, dia: string | undefined): number =>
  (familiaDaEscala(jornada).horasDoPlantao ?? 0) * 60 || limiteDiarioDaEscala(jornada, dia) || JORNADA_COMUM

/** As horas do posto no mês, divididas pelas que uma pessoa faz nesta escala. */
export function dimensionarPosto(
  { jornada, horaInicio, horaFim, diasDaSemana, todosOsDias }: ItemDaProposta,
  diaDaJornada?: string,
): Dimensionamento {
  const diasPorPessoa = diasPorMes(jornada) ?? DIAS_COMUNS
  const porDia = minutosPorDia(jornada, diaDaJornada)
  const turno = duracaoDoTurno(horaInicio, horaFim) ?? porDia
  // Num turno só, quem sai para almoçar volta ao mesmo posto; num dia inteiro, alguém fica no lugar.
  const aCobrir = turno > MAIOR_TURNO_DE_UMA_PESSOA ? turno : turno - intervaloPadraoDaJornada(turno)
  const dias = diasDaSemanaValidos(diasDaSemana).length
  const soNosDiasDaEscala = !todosOsDias && familiaDaEscala(jornada).familia === 'semanal'
  const diasDoPosto = dias ? (dias * DIAS_DO_MES) / 7 : soNosDiasDaEscala ? diasPorPessoa : DIAS_DO_MES
  const pessoasPorDia = Math.max(1, aCobrir / porDia)
  return {
    titulares: pessoasPorDia * Math.max(1, diasDoPosto / diasPorPessoa),
    diasPorPessoa,
    parteDoTurno: turno > MAIOR_TURNO_DE_UMA_PESSOA ? 1 / pessoasPorDia : 1,
  }
}
