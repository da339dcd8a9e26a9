import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { estaCortado, type PdfLido } from '../envelope/pdf'

/** Abrir um PDF grande prende a linha quase um segundo. */
export default trabalho(async ({ bytes }: { bytes: Uint8Array }): Promise<PdfLido> => {
  const { PDF } = await import('@libpdf/core')
  const pdf = await PDF.load(bytes).catch(() => null)
  return {
    paginas: pdf?.getPageCount() ?? 0,
    comSenha: !!pdf?.isEncrypted && !pdf.isAuthenticated,
    cortado: estaCortado(bytes),
    comCamadasEscondidas: !!pdf?.getLayers().some(({ visible }) => !visible),
  }
})
