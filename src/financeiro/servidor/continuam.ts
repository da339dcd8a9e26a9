import type { ContinuamNaEmpresa } from '@/cadastro/servidor/oQueContinua'
import { hoje } from '@/data/calendario/fuso'
import { proximaCompetenciaDaContaFixa } from '../recorrentes/mesesDaContaFixa'
import type { ContaFixa } from '../recorrentes/tipos'

export const continuam: ContinuamNaEmpresa = async ({ ator, banco }, empresaId) => {
  const contas = await banco.buscar<ContaFixa>(`orgs/${ator.orgId}/contas_fixas`, {
    filtros: [['empresaId', '==', empresaId]],
  })
  return { contasFixas: contas.filter(conta => proximaCompetenciaDaContaFixa(conta, [], hoje())).length }
}
