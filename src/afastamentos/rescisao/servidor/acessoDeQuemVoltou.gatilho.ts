import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { devolverAcesso } from './devolverAcesso'

/** Readmitida, ou com a saída desfeita, a pessoa volta a entrar. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!depois && estaAtivaEm(depois) && !(antes && estaAtivaEm(antes)),
  executar: ({ ambiente, id }, { banco }) => devolverAcesso(banco, ambiente, id),
})
