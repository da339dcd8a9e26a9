/*
 * Draws the optional watermark and page number on one page of a jsPDF document. Positions are
 * worked out in the page's pt measures from the width of the text, so the font is always set
 * before measuring. The watermark comes first, leaving the number and its white box on top.
 */
import type { jsPDF } from 'jspdf'
import type { FolhaDoPdf, MarcasDoPapel } from './paginas'

const DEZ_MM = 28.35
const ACIMA_DO_PE = 14

function desenharMarcaDagua(pdf: jsPDF, agua: NonNullable<MarcasDoPapel['agua']>, { pt }: FolhaDoPdf): void {
  const { texto, cor, opacidade, angulo, tamanho } = agua
  // Opacity belongs to the graphics state; without saving and restoring it, what is drawn next
  // would be faded too.
  pdf.saveGraphicsState()
  pdf.setGState(pdf.GState({ opacity: opacidade / 100 }))
  pdf.setFont('helvetica', 'bold').setFontSize(tamanho).setTextColor(cor)
  const m = (-angulo * Math.PI) / 180
  const meio = pdf.getTextWidth(texto) / 2
  // A linha de base fica abaixo do meio das letras; o desconto gira junto com o texto.
  const desconto = tamanho * 0.35
  // Steps back half the text width along the rotated baseline, so the middle of the text lands on
  // the middle of the page. At angle 0 and size 100 this gives x = centre - half width and y =
  // centre + 35.
  const x = pt.largura / 2 - meio * Math.cos(m) + desconto * Math.sin(m)
  const y = pt.altura / 2 + meio * Math.sin(m) + desconto * Math.cos(m)
  pdf.text(texto, x, y, { angle: -angulo })
  pdf.restoreGraphicsState()
}

const TEXTO_DO_NUMERO = {
  'pagina-x-de-y': (n: number, total: number) => `Página ${n} de ${total}`,
  'x-de-y': (n: number, total: number) => `${n} de ${total}`,
  'pagina-x': (n: number) => `Página ${n}`,
}

function desenharNumero(
  pdf: jsPDF,
  { posicao, formato }: NonNullable<MarcasDoPapel['numeracao']>,
  { pt }: FolhaDoPdf,
  pagina: number,
  total: number,
): void {
  const texto = TEXTO_DO_NUMERO[formato](pagina, total)
  pdf.setFont('helvetica', 'normal').setFontSize(7).setTextColor('#64748b')
  const largura = pdf.getTextWidth(texto)
  const x = { esquerda: DEZ_MM, centro: (pt.largura - largura) / 2, direita: pt.largura - DEZ_MM - largura }[posicao]
  const y = pt.altura - ACIMA_DO_PE
  // The box is filled before the text is written, which keeps the number readable over the page
  // content; it extends 3 past the text on both sides.
  pdf.setFillColor('#ffffff').roundedRect(x - 3, y - 7, largura + 6, 10, 2, 2, 'F')
  pdf.text(texto, x, y)
}

export function desenharMarcasNaPagina(
  pdf: jsPDF,
  { agua, numeracao }: MarcasDoPapel,
  folha: FolhaDoPdf,
  pagina: number,
  total: number,
): void {
  if (agua) desenharMarcaDagua(pdf, agua, folha)
  if (numeracao) desenharNumero(pdf, numeracao, folha, pagina, total)
}
