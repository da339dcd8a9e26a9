/*
 * Puts a person's pending documents into groups that share a channel and a contact, and returns
 * the largest. A second function reduces the environment's capabilities to the channels marked
 * available.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { capacidadesDoAmbiente } from '../../servidor/capacidades'
import { contatoPor } from '../../servidor/mandarCodigo'
import type { CanalDoCodigo } from '../../tipos'
import { cabeNoLote } from '../loteRegras'
import type { MeuDocumento } from './meusDocumentos'

export interface LotePossivel {
  documentos: MeuDocumento[]
  canal: CanalDoCodigo
  contato: string
}

/** Um código só prova um contato: entram os documentos que o aceitam, pelo contato que serve a mais deles. */
export function reunirLote(pendentes: readonly MeuDocumento[], canais: readonly CanalDoCodigo[]): LotePossivel | null {
  const cabem = pendentes.filter(({ envelope, eu }) => cabeNoLote(envelope, eu))
  const grupos = new Map<string, LotePossivel>()
  for (const canal of canais)
    for (const documento of cabem) {
      const contato = contatoPor(documento.eu, canal)
      if (!contato) continue
      // A document joins one group for each channel that reaches it, so groups can overlap.
      const grupo = grupos.get(`${canal}:${contato}`) ?? { documentos: [], canal, contato }
      grupo.documentos.push(documento)
      grupos.set(`${canal}:${contato}`, grupo)
    }
  // The sort is stable and the Map keeps insertion order, so on a tie the channel listed first in
  // canais wins.
  const [maior] = [...grupos.values()].sort((a, b) => b.documentos.length - a.documentos.length)
  return maior ?? null
}

export async function canaisAbertos(meios: Meios, ambiente: string): Promise<CanalDoCodigo[]> {
  const { canais } = await capacidadesDoAmbiente(meios, ambiente)
  return canais.flatMap(({ canal, disponivel }) => (disponivel ? canal : []))
}
