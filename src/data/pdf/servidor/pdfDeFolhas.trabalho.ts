import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import type { Folhas } from './escreverFolhas'

interface PdfDeFolhas extends Folhas {
  titulo: string
  /** O nome que um bloco de assinatura diz → o desenho, em PNG. */
  desenhos?: ReadonlyMap<string, Uint8Array>
}

/** O PDF que o próprio servidor escreve, para mandar sem que nenhuma página esteja aberta. */
export default trabalho(async ({ titulo, desenhos = new Map(), ...folhas }: PdfDeFolhas): Promise<Uint8Array> => {
  // Abrir o leitor de PDF pesa: só a linha que escreve o carrega.
  const { PDF } = await import('@libpdf/core')
  const { porLetras } = await import('./letras')
  const { escreverFolhas } = await import('./escreverFolhas')
  const pdf = PDF.create()
  escreverFolhas(pdf, await porLetras(pdf), folhas, desenhos)
  pdf.setTitle(titulo)
  return pdf.save({ subsetFonts: true })
})
