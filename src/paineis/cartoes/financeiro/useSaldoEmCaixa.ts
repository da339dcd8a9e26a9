import type { Dia } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { pontosDeSaldo } from '@/financeiro/demonstrativos/saldos/saldosDasContas'
import { saldoEmCaixa } from '@/financeiro/projecao/saldoEmCaixa'
import { usePainel } from '../../quadro/chao/usePainel'

const SEM_MOVIMENTOS = { faturas: [], despesas: [], transferencias: [] }

export const SEM_SALDO_NENHUM = 'Nenhuma conta tem saldo conhecido'

/** O que não se sabe de uma conta não é zero: ela fica de fora, e diz-se. */
export const notaSemSaldo = ({ length }: readonly string[]): string =>
  length ? `${pluralizar(length, 'conta', 'contas')} sem saldo conhecido fora` : ''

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
