import { noServidor } from '@nuvem/cliente/funcoes'
import { deleteItem } from '@/data/gravacao/itens'

/** "colaborador (12), posto (3)"; vazio quando a empresa nunca foi usada. */
export async function registrosDaEmpresa(empresaId: string): Promise<string> {
  const chamar = noServidor<typeof import('../servidor/registrosDaEmpresa.funcao')>('registrosDaEmpresa')
  return (await chamar({ empresaId })).resumo
}

export const excluirEmpresa = (empresaId: string): Promise<void> => deleteItem('empresas', empresaId)
