export async function pdfParaEnvio(html: string): Promise<Blob> {
  const { pdfDoDocumento, semImpressaoAutomatica } = await import('./pdfDoDocumento')
  return pdfDoDocumento(semImpressaoAutomatica(html))
}
