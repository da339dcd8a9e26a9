/*
 * Passes the HTML through semImpressaoAutomatica, then makes its PDF, loading that module only
 * when called.
 */
import { semImpressaoAutomatica } from '../papel/html'

export async function pdfParaEnvio(html: string): Promise<Blob> {
  const { pdfDoDocumento } = await import('./pdfDoDocumento')
  return pdfDoDocumento(semImpressaoAutomatica(html))
}
