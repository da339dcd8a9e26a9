import { empresaDoPostoPorId, type PostoDaEmpresa } from '@/data/empresa/escopo'
import type { ContratoDaEmpresa } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { ContaFixa } from './tipos'

export type EmpresaDaContaFixa = (conta: Pick<ContaFixa, 'empresaId' | 'postoId'>) => string | null

/** A que deve a conta quando ela se lançar: a que o modelo diz ou, sem ela, a do posto. */
export function leitorDaEmpresaDaContaFixa(
  postos: readonly PostoDaEmpresa[],
  contratos: readonly ContratoDaEmpresa[],
): EmpresaDaContaFixa {
  const [postosPorId, contratosPorId] = [mapaPorId(postos), mapaPorId(contratos)]
  return ({ empresaId, postoId }) => empresaId || empresaDoPostoPorId(postoId, postosPorId, contratosPorId)
}
