/*
 * Reports a PDF's page count and whether it is locked by a password, cut short or hiding layers.
 */
import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { estaCortado, type PdfLido } from '../envelope/pdf'

/** Abrir um PDF grande prende a linha quase um segundo. */
export default trabalho(
  async ({ bytes }: { bytes: Uint8Array }): Promise<PdfLido> => {
    const { abrirPdfDeFora } = await import('./pdfDeFora')
    const pdf = await abrirPdfDeFora(bytes)
    // A null pdf gives 0 pages and false flags; cortado still holds, being read from the raw
    // bytes.
    return {
      paginas: pdf?.getPageCount() ?? 0,
      comSenha: !!pdf?.isEncrypted && !pdf.isAuthenticated,
      cortado: estaCortado(bytes),
      comCamadasEscondidas: !!pdf?.getLayers().some(({ visible }) => !visible),
    }
  },
  { prazoMs: 30_000, senao: () => ({ paginas: 0, comSenha: false, cortado: false }) },
)
