import type { Dia } from '@/data/calendario/dias'

/** Coleção `faturas_cobranca`: o que o financeiro combinou sobre uma fatura. O id é o dela. */
export interface AcompanhamentoDaCobranca {
  id: string
  faturaId: string
  clienteId: string
  pausada?: boolean
  /** O último dia da pausa; sem ele, dura até alguém retomar. */
  pausaAte?: Dia | null
  /** O dia em que o cliente prometeu pagar. */
  promessaPara?: Dia | null
  observacao?: string
  por?: string
}

export const cobrancaPausada = ({ pausada, pausaAte }: AcompanhamentoDaCobranca, hoje: Dia): boolean =>
  !!pausada && (!pausaAte || pausaAte >= hoje)

/** A promessa segura a régua até o dia prometido. */
export const faturasPausadas = (acompanhamentos: Iterable<AcompanhamentoDaCobranca>, hoje: Dia): Set<string> =>
  new Set(
    [...acompanhamentos]
      .filter(um => cobrancaPausada(um, hoje) || (um.promessaPara ?? '') >= hoje)
      .map(um => um.faturaId),
  )
