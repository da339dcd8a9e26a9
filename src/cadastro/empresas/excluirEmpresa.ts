import { noServidor } from '@nuvem/cliente/funcoes'

/** Saber se alguém foi usado lê todas as coleções: anos de batidas levam minutos. */
export const PROCURAR_EM_TUDO = { prazoMs: 10 * 60_000 }

/** "colaborador (12), posto (3)"; vazio quando a empresa nunca foi usada. */
export async function registrosDaEmpresa(empresaId: string): Promise<string> {
  const chamar = noServidor<typeof import('../servidor/registrosDaEmpresa.funcao')>(
    'registrosDaEmpresa',
    PROCURAR_EM_TUDO,
  )
  return (await chamar({ empresaId })).resumo
}

export const excluirEmpresa = (empresaId: string): Promise<void> =>
  noServidor<typeof import('../servidor/excluirEmpresa.funcao')>('excluirEmpresa', PROCURAR_EM_TUDO)({ empresaId })
