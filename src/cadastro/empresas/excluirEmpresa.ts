import { appDaNuvem, funcaoChamavel, funcoesNaRegiao } from '../../../nuvem/cliente/funcoes'
import { deleteItem } from '../../data/gravacao/itens'

type Funcao = typeof import('../../../nuvem/funcoes/cadastro/registrosDaEmpresa').default

/** "colaborador (12), posto (3)"; vazio quando a empresa nunca foi usada. */
export async function registrosDaEmpresa(empresaId: string): Promise<string> {
  const chamar = funcaoChamavel<Funcao>(funcoesNaRegiao(appDaNuvem, 'us-central1'), 'registrosDaEmpresa')
  return (await chamar({ empresaId })).data.resumo
}

export const excluirEmpresa = (empresaId: string): Promise<void> => deleteItem('empresas', empresaId)
