import { type Dia, somarDias } from '@/data/calendario/dias'
import { deslocamentoDoFuso } from '@/data/calendario/fuso'
import { ehEntrada } from '@/escalas/batidas/tiposDeBatida'
import {
  instanteDaBatida,
  MS_POR_MINUTO,
  pausaEntreTurnos,
  type TurnoDeBatidas,
} from '@/escalas/batidas/turnosDeBatidas'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { MINUTOS_DO_DIA } from '@/escalas/jornada/horas'
import { type JornadaComHistorico, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Batida } from '../tipos'

/** Quanto antes, ou depois, da hora da escala ainda se entra para ela. */
const MARGEM_DA_ENTRADA_MIN = 120

/**
 * O dia da escala que uma entrada cumpre. Só não é o do relógio quando a hora dela fica junto da meia-noite: quem entra às
 * 23:57 para a jornada das 00:00 trabalha no dia seguinte, e quem chega às 00:10 para a das 23:00, no anterior.
 */
export function diaDaEscala(dia: Dia, minuto: number, escala: JornadaComHistorico): Dia {
  const faltam = MINUTOS_DO_DIA - minuto
  if (faltam > MARGEM_DA_ENTRADA_MIN && minuto > MARGEM_DA_ENTRADA_MIN) return dia
  const entradaEm = (outro: Dia) => minutosDoHorario(jornadaNaData(escala, outro).horaEntrada)
  const [ontem, amanha] = [somarDias(dia, -1), somarDias(dia, 1)]
  if (faltam + (entradaEm(amanha) ?? MINUTOS_DO_DIA) <= MARGEM_DA_ENTRADA_MIN) return amanha
  return minuto + MINUTOS_DO_DIA - (entradaEm(ontem) ?? 0) <= MARGEM_DA_ENTRADA_MIN ? ontem : dia
}

// A folha pergunta por cada turno do mês de todos: sem montar a data, custa uma fração.
const minutoDoDia = (ms: number): number => {
  const minutos = Math.floor(ms / MS_POR_MINUTO) + deslocamentoDoFuso(ms)
  return minutos - Math.floor(minutos / MINUTOS_DO_DIA) * MINUTOS_DO_DIA
}

/** As batidas de quem não bateu a entrada do plantão da noite são do dia em que ele começou, se lá não há outro turno. */
function saiuDaVespera(turno: TurnoDeBatidas, escala: JornadaComHistorico, antes: TurnoDeBatidas | undefined): boolean {
  const vespera = somarDias(turno.dia, -1)
  const { horaEntrada, horaSaida } = jornadaNaData(escala, vespera)
  const [entrada, saida] = [minutosDoHorario(horaEntrada), minutosDoHorario(horaSaida)]
  if (entrada === null || saida === null || saida > entrada) return false
  // Sem a entrada, cada batida é um turno solto: as outras do mesmo plantão vão para onde foi a primeira.
  if (antes && antes.dia >= (ehEntrada(antes.marks[0]!.tipo) ? vespera : turno.dia)) return false
  return minutoDoDia(instanteDaBatida(turno.marks[0]!)) <= saida + MARGEM_DA_ENTRADA_MIN
}

function noDiaDoTurno<B extends Batida>(
  turno: TurnoDeBatidas<B>,
  escala: JornadaComHistorico,
  antes: TurnoDeBatidas | undefined,
): TurnoDeBatidas<B> {
  const [primeira] = turno.marks
  if (!primeira) return turno
  if (!ehEntrada(primeira.tipo))
    return saiuDaVespera(turno, escala, antes) ? { ...turno, dia: somarDias(turno.dia, -1) } : turno
  const dia = diaDaEscala(turno.dia, minutoDoDia(instanteDaBatida(primeira)), escala)
  return dia === turno.dia ? turno : { ...turno, dia }
}

/** A maior pausa depois da qual ainda se volta para o mesmo turno. */
const PAUSA_MAXIMA_MIN = 180

/** Quem bateu a saída para jantar e voltou depois da meia-noite, com a jornada da véspera ainda a correr, continua nela. */
function voltouParaAVespera(antes: TurnoDeBatidas, depois: TurnoDeBatidas, escala: JornadaComHistorico): boolean {
  if (antes.aberto || pausaEntreTurnos(antes, depois) > PAUSA_MAXIMA_MIN) return false
  if (antes.dia !== somarDias(depois.dia, -1) || !ehEntrada(depois.marks[0]!.tipo)) return false
  const { horaEntrada, horaSaida } = jornadaNaData(escala, antes.dia)
  const [entrada, saida] = [minutosDoHorario(horaEntrada), minutosDoHorario(horaSaida)]
  return (
    entrada !== null && saida !== null && saida <= entrada && minutoDoDia(instanteDaBatida(depois.marks[0]!)) < saida
  )
}

const emendado = <T extends TurnoDeBatidas>(turno: T, dia: Dia): T => ({
  ...turno,
  emendadoEm: [...(turno.emendadoEm ?? []), dia],
})

/** Cada turno no dia da escala que ele cumpre. */
export function nosDiasDaEscala<B extends Batida>(
  turnos: readonly TurnoDeBatidas<B>[],
  escala: JornadaComHistorico,
): TurnoDeBatidas<B>[] {
  const nosDias: TurnoDeBatidas<B>[] = []
  for (const turno of turnos) {
    const antes = nosDias.at(-1)
    const volta = antes && antes.dia < turno.dia && voltouParaAVespera(antes, turno, escala)
    const noDia = volta ? { ...turno, dia: antes.dia } : noDiaDoTurno(turno, escala, antes)
    if (antes && !antes.aberto && antes.dia < noDia.dia && pausaEntreTurnos(antes, turno) <= PAUSA_MAXIMA_MIN) {
      nosDias.splice(-1, 1, emendado(antes, noDia.dia))
      nosDias.push(emendado(noDia, antes.dia))
    } else nosDias.push(noDia)
  }
  return nosDias
}

/** O dia do relógio em que se entra a esta hora para cumprir o dia `dia` da escala. */
export const diaDoRelogio = (dia: Dia, minuto: number, escala: JornadaComHistorico): Dia =>
  [dia, somarDias(dia, -1), somarDias(dia, 1)].find(outro => diaDaEscala(outro, minuto, escala) === dia) ?? dia
