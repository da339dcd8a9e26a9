import { recortarPorEmpresa } from '@/data/empresa/escopo'
import type { Medicao } from '../medir/tipos'
import type { Contrato, Fatura } from '../tipos'

interface ListasDaCentral {
  contratos: readonly Contrato[]
  medicoes: readonly Medicao[]
  faturas: readonly Fatura[]
}

/** O que não diz de que empresa é aparece em todas. */
export function recortarCentralPorEmpresa({
  empresaId,
  ...listas
}: ListasDaCentral & { empresaId: string | null | undefined }): ListasDaCentral {
  if (!empresaId) return listas
  const contratos = listas.contratos.filter(contrato => !contrato.empresaId || contrato.empresaId === empresaId)
  const ids = new Set(contratos.map(({ id }) => id))
  return {
    contratos,
    medicoes: listas.medicoes.filter(({ contratoId }) => ids.has(contratoId)),
    faturas: recortarPorEmpresa({ empresaId, faturas: listas.faturas, despesas: [], contratos: listas.contratos })
      .faturas,
  }
}
