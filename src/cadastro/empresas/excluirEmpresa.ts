import { noServidor } from '@nuvem/cliente/funcoes'

/** "colaborador (12), posto (3)"; vazio quando a empresa nunca foi usada. */
export async function registrosDaEmpresa(empresaId: string): Promise<string> {
  const chamar = noServidor<typeof import('../servidor/registrosDaEmpresa.funcao')>('registrosDaEmpresa')
  return (await chamar({ empresaId })).resumo
}

export const excluirEmpresa = (empresaId: string): Promise<void> =>
  noServidor<typeof import('../servidor/excluirEmpresa.funcao')>('excluirEmpresa')({ empresaId })
