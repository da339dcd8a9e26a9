import type { ContinuamNaEmpresa } from '@/cadastro/servidor/oQueContinua'
import { hoje } from '@/data/calendario/fuso'
import { proximaCompetenciaDaContaFixa } from '../recorrentes/mesesDaContaFixa'
import type { ContaFixa } from '../recorrentes/tipos'

export const continuam: ContinuamNaEmpresa = async ({ ator, banco }, empresaId) => {
  const contas = await banco.buscar<ContaFixa>(`orgs/${ator.orgId}/contas_fixas`, {
    filtros: [['empresaId', '==', empresaId]],
  })
  // As de cada mês; o seguro que se paga uma vez por ano não é uma delas.
  const doMes = contas.filter(({ periodicidadeMeses = 1 }) => periodicidadeMeses <= 1)
  return { contasFixas: doMes.filter(conta => proximaCompetenciaDaContaFixa(conta, [], hoje())).length }
}
