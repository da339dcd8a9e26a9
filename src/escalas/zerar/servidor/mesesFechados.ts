/*
 * Finds the closed months a span of days touches and returns a function that answers for one
 * person from the same read, so a batch needs a single query.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import type { PeriodoNormalizado } from '../../jornada/escalaZerada'
import { type QuemPaga, quemPagou } from '../../mesFechado/mesFechado'

interface MesFechado {
  competencia: Mes
  empresaId?: string | null
  reabertaEm?: unknown
}

/** Os meses já pagos em que estes dias caem. Sem `confirmado`, havendo algum, o pedido volta como pergunta. */
export async function conferirMesesFechados(
  t: Pick<Transacao, 'buscar'>,
  raiz: string,
  { inicio, fim }: PeriodoNormalizado,
  pessoas: readonly QuemPaga[],
  confirmado: boolean | undefined,
): Promise<(quem: QuemPaga) => Mes[]> {
  const desde = await t.buscar<MesFechado>(`${raiz}/meses_fechados`, {
    filtros: [['competencia', '>=', inicio.slice(0, 7)]],
  })
  // Months compare as text: 2024-03-20 to 2024-04-30 touches 2024-03 and 2024-04. Without an end,
  // every later month counts; a reopened one doesn't.
  const tocados = desde.filter(({ competencia, reabertaEm }) => !reabertaEm && (!fim || competencia <= fim.slice(0, 7)))
  const pagosA = (quem: readonly QuemPaga[]) => {
    // A month without a company applies to everyone.
    const pagos = tocados.filter(
      ({ empresaId, competencia }) => !empresaId || quem.some(um => quemPagou(um, competencia) === empresaId),
    )
    // Several companies can close the same month, so repeats are merged.
    return [...new Set(pagos.map(({ competencia }) => competencia))].sort()
  }
  const competenciasFechadas = pagosA(pessoas)
  if (competenciasFechadas.length && !confirmado)
    throw recusa(
      'Este lançamento mexe em dias de folha já fechada. O que foi pago não muda: a diferença aparece na Prévia da Folha.',
      { competenciasFechadas },
    )
  return quem => pagosA([quem])
}
