import type { Reuniao } from '@nuvem/comum/acesso'
import type { Dia, Mes, Periodo } from '@/data/calendario/dias'
import { type Busca, filtroDaPessoa, reuniaoPorMes } from '@/escalas/batidas/batidasReunidas'

/** Coleção `meses_fechados`: que folhas já se pagaram. */
export interface MesPago {
  id: string
  competencia: Mes
  empresaId?: string | null
  /** Os dias depois deste ficaram para a folha seguinte. */
  apuradoAte?: Dia | null
  reabertaEm?: string | null
}

/** Coleção `extras_pagas_do_mes`: as horas extras que alguém lançou à mão na folha de uma pessoa. Só o servidor grava. */
export interface ExtrasPagas {
  id: string
  funcionarioId: string
  competencia: Mes
  horas: { id: string; quantidadeMinutos?: number }[]
}

export const EXTRAS_PAGAS_POR_MES: Reuniao = reuniaoPorMes('horas', ({ natureza, situacao, competencia }) =>
  situacao === 'ativo' && (natureza === 'horaExtraMes' || natureza === 'horaExtraMesDomFer')
    ? String(competencia)
    : null,
)

export interface FolhasPagas {
  meses: readonly MesPago[]
  extras: readonly ExtrasPagas[]
}

export function buscasDasFolhasPagas(
  { de, ate }: Periodo,
  funcionarioId: string,
): [meses: Busca<'meses_fechados'>, extras: Busca<'extras_pagas_do_mes'>] {
  const noPeriodo: Busca['filtros'] = [
    ['competencia', '>=', de.slice(0, 7)],
    ['competencia', '<=', ate.slice(0, 7)],
  ]
  return [
    { colecao: 'meses_fechados', filtros: noPeriodo },
    { colecao: 'extras_pagas_do_mes', filtros: [...filtroDaPessoa(funcionarioId), ...noPeriodo] },
  ]
}
