/*
 * Adds up the balance of the cash accounts on a given day and lists apart, by nickname, the
 * accounts without a known balance, which the total doesn't include.
 */
import type { Dia } from '@/data/calendario/dias'
import { contasDoCaixa, type DadosDosSaldos, saldosDasContas } from '../demonstrativos/saldos/saldosDasContas'

/** O saldo de cada conta que é caixa, trazido do último conhecido até o dia pelas baixas. */
export function saldoEmCaixa(dados: DadosDosSaldos, dia: Dia, empresaId?: string | null) {
  const saldoEm = saldosDasContas(dados)
  // A later point of the same account overwrites the earlier one, so the order of dados.pontos
  // decides which day is kept.
  const ultimoConhecido = new Map(dados.pontos.map(({ contaId, em }) => [contaId, em]))
  const contas = contasDoCaixa(dados.contas, empresaId)
  const porConta = contas.flatMap(({ id: contaId, apelido }) => {
    const em = ultimoConhecido.get(contaId)
    return em ? { contaId, apelido, em, valorCentavos: saldoEm(contaId, dia) ?? 0 } : []
  })
  // ISO days sort as text, so the first is the oldest. With no known balance the total is 0 and
  // maisAntigoEm is null.
  return {
    porConta,
    totalCentavos: porConta.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
    maisAntigoEm: porConta.map(({ em }) => em).sort()[0] ?? null,
    semSaldo: contas.filter(({ id }) => !ultimoConhecido.has(id)).map(({ apelido }) => apelido),
  }
}
