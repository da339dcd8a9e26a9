/*
 * Holds what one pass of the queue shares: the tenant's root path, access to the mesa and the
 * connectors already opened. Callers ask for a connector by company and environment, and repeated
 * requests within the pass get the same one.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { type MesaDoEsocial, naMesaDoServidor } from '../../eventos/servidor/mesa'
import type { LoteEsocial } from '../../tipos'
import { type ConectorDoEsocial, conectorDoEsocial } from '../governo/conector'

export type DestinoDoLote = Pick<LoteEsocial, 'empresaId' | 'ambiente'>

/** Uma passada da fila por um inquilino. */
export interface Volta {
  meios: Meios
  raiz: string
  naMesa<R>(corpo: (mesa: MesaDoEsocial) => Promise<R>): Promise<R>
  /** Lança quando a empresa não tem um certificado que valha. */
  conector(destino: DestinoDoLote): Promise<ConectorDoEsocial>
}

export function abrirVolta(meios: Meios, orgId: string): Volta {
  const naMesa: Volta['naMesa'] = corpo => naMesaDoServidor(meios.banco, orgId, corpo)
  const conectores = new Map<string, Promise<ConectorDoEsocial>>()
  const abrir = async ({ empresaId, ambiente }: DestinoDoLote) =>
    conectorDoEsocial(meios, orgId, await naMesa(mesa => mesa.empresa(empresaId)), ambiente)
  return {
    meios,
    raiz: `orgs/${orgId}`,
    naMesa,
    conector(destino) {
      const chave = `${destino.empresaId} ${destino.ambiente}`
      // The promise is stored before it settles, so simultaneous requests share one opening. A
      // failed opening stays stored too and rejects again for the rest of the pass.
      if (!conectores.has(chave)) conectores.set(chave, abrir(destino))
      return conectores.get(chave)!
    },
  }
}
