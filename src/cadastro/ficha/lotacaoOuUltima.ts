import { lotacaoDoMes } from '@/escalas/jornada/lotacaoNoPeriodo'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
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

/** Quem ainda se cadastra, e quem tem uma lotação sem posto, está na reserva técnica; dos outros, só o sabe quem vê todos os postos. */
export const semPostoNaFicha = ({ id, lotacaoGuardada }: Pick<FichaAberta, 'id' | 'lotacaoGuardada'>, texto: string) =>
  id && !lotacaoGuardada ? seNaoTemPosto(texto) : texto
