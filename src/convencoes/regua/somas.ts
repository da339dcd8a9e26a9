/*
 * Combines the clauses of several instruments into one set, theme by theme, and records where each
 * theme came from and why. `somarAcordosPorTema` joins agreements and leaves out a theme that two
 * of them treat; `somarAcordoEConvencao` then lets a convention cover what the agreement side
 * lacks, and can name those conflicts in its reasons. Whole themes and additional-pay fields are
 * copied through `COPIAS`, while guarantees and notes are lists and are joined separately. The
 * sources are not changed.
 */
import type { Clausulas, GarantiaDaConvencao } from '../instrumentos'
import {
  CAMPOS_ADICIONAIS,
  type CampoAdicional,
  garantiasDoTipo,
  ROTULOS_DOS_TEMAS,
  TEMAS_INTEIROS,
  type Tema,
  TIPOS_DE_GARANTIA,
  temasDasClausulas,
} from './temas'

export type PorTema<T> = Partial<Record<Tema, T>>

/** Os temas que se copiam tal e qual de um instrumento para a soma. */
const COPIAS: readonly { tema: Tema; campo?: CampoAdicional; copiar: (de: Clausulas, para: Clausulas) => void }[] = [
  ...TEMAS_INTEIROS.map(tema => ({
    tema,
    // `reajuste` gets an object of its own, so a later change to its fields in the sum doesn't
    // reach the instrument; the other themes are shared by reference.
    copiar: (de: Clausulas, para: Clausulas) =>
      Object.assign(para, { [tema]: tema === 'reajuste' ? { ...de.reajuste } : de[tema] }),
  })),
  ...CAMPOS_ADICIONAIS.map(campo => ({
    tema: `adicionais.${campo}` as const,
    campo,
    // Rebuilds `adicionais` with one more field each time, since its fields may come from
    // different instruments; assigning the whole object would erase those already copied.
    copiar: (de: Clausulas, para: Clausulas) =>
      Object.assign(para, { adicionais: { ...para.adicionais, [campo]: de.adicionais?.[campo] } }),
  })),
]

/**
 * An origin already filled in is kept, so a guarantee that went through a sum of agreements still
 * names its own agreement after being summed with the convention.
 */
const comOrigem = (garantia: GarantiaDaConvencao, nome: string, id = garantia.id): GarantiaDaConvencao => ({
  ...garantia,
  id,
  deInstrumento: garantia.deInstrumento || nome,
})

function comAsListas(
  clausulas: Clausulas,
  estabilidades: GarantiaDaConvencao[],
  partes: readonly Clausulas[],
): Clausulas {
  const observacoes = partes.flatMap(parte => parte.observacoes ?? [])
  // An empty list has length 0, and spreading 0 adds nothing, so the key stays absent instead of
  // holding an empty list.
  return { ...clausulas, ...(estabilidades.length && { estabilidades }), ...(observacoes.length && { observacoes }) }
}

interface NomesDaSoma {
  acordo: string
  convencao: string
  variosAcordos?: readonly string[] | null
}

function porQueDaConvencao(tema: Tema, nomes: NomesDaSoma, emConflito: readonly string[] | undefined): string {
  const comeco = `${ROTULOS_DOS_TEMAS[tema]}: vem de ${nomes.convencao}`
  // Comes first because in a conflict the agreements do treat the theme, and saying that none does
  // would be false.
  if (emConflito) return `${comeco} — ${emConflito.join(' e ')} tratam do mesmo tema e a régua não escolhe entre eles`
  return nomes.variosAcordos
    ? `${comeco} — nenhum dos acordos (${nomes.variosAcordos.join(', ')}) trata`
    : `${comeco} — ${nomes.acordo} não trata`
}

