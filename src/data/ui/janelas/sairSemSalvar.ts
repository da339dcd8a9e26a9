/*
 * Asks whether to leave without saving; true means the person accepted.
 */
import { SAIR_SEM_SALVAR } from './Confirmacao'
import { pedirConfirmacao } from './perguntas'

export const confirmarSaidaSemSalvar = (): Promise<boolean> => pedirConfirmacao(SAIR_SEM_SALVAR)
