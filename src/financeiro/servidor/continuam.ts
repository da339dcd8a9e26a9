/*
 * Counts the monthly fixed bills a company still has ahead of it, for whoever asks what goes on in
 * that company. The company comes from a derived rule rather than from a field of the bill, which
 * is why postos, contracts, clients and companies are read along with the bills.
 */
import type { ContinuamNaEmpresa } from '@/cadastro/servidor/oQueContinua'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import type { PostoDaEmpresa } from '@/data/empresa/escopo'
import type { ContratoDaEmpresa } from '@/data/empresa/faturas'
import { leitorDaEmpresaQueDeve } from '../recorrentes/empresaQueDeve'
import { proximaCompetenciaDaContaFixa } from '../recorrentes/mesesDaContaFixa'
import type { ContaFixa } from '../recorrentes/tipos'

export const continuam: ContinuamNaEmpresa = async ({ ator, banco }, empresaId) => {
  const raiz = `orgs/${ator.orgId}`
  const [contas, postos, contratos, clientes, empresas] = await Promise.all([
    banco.buscar<ContaFixa>(`${raiz}/contas_fixas`),
    banco.buscar<PostoDaEmpresa>(`${raiz}/postos`),
    banco.buscar<ContratoDaEmpresa>(`${raiz}/contratos`),
    banco.buscar<Cliente>(`${raiz}/clientes`),
    banco.buscar<Empresa>(`${raiz}/empresas`),
  ])
  const empresaDe = leitorDaEmpresaQueDeve({ postos, contratos, clientes, empresas })
  // As de cada mês; o seguro que se paga uma vez por ano não é uma delas.
  const doMes = contas.filter(conta => empresaDe(conta) === empresaId && (conta.periodicidadeMeses ?? 1) <= 1)
  // The empty list means no month is taken as already launched, so a bill counts whenever it still
  // has some next month from today.
  return { contasFixas: doMes.filter(conta => proximaCompetenciaDaContaFixa(conta, [], hoje())).length }
}
