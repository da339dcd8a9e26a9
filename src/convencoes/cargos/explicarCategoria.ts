/*
 * Finds which union category a cargo has and says why, in words a screen can show. The company's
 * own category wins over the function's, and the function's wins over what
 * categoriaSindicalDoCargo finds. When the function's category hides a different answer already
 * given, both are kept as a divergence. The same explanation is then run over the list of distinct
 * function names to collect those divergences.
 */
import { acharCargo, procurarCargo } from '@/cadastro/cargos'
import { categoriaSindicalDoCargo } from '@/cadastro/cargos/categoriaDoCargo'
import {
  type ChaveDaCategoria,
  categoriaDaFuncaoNaEmpresa,
  chaveDaCategoria,
  NOMES_DAS_CATEGORIAS,
} from '@/cadastro/cargos/categorias'
import type { AjustesDasCategorias } from '@/cadastro/cargos/categoriasDosCargos'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { compararTexto } from '@/data/texto/basico'

export const ORIGENS_DA_CATEGORIA = {
  empresa: 'por empresa',
  funcao: 'pela função',
  resposta: 'resposta da empresa',
  enquadramento: 'pelo enquadramento',
  palpite: 'sugestão pelo nome',
  nenhuma: 'sem categoria',
} as const

export interface CategoriaExplicada {
  nome: string | null
  chave: ChaveDaCategoria | null
  origem: keyof typeof ORIGENS_DA_CATEGORIA
  porque: string
  /** A função diz uma categoria, e a resposta que decide o vale, outra. */
  divergencia: { funcao: string; resposta: string } | null
}

export function explicarCategoriaDoCargo(
  config: AjustesDasCategorias,
  cargo: string,
  empresaId?: string | null,
  empresaNome?: string | null,
): CategoriaExplicada {
  const funcao = acharCargo(config.cargos, cargo)
  const propria = funcao?.categoriaSindical?.trim()
  const naEmpresa = categoriaDaFuncaoNaEmpresa(funcao, empresaId)
  // The company's category ends the search, so no divergence is reported here even if the function
  // and the answer disagree.
  if (naEmpresa) {
    const nasOutras = propria ? ` (nas outras empresas, ${propria})` : ''
    const porque = `na empresa ${empresaNome || empresaId}, a função "${funcao?.nome}" é da categoria ${naEmpresa}${nasOutras} — vale para o sindicato com a categoria por empresa ligada; o vale de hoje segue a categoria da função`
    return { nome: naEmpresa, chave: chaveDaCategoria(naEmpresa), origem: 'empresa', porque, divergencia: null }
  }
  const { categoria, origem, porque } = categoriaSindicalDoCargo(cargo, config)
  // Stays empty when no category was found, so the later steps must accept a missing name.
  const noVale = categoria && NOMES_DAS_CATEGORIAS[categoria]
  const respondida = origem === 'cargo-respondido'
  // With no category on the function there is nothing to compare. The origin passes through as it
  // came, except 'cargo-respondido', which becomes 'resposta' to match a key of
  // ORIGENS_DA_CATEGORIA.
  if (!propria)
    return { nome: noVale, chave: categoria, origem: respondida ? 'resposta' : origem, porque, divergencia: null }
  // Only an answer can diverge, not a guess or an enquadramento. Names are compared by key, so two
  // spellings with the same key count as equal.
  const diverge = respondida && noVale && chaveDoNome(noVale) !== chaveDoNome(propria)
  return {
    nome: propria,
    chave: chaveDaCategoria(propria),
    origem: 'funcao',
    porque: `a função "${funcao?.nome}" tem a categoria sindical ${propria} (Sindicatos e Convenções → Funções)`,
    divergencia: diverge ? { funcao: propria, resposta: noVale } : null,
  }
}

/** Os cargos da tabela e os que só as fichas citam, cada um uma vez. */
export function nomesDasFuncoes(
  { cargos }: Pick<AjustesDasCategorias, 'cargos'>,
  outros: readonly (string | undefined)[] = [],
): string[] {
  const procurar = procurarCargo(cargos)
  const nomes = new Map<string, string>()
  // Table names come first, so when two names share a key the table's spelling is the one kept.
  for (const dito of new Set([...cargos.map(cargo => cargo.nome), ...outros])) {
    // A name found in the table is swapped for the table's own; one that is not found stays as it
    // was said.
    const nome = procurar(dito)?.nome ?? dito
    const chave = chaveDoNome(nome)
    if (nome && chave && !nomes.has(chave)) nomes.set(chave, nome.trim())
  }
  return [...nomes.values()].sort(compararTexto)
}

export const divergenciasDeCategoria = (config: AjustesDasCategorias, outros: readonly (string | undefined)[] = []) =>
  nomesDasFuncoes(config, outros).flatMap(cargo => {
    // A cargo without divergence yields an empty array, which flatMap drops from the result.
    const { divergencia } = explicarCategoriaDoCargo(config, cargo)
    return divergencia ? { cargo, ...divergencia } : []
  })
