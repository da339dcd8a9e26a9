import { classeDoErro } from '@/sessao/erros/classes'

/** O que o servidor escreveu para quem lê; uma falha da rede só tem a frase do que se fazia. */
export const fraseDoServidor = (erro: unknown, senao: string): string =>
  ['failed-precondition', 'permission-denied'].includes(classeDoErro(erro)) ? (erro as Error).message : senao
