/*
 * Works out, before a policy change is saved, what it means for months already closed and for
 * orders already bought. The closing check comes first and, when it blocks, no other notice is
 * computed. Otherwise each purchase is compared with the old and edited rules, and a start day in
 * the past adds a warning about recalculated months. Nothing is written here; the results are
 * texts for the screen.
 */
import { type Dia, ehMes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import type { PoliticaBeneficio } from '../tipos'
import { regrasDe } from './campos'

export interface CompraJaFeita extends Pick<CabecalhoDoPedido, 'estado' | 'competencia' | 'beneficio'> {
  /** Só para quem pode ver o pedido. */
  empresaNome?: string
  /**
   * Left undefined when the reader may not see the order, and the notice then omits the amounts.
   */
  totalCentavos?: number
}

export interface ContextoDoRetroativo {
  fechadoAte?: string | null
  compras: readonly CompraJaFeita[]
  hoje: Dia
}

interface Mudanca {
  atual: PoliticaBeneficio
  editada: PoliticaBeneficio
  aPartirDe: Dia
  contexto: ContextoDoRetroativo
}

function bloqueioDoFechamento(aPartirDe: Dia, fechadoAte: string | null | undefined): string | null {
  const mes = aPartirDe.slice(0, 7)
  const ultimo = fechadoAte?.slice(0, 7)
  // Months are compared as yyyy-mm text, which sorts in calendar order. The closed month itself
  // blocks too: closed until 2026-03, a change from 2026-03-31 is refused and one from 2026-04-01
  // passes.
  return ehMes(ultimo) && mes <= ultimo
    ? `A competência ${mesBr(mes)} está FECHADA no financeiro (fechado até ${mesBr(ultimo)}): a mudança não pode começar nela. Escolha um dia depois do fechamento — ou reabra a competência no Financeiro.`
    : null
}

/** O valor não muda nenhuma conta a pagar: só o que se compra a seguir. */
export function avisoDosMesesFechados(aPartirDe: Dia, fechadoAte: string | null | undefined): string[] {
  const mes = aPartirDe.slice(0, 7)
  if (!ehMes(fechadoAte) || mes > fechadoAte) return []
  // A single closed month gets its own sentence; an earlier start names the whole range, such as
  // from 2026-01 to 2026-03.
  const fechados =
    mes === fechadoAte
      ? `${mesBr(mes)} está fechada no financeiro e não muda`
      : `De ${mesBr(mes)} a ${mesBr(fechadoAte)} o financeiro está fechado e não muda`
  return [`${fechados}: a diferença entra no pedido seguinte.`]
}

function diferencasDaCompra(compra: CompraJaFeita, { atual, editada, aPartirDe }: Mudanca): string[] {
  const { beneficio, competencia, empresaNome, estado, totalCentavos: total } = compra
  return regrasDe(atual).flatMap(({ id, tipo, valorCentavos: antigo }) => {
    // A rule missing from the edited policy falls back to the old value, so it counts as unchanged
    // and yields no notice.
    const novo = regrasDe(editada).find(regra => regra.id === id)?.valorCentavos ?? antigo
    // Written as !(antigo > 0) so that a missing value is dropped along with zero; the division
    // below needs a positive old value.
    if (tipo !== beneficio || !(antigo > 0) || novo === antigo) return []
    // Scales the order total by the relative change. A total of 45000 cents at 3000 per voucher,
    // going to 3300, gives 45000 * 300 / 3000 = 4500 cents. It is an upper estimate, since the
    // order may include people under other policies.
    const [deQuanto, diferenca] =
      total === undefined
        ? ['', '']
        : [
            ` de ${formatarCentavos(total)},`,
            `a diferença é de até ${formatarCentavos(Math.round((total * (novo - antigo)) / antigo))} (se todos do pedido forem desta convenção) — `,
          ]
    return `O pedido de ${beneficio} de ${mesBr(competencia)}${empresaNome ? ` (${empresaNome})` : ''}, ${estado},${deQuanto} foi comprado a ${formatarCentavos(antigo)} por vale. Com ${formatarCentavos(novo)} a partir de ${diaBr(aPartirDe)}, ${diferenca}o que já foi comprado não muda; a diferença vira acerto no pedido seguinte.`
  })
}

export function previaDoRetroativo(mudanca: Mudanca): { bloqueio: string | null; avisos: string[] } {
  const { aPartirDe, contexto } = mudanca
  const bloqueio = bloqueioDoFechamento(aPartirDe, contexto.fechadoAte)
  if (bloqueio) return { bloqueio, avisos: [] }
  const mes = aPartirDe.slice(0, 7)
  // The Set merges identical sentences, which happen when several orders come without company name
  // and total.
  const avisos = [...new Set(contexto.compras.flatMap(compra => diferencasDaCompra(compra, mudanca)))]
  if (aPartirDe < contexto.hoje)
    avisos.push(
      `A data já passou (${diaBr(aPartirDe)}): a Prévia da Folha dos meses ainda abertos desde ${mesBr(mes)} recalcula o vale e o DESCONTO da pessoa com a regra nova — e o crédito que já foi feito continua o do valor antigo.`,
    )
  return { bloqueio: null, avisos }
}
