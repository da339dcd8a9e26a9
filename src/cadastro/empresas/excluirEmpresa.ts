import { noServidor } from '@nuvem/cliente/funcoes'

/** Saber se alguém foi usado lê todas as coleções: anos de batidas levam minutos. */
export const PROCURAR_EM_TUDO = { prazoMs: 10 * 60_000 }

const perguntar = noServidor<typeof import('../servidor/registrosDaEmpresa.funcao')>(
  'registrosDaEmpresa',
  PROCURAR_EM_TUDO,
)

/** `resumo` diz "colaborador (12), posto (3)", e fica vazio quando a empresa nunca foi usada. */
export const registrosDaEmpresa = (empresaId: string) => perguntar({ empresaId })

/** A frase do que se faz em nome dela ainda que se desative; vazia, se nada. */
export const oQueContinuaNaEmpresa = async (empresaId: string): Promise<string> =>
  (await perguntar({ empresaId, soOQueContinua: true })).continua

export const excluirEmpresa = (empresaId: string): Promise<void> =>
  noServidor<typeof import('../servidor/excluirEmpresa.funcao')>('excluirEmpresa', PROCURAR_EM_TUDO)({ empresaId })
