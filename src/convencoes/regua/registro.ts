/*
 * Answers which instruments apply to a company, a post, a category or a place without scanning the
 * lists at each question. `dosInstrumentos` sorts the instruments and groups them by several keys,
 * and `indices` adds what depends on the unions. Both go through `umaVezPor`, which keeps the
 * result for as long as the same array is in use. A changed registry therefore has to arrive as a
 * new array: an item pushed into an old one is not seen.
 */
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { AnexoDoInstrumento, Instrumento, Sindicato } from '../instrumentos'

/** O cadastro que a régua consulta. */
export interface ReguaSindical {
  sindicatos: readonly Sindicato[]
  instrumentos: readonly Instrumento[]
}

/** As listas de uma leitura não mudam por dentro: o índice de cada uma se monta uma vez só. */
export function umaVezPor<Lista extends object, Indice>(montar: (lista: Lista) => Indice): (lista: Lista) => Indice {
  // Keyed by the identity of the list, not its content. The weak map lets an index go together
  // with its list.
  const montados = new WeakMap<Lista, Indice>()
  return lista => {
    // Asking with `has` instead of testing the value means that an index that is undefined or null
    // is also built just once.
    if (!montados.has(lista)) montados.set(lista, montar(lista))
    return montados.get(lista)!
  }
}

function indexar<T>(itens: readonly T[], chavesDe: (item: T) => readonly string[]): Map<string, T[]> {
  const indice = new Map<string, T[]>()
  // The set keeps an item from entering twice under the same key, as when a company is repeated in
  // `empresaIds`. Inside each key the items keep the order they came in.
  for (const item of itens)
    for (const chave of new Set(chavesDe(item))) {
      if (!indice.has(chave)) indice.set(chave, [])
      indice.get(chave)!.push(item)
    }
  return indice
}

const NENHUM: readonly never[] = []

/**
 * The id order also settles ties: if a post chose two instruments of the same category,
 * `instrumentosDoPosto` ends up with the greater id, because the later entry overwrites the
 * earlier.
 */
const dosInstrumentos = umaVezPor((lista: readonly Instrumento[]) => {
  // A ordem decide qual acordo é o primeiro: tem de ser a mesma na página e no servidor.
  const emOrdem = lista.toSorted((a, b) => (a.id < b.id ? -1 : 1))
  // The owner's id replaces whatever `instrumentoId` the attachment carried, so a copied
  // instrument does not point back to its source.
  const anexos = emOrdem.flatMap(({ id, anexos }) => (anexos ?? []).map(anexo => ({ ...anexo, instrumentoId: id })))
  const convencoes = emOrdem.filter(({ tipo }) => tipo !== 'ACT')
  return {
    convencoes,
    porId: mapaPorId(emOrdem),
    anexos: agruparPor(anexos, ({ empresaId }) => empresaId),
    escolhas: indexar(emOrdem, ({ postosQueEscolheram }) => postosQueEscolheram ?? []),
    daCategoria: indexar(convencoes, ({ categoria }) => [chaveDoNome(categoria)]),
    acordos: indexar(emOrdem, ({ tipo, categoria, empresaIds }) =>
      tipo === 'ACT' ? (empresaIds ?? []).map(empresaId => `${chaveDoNome(categoria)}|${empresaId}`) : [],
    ),
  }
})

export const instrumentosDaEmpresa = (
  instrumentos: readonly Instrumento[],
  empresaId: string,
): readonly AnexoDoInstrumento[] => dosInstrumentos(instrumentos).anexos.get(empresaId) ?? NENHUM

/** O instrumento que o posto escolheu, pela chave do nome de cada categoria. */
export const instrumentosDoPosto = (instrumentos: readonly Instrumento[], postoId: string): Record<string, string> =>
  Object.fromEntries(
    (dosInstrumentos(instrumentos).escolhas.get(postoId) ?? []).map(({ id, categoria }) => [
      chaveDoNome(categoria),
      id,
    ]),
  )

/**
 * `categoria` must already be the name key, since it goes in as it is; the state and the
 * municipality are normalised here, so " rj " becomes "RJ".
 */
const lugar = (categoria: string, uf: string, municipio: string) =>
  `${categoria}|${uf.trim().toUpperCase()}|${chaveDoNome(municipio)}`

/**
 * Two levels of memory: the inner one belongs to the list of instruments, so a new list of unions
 * rebuilds the index by place and reuses the groups already made from the instruments.
 */
const indices = umaVezPor((instrumentos: ReguaSindical['instrumentos']) =>
  umaVezPor((sindicatos: ReguaSindical['sindicatos']) => {
    const { porId, convencoes, daCategoria, acordos } = dosInstrumentos(instrumentos)
    const sindicatosPorId = mapaPorId(sindicatos)
    const porLugar = indexar(convencoes, ({ categoria, sindicatoLaboralId }) => {
      const base = sindicatosPorId.get(sindicatoLaboralId)?.base
      // Without a known union or its state there is no place to file the convention under; it can
      // still be found by category.
      if (!base?.uf) return []
      // Two municipalities give two keys, and an empty list gives one key with an empty name. A
      // search by municipality does not fall back to the state-wide entry, so that takes a second
      // question.
      return (base.municipios?.length ? base.municipios : ['']).map(nome =>
        lugar(chaveDoNome(categoria), base.uf, nome),
      )
    })
    return {
      instrumento: (id: string) => porId.get(id) ?? null,
      sindicato: (id: string) => sindicatosPorId.get(id) ?? null,
      acordos: (categoria: string, empresaId: string) => acordos.get(`${categoria}|${empresaId}`) ?? NENHUM,
      convencoes: (categoria: string) => daCategoria.get(categoria) ?? NENHUM,
      /** Com o município vazio, as do estado inteiro. */
      convencoesEm: (categoria: string, uf: string, municipio: string) =>
        porLugar.get(lugar(categoria, uf, municipio)) ?? NENHUM,
    }
  }),
)

/** As categorias se procuram pela chave do nome. */
export const indiceDoRegistro = ({ instrumentos, sindicatos }: ReguaSindical) => indices(instrumentos)(sindicatos)
