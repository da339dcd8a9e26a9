import { classeDoErro } from '@/sessao/erros/classes'
import { motivoDoErro } from '@/sessao/erros/frases'

/** "Não foi possível gravar: sem permissão." `semDireito` diz a quem cabe o que o servidor recusou. */
export const fraseDaFalha =
  (comeco: string, semDireito = 'sem permissão') =>
  (erro: unknown): string =>
    `${comeco}: ${classeDoErro(erro) === 'permission-denied' ? semDireito : motivoDoErro(erro)}.`
