import type { OutroRegistro } from '@nuvem/comum/acesso'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { ComCnpj } from '@/cadastro/empresas/mesmoEmpregador'
import type { Cliente } from '@/cadastro/tipos'
import type { PostoDaEmpresa } from '@/data/empresa/escopo'
import type { ContratoDaEmpresa } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { competenciaDaDespesa, type LancamentoDaDespesa } from '@/data/lancamentos/despesa'
import { empresaDoGastoNoPosto } from '../empresaDoGasto'

type Conta = Pick<LancamentoDaDespesa, 'empresaId' | 'postoId' | 'rateio' | 'dataCompetencia' | 'dataVencimento'>

export type EmpresaQueDeve = (conta: Conta) => string | null

export interface CadastrosDaEmpresaQueDeve {
  postos: readonly PostoDaEmpresa[]
  contratos: readonly ContratoDaEmpresa[]
  clientes: readonly Pick<Cliente, 'id' | 'cnpj'>[]
  empresas: readonly ComCnpj[]
}

/**
 * A que vai dever a conta que se lança, agora ou pelo modelo dela: a que ela diz ou, sem ela, a do posto no dia em que se gastou. A
 * que se divide por postos de duas empresas não é só de uma delas.
 */
export function leitorDaEmpresaQueDeve(cadastros: CadastrosDaEmpresaQueDeve): EmpresaQueDeve {
  const { postos, contratos, clientes, empresas } = cadastros
  const porId: Readonly<Record<string, ReadonlyMap<string, object>>> = {
    postos: mapaPorId(postos),
    contratos: mapaPorId(contratos),
    clientes: mapaPorId(clientes),
  }
  const outro: OutroRegistro = (colecao, id) => (porId[colecao]?.get(String(id)) as DadosCrus | undefined) ?? null
  return conta => {
    if (conta.empresaId) return conta.empresaId
    const dia = competenciaDaDespesa(conta) ?? ''
    const dosPostos = [conta.postoId, ...(conta.rateio ?? []).map(({ postoId }) => postoId)].flatMap(
      id => empresaDoGastoNoPosto({ outro, empresas: () => empresas }, id, dia) || [],
    )
    const [sua, outra] = new Set(dosPostos)
    return outra ? null : (sua ?? null)
  }
}
