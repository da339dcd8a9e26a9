/**
 * Holds the fixed list of occurrence types and suggests one of them from free text. Because the
 * list is `as const`, its ids form the union that COMECOS is checked against, so a pattern for an
 * id outside the list does not compile. A suggestion lower-cases the text, since the patterns are
 * written in lower case, and gives null when no pattern matches.
 */
export const TIPOS_DE_OCORRENCIA = [
  { id: 'briga', rotulo: 'Briga ou agressão', grave: true },
  { id: 'furto', rotulo: 'Furto ou roubo', grave: true },
  { id: 'perda', rotulo: 'Perda de objeto', grave: false },
  { id: 'substancias', rotulo: 'Substâncias ilícitas', grave: true },
  { id: 'avaria', rotulo: 'Avaria', grave: false },
  { id: 'assedio', rotulo: 'Assédio', grave: true },
  { id: 'medico', rotulo: 'Atendimento médico', grave: false },
  { id: 'elogio', rotulo: 'Elogio', grave: false },
  { id: 'desinteligencia', rotulo: 'Desentendimento', grave: false },
] as const

export type TipoDeOcorrencia = (typeof TIPOS_DE_OCORRENCIA)[number]
type IdDoTipo = TipoDeOcorrencia['id']

export const tipoDeOcorrencia = (id: string | undefined): TipoDeOcorrencia | undefined =>
  TIPOS_DE_OCORRENCIA.find(tipo => tipo.id === id)

/** O primeiro grupo que casa é o que vale. */
const COMECOS: readonly (readonly [IdDoTipo, string])[] = [
  // O brigadista e quem presta socorro são do atendimento médico.
  ['briga', 'briga(?!dista)|vias de fato|agress|confronto f[íi]sico|soco(?!rr)|empurr'],
  ['furto', 'furt|roub|subtra'],
  ['perda', 'perdeu|extravi|n[ãa]o encontr|sumiu'],
  ['substancias', 'droga|entorpec|maconha|coca[íi]na|subst[âa]nc|tr[áa]fico'],
  ['avaria', 'quebr|avaria|danific|vaso sanit'],
  ['assedio', 'ass[ée]di|import[úu]n'],
  ['medico', 'passando mal|desmai|ambul[âa]ncia|brigadista|enfermaria|m[ée]dic'],
  ['elogio', 'elogi|agradec|amparad'],
  ['desinteligencia', 'desentend|discuss|reclam|desinteli'],
]
/**
 * Only the start of a word is anchored, so 'agress' matches "agressão". The group makes \b apply
 * to each alternative, and without the g flag test() keeps no position between calls.
 */
const PADROES = COMECOS.map(([id, comecos]) => [id, new RegExp(`\\b(?:${comecos})`)] as const)

/** Só sugere: quem classifica é a pessoa. */
export function sugerirTipoDeOcorrencia(texto: string): IdDoTipo | null {
  const minusculo = texto.toLowerCase()
  return PADROES.find(([, padrao]) => padrao.test(minusculo))?.[0] ?? null
}
