import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { DocumentoGuardado } from '@nuvem/servidor/armazem/porta'
import { type Banco, registro } from '@nuvem/servidor/banco'
import type { Periodo } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Batida, BatidasReunidas } from '../../tipos'
import { abridorDasBatidas, type BatidasPorPessoa, buscasDasBatidas, donoDasReunidas } from '../batidasReunidas'

type Guardadas = readonly (readonly [funcionarioId: string, reunidas: readonly DocumentoGuardado[]])[]

/**
 * As batidas de milhares de pessoas, como estão guardadas: são metade do que a folha de um mês lê. Abrem-se as de quem se
 * pede, quando se pedem, e passam fechadas a outra linha de trabalho.
 */
export class BatidasPorAbrir implements BatidasPorPessoa {
  readonly #porPessoa: ReadonlyMap<string, readonly DocumentoGuardado[]>
  readonly #abertas = new Map<string, readonly Batida[]>()
  readonly #abrir: ReturnType<typeof abridorDasBatidas>

  constructor(
    readonly periodo: Periodo,
    readonly guardadas: Guardadas,
  ) {
    this.#porPessoa = new Map(guardadas)
    this.#abrir = abridorDasBatidas(periodo)
  }

  get(id: string): readonly Batida[] | undefined {
    const guardadas = this.#porPessoa.get(id)
    if (!guardadas) return undefined
    const abertas = this.#abertas.get(id) ?? this.#abrir(id, guardadas.map(registro<BatidasReunidas>))
    this.#abertas.set(id, abertas)
    return abertas
  }

  get size() {
    return this.#porPessoa.size
  }

  has(id: string): boolean {
    return this.#porPessoa.has(id)
  }

  keys() {
    return this.#porPessoa.keys()
  }

  *values(): MapIterator<readonly Batida[]> {
    for (const id of this.keys()) yield this.get(id)!
  }

  *entries(): MapIterator<[string, readonly Batida[]]> {
    for (const id of this.keys()) yield [id, this.get(id)!]
  }

  [Symbol.iterator]() {
    return this.entries()
  }

  forEach(ver: (batidas: readonly Batida[], id: string, todas: BatidasPorPessoa) => void) {
    for (const [id, batidas] of this) ver(batidas, id, this)
  }
}

export async function lerBatidasPorAbrir(banco: Banco, ambiente: string, periodo: Periodo): Promise<BatidasPorAbrir> {
  const guardadas: DocumentoGuardado[] = []
  for (const { colecao, filtros } of buscasDasBatidas(periodo))
    for await (const docs of banco.porAbrir(caminhoDaColecao(ambiente, colecao), { filtros })) guardadas.push(...docs)
  return new BatidasPorAbrir(periodo, [...agruparPor(guardadas, ({ id }) => donoDasReunidas(id))])
}
