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

/** As que não se cobram hoje, e até que dia; vazio, até alguém as retomar. */
export type FaturasPausadas = ReadonlyMap<string, Dia | ''>

/** A promessa segura a régua até o dia prometido. */
export const faturasPausadas = (acompanhamentos: Iterable<AcompanhamentoDaCobranca>, hoje: Dia): FaturasPausadas =>
  new Map(
    [...acompanhamentos]
      .filter(um => cobrancaPausada(um, hoje) || (um.promessaPara ?? '') >= hoje)
      .map(({ faturaId, pausada, pausaAte, promessaPara }) => {
        const dias = [(pausada && pausaAte) || '', promessaPara ?? ''].filter(dia => dia >= hoje)
        return [faturaId, dias.sort().at(-1) ?? '']
      }),
  )

export type Promessas = ReadonlyMap<string, Dia>

export const promessasDasFaturas = (acompanhamentos: readonly AcompanhamentoDaCobranca[]): Promessas =>
  new Map(acompanhamentos.flatMap(({ faturaId, promessaPara }) => (promessaPara ? [[faturaId, promessaPara]] : [])))

/** Um grupo espera pela promessa mais tardia das faturas dele. */
export function comAsDosGrupos(
  promessas: Promessas,
  grupos: readonly { id: string; faturaIds: readonly string[] }[],
): Promessas {
  const ultima = (faturaIds: readonly string[]) =>
    faturaIds
      .flatMap(id => promessas.get(id) ?? [])
      .sort()
      .at(-1)
  return new Map([...promessas, ...grupos.map(({ id, faturaIds }) => [id, ultima(faturaIds) ?? ''] as const)])
}