/** O acordo vale no que trata; a convenção cobre o resto. */
export function somarAcordoEConvencao(
  acordo: Clausulas,
  convencao: Clausulas,
  nomes: NomesDaSoma,
  camposDaTabelaDoAcordo: readonly CampoAdicional[] = [],
  emConflito: PorTema<readonly string[]> = {},
) {
  const clausulas: Clausulas = {}
  const origem: PorTema<'acordo' | 'convencao'> = {}
  const porque: string[] = []
  const daConvencao = (tema: Tema) => {
    origem[tema] = 'convencao'
    porque.push(porQueDaConvencao(tema, nomes, emConflito[tema]))
  }
  const noAcordo = temasDasClausulas(acordo)
  const naConvencao = temasDasClausulas(convencao)
  // Marked before any copying, because both loops below consult `origem` to know what the
  // agreement has already taken.
  for (const tema of noAcordo) origem[tema] = 'acordo'
  for (const { tema, campo, copiar } of COPIAS) {
    // Three cases in order: the agreement treats the theme and is copied; the field is in the
    // agreement's table, so it is credited to the agreement with no value copied and the
    // convention is kept out; or the convention fills the gap.
    if (origem[tema]) copiar(acordo, clausulas)
    else if (campo && camposDaTabelaDoAcordo.includes(campo)) origem[tema] = 'acordo'
    else if (naConvencao.includes(tema)) {
      copiar(convencao, clausulas)
      daConvencao(tema)
    }
  }

  const doAcordo = (acordo.estabilidades ?? []).filter(({ tipo }) => tipo)
  const estabilidades = doAcordo.map(garantia => comOrigem(garantia, nomes.acordo))
  for (const garantia of convencao.estabilidades ?? []) {
    const tema = `estabilidades.${garantia.tipo}` as const
    // A type the agreement treats shuts out the convention's guarantees of that type. The type
    // `outra` is the exception: those are separate subjects, so both sides stay.
    if (!garantia.tipo || (garantia.tipo !== 'outra' && noAcordo.includes(tema))) continue
    // Ids must stay distinct in the joined list: if both sides have g1, the convention's becomes
    // g1-cct.
    const repetido = doAcordo.some(({ id }) => id === garantia.id)
    estabilidades.push(comOrigem(garantia, nomes.convencao, repetido ? `${garantia.id}-cct` : garantia.id))
    // Several guarantees of one type give a single reason, as the first one fills `origem`. For
    // `outra` treated on both sides, the origin stays with the agreement.
    if (!origem[tema]) daConvencao(tema)
  }
  return { clausulas: comAsListas(clausulas, estabilidades, [acordo, convencao]), origem, porque }
}

export interface ConflitoDeAcordos {
  campo: Tema
  tema: string
  ids: string[]
  nomes: string[]
}

interface AcordoASomar {
  id: string
  nome: string
  clausulas?: Clausulas
}

/** Cada acordo vale no tema que só ele trata. O tema de dois fica de fora: a escolha é jurídica. */
export function somarAcordosPorTema(lista: readonly AcordoASomar[]) {
  // Entries without an id are dropped, and the themes of the rest are worked out once, as every
  // theme below asks for them.
  const acordos = lista
    .filter(({ id }) => id)
    .map(({ id, nome, clausulas = {} }) => ({ id, nome, clausulas, temas: temasDasClausulas(clausulas) }))
  const clausulas: Clausulas = {}
  const deQuem: PorTema<{ id: string; nome: string }> = {}
  const conflitos: ConflitoDeAcordos[] = []
  const porque: string[] = []

  // Besides choosing, it writes to `deQuem`, `conflitos` and `porque`, so it must run once per
  // theme; a second call would repeat the reason and the conflict.
  function quemVale(tema: Tema) {
    const tratam = acordos.filter(({ temas }) => temas.includes(tema))
    if (!tratam.length) return []
    const rotulo = ROTULOS_DOS_TEMAS[tema]
    const ids = tratam.map(({ id }) => id)
    const nomes = tratam.map(({ nome }) => nome)
    const nome = nomes.join(' e ')
    const somam = tema === 'estabilidades.outra'
    // If two agreements both treat `reajuste`, the conflict is recorded and the empty return means
    // neither is copied. For `outra` both are returned and their ids are joined with a comma.
    if (tratam.length > 1 && !somam) {
      conflitos.push({ campo: tema, tema: rotulo, ids, nomes })
      porque.push(`${rotulo}: ${nome} tratam do mesmo tema — a régua não escolhe entre eles`)
      return []
    }
    deQuem[tema] = { id: ids.join(','), nome }
    porque.push(somam ? `${rotulo}: ${nome} (somam — cada uma é um assunto)` : `${rotulo}: do acordo ${nome}`)
    return tratam
  }

  for (const { tema, copiar } of COPIAS) for (const acordo of quemVale(tema)) copiar(acordo.clausulas, clausulas)
  const estabilidades: GarantiaDaConvencao[] = []
  for (const tipo of TIPOS_DE_GARANTIA)
    for (const acordo of quemVale(`estabilidades.${tipo}`))
      for (const garantia of garantiasDoTipo(acordo.clausulas, tipo)) {
        // The first g1 keeps its id, and one that comes later from agreement a2 becomes g1-a2.
        const repetido = estabilidades.some(({ id }) => id === garantia.id)
        estabilidades.push(comOrigem(garantia, acordo.nome, repetido ? `${garantia.id}-${acordo.id}` : garantia.id))
      }
  // The notes of all the agreements are joined, even of those whose themes were left out by a
  // conflict.
  const partes = acordos.map(acordo => acordo.clausulas)
  return { clausulas: comAsListas(clausulas, estabilidades, partes), deQuem, conflitos, porque }
}
