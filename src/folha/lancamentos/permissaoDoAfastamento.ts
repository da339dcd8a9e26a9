import type { NaturezaDoLancamento } from './naturezas'

const ACERTOS_DE_AFASTAMENTO: readonly string[] = [
  'afastamentoAnterior',
  'estornoAfastamentoAnterior',
] satisfies NaturezaDoLancamento[]

/** A recusa para quem lança o acerto de um afastamento sem `folhaRefazerAfastamento`. */
export const recusaDoAfastamento = (natureza: string, podeAfastamento: boolean): string | null =>
  !podeAfastamento && ACERTOS_DE_AFASTAMENTO.includes(natureza)
    ? 'O acerto de afastamento só se lança com a permissão "Recalcular por afastamento o mês já pago" (Usuários & Permissões).'
    : null
