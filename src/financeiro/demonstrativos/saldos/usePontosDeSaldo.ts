import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { SessaoDeConciliacao } from '../../conciliacao/casar/tipos'
import type { ContaFinanceira, Transferencia } from '../../contas/tipos'
import { estadoDasLeituras } from '../../periodo/leituras'
import { pontosDeSaldo } from './saldosDasContas'

export function usePontosDeSaldo(comOsExtratos = true) {
  const contas = useColecaoConferida<ContaFinanceira>('contas_financeiras')
  const conciliacoes = useColecaoConferida<SessaoDeConciliacao>(comOsExtratos ? 'conciliacoes' : semColecao)
  const pontos = useMemo(() => pontosDeSaldo(contas.data, conciliacoes.data), [contas.data, conciliacoes.data])
  return { contas: contas.data, pontos, ...estadoDasLeituras(contas, conciliacoes) }
}

export const useTransferenciasDesde = (dia: Dia | null) =>
  useColecaoConferida<Transferencia>(dia ? 'transferencias' : semColecao, onde('em', '>=', dia ?? ''))
