/*
 * Paints finished label drawings into a PDF and returns its bytes. For each drawing,
 * posicaoDaEtiqueta gives the page and corner, paginaDaEtiqueta makes that page exist, and QR,
 * bars and texts are placed relative to the corner.
 */
import { qrNoPdf } from '@/data/qr/qrNoPdf'
import type { DesenhoDaEtiqueta } from './desenharEtiqueta'
import { type FormatoDeEtiqueta, posicaoDaEtiqueta } from './modelosDeEtiqueta'
import { novaFolha, paginaDaEtiqueta } from './paginasDoPdf'

export const COR_FRACA = '#5a6473'

export async function pdfDasEtiquetas(
  desenhos: readonly DesenhoDaEtiqueta[],
  folha: FormatoDeEtiqueta,
  posicaoInicial: number,
): Promise<ArrayBuffer> {
  if (!desenhos.length) throw new Error('Nenhuma etiqueta para imprimir.')
  const pdf = await novaFolha(folha, 'Etiquetas de patrimônio')
  for (const [i, { qr, barras, textos }] of desenhos.entries()) {
    const { pagina, x, y } = posicaoDaEtiqueta(folha, i, posicaoInicial)
    paginaDaEtiqueta(pdf, folha, pagina)
    if (qr) qrNoPdf(pdf, qr.texto, { x: x + qr.x, y: y + qr.y, lado: qr.lado })
    pdf.setFillColor('#000000')
    // Bar offsets and widths are in modules, so modulo scales both to millimetres: with modulo
    // 0.3, a bar at 3 with width 2 starts 0.9 mm in and is 0.6 mm wide. The body runs only when
    // barras exists, which is why the assertions hold.
    for (const barra of barras?.lista ?? [])
      pdf.rect(
        x + barras!.x + barra.x * barras!.modulo,
        y + barras!.y,
        barra.largura * barras!.modulo,
        barras!.altura,
        'F',
      )
    for (const { texto, pt, negrito, fraco, ...lugar } of textos) {
      pdf.setFont('helvetica', negrito ? 'bold' : 'normal').setFontSize(pt)
      pdf.setTextColor(fraco ? COR_FRACA : '#000000')
      pdf.text(texto, x + lugar.x, y + lugar.y)
    }
  }
  return pdf.output('arraybuffer')
}
