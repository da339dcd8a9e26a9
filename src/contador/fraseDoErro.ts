import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'

/** As recusas da Central já chegam escritas para quem as lê; o resto se diz como no sistema todo. */
export const fraseDoErro = (erro: unknown, oQueSeFazia: string): string =>
  (classeDoErro(erro) === 'failed-precondition' && (erro as Error).message) || mensagemDeErro(erro, oQueSeFazia)
