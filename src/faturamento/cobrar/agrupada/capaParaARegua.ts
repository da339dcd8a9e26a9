import { faturaEmAberto } from '@/data/empresa/faturas'
import { faturaContestada } from '../../fatura/faturaContestada'
import type { Fatura } from '../../tipos'
import type { FaturasPausadas } from '../pausaDaCobranca'
import { capaComoFatura } from './situacaoDaCobranca'
import type { CobrancaAgrupada } from './tipos'

/**
 * O dia que o cliente prometeu vale para o grupo, ainda que um pagamento em parte quite a fatura em que se anotou. A pausa sem dia
 * só se retoma numa que se deve: a de uma já paga ou cancelada calaria as outras para sempre.
 */
const espera = (id: string, faturas: ReadonlyMap<string, Fatura>, pausadas: FaturasPausadas): boolean => {
  const fatura = faturas.get(id)
  return !!pausadas.get(id) || (pausadas.has(id) && !!fatura && faturaEmAberto(fatura))
}

/** Como a régua vê um grupo: uma fatura só, do pagador. Uma das dele contestada ou pausada segura o grupo todo. */
export function capaParaARegua(
  cobranca: CobrancaAgrupada,
  saldoCentavos: number,
  faturas: ReadonlyMap<string, Fatura>,
  pausadas: FaturasPausadas,
): Fatura | null {
  const capa = capaComoFatura(cobranca, saldoCentavos, faturas)
  const segura = faturaContestada(capa) || cobranca.faturaIds.some(id => espera(id, faturas, pausadas))
  if (segura || saldoCentavos <= 0 || cobranca.status !== 'ativa') return null
  const { id, pagadorClienteId: clienteId, cobrancas } = cobranca
  return { ...capa, id, clienteId, cobrancas }
}
