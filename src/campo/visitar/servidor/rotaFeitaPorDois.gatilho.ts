import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ExecucaoVisita } from '../tipos'
import { acabou, fecharSeAcabou } from './fecharSeAcabou'

/**
 * Quem anda com dois telefones pode deixar o último posto com um que ainda não sabe de tudo o que fez no outro: nenhum a fecha, e
 * ela ficaria em andamento noite adentro.
 */
export default gatilho<ExecucaoVisita>({
  colecao: 'visitas_execucoes',
  quando: ({ depois }) => !!depois && acabou(depois),
  executar: ({ ambiente, id }, { banco }) => fecharSeAcabou(banco, `orgs/${ambiente}`, id),
})
