/*
 * Holds the date rules of a batch: how long its period may be, how a day plus minutes becomes an
 * instant, and which ready-made periods the screen offers.
 */
import {
  type Dia,
  diaDaSemana,
  ehDiaIso,
  mesAnterior,
  type Periodo,
  somarDias,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { instanteNoFuso } from '@/data/calendario/fuso'
import { conferirPeriodo } from '../folhaManual/periodo'

const MAXIMO_DE_DIAS = 93

export const conferirPeriodoDoLote = (de: unknown, ate: unknown): string | null =>
  conferirPeriodo(de, ate, MAXIMO_DE_DIAS, `um lote leva até ${MAXIMO_DE_DIAS} (três meses)`)

export function instanteDoDia(dia: Dia, minutos: number): Date {
  const [ano, mes, numero] = dia.split('-').map(Number) as [number, number, number]
  // 510 minutes become 8 hours and 30 minutes; from 1440 on, the hour passed is 24 or more.
  return instanteNoFuso(ano, mes, numero, Math.floor(minutos / 60), minutos % 60)
}

export function atalhosDoPeriodo(hoje: Dia): (Periodo & { id: string; rotulo: string })[] {
  if (!ehDiaIso(hoje)) return []
  const ontem = somarDias(hoje, -1)
  const mes = hoje.slice(0, 7)
  // The week starts on Monday: a diaDaSemana of 1 goes back 0 days, 3 goes back 2, and 0 goes back
  // 6.
  return [
    { id: 'ontem', rotulo: 'Ontem', de: ontem, ate: ontem },
    { id: 'semana', rotulo: 'Esta semana', de: somarDias(hoje, -((diaDaSemana(hoje) + 6) % 7)), ate: hoje },
    { id: 'mes', rotulo: 'Este mês (até hoje)', de: `${mes}-01`, ate: hoje },
    { id: 'mes-passado', rotulo: 'Mês passado', de: `${mesAnterior(mes)}-01`, ate: ultimoDiaDoMes(mesAnterior(mes)) },
  ]
}
