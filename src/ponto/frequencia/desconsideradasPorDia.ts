import type { Dia, Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { diaDaBatida, instanteDaBatida, MS_POR_MINUTO } from '@/escalas/batidas/turnosDeBatidas'
import type { JornadaComHistorico } from '@/escalas/jornada/jornadaPorData'
import type { Batida } from '../tipos'
import { turnosDaEscala } from './apurarMes'

/** Quem se lembrou tarde de bater a saída, ou chegou muito antes, ainda batia para aquele turno. */
const PERTO_DO_TURNO_MS = 180 * MS_POR_MINUTO

const comoBatida = ({ desconsiderada: _, ...batida }: Batida): Batida => batida

/** As que o DP tirou das contas, no dia do turno junto ao qual se bateram; longe de todos, fazem o seu. */
export function desconsideradasPorDia(
  batidas: readonly Batida[],
  mes: Mes,
  escala: JornadaComHistorico,
): ReadonlyMap<Dia, Batida[]> {
  const desconsideradas = batidas.filter(({ desconsiderada }) => desconsiderada)
  if (!desconsideradas.length) return new Map()
  const turnos = turnosDaEscala(batidas, mes, escala).map(({ dia, marks }) => ({
    dia,
    de: instanteDaBatida(marks[0]!),
    ate: instanteDaBatida(marks.at(-1)!),
  }))
  const soDelas = turnosDaEscala(desconsideradas.map(comoBatida), mes, escala)
  function diaDe(batida: Batida): Dia {
    const ms = instanteDaBatida(batida)
    const [perto] = turnos
      .map(({ dia, de, ate }) => ({ dia, distancia: Math.max(de - ms, ms - ate, 0) }))
      .filter(({ distancia }) => distancia <= PERTO_DO_TURNO_MS)
      .sort((a, b) => a.distancia - b.distancia)
    const seu = soDelas.find(({ marks }) => marks.some(({ id }) => id === batida.id))
    return perto?.dia ?? seu?.dia ?? diaDaBatida(batida)
  }
  return agruparPor(desconsideradas, diaDe)
}
