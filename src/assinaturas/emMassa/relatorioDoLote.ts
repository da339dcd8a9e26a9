/*
 * Saves the results of a batch as a CSV named after the document's title.
 */
import { exportarCsv } from '@/data/csv/csv'
import { preencherCamposDoTexto } from '../campos/camposDoTexto'
import type { ResultadoDoLote } from './enviarLote'

const MAXIMO_DO_TITULO = 40

export const nomeDoRelatorio = (titulo: string): string => {
  // With no values, {{nome}} stays in the text and loses its braces. The trim comes after the cut,
  // which may leave a space at the end.
  const limpo = preencherCamposDoTexto(titulo, {})
    .texto.replace(/[^\w\-À-ú ]/g, '')
    .slice(0, MAXIMO_DO_TITULO)
    .trim()
  return `envio-em-massa-${limpo || 'relatorio'}.csv`
}

export const baixarRelatorioDoLote = (titulo: string, resultados: readonly ResultadoDoLote[]): boolean =>
  exportarCsv(
    resultados.map(({ nome, ok, detalhe }) => ({ nome, situacao: ok ? 'Enviado' : 'Com problema', detalhe })),
    nomeDoRelatorio(titulo),
  )
