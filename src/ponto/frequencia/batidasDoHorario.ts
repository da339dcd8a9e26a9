import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { horarioDosMinutos } from '@/escalas/jornada/horas'
import type { TipoDeBatida } from '../tipos'

/** "HH:MM", ou vazio. */
export type HorariosDoDia = Record<'entrada' | 'saidaAlmoco' | 'retornoAlmoco' | 'saida', string>

export const CAMPOS_DOS_HORARIOS: readonly (readonly [campo: keyof HorariosDoDia, tipo: TipoDeBatida])[] = [
  ['entrada', 'Entrada'],
  ['saidaAlmoco', 'Saída Almoço'],
  ['retornoAlmoco', 'Retorno Almoço'],
  ['saida', 'Saída'],
]

/** Os instantes dos horários de um dia: o que é mais cedo que o anterior já cai no dia seguinte. */
export function batidasDoHorario(dia: Dia, horarios: Partial<HorariosDoDia>): { tipo: TipoDeBatida; iso: string }[] {
  if (!ehDiaIso(dia)) return []
  let [diaDaVez, anterior] = [dia, -1]
  return CAMPOS_DOS_HORARIOS.flatMap(([campo, tipo]) => {
    const minutos = minutosDoHorario(horarios[campo])
    if (minutos === null) return []
    if (minutos < anterior) diaDaVez = somarDias(diaDaVez, 1)
    anterior = minutos
    return { tipo, iso: paraISO(`${diaDaVez}T${horarioDosMinutos(minutos)}`) }
  })
}
