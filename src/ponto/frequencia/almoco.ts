/*
 * Measures lunch breaks in two independent ways: the typical length over a set of punches, and how
 * far one punch strays from a fixed lunch time. Both are pure calculations. The first groups
 * punches by diaDaBatida and ignores days without a break.
 */
import { paraMs, partesNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { diaDaBatida, resumirDia } from '@/escalas/batidas/turnosDeBatidas'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import type { Lotacao } from '@/escalas/tipos'
import type { Batida } from '../tipos'

const DIAS_PARA_CONFIAR = 5
const TOLERANCIA_DO_ALMOCO_FIXO_MIN = 10

export interface AlmocoTipico {
  medianaMin: number
  diasComAlmoco: number
  confiavel: boolean
}

export function almocoTipico(batidas: readonly Batida[]): AlmocoTipico {
  const minutos = [...agruparPor(batidas, diaDaBatida)]
    .map(([dia, doDia]) => resumirDia(dia, doDia).intervaloMin)
    .filter(intervalo => intervalo > 0)
    .sort((a, b) => a - b)
  // Four days give 1.5, which averages positions 1 and 2; five give 2, the middle one taken twice.
  const meio = (minutos.length - 1) / 2
  return {
    medianaMin: minutos.length ? Math.round((minutos[Math.floor(meio)]! + minutos[Math.ceil(meio)]!) / 2) : 0,
    diasComAlmoco: minutos.length,
    confiavel: minutos.length >= DIAS_PARA_CONFIAR,
  }
}

/** Minutos depois (ou, negativos, antes) da hora marcada para o almoço; nulo dentro da tolerância. */
export function desvioDoAlmocoFixo(
  lotacao: Pick<Lotacao, 'almocoFixo' | 'almocoSaida' | 'almocoVolta'> | null | undefined,
  tipo: string,
  instante: string,
): number | null {
  if (!lotacao?.almocoFixo) return null
  const horario = tipo === 'Saída Almoço' ? lotacao.almocoSaida : tipo === 'Retorno Almoço' ? lotacao.almocoVolta : null
  const marcado = minutosDoHorario(horario)
  const ms = paraMs(instante)
  if (marcado === null || ms === null) return null
  // Pelo caminho mais curto: 00:02 são quatro minutos depois de 23:58, e não um dia antes.
  const desvio = ((partesNoFuso(ms).minutosDoDia - marcado + 2160) % 1440) - 720
  // Against 23:58 (1438), 00:02 (2) gives (2 − 1438 + 2160) % 1440 − 720 = 4, so null. Exactly 10
  // minutes is still within the tolerance.
  return Math.abs(desvio) > TOLERANCIA_DO_ALMOCO_FIXO_MIN ? desvio : null
}
