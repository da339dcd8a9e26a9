import { faturaEmAberto } from '@/data/empresa/faturas'
import { faturaContestada } from '../../fatura/faturaContestada'
import type { Fatura } from '../../tipos'
import { capaComoFatura } from './situacaoDaCobranca'
import type { CobrancaAgrupada } from './tipos'

/** O que se combinou da que já se pagou ou cancelou não segura o que falta: o grupo espera só pelas que ainda se devem. */
export const soComAsEmAberto = (
  cobranca: CobrancaAgrupada,
  faturas: ReadonlyMap<string, Fatura>,
): CobrancaAgrupada => ({
  ...cobranca,
  faturaIds: cobranca.faturaIds.filter(id => {
    const fatura = faturas.get(id)
    return !!fatura && faturaEmAberto(fatura)
  }),
})

/** Como a régua vê um grupo: uma fatura só, do pagador. Uma das dele contestada ou pausada segura o grupo todo. */
export function capaParaARegua(
  cobranca: CobrancaAgrupada,
  saldoCentavos: number,
  faturas: ReadonlyMap<string, Fatura>,
  pausadas: ReadonlySet<string>,
): Fatura | null {
  const capa = capaComoFatura(cobranca, saldoCentavos, faturas)
  const segura = faturaContestada(capa) || cobranca.faturaIds.some(id => pausadas.has(id))
  if (segura || saldoCentavos <= 0 || cobranca.status !== 'ativa') return null
  const { id, pagadorClienteId: clienteId, cobrancas } = cobranca
  return { ...capa, id, clienteId, cobrancas }
}
