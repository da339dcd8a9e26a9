/*
 * Works out what changes when the list of companies with a different category is edited for one
 * function, and counts such companies. `definirCategoriaPorEmpresa` writes nothing: it returns
 * either an error to display or a patch with the differences.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { acharCargo } from '@/cadastro/cargos'
import { categoriaDaFuncaoNaEmpresa } from '@/cadastro/cargos/categorias'
import type { AjustesDasCategorias } from '@/cadastro/cargos/categoriasDosCargos'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import type { Cargo } from '@/cadastro/tipos'

export interface LinhaPorEmpresa {
  empresaId: string
  categoria: string
}

interface CategoriasPorEmpresa {
  patch: { cargos?: Cargo[] }
  /**
   * A null `de` means the company had no category of its own; a null `para` means it loses the one
   * it had.
   */
  mudancas: { empresaId: string; de: string | null; para: string | null }[]
  /** As empresas cuja linha só repetia a categoria da função. */
  iguaisAFuncao: string[]
}

export function definirCategoriaPorEmpresa(
  { cargos }: Pick<AjustesDasCategorias, 'cargos'>,
  cargo: string,
  linhas: readonly LinhaPorEmpresa[],
): CategoriasPorEmpresa | { erro: string } {
  const funcao = acharCargo(cargos, cargo)
  if (!funcao) return { erro: `"${cargo}" não está cadastrado em Cargos: cadastre a função primeiro.` }
  if (linhas.some(({ empresaId }) => !empresaId))
    return { erro: 'Escolha a empresa em todas as linhas (ou remova a linha vazia).' }
  if (new Set(linhas.map(({ empresaId }) => empresaId)).size < linhas.length)
    return { erro: 'A mesma empresa aparece em duas linhas: deixe uma só.' }

  const novas: Record<string, string> = {}
  const iguaisAFuncao: string[] = []
  for (const { empresaId, categoria } of linhas) {
    const nome = categoria.trim().replace(/\s+/g, ' ')
    if (!nome) continue
    // Compared by normalised name, so a line differing only in case or accents counts as a
    // repetition and is not stored.
    if (chaveDoNome(nome) === chaveDoNome(funcao.categoriaSindical)) iguaisAFuncao.push(empresaId)
    else novas[empresaId] = nome
  }
  // Joins the old and new companies so that removed lines show up as well; sorting makes the order
  // independent of the form.
  const mudancas = Object.keys({ ...funcao.categoriaPorEmpresa, ...novas })
    .sort()
    .map(empresaId => ({
      empresaId,
      de: categoriaDaFuncaoNaEmpresa(funcao, empresaId),
      para: novas[empresaId] ?? null,
    }))
    .filter(({ de, para }) => de !== para)
  // With no lines left the field is dropped entirely instead of staying as an empty map.
  const comAsNovas = ({ categoriaPorEmpresa: _, ...resto }: Cargo): Cargo =>
    Object.keys(novas).length ? { ...resto, categoriaPorEmpresa: novas } : resto
  // The patch carries the whole list of functions, with only the matching one rebuilt.
  const patch = mudancas.length
    ? { cargos: cargos.map(um => (chaveDoNome(um.nome) === chaveDoNome(funcao.nome) ? comAsNovas(um) : um)) }
    : {}
  return { patch, mudancas, iguaisAFuncao }
}

export function empresasComOutraCategoria(cargo: Cargo | undefined): number {
  if (!ehMapa(cargo?.categoriaPorEmpresa)) return 0
  const chaves = Object.values(cargo.categoriaPorEmpresa).map(chaveDoNome)
  // Blank categories and those equal to the function's own are left out of the count.
  return chaves.filter(chave => chave && chave !== chaveDoNome(cargo.categoriaSindical)).length
}
