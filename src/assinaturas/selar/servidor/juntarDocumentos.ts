import { PDF, type PDFPage } from '@libpdf/core'

export interface ArquivoParaJuntar {
  id: string
  bytes: Uint8Array
}

/** Todos os arquivos num só, e as páginas de cada um. Os campos de formulário viram parte da página: ninguém os muda depois. */
export async function juntarDocumentos(arquivos: readonly ArquivoParaJuntar[]) {
  const pdf = PDF.create()
  const paginas = new Map<string, PDFPage[]>()
  for (const { id, bytes } of arquivos) {
    const origem = await PDF.load(bytes)
    origem.getForm()?.flatten()
    const todas = Array.from({ length: origem.getPageCount() }, (_, i) => i)
    if (!todas.length) throw new Error(`o arquivo "${id}" não tem páginas`)
    paginas.set(id, await pdf.copyPagesFrom(origem, todas))
  }
  return { pdf, paginas }
}
