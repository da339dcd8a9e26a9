import type { Dia } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { pontosDeSaldo } from '@/financeiro/demonstrativos/saldos/saldosDasContas'
import { saldoEmCaixa } from '@/financeiro/projecao/saldoEmCaixa'
import { usePainel } from '../../quadro/chao/usePainel'

const SEM_MOVIMENTOS = { faturas: [], despesas: [], transferencias: [] }

/** O último saldo conciliado de cada conta que entra no caixa: o mesmo que a tela das contas mostra. */
export function saldoConciliado(lidas: readonly ContaFinanceira[], hoje: Dia, empresaId?: string | null) {
  const contas = lidas.map(conta => ({ ...conta, saldo: conta.saldo && { ...conta.saldo, conhecido: undefined } }))
  return saldoEmCaixa({ ...SEM_MOVIMENTOS, contas, pontos: pontosDeSaldo(contas, []) }, hoje, empresaId)
}

export function useSaldoEmCaixa() {
  const { hoje, empresaDoRecorte } = usePainel()
  const lidas = useColecaoConferida<ContaFinanceira>('contas_financeiras')
  const saldo = saldoConciliado(lidas.data, hoje, empresaDoRecorte)
  return { saldo, contas: saldo.porConta.length, ...estadoDasLeituras(lidas) }
}
