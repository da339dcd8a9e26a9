/*
 * Turns the server's answer about a file into the tone, title and detail shown to the visitor, and
 * sets the size above which a file is not hashed.
 */
import type { ArquivoConferido } from '../contratos'

export interface Veredicto {
  tom: 'ok' | 'erro' | 'neutro'
  titulo: string
  detalhe: string
}

/** O lacre e as páginas do relatório pesam pouco ao lado dos dez arquivos que um envio pode ter. */
export const limiteParaConferir = 150 * 1_048_576

/**
 * The Record type demands an entry for each non-null answer, so a new kind of file does not
 * compile until it has its words here.
 */
const VEREDICTOS: Readonly<Record<NonNullable<ArquivoConferido>, Veredicto>> = {
  final: {
    tom: 'ok',
    titulo: 'É o documento final, sem nenhuma mudança',
    detalhe: 'Este arquivo é igual, byte a byte, ao que foi fechado depois da última resposta.',
  },
  digital: {
    tom: 'ok',
    titulo: 'É o documento assinado digitalmente, sem nenhuma mudança',
    detalhe: 'Este arquivo é igual, byte a byte, ao que leva as assinaturas feitas com certificado.',
  },
  original: {
    tom: 'neutro',
    titulo: 'É o arquivo que foi enviado, ainda sem as assinaturas',
    detalhe: 'O conteúdo é o que as pessoas leram. Para provar as respostas, peça o documento final.',
  },
}

/**
 * Null is a final answer here, not a pending one: call this only after the server has replied.
 */
export const veredictoDoArquivo = (arquivo: ArquivoConferido): Veredicto =>
  arquivo
    ? VEREDICTOS[arquivo]
    : {
        tom: 'erro',
        titulo: 'Este arquivo não é o deste documento',
        detalhe:
          'Ele é outro, ou mudou depois de fechado. Salvar de novo, imprimir em PDF ou tirar uma página já o muda: confira o arquivo como chegou.',
      }
