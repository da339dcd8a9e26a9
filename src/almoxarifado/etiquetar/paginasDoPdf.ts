import type { jsPDF } from 'jspdf'
import type { FormatoDeEtiqueta } from './modelosDeEtiqueta'

const deitada = ({ folha }: FormatoDeEtiqueta) =>
  Array.isArray(folha) && folha[0] > folha[1] ? 'landscape' : 'portrait'

/** O gerador de PDF só é baixado aqui. */
export async function novaFolha(folha: FormatoDeEtiqueta, title: string): Promise<jsPDF> {
  const { jsPDF: Pdf } = await import('jspdf')
  const pdf = new Pdf({ unit: 'mm', format: folha.folha, orientation: deitada(folha), compress: true })
  // Reduzida para caber na página, a etiqueta sairia do lugar dela na folha.
  pdf.viewerPreferences({ PrintScaling: 'None' })
  pdf.setProperties({ title })
  return pdf
}

/** Acrescenta as páginas que faltam até esta, que conta de 0. */
export function paginaDaEtiqueta(pdf: jsPDF, folha: FormatoDeEtiqueta, pagina: number): void {
  while (pdf.getNumberOfPages() <= pagina) pdf.addPage(folha.folha, deitada(folha))
}
