import type { PostoDaEmpresa } from '@/data/empresa/escopo'
import type { ContratoDaEmpresa } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { competenciaDaDespesa, type LancamentoDaDespesa } from '@/data/lancamentos/despesa'
import { naData } from '@/data/passado/passado'

type Conta = Pick<LancamentoDaDespesa, 'empresaId' | 'postoId' | 'rateio' | 'dataCompetencia' | 'dataVencimento'>

export type EmpresaQueDeve = (conta: Conta) => string | null

/**
 * A que vai dever a conta que se lança, agora ou pelo modelo dela: a que ela diz ou, sem ela, a do posto no dia em que se gastou. A
 * que se divide por postos de duas empresas não é só de uma delas.
 */
export function leitorDaEmpresaQueDeve(
  postos: readonly PostoDaEmpresa[],
  contratos: readonly ContratoDaEmpresa[],
): EmpresaQueDeve {
  const [postosPorId, contratosPorId] = [mapaPorId(postos), mapaPorId(contratos)]
  return conta => {
    if (conta.empresaId) return conta.empresaId
    const dia = competenciaDaDespesa(conta) ?? ''
    const empresas = [conta.postoId, ...(conta.rateio ?? []).map(({ postoId }) => postoId)].flatMap(id => {
      const posto = postosPorId.get(id ?? '')
      const contrato = contratosPorId.get((posto && naData(posto, dia).contratoId) ?? '')
      return (contrato && naData(contrato, dia).empresaId) || []
    })
    const [sua, outra] = new Set(empresas)
    return outra ? null : (sua ?? null)
  }
}
