import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { TrechoDoDia } from '@/data/ui/graficos/lugarNoDia'
import { type ResumoDoDia, resumirTurno } from '@/escalas/batidas/turnosDeBatidas'
import { trechoTrabalhado } from '../conferir/barraDoDia'
import type { DiaApurado } from '../frequencia/apurarMes'
import { PRESENCA_DO_DP_SEM_HORARIO, rotuloDaPresencaDoDp } from '../frequencia/textos'
import type { ParametrosDoEspelho } from './papel/parametros'

export interface DiaDoEspelho {
  dp: DiaApurado
  /** Um resumo por turno começado no dia; quase sempre um só. */
  turnos: ResumoDoDia[]
}

export const HORARIOS_DO_TURNO = ['entrada', 'saidaAlmoco', 'retornoAlmoco', 'saida'] as const

export function diasDoEspelho({ marks, freq }: ParametrosDoEspelho): DiaDoEspelho[] {
  const resumos = marks.map(turno => resumirTurno(turno))
  const porDia: ReadonlyMap<Dia, ResumoDoDia[]> = agruparPor(resumos, ({ data }) => data)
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
  if (batidaFaltando && freq.diasComBatidaFaltando.some(dia => dia.data === data))
    return batidaFaltando === 'saida' ? 'sem saída' : 'sem entrada'
  return intervaloIncompleto ? 'falta batida' : ''
}

export function trechosDoDia(resumo: ResumoDoDia): TrechoDoDia[] {
  const { entrada, saidaAlmoco, retornoAlmoco, saida, batidaFaltando, intervaloIncompleto } = resumo
  const trecho = (de: number, ate: number) =>
    trechoTrabalhado(de, ate, batidaFaltando || intervaloIncompleto ? 'atencao' : 'ok')
  if (!entrada) return []
  if (!saida) return saidaAlmoco ? [trecho(entrada, saidaAlmoco)] : []
  return saidaAlmoco && retornoAlmoco
    ? [trecho(entrada, saidaAlmoco), trecho(retornoAlmoco, saida)]
    : [trecho(entrada, saida)]
}
