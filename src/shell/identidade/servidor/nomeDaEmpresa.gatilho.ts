/*
 * Runs guardarNomeDaEmpresa only when a company's nome or ativo changes, so edits to other fields
 * start no transaction.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type EmpresaComNome, guardarNomeDaEmpresa } from './nomeDaEmpresa'

export default gatilho<EmpresaComNome>({
  colecao: 'empresas',
  quando: ({ antes, depois }) => antes?.nome !== depois?.nome || antes?.ativo !== depois?.ativo,
  executar: ({ ambiente }, { banco }) => guardarNomeDaEmpresa(banco, ambiente),
})
