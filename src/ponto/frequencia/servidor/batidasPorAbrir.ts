/*
 * Reads the stored punch documents of a period and groups them by owner while they are still
 * closed. The class hands its base a function that opens one person's documents, and keeps the
 * period and the grouped documents as fields, which are all its constructor needs to build an
 * equal instance.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { DocumentoGuardado } from '@nuvem/servidor/armazem/porta'
import { type Banco, registro } from '@nuvem/servidor/banco'
import type { Periodo } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import {
  abridorDasBatidas,
  BatidasPorAbrir,
  buscasDasBatidas,
  donoDasReunidas,
} from '@/escalas/batidas/batidasReunidas'
import type { BatidasReunidas } from '../../tipos'

type Guardadas = readonly (readonly [funcionarioId: string, reunidas: readonly DocumentoGuardado[]])[]

/** Como estão guardadas: passam fechadas a outra linha de trabalho. */
export class BatidasGuardadas extends BatidasPorAbrir<readonly DocumentoGuardado[]> {
  constructor(
    readonly periodo: Periodo,
    readonly guardadas: Guardadas,
  ) {
    const abrir = abridorDasBatidas(periodo)
    super(new Map(guardadas), (id, dela) => abrir(id, dela.map(registro<BatidasReunidas>)))
  }
}

/**
 * Grouping waits until every search has finished, so each owner gets a single pair; in the Map a
 * repeated owner would overwrite the earlier one.
 */
export async function lerBatidasPorAbrir(banco: Banco, ambiente: string, periodo: Periodo): Promise<BatidasGuardadas> {
  const guardadas: DocumentoGuardado[] = []
  for (const { colecao, filtros } of buscasDasBatidas(periodo))
    for await (const docs of banco.porAbrir(caminhoDaColecao(ambiente, colecao), { filtros })) guardadas.push(...docs)
  return new BatidasGuardadas(periodo, [...agruparPor(guardadas, ({ id }) => donoDasReunidas(id))])
}
