import type { Mes } from '@/data/calendario/dias'
import { passaNaEmpresa, recortarPorEmpresa } from '@/data/empresa/escopo'
import { contratoNoMes } from '../contratos/contratoNoMes'
import type { Contrato, Fatura } from '../tipos'

interface ListasDaCentral {
  contratos: readonly Contrato[]
  faturas: readonly Fatura[]
}

/** O que não diz de que empresa é aparece em todas; o contrato, na que tinha no mês. */
export function recortarCentralPorEmpresa({
  empresaId,
  competencia,
  ...listas
}: ListasDaCentral & { empresaId: string | null | undefined; competencia?: Mes }): ListasDaCentral {
  if (!empresaId) return listas
  return {
    contratos: listas.contratos.filter(contrato =>
      passaNaEmpresa(contratoNoMes(contrato, competencia).empresaId, empresaId),
    ),
    faturas: recortarPorEmpresa({ empresaId, ...listas, despesas: [] }).faturas,
  }
}
