import type { jsPDF } from 'jspdf'
import { encode } from 'uqr'

interface Lugar {
  x: number
  y: number
  lado: number
}

/** Em traços, e não em imagem: sai nítido em qualquer impressora, e mil códigos cabem num arquivo pequeno. */
export function qrNoPdf(pdf: jsPDF, texto: string, { x, y, lado }: Lugar): void {
  const { size, data } = encode(texto, { ecc: 'M', border: 0 })
  const modulo = lado / size
  pdf.setFillColor('#000000')
  for (const [i, linha] of data.entries())
    for (let j = 0; j < size; j++) {
      if (!linha[j]) continue
      const comeco = j
      while (linha[j + 1]) j++
      pdf.rect(x + comeco * modulo, y + i * modulo, (j + 1 - comeco) * modulo, modulo, 'F')
    }
}
