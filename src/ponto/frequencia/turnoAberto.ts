/*
 * Decides which punches a person may make at a given instant and which one to suggest. Only the
 * last shift of the grouping matters: it leads to a wait, to a new entry or to the next steps of
 * the shift in course.
 */
import { ehEntrada, mesmoTipo, ORDEM_DAS_BATIDAS } from '@/escalas/batidas/tiposDeBatida'
import {
  agruparTurnos,
  INTERVALO_ENTRE_TURNOS_MIN,
  instanteDaBatida,
  MS_POR_MINUTO,
  TETO_TURNO_PADRAO_MIN,
  turnoEmCurso,
} from '@/escalas/batidas/turnosDeBatidas'
import type { Batida, TipoDeBatida } from '../tipos'

export interface EstadoDoTurno {
  /** O instante da primeira batida de cada tipo no turno aberto. */
  feitos: Map<TipoDeBatida, string>
  /**
   * Empty during the wait after a shift, the one case in which `proximo` is null.
   */
  habilitados: Set<TipoDeBatida>
  proximo: TipoDeBatida | null
}

/** Quem está há tanto tempo sem bater o almoço já não vai batê-lo. */
const SEM_ALMOCO_MIN = 6 * 60

/**
 * Lunch may be skipped, but once it has started the return must come before the final exit.
 */
function depoisDe(feitos: ReadonlyMap<TipoDeBatida, string>): TipoDeBatida[] {
  if (!feitos.has('Saída Almoço')) return ['Saída Almoço', 'Saída']
  return feitos.has('Retorno Almoço') ? ['Saída'] : ['Retorno Almoço']
}

/** O que a pessoa pode bater agora. */
export function turnoAberto(
  batidas: readonly Batida[],
  agora: number = Date.now(),
  tetoTurnoMin: number = TETO_TURNO_PADRAO_MIN,
): EstadoDoTurno {
  // Without punches these defaults skip the wait and lead to 'Entrada'.
  const { marks = [], aberto = true } = agruparTurnos(batidas, tetoTurnoMin).at(-1) ?? {}
  const minutosDesde = (batida: Batida) => (agora - instanteDaBatida(batida)) / MS_POR_MINUTO
  const [primeira] = marks
  const feitos = new Map<TipoDeBatida, string>()
  // Must come before the next test, which would offer 'Entrada' for any closed shift.
  if (!aberto && minutosDesde(marks.at(-1)!) < INTERVALO_ENTRE_TURNOS_MIN)
    return { feitos, habilitados: new Set(), proximo: null }
  if (
    !aberto ||
    !primeira ||
    !ehEntrada(primeira.tipo) ||
    !turnoEmCurso(instanteDaBatida(primeira), agora, tetoTurnoMin)
  )
    return { feitos, habilitados: new Set(['Entrada']), proximo: 'Entrada' }

  for (const tipo of ORDEM_DAS_BATIDAS) {
    const feita = marks.find(batida => mesmoTipo(batida.tipo, tipo))
    if (feita) feitos.set(tipo, feita.data)
  }
  const habilitados = depoisDe(feitos)
  // After an entry at 08:00, 13:59 still suggests 'Saída Almoço' and 14:00 suggests 'Saída',
  // though both stay enabled. With a single option, both indexes give the same one.
  const proximo = habilitados.at(minutosDesde(primeira) >= SEM_ALMOCO_MIN ? -1 : 0)!
  return { feitos, habilitados: new Set(habilitados), proximo }
}
