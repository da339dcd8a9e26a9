import { baixar } from '../pdf/entrega'

/** Salva o texto como um arquivo do navegador. */
export const baixarArquivoDeTexto = (conteudo: string, nome: string, tipo = 'text/plain'): void =>
  baixar(conteudo, nome, `${tipo};charset=utf-8;`)
