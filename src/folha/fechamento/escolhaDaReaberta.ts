import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'

/**
 * O dinheiro já estava com as pessoas quando se reabriu, e continua a ser de quem o pagou. Vale o primeiro dia do pagamento: ao
 * fechar de novo, ele pode passar a ser outro.
 */
export const reabertoDepoisDe = (primeiroDia: Dia | null | undefined, reabertoEm: string | null | undefined): boolean =>
  !!primeiroDia && !!reabertoEm && diaNoFuso(paraMs(reabertoEm)) >= primeiroDia

/** O que se escolhe ao fechar de novo um pagamento reaberto: só quem se marca se recalcula, ou todo mundo. */
export interface EscolhaDaReaberta {
  alcance?: 'todos' | 'escolhidos'
  marcadas: readonly string[]
}

export const NADA_ESCOLHIDO: EscolhaDaReaberta = { marcadas: [] }

export interface QuemMudaria {
  id: string
  nome: string
  pagoCentavos: number
  deHojeCentavos: number
}

/** Depois do dia do pagamento começa sem ninguém marcado. Nulo: todo mundo. */
export function escolhidosDaReaberta(
  mudariam: readonly QuemMudaria[],
  { alcance, marcadas }: EscolhaDaReaberta,
  jaSePagou: boolean,
): string[] | null {
  if ((alcance ?? (jaSePagou ? 'escolhidos' : 'todos')) === 'todos') return null
  return mudariam.flatMap(({ id }) => (marcadas.includes(id) ? id : []))
}
