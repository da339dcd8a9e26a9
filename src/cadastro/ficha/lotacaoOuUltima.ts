import { lotacaoDoMes } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import { dataDaSaida } from '../situacaoDaPessoa'
import type { FichaAberta } from './tipos'

/** A de agora; de quem já saiu, a do mês em que saiu. */
export function lotacaoOuUltima({
  guardada,
  lotacaoGuardada,
  lotacoes,
}: Pick<FichaAberta, 'guardada' | 'lotacaoGuardada' | 'lotacoes'>): Lotacao | undefined {
  const saida = guardada && dataDaSaida(guardada)
  return lotacaoGuardada ?? (saida ? lotacaoDoMes(lotacoes, guardada, saida.slice(0, 7)) : undefined)
}
