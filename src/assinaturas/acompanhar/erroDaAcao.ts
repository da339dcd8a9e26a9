import { mensagemDeErro } from '@/sessao/erros/frases'
import { mensagemDoServidorDeAssinaturas } from '../envelope/mensagemDoServidor'

/** As palavras do servidor primeiro. */
export const erroDaAcao = (erro: unknown, oQueSeFazia: string): string =>
  mensagemDoServidorDeAssinaturas(erro, mensagemDeErro(erro, oQueSeFazia))
