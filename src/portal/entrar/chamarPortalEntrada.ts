/*
 * Holds the browser's side of the entry: the typed call to the server function and the translation
 * of failures into sentences a person can read. Sign-in failures are told apart by their code.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { lerFalha } from '@/sessao/erros/falha'
import { recusaDoPortal } from '../moldura/falhaDoPortal'

/**
 * The import is only a type, erased when compiled, so the server module does not reach the browser
 * through it.
 */
export const chamarPortalEntrada = noServidor<typeof import('./servidor/portalEntrada.funcao')>('portalEntrada')

export const mensagemDaEntrada = (falha: unknown): string => recusaDoPortal(falha, 'entrar no portal')

const RECUSAS_DA_SENHA = new Set([
  'auth/invalid-credential',
  'auth/wrong-password',
  'auth/user-not-found',
  'auth/invalid-email',
])
const FRASES: Readonly<Record<string, string>> = {
  'auth/user-disabled': 'O seu acesso ao portal está desligado. Fale com o RH.',
  'auth/too-many-requests': 'Foram muitas tentativas. Espere alguns minutos e tente de novo.',
  'auth/network-request-failed': 'Sem internet, não deu para entrar. Confira a conexão e tente de novo.',
}

/** Quem não tem portal e quem errou a senha leem a mesma frase: ela não pode contar quem trabalha na empresa. */
export function recusaDaSenha(falha: unknown): string {
  const { codigo } = lerFalha(falha)
  if (RECUSAS_DA_SENHA.has(codigo)) return 'O CPF ou a senha não conferem. Confira os dois e tente de novo.'
  // A code outside both lists, even one added later by the library, gets the general sentence and
  // not undefined.
  return FRASES[codigo] ?? 'Não deu para entrar agora. Tente de novo daqui a pouco.'
}
