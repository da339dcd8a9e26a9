import { useDoc } from '@/data/leituras/ganchos'
import type { Lotacao, RiscoDoPosto } from '@/escalas/tipos'
import { riscoComNome } from '@/folha/adicionais/riscoDoPosto'
import { useRegistrosDoPonto } from '@/ponto/frequencia/useRegistrosDoPonto'
import type { Ferias } from '../tipos'
import { periodoDaMedia, type TrabalhoDoAquisitivo } from './mediaDasFerias'

/** Só se lê para férias por pagar, e só vem inteiro: com meia leitura, o recibo sairia menor. */
export function useTrabalhoDoAquisitivo(
  ferias: Ferias,
  lotacao: Lotacao | undefined,
): { trabalho?: TrabalhoDoAquisitivo; error: Error | null } {
  const porPagar = ferias.status === 'Programada'
  const periodo = porPagar ? periodoDaMedia(ferias) : null
  const ponto = useRegistrosDoPonto(periodo, ferias.funcionarioId)
  const risco = useDoc<RiscoDoPosto>('postos_risco', porPagar ? lotacao?.postoId : null)
  const error = ponto.error ?? risco.error
  if (error || risco.loading || (periodo && !ponto.registros)) return { error }
  const batidas = ponto.registros?.pontos.get(ferias.funcionarioId) ?? []
  return {
    error,
    trabalho: { batidas, lotacao, riscoDoPosto: riscoComNome(lotacao?.postoId, risco.data, lotacao?.postoNome) },
  }
}
