import { instanteDoDia } from '@/data/calendario/fuso'
import { quandoSeEspera } from '@/escalas/agenda/escalaDoDia'
import type { DiaDaEscala } from '@/escalas/valendo/diasDaEscala'
import type { PeriodoEmMs } from '@/escalas/valendo/servicosNosPostos'
import type { EquipeDaRonda } from '../tipos'

const horasDoDia = ({ dia, entrada, saida, outros = [] }: DiaDaEscala): PeriodoEmMs[] =>
  [{ entrada, saida }, ...outros].map(um =>
    quandoSeEspera({ data: dia, horario: um.entrada && um.saida ? `${um.entrada}–${um.saida}` : '' }),
  )

/**
 * Os dias de folga, de férias ou de ausência de uma pessoa, sem dizer quais: do fim do turno que vem da véspera ao começo do seguinte.
 * O primeiro e o último dos `dias` só dão as horas dos que lhes estão ao lado.
 */
export function foraDeServico(dias: readonly DiaDaEscala[]): PeriodoEmMs[] {
  const periodos: PeriodoEmMs[] = []
  const horas = dias.map(dia => (dia.tipo === 'trabalha' ? horasDoDia(dia) : []))
  for (let i = 1; i < dias.length - 1; i++) {
    if (horas[i]!.length) continue
    const deMs = Math.max(instanteDoDia(dias[i]!.dia), ...horas[i - 1]!.map(turno => turno.ateMs))
    const amanha = instanteDoDia(dias[i + 1]!.dia)
    const ateMs = horas[i + 1]!.length ? Math.max(amanha, Math.min(...horas[i + 1]!.map(turno => turno.deMs))) : amanha
    const ultimo = periodos.at(-1)
    if (ultimo && ultimo.ateMs >= deMs) ultimo.ateMs = ateMs
    else periodos.push({ deMs, ateMs })
  }
  return periodos
}

/** A equipe sem quem nesse instante está de folga ou ausente. */
export const deServico = (equipe: EquipeDaRonda | null | undefined, ms: number): EquipeDaRonda | null =>
  equipe
    ? {
        ...equipe,
        pessoas: equipe.pessoas.filter(pessoa => !pessoa.fora?.some(({ deMs, ateMs }) => deMs <= ms && ms < ateMs)),
      }
    : null
