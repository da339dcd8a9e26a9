/*
 * React hooks that read the accounts, reconciliations and transfers from which balances are worked
 * out, with the loading state beside the data.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pontosDeSaldo } from './saldosDasContas'

export function usePontosDeSaldo(comOsExtratos = true) {
  const contas = useColecaoConferida('contas_financeiras')
  // Hooks can't be skipped between renders, so leaving the statements out means reading semColecao
  // instead of making no call.
  const conciliacoes = useColecaoConferida(comOsExtratos ? 'conciliacoes' : semColecao)
  const pontos = useMemo(() => pontosDeSaldo(contas.data, conciliacoes.data), [contas.data, conciliacoes.data])
  return { contas: contas.data, pontos, ...estadoDasLeituras(contas, conciliacoes) }
}

/**
 * A null day reads semColecao, and the '' in the filter just keeps the argument a string.
 */
export const useTransferenciasDesde = (dia: Dia | null) =>
  useColecaoConferida(dia ? 'transferencias' : semColecao, onde('em', '>=', dia ?? ''))
