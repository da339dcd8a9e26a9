export type EstadoDaLinha = 'lendo' | 'erro' | 'abrir' | 'falta' | 'atencao' | 'pronto'

/** Como está uma parte da plataforma, numa frase. */
export interface ResumoDaSituacao {
  estado: EstadoDaLinha
  texto: string
}

export interface LinhaDaSituacao extends ResumoDaSituacao {
  /** A seção do console em que se resolve. */
  secao: string
}
