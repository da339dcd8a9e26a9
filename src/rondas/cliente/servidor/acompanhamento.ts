import type { DestinoDoLink } from '@nuvem/servidor/links'

/** O que a missão não pode mostrar a ninguém: os endereços são do cliente, e a contra-senha é só dele e da empresa. */
export interface AcompanhamentoDaEscolta {
  /** Vazia, valem os e-mails de relatório do cadastro do cliente. */
  emails: string[]
  /** O resumo que `guardarSenha` fez. */
  contraSenha?: string
  errosDaContraSenha?: number
  /** Em milissegundos. */
  contraSenhaEsperaAte?: number
}

/** Nenhuma regra de acesso a abre. */
export const caminhoDoAcompanhamento = (ambiente: string, escoltaId: string) =>
  `orgs/${ambiente}/escoltas_acompanhamento/${escoltaId}` as const

export const DIAS_DO_LINK = 90

export const FINALIDADE_DA_ESCOLTA = 'escolta'

export const destinoDaEscolta = (ambiente: string, escoltaId: string): DestinoDoLink => ({
  ambiente,
  finalidade: FINALIDADE_DA_ESCOLTA,
  alvo: escoltaId,
})

export const enderecoDaEscolta = (sistema: string, token: string): string => `${sistema}/escolta/${token}`
