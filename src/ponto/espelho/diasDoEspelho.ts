/*
 * Turns the month's shifts and worked-out days into what the timesheet shows for each day. Shifts
 * are summarised and grouped by date, then attached to the list of days, which sets the order and
 * decides which days exist. The other functions word what stands in for missing punches, name what
 * a shift lacks and cut it into stretches for the day's bar.
 */
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { TrechoDoDia } from '@/data/ui/graficos/lugarNoDia'
import { foiDigitada, mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import {
  instanteDaBatida,
  type ResumoDoDia,
  resumirTurno,
  type TurnoDeBatidas,
} from '@/escalas/batidas/turnosDeBatidas'
import { trechoTrabalhado } from '../conferir/barraDoDia'
import type { DiaApurado } from '../frequencia/apurarMes'
import { CAMPOS_DOS_HORARIOS, type HorariosDoDia } from '../frequencia/batidasDoHorario'
import { PRESENCA_DO_DP_SEM_HORARIO, rotuloDaPresencaDoDp } from '../frequencia/textos'
import type { ParametrosDoEspelho } from './papel/parametros'

export const HORARIOS_DO_TURNO = ['entrada', 'saidaAlmoco', 'retornoAlmoco', 'saida'] as const

export interface TurnoDoEspelho extends ResumoDoDia {
  /** Os horários que não vieram de um relógio. */
  digitados: ReadonlySet<keyof HorariosDoDia>
}

export interface DiaDoEspelho {
  dp: DiaApurado
  /** Um por turno começado no dia; quase sempre um só. */
  turnos: TurnoDoEspelho[]
}

function resumir(turno: TurnoDeBatidas): TurnoDoEspelho {
  const resumo = resumirTurno(turno)
  const digitadas = turno.marks.filter(foiDigitada)
  // A field counts as typed only if a typed punch has both its type and the very instant the
  // summary chose. A typed punch of the same type that the summary passed over does not mark the
  // field.
  const digitados = CAMPOS_DOS_HORARIOS.flatMap(([campo, tipo]) =>
    digitadas.some(batida => mesmoTipo(batida.tipo, tipo) && instanteDaBatida(batida) === resumo[campo]) ? campo : [],
  )
  return { ...resumo, digitados: new Set(digitados) }
}

export function diasDoEspelho({ marks, freq }: ParametrosDoEspelho): DiaDoEspelho[] {
  // A shift whose date is not among freq.dias does not appear, and a day without shifts gets an
  // empty list rather than undefined.
  const porDia: ReadonlyMap<Dia, TurnoDoEspelho[]> = agruparPor(marks.map(resumir), ({ data }) => data)
  return freq.dias.map(dp => ({ dp, turnos: porDia.get(dp.data) ?? [] }))
}

/** O que vai no lugar das batidas de um dia que conta sem elas; nada nos outros dias. */
export function presencaSemBatida({ status, horarioDaEscala }: DiaApurado): string {
  if (status === 'externo') return 'Registro no sistema anterior'
  if (status !== 'presente' && status !== 'atraso') return ''
  return horarioDaEscala ? rotuloDaPresencaDoDp(horarioDaEscala) : PRESENCA_DO_DP_SEM_HORARIO
}

/** O que falta ao turno; quem ainda está no posto não esqueceu a saída. */
export function faltaDoTurno(
  { data, batidaFaltando, intervaloIncompleto }: ResumoDoDia,
  { freq }: ParametrosDoEspelho,
): string {
  // The missing punch is reported only if the monthly calculation lists that day too, which is
  // what spares someone still at work. Otherwise the check falls through to the break.
  if (batidaFaltando && freq.diasComBatidaFaltando.some(dia => dia.data === data))
    return batidaFaltando === 'saida' ? 'sem saída' : 'sem entrada'
  return intervaloIncompleto ? 'falta batida' : ''
}

export function trechosDoDia(resumo: ResumoDoDia): TrechoDoDia[] {
  const { entrada, saidaAlmoco, retornoAlmoco, saida, batidaFaltando, intervaloIncompleto } = resumo
  const trecho = (de: number, ate: number) =>
    trechoTrabalhado(de, ate, batidaFaltando || intervaloIncompleto ? 'atencao' : 'ok')
  if (!entrada) return []
  // With no exit, only a stretch that has an end can be drawn: in at 8:00 and out to lunch at
  // 12:00 gives 8:00 to 12:00, and an entry alone gives nothing.
  if (!saida) return saidaAlmoco ? [trecho(entrada, saidaAlmoco)] : []
  // The break is cut out only when both its ends are known. Punches at 8:00, 12:00, 13:00 and
  // 17:00 give two stretches; without the 13:00 one, a single stretch runs from 8:00 to 17:00.
  return saidaAlmoco && retornoAlmoco
    ? [trecho(entrada, saidaAlmoco), trecho(retornoAlmoco, saida)]
    : [trecho(entrada, saida)]
}
