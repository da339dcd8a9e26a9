/*
 * Builds the PDF of stockroom item labels: a QR on the left and, beside it, the name, size, code
 * and place. gerarPdfDeEtiquetas checks the request, finds each label's page and corner, and
 * leaves the painting to desenhar. The text is measured with jsPDF itself, so the font in force at
 * each measurement matters.
 */
import type { jsPDF } from 'jspdf'
import { qrNoPdf } from '@/data/qr/qrNoPdf'
import type { EtiquetaDoItem } from './etiquetasDeItem'
import { MM_POR_PONTO, textoParaEtiqueta } from './letras'
import { type ModeloDeEtiqueta, posicaoDaEtiqueta } from './modelosDeEtiqueta'
import { novaFolha, paginaDaEtiqueta } from './paginasDoPdf'

const MENOR_QR = 20
const MENOR_TEXTO = 8

const NOME = { entrelinha: 1.18, cor: '#0f172a' }
const CODIGO = { entrelinha: 1.25, cor: '#334155' }
const LOCAL = { entrelinha: 1.25, cor: '#64748b' }

/**
 * The height of one line in millimetres: 8 pt with the name's spacing is 8 × 0.3528 × 1.18, about
 * 3.33 mm.
 */
const altura = (pt: number, { entrelinha }: typeof NOME): number => pt * MM_POR_PONTO * entrelinha

const letra = (pdf: jsPDF, peso: 'bold' | 'normal', pt: number) => pdf.setFont('helvetica', peso).setFontSize(pt)

/** Em duas linhas no máximo; a segunda diz que o nome continua. */
function linhasDoNome(pdf: jsPDF, nome: string, largura: number): string[] {
  // Splitting and measuring use the font currently set in the PDF, so the caller must select the
  // name's weight and size first.
  const [primeira = '', segunda, terceira] = pdf.splitTextToSize(nome, largura) as string[]
  if (terceira === undefined) return segunda === undefined ? [primeira] : [primeira, segunda]
  let curta = segunda!
  // Drops one letter at a time until the ellipsis also fits, but keeps at least one letter.
  while (curta.length > 1 && pdf.getTextWidth(`${curta}...`) > largura) curta = curta.slice(0, -1)
  return [primeira, `${curta.trimEnd()}...`]
}

function desenhar(pdf: jsPDF, etiqueta: EtiquetaDoItem, modelo: ModeloDeEtiqueta, x: number, y: number): void {
  const { respiro, fonteNome, fonteCodigo, fonteLocal } = modelo
  // The QR never exceeds the height left between the inner margins. On pimaco6180 that is 25.4 − 2
  // × 2.2 = 21 mm, exactly its qr.
  const lado = Math.min(modelo.qr, modelo.altura - 2 * respiro)
  const alto = y + (modelo.altura - lado) / 2
  qrNoPdf(pdf, etiqueta.qr, { x: x + respiro, y: alto, lado })

  const esquerda = x + respiro + lado + respiro
  // What remains right of the QR: on pimaco6180, 66.7 − 2.2 − 25.4 = 39.1 mm. The floor keeps a
  // narrow label from giving the splitter a zero or negative width.
  const largura = Math.max(MENOR_TEXTO, x + modelo.largura - respiro - esquerda)
  letra(pdf, 'bold', fonteNome)
  const nome = linhasDoNome(pdf, textoParaEtiqueta(etiqueta.nome) || 'Item', largura)

  const tamanho = etiqueta.tamanho && `Tam. ${textoParaEtiqueta(etiqueta.tamanho)}`
  const partes = [tamanho, textoParaEtiqueta(etiqueta.codigo)].filter(parte => !!parte) as string[]
  letra(pdf, 'normal', fonteCodigo)
  const juntas = partes.join('  ·  ')
  // Size and code share a line when they fit, otherwise each gets its own. With neither, partes is
  // empty and no line is drawn or counted in the block height.
  const codigo = juntas && pdf.getTextWidth(juntas) <= largura ? [juntas] : partes
  const local = textoParaEtiqueta(etiqueta.local)

  const doNome = altura(fonteNome, NOME)
  const doCodigo = altura(fonteCodigo, CODIGO)
  const bloco = nome.length * doNome + codigo.length * doCodigo + (local ? altura(fonteLocal, LOCAL) : 0)
  // Centres the text block against the QR, or starts at the QR's top when the block is taller.
  // Text is placed by its baseline, hence the extra 0.85 of the letter size for the first line.
  let base = alto + Math.max(0, (lado - bloco) / 2) + fonteNome * MM_POR_PONTO * 0.85

  letra(pdf, 'bold', fonteNome).setTextColor(NOME.cor)
  for (const linha of nome) {
    pdf.text(linha, esquerda, base)
    base += doNome
  }
  // Keeps only the piece that fits on one line. It measures with the current font, so letra must
  // run before it.
  const primeiroPedaco = (linha: string): string => (pdf.splitTextToSize(linha, largura) as string[])[0] ?? ''
  // The loop above advanced by a name line; this corrects part of the difference for the code's
  // line height. On pimaco6180 it is (3.09 − 3.33) × 0.3, about 0.07 mm upwards.
  base += (doCodigo - doNome) * 0.3
  for (const linha of codigo) {
    // The size is bold only when it stands on a line apart from the code.
    letra(pdf, codigo.length > 1 && linha === tamanho ? 'bold' : 'normal', fonteCodigo).setTextColor(CODIGO.cor)
    pdf.text(primeiroPedaco(linha), esquerda, base)
    base += doCodigo
  }
  if (!local) return
  letra(pdf, 'normal', fonteLocal).setTextColor(LOCAL.cor)
  pdf.text(primeiroPedaco(local), esquerda, base)
}

export async function gerarPdfDeEtiquetas(
  etiquetas: readonly EtiquetaDoItem[],
  modelo: ModeloDeEtiqueta,
  primeiraPosicao: number,
): Promise<ArrayBuffer> {
  if (!etiquetas.length) throw new Error('Nenhuma etiqueta para imprimir.')
  if (modelo.qr < MENOR_QR) throw new Error('O QR da etiqueta não pode ser menor que 20 mm.')
  const pdf = await novaFolha(modelo, 'Etiquetas do almoxarifado')
  for (const [i, etiqueta] of etiquetas.entries()) {
    const { pagina, x, y } = posicaoDaEtiqueta(modelo, i, primeiraPosicao)
    paginaDaEtiqueta(pdf, modelo, pagina)
    desenhar(pdf, etiqueta, modelo, x, y)
  }
  return pdf.output('arraybuffer')
}
