import { comoMapa } from '@nuvem/comum/valores'

export interface Falha {
  codigo: string
  frase: string
  detalhes: Readonly<Record<string, unknown>>
}

/** O que há em qualquer coisa que se apanhe num `catch`; o que ela não diz vem vazio. */
export function lerFalha(erro: unknown): Falha {
  const { code, message, details } = Object(erro)
  return {
    // Os erros do navegador trazem em `code` um número antigo, que não diz nada.
    codigo: typeof code === 'string' ? code.replace(/^functions\//, '') : '',
    frase: typeof message === 'string' ? message.trim() : '',
    detalhes: comoMapa(details),
  }
}
