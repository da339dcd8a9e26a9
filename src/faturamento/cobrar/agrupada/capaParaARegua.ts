import { faturaContestada } from '../../fatura/faturaContestada'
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
  const capa = capaComoFatura(cobranca, saldoCentavos, faturas)
  const segura = faturaContestada(capa) || cobranca.faturaIds.some(id => faturas.has(id) && pausadas.has(id))
  if (segura || saldoCentavos <= 0 || cobranca.status !== 'ativa') return null
  const { id, pagadorClienteId: clienteId, cobrancas } = cobranca
  return { ...capa, id, clienteId, cobrancas }
}
