import { passaNaEmpresa, recortarPorEmpresa } from '@/data/empresa/escopo'
import type { Contrato, Fatura } from '../tipos'

interface ListasDaCentral {
  contratos: readonly Contrato[]
  faturas: readonly Fatura[]
}

/** O que não diz de que empresa é aparece em todas. */
export function recortarCentralPorEmpresa({
  empresaId,
  ...listas
}: ListasDaCentral & { empresaId: string | null | undefined }): ListasDaCentral {
  if (!empresaId) return listas
  return {
    contratos: listas.contratos.filter(contrato => passaNaEmpresa(contrato.empresaId, empresaId)),
    faturas: recortarPorEmpresa({ empresaId, ...listas, despesas: [] }).faturas,
  }
}
