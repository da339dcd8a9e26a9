/*
 * Gathers from the database all that is needed to build one company's book for a month. Titles
 * come for every company, because those without one must still be counted; the selection happens
 * later, in the book itself. The reader is a parameter, so the same code works inside a
 * transaction or directly on the database.
 */
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import type { Leitor } from '@/data/contador/servidor/publicados'
import type { ContratoDaEmpresa } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { juntarTitulos } from '@/financeiro/periodo/buscasDoPeriodo'
import { lerTitulosDoPeriodo } from '@/financeiro/periodo/servidor/lerTitulosDoPeriodo'
import { FATURAS_DOS_EVENTOS, type FaturaGuardada, tituloDaColecao } from '@/financeiro/periodo/tituloDaColecao'
import { type CategoriaFinanceira, planoDeContasEfetivo } from '@/financeiro/plano/planoDeContas'
import type { Categorias } from '../fatosContabeis'
import type { LivroDoMes } from '../livroDoMes'

/**
 * Joins the organization's own categories to the effective plan, which also covers a missing
 * configuration.
 */
export async function lerCategorias(leitor: Leitor, orgId: string): Promise<Categorias> {
  const dp = await leitor.ler<{ categoriasFinanceiras?: CategoriaFinanceira[] }>(`orgs/${orgId}/config/dp`)
  return mapaPorId(planoDeContasEfetivo(dp?.categoriasFinanceiras))
}

export async function lerLivroDoMes(leitor: Leitor, orgId: string, empresaId: string, mes: Mes): Promise<LivroDoMes> {
  // Loads a whole collection, indexed by id.
  const todos = async <T>(colecao: string) => mapaPorId(await leitor.buscar<T>(`orgs/${orgId}/${colecao}`))
  const [{ faturas, despesas }, dosEventos, queVencem, contratos, clientes, casas, centros, categorias] =
    await Promise.all([
      lerTitulosDoPeriodo(leitor, orgId, { de: mes, ate: mes }),
      leitor.buscar<FaturaGuardada>(`orgs/${orgId}/${FATURAS_DOS_EVENTOS}`, { filtros: [['competencia', '==', mes]] }),
      // É pelo vencimento que se acha a conta sem competência.
      leitor.buscar<Despesa>(`orgs/${orgId}/despesas`, {
        filtros: [
          ['dataVencimento', '>=', `${mes}-01`],
          ['dataVencimento', '<=', ultimoDiaDoMes(mes)],
        ],
      }),
      todos<ContratoDaEmpresa>('contratos'),
      todos<{ nome?: string }>('clientes'),
      todos<{ nome?: string }>('eventos_clientes'),
      todos<{ codigo?: string | null }>('centros_custo'),
      lerCategorias(leitor, orgId),
    ])
  // An expense may come from both the period and the due date searches, so the lists are merged
  // instead of concatenated. In the customer map the later entries win: if an id exists in both
  // collections, the one from `clientes` stays.
  return {
    empresaId,
    competencia: mes,
    faturas: [...faturas, ...dosEventos.map(fatura => tituloDaColecao<Fatura>(FATURAS_DOS_EVENTOS, fatura))],
    despesas: juntarTitulos([despesas, queVencem]),
    contratos,
    clientes: new Map([...casas, ...clientes]),
    centros,
    categorias,
  }
}
