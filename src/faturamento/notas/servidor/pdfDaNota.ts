/*
 * Draws the printable version of an authorised invoice as an A4 PDF. The header returns the height
 * where it ends, and each table takes that height as its top and returns its own bottom, so a
 * reduce lays them down the sheet. The stamp for a cancelled or replaced invoice goes on last,
 * once the number of pages is known.
 */
import { GState, jsPDF } from 'jspdf'
import { qrNoPdf } from '@/data/qr/qrNoPdf'
import { textoDoNo } from '@/data/servidor/governo/lerXml'
import { emLatin1 } from '../motivoDaNota'
import type { SituacaoDaNota } from '../tipos'
import { conteudoDoDanfse, type QuadroDoDanfse } from './conteudoDoDanfse'
import type { NfseLida } from './lerNfse'

const CONSULTA_PUBLICA = 'https://www.nfse.gov.br/ConsultaPublica/?tpc=1&chave='
const ATRAVESSADO: Partial<Record<SituacaoDaNota, string>> = { cancelada: 'CANCELADA', substituida: 'SUBSTITUÍDA' }

// Em milímetros, numa folha A4.
const MARGEM = 10
const LARGURA = 190
const FIM_DA_FOLHA = 287
const LADO_DO_QR = 26
const ENTRELINHA = 3.7

const letra = (pdf: jsPDF, tamanho: number, peso: 'bold' | 'normal' = 'normal', cor = '#000000') =>
  pdf.setFont('helvetica', peso).setFontSize(tamanho).setTextColor(cor)

function cabecalho(pdf: jsPDF, { chaveAcesso, dps }: NfseLida): number {
  letra(pdf, 15, 'bold').text('DANFSe v2.0', MARGEM, MARGEM + 5)
  letra(pdf, 9).text('Documento Auxiliar da NFS-e', MARGEM, MARGEM + 10)
  // tpAmb 1 is production, as xmlDaDps writes it; any other value, or none, prints the warning.
  if (textoDoNo(dps, 'tpAmb') !== '1')
    letra(pdf, 11, 'bold', '#dc2626').text('NFS-e SEM VALIDADE JURÍDICA', MARGEM + 75, MARGEM + 5)
  letra(pdf, 7, 'normal', '#475569').text('Chave de acesso da NFS-e', MARGEM, MARGEM + 17)
  pdf.text('Confira a autenticidade pelo código QR ou pela chave, no portal nacional da NFS-e.', MARGEM, MARGEM + 26)
  letra(pdf, 10, 'bold').text(chaveAcesso, MARGEM, MARGEM + 21.5)
  const lugarDoQr = { x: MARGEM + LARGURA - LADO_DO_QR, y: MARGEM, lado: LADO_DO_QR }
  qrNoPdf(pdf, CONSULTA_PUBLICA + chaveAcesso, lugarDoQr)
  // First table starts at 40 mm: margin 10, QR code 26 and a gap of 4.
  return MARGEM + LADO_DO_QR + 4
}

function desenharQuadro(pdf: jsPDF, { titulo, linhas }: QuadroDoDanfse, topo: number): number {
  // splitTextToSize measures with the current font, so the size used for the values has to be set
  // before the measuring below.
  letra(pdf, 8.5)
  const medidas = linhas.map(campos => {
    const largura = LARGURA / campos.length
    const textos = campos.map(([, valor]): string[] => pdf.splitTextToSize(emLatin1(valor) || '-', largura - 4))
    // The tallest cell sets the row height: with two lines of text it is 4.5 + 2 × 3.7 = 11.9 mm.
    return { campos, largura, textos, altura: 4.5 + ENTRELINHA * Math.max(...textos.map(({ length }) => length)) }
  })
  const alturaDoQuadro = medidas.reduce((soma, { altura }) => soma + altura, 6.5)
  // A table is kept whole: at 270 mm a height of 20 would end at 290, past 287, so it moves to the
  // top of a new page.
  const cabe = topo + alturaDoQuadro <= FIM_DA_FOLHA
  if (!cabe) pdf.addPage()
  const inicio = cabe ? topo : MARGEM
  pdf.setFillColor('#e2e8f0').rect(MARGEM, inicio, LARGURA, 5, 'F')
  pdf.setDrawColor('#94a3b8').rect(MARGEM, inicio, LARGURA, alturaDoQuadro)
  letra(pdf, 8, 'bold').text(titulo.toUpperCase(), MARGEM + 2, inicio + 3.5)
  let y = inicio + 8.5
  for (const { campos, largura, textos, altura } of medidas) {
    for (const [i, [rotulo]] of campos.entries()) {
      letra(pdf, 6.5, 'normal', '#475569').text(rotulo, MARGEM + 2 + i * largura, y)
      // 8.5 pt is about 3 mm, and times 1.23 gives roughly 3.7, so the drawn lines match
      // ENTRELINHA and the measured height.
      letra(pdf, 8.5).text(textos[i]!, MARGEM + 2 + i * largura, y + ENTRELINHA, { lineHeightFactor: 1.23 })
    }
    y += altura
  }
  return inicio + alturaDoQuadro
}

export function pdfDaNota(nfse: NfseLida, situacao: SituacaoDaNota): Buffer {
  const pdf = new jsPDF({ unit: 'mm', format: 'a4', compress: true })
  pdf.setProperties({ title: `NFS-e ${nfse.numeroNfse}` })
  conteudoDoDanfse(nfse).reduce((topo, quadro) => desenharQuadro(pdf, quadro, topo), cabecalho(pdf, nfse))
  const atravessado = ATRAVESSADO[situacao]
  // With no stamp for this situacao the condition fails at once. Otherwise the pages run from 1,
  // as jsPDF counts them.
  for (let folha = 1; atravessado && folha <= pdf.getNumberOfPages(); folha++) {
    pdf.setPage(folha).setGState(new GState({ opacity: 0.25 }))
    letra(pdf, 80, 'bold', '#dc2626').text(atravessado, 42, 215, { angle: 45 })
  }
  return Buffer.from(pdf.output('arraybuffer'))
}
