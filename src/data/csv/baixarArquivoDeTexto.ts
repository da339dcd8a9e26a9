/*
 * Hands text to the download, declaring its charset as UTF-8.
 */
import { baixar } from '../pdf/entrega'

export const baixarArquivoDeTexto = (conteudo: string, nome: string, tipo = 'text/plain'): void =>
  baixar(conteudo, nome, `${tipo};charset=utf-8;`)
