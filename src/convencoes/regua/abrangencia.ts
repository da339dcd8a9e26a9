/*
 * Decides whether an agreement restricted to certain functions or posts reaches a person, and
 * explains in Portuguese why when it doesn't. The lists are cleaned first, then each one is
 * checked on its own; a check returns null when it has no objection. The agreement reaches the
 * person only if both checks pass.
 */
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import type { Abrangencia } from '../instrumentos'

type Listas = Partial<Abrangencia> | null | undefined

/**
 * Trimming comes before the Set, so "a " and "a" count as one entry.
 */
const arrumar = (itens: readonly string[] = []) => [...new Set(itens.map(item => item.trim()).filter(Boolean))]

/** Sem brancos nem repetidos; nula quando não restringe ninguém. */
export function normalizarAbrangencia(abrangencia: Listas): Abrangencia | null {
  const funcoes = arrumar(abrangencia?.funcoes)
  const postoIds = arrumar(abrangencia?.postoIds)
  return funcoes.length || postoIds.length ? { funcoes, postoIds } : null
}

interface PessoaNoAlcance {
  cargo?: string | null
  /** Os outros nomes do mesmo cargo: o acordo pode citar um que ele já não tem. */
  nomesDoCargo?: readonly string[]
  postoId?: string | null
  postoNome?: string | null
}

const soPara = (um: string, varios: string, nomes: readonly string[]) =>
  `vale só para ${nomes.length === 1 ? um : varios} ${nomes.join(', ')}`

function foraDasFuncoes(funcoes: readonly string[], { cargo, nomesDoCargo = [] }: PessoaNoAlcance): string | null {
  const chave = chaveDoNome(cargo)
  const chaves = [chave, ...nomesDoCargo.map(chaveDoNome)]
  // An empty list restricts nobody. Otherwise one match is enough, on the current name or on
  // another name of the job, with both sides compared through chaveDoNome.
  if (!funcoes.length || funcoes.some(funcao => chaves.includes(chaveDoNome(funcao)))) return null
  const dela = chave
    ? `a função desta pessoa ("${cargo?.trim()}") não está nele`
    : 'esta pessoa está sem função na ficha'
  return `${soPara('a função', 'as funções', funcoes)}; ${dela}`
}

function foraDosPostos(ids: readonly string[], pessoa: PessoaNoAlcance, nomeDoPosto: (id: string) => string) {
  // A person without a post becomes '', which can't match because blank ids were already removed;
  // when posts are listed, that person is outside.
  const postoId = pessoa.postoId?.trim() ?? ''
  if (!ids.length || ids.includes(postoId)) return null
  const dela = postoId
    ? `o posto desta pessoa ${pessoa.postoNome ? `("${pessoa.postoNome}") ` : ''}não está nele`
    : 'esta pessoa está sem lotação nesta data'
  return `${soPara('o posto', 'os postos', ids.map(nomeDoPosto))}; ${dela}`
}

export function alcanceDoAcordo(
  abrangencia: Listas,
  pessoa: PessoaNoAlcance,
  nomeDoAcordo: string,
  nomeDoPosto: (id: string) => string,
): { alcanca: true; motivo: null } | { alcanca: false; motivo: string } {
  const listas = normalizarAbrangencia(abrangencia)
  const partes = listas
    ? [foraDasFuncoes(listas.funcoes, pessoa), foraDosPostos(listas.postoIds, pessoa, nomeDoPosto)].filter(Boolean)
    : []
  // When both lists exclude the person, both reasons appear in the same sentence, joined by "; e".
  return partes.length
    ? { alcanca: false, motivo: `o acordo ${nomeDoAcordo} ${partes.join('; e ')}` }
    : { alcanca: true, motivo: null }
}
