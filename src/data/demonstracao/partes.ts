import type { DadosCrus } from '@nuvem/comum/valores'
import type { Dia } from '../calendario/dias'

/** O PDF de que o registro fala; quem semeia o guarda e completa o registro com o endereço dele. */
export interface PapelDeExemplo {
  /** Dentro do ambiente. */
  caminho: string
  linhas: readonly string[]
  /** O registro só guarda o endereço, neste campo. */
  campo?: string
  /** Não é um PDF: guardam-se as linhas como estão, e o registro ganha `arquivoPath`. */
  soTexto?: true
}

export interface FotoDeExemplo {
  /** Inteiro, como os registros o citam: começa por "orgs/" e o ambiente. */
  caminho: string
  bytes: Uint8Array
  /** O campo que ganha o endereço da foto, que um `<img>` abre; sem ele, o registro já a cita pelo caminho. */
  campo?: string
}

export interface DocumentoDeExemplo {
  colecao: string
  id: string
  dados: DadosCrus
  arquivo?: PapelDeExemplo | FotoDeExemplo | readonly FotoDeExemplo[]
}

/** O que as partes anteriores já escreveram, por coleção. */
export type Acervo = <T extends { id: string }>(colecao: string) => T[]

/** A contribuição de uma sala: um gerador puro, num `demonstracao.ts`, exportado como `parte`. */
export interface ParteDaDemonstracao {
  /** As partes cujos documentos esta lê ou completa, pela pasta: "cadastro", "escalas/agenda". */
  depoisDe?: readonly string[]
  gerar: (hoje: Dia, acervo: Acervo, ambiente: string) => DocumentoDeExemplo[]
}

export const documento = <T extends { id: string }>(colecao: string, { id, ...dados }: T): DocumentoDeExemplo => ({
  colecao,
  id,
  dados,
})
