/*
 * Gathers for the screens the billing settings, the approval requests still in play and the rights
 * of the signed-in person. The three reads go through the same settings, so the limits and the
 * closing reach the screen already normalized. The result is memoized and keeps its identity until
 * a read or the person changes.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { normalizarAlcada } from '../aprovar/alcadaDoFaturamento'
import { cuidaDoFaturamento, ehAdminDoFaturamento } from '../direitos'
import { normalizarAuditoria } from '../emitir/configDaAuditoria'
import { type ControleDoFaturamento, lerFechamentoDoFaturamento } from './controle'

export function useControlesDoFaturamento({ pedidos: comPedidos = true, lotes: comLotes = false } = {}) {
  const { ator } = useAuth()
  const cuida = !!ator && cuidaDoFaturamento(ator)
  // Hooks must run on every render, so a read that is not wanted gets semColecao instead of being
  // skipped with an `if`.
  const controle = useDoc<ControleDoFaturamento & { id: string }>(cuida ? 'config' : semColecao, 'faturamento')
  const aprovacoes = useCollection(
    cuida && comPedidos ? 'faturamento_aprovacoes' : semColecao,
    onde('status', 'in', ['pendente', 'aprovado']),
  )
  const { data: lotesRodando } = useCollection(
    cuida && comLotes ? 'faturamento_lotes' : semColecao,
    onde('status', '==', 'rodando'),
  )
  const [{ data: cfgFat }, { data: pedidos }] = [controle, aprovacoes]
  // The running batches are left out of this state: they are a notice to colleagues, and their
  // loading or failure should not hold up the screen.
  const { carregando, erro } = estadoDasLeituras(controle, aprovacoes)
  return useMemo(
    () => ({
      cfgFat,
      carregando,
      erro,
      pedidos,
      lotesRodando,
      auditoria: normalizarAuditoria(cfgFat?.auditoria),
      alcadaBruta: cfgFat?.alcada ?? {},
      alcada: normalizarAlcada(cfgFat?.alcada),
      fechamento: lerFechamentoDoFaturamento(cfgFat),
      quem: { uid: ator?.uid ?? '', nome: ator?.nome ?? 'alguém' },
      ehAdmin: !!ator && ehAdminDoFaturamento(ator),
      papeis: ator?.papeis ?? [],
    }),
    [cfgFat, carregando, erro, pedidos, lotesRodando, ator],
  )
}
