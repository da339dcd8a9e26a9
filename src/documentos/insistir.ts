import { classeDoErro } from '@/sessao/erros/classes'

/** O servidor pode ter feito o que se pediu. */
export const semResposta = (erro: unknown): boolean =>
  ['unavailable', 'deadline-exceeded', ''].includes(classeDoErro(erro))

/** Se a resposta se perde, o mesmo pedido, com a mesma chave, traz de volta o que já foi feito. */
export const insistir = <R>(pedir: () => Promise<R>): Promise<R> =>
  pedir().catch(erro => {
    if (semResposta(erro)) return pedir()
    throw erro
  })
