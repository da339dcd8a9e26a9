import { PDF, type PDFForm, type PDFPage, PdfNumber } from '@libpdf/core'

export interface ArquivoParaJuntar {
  id: string
  bytes: Uint8Array
}

const SO_DE_LEITURA = 1

/**
 * Há programas que guardam o que se escreveu num formulário e deixam ao leitor desenhá-lo: quem assinou leu-o na tela, e
 * sem isto o papel final sairia sem ele. Sem a letra que lhe dá o formulário, o leitor não o mostra.
 */
function desenharOQueFalta(formulario: PDFForm): void {
  const comTexto = [...formulario.getTextFields(), ...formulario.getDropdowns(), ...formulario.getListBoxes()]
  for (const campo of comTexto) {
    const desenhado = campo.getWidgets().every(lugar => lugar.hasNormalAppearance())
    if (desenhado || !campo.defaultAppearance) continue
    // O de só leitura ficaria por desenhar.
    campo.acroField().set('Ff', PdfNumber.of(campo.flags & ~SO_DE_LEITURA))
    campo.needsAppearanceUpdate = true
  }
}

/**
 * Um PDF protegido que abre sem senha copia-se já sem a proteção: a biblioteca abriria e refaria cada figura dele, e as
 * digitalizadas que não sabe refazer sairiam estragadas.
 */
async function abrirSemProtecao(bytes: Uint8Array): Promise<PDF> {
  const pdf = await PDF.load(bytes)
  if (!pdf.isEncrypted) return pdf
  pdf.removeProtection({ ignorePermissions: true })
  // O que diz a quem não vê o que é cada pedaço do texto não se copia, e pode ser quase todo o arquivo.
  pdf.getCatalog().delete('StructTreeRoot')
  return PDF.load(await pdf.save({ compressStreams: false }))
}

/** Todos os arquivos num só, e as páginas de cada um. Os campos de formulário viram parte da página: ninguém os muda depois. */
export async function juntarDocumentos(arquivos: readonly ArquivoParaJuntar[]) {
  const pdf = PDF.create()
  const paginas = new Map<string, PDFPage[]>()
  for (const { id, bytes } of arquivos) {
    const origem = await abrirSemProtecao(bytes)
    const formulario = origem.getForm()
    if (formulario) {
      desenharOQueFalta(formulario)
      formulario.flatten()
    }
    const todas = Array.from({ length: origem.getPageCount() }, (_, i) => i)
    if (!todas.length) throw new Error(`o arquivo "${id}" não tem páginas`)
    paginas.set(id, await pdf.copyPagesFrom(origem, todas))
  }
  return { pdf, paginas }
}
