/*
 * Opens a PDF with the given reader and returns, page by page from 1, its text items and the scale
 * 1 view needed to place them.
 */
import type { LeitorDePdf } from '@/data/pdf/leitor'
import type { TextoDaPagina } from './linhasDaPagina'

/** O leitor toma posse dos bytes que recebe: vai sempre uma cópia. */
export async function textoDoPdf(
  leitor: LeitorDePdf,
  bytes: Uint8Array | ArrayBuffer,
  opcoes: { verbosity?: number } = {},
): Promise<TextoDaPagina[]> {
  const abertura = leitor.getDocument({ ...opcoes, data: new Uint8Array(bytes).slice() })
  try {
    const pdf = await abertura.promise
    const paginas: TextoDaPagina[] = []
    for (let pagina = 1; pagina <= pdf.numPages; pagina++) {
      const daPagina = await pdf.getPage(pagina)
      const { width: w, height: h, transform } = daPagina.getViewport({ scale: 1 })
      const { items } = await daPagina.getTextContent()
      // getTextContent can also return marked-content entries, which have no str.
      paginas.push({ pagina, itens: items.filter(item => 'str' in item), vista: { w, h, transform } })
    }
    return paginas
  } finally {
    // Runs on failure too, so the reader lets go of the document.
    await abertura.destroy()
  }
}
