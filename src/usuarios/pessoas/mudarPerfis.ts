/*
 * Builds one update per profile and sends them in sequential batches of up to 100, stopping at the
 * first batch that fails.
 */
import { gravarEmLote } from '@/data/gravacao/lote'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import type { Membro } from '../grupos/membros'

const POR_LOTE = 100

/** Parou no meio: os perfis que já tinham ido ficam como foram gravados. */
export class MudancaPelaMetade extends Error {
  constructor(
    readonly feitos: number,
    readonly total: number,
    cause: unknown,
  ) {
    super(`Mudei ${feitos} de ${total} pessoas; o resto não. ${motivoDaRecusa(cause) ?? 'Tente de novo.'}`, { cause })
  }
}

export async function mudarPerfis(perfis: readonly Membro[], mudanca: (perfil: Membro) => object): Promise<void> {
  for (let feitos = 0; feitos < perfis.length; feitos += POR_LOTE) {
    const lote = perfis.slice(feitos, feitos + POR_LOTE)
    try {
      await gravarEmLote(lote.map(p => ({ name: 'usuarios', id: p.id, data: mudanca(p), atualizar: true })))
    } catch (erro) {
      // feitos is still the start of the failed batch, so it counts only finished ones: with 250
      // people and a failure in the second batch, the message says 100 of 250.
      throw new MudancaPelaMetade(feitos, perfis.length, erro)
    }
  }
}
