import { ErroDaNuvem } from '@nuvem/comum/erros'
import { mensagemDeErro } from '@/sessao/erros/frases'

const COM_FRASE_PROPRIA = ['failed-precondition', 'invalid-argument', 'permission-denied']

/** Uma recusa já vem dizendo o que fazer; a frase geral a esconderia. */
export const mensagemDoNfse = (erro: unknown): string =>
  erro instanceof ErroDaNuvem && COM_FRASE_PROPRIA.includes(erro.code) ? erro.message : mensagemDeErro(erro)
