import { faturaContestada } from '../../fatura/situacaoDaFatura'
import type { Fatura } from '../../tipos'
import { capaComoFatura } from './situacaoDaCobranca'
import type { CobrancaAgrupada } from './tipos'

/** Como a régua vê um grupo: uma fatura só, do pagador. Uma das dele contestada ou pausada segura o grupo todo. */
export function capaParaARegua(
  cobranca: CobrancaAgrupada,
  saldoCentavos: number,
  faturas: ReadonlyMap<string, Fatura>,
  pausadas: ReadonlySet<string>,
): Fatura | null {
  const segura = cobranca.faturaIds.some(id => {
    const fatura = faturas.get(id)
    return fatura && (pausadas.has(id) || faturaContestada(fatura))
  })
  if (segura || saldoCentavos <= 0 || cobranca.status !== 'ativa') return null
  const { id, pagadorClienteId: clienteId, cobrancas } = cobranca
  return { ...capaComoFatura(cobranca, saldoCentavos), id, clienteId, cobrancas }
}
