import { appDaNuvem, funcaoChamavel, funcoesNaRegiao } from '../../../nuvem/cliente/funcoes'
import { orgIdAtual } from '../../shell/ambiente'
import type { RespostaDosPrazos } from './tiposDePrazo'

type Funcao = typeof import('../../../nuvem/funcoes/cadastro/prazosDoDp').default

/** Os prazos do departamento pessoal, apurados agora pelo servidor. */
export async function prazosDoDp(): Promise<RespostaDosPrazos> {
  const chamar = funcaoChamavel<Funcao>(funcoesNaRegiao(appDaNuvem, 'us-central1'), 'prazosDoDp')
  return (await chamar({ orgId: orgIdAtual })).data
}
