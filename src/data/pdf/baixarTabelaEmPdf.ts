/*
 * Lays out rows as a plain table and hands the finished bytes over for download. Cells are first
 * broken into lines that fit their column, then drawn at a shared height y, which moves down after
 * each row. When a row would pass the foot of the page, a new page is opened and the column names
 * are drawn again before going on.
 */
import { baixar } from './entrega'

const MARGEM = 10
const LARGURA = 277
const TOPO = 14
const PE = 200
const ALTURA_DO_TEXTO = 3.6
const ENTRE_LINHAS = 1.5

/** A fonte padrão só desenha o alfabeto ocidental. */
const desenhavel = (valor: unknown): string =>
  String(valor ?? '')
    .normalize('NFC')
    .replace(/[–—−]/g, '-')
    .replace(/[“”]/g, '"')
    .replace(/[‘’]/g, "'")
    .replace(/\s+/g, ' ')
    .replace(/[^ -~¡-ÿ]/gu, '?')

/** Uma tabela simples em A4 deitado, com os campos da primeira linha por colunas. Falso quando não há linha. */
export async function baixarTabelaEmPdf(
  titulo: string,
  subtitulo: string,
  linhas: readonly Record<string, unknown>[],
  nome: string,
): Promise<boolean> {
  if (!linhas[0]) return false
  const { jsPDF } = await import('jspdf')
  const pdf = new jsPDF({ orientation: 'landscape', unit: 'mm', format: 'a4' })
  const colunas = Object.keys(linhas[0])
  const largura = LARGURA / colunas.length
  pdf.setFontSize(13).text(desenhavel(titulo), MARGEM, TOPO)
  pdf.setFontSize(8).text(desenhavel(subtitulo), MARGEM, 20)
  let y = 26
  // The font is set before splitting because line widths are measured with the current one. The 2
  // mm taken off keeps neighbouring columns apart.
  const partir = (valores: readonly unknown[], peso: 'bold' | 'normal') => {
    pdf.setFont('helvetica', peso)
    return valores.map((valor): string[] => pdf.splitTextToSize(desenhavel(valor), largura - 2))
  }
  // The tallest cell sets the height of the row: three lines take 3 * 3.6 + 1.5 = 12.3 mm.
  const alturaDe = (celulas: string[][]) =>
    Math.max(...celulas.map(({ length }) => length)) * ALTURA_DO_TEXTO + ENTRE_LINHAS
  const desenhar = (celulas: string[][]) => {
    for (const [i, celula] of celulas.entries()) if (celula.length) pdf.text(celula, MARGEM + i * largura, y)
    y += alturaDe(celulas)
  }
  const cabecalho = partir(colunas, 'bold')
  // Leaves the font back at normal, since the caller goes on drawing the body of a row.
  const mudarDePagina = () => {
    pdf.addPage().setFont('helvetica', 'bold')
    y = TOPO
    desenhar(cabecalho)
    pdf.setFont('helvetica', 'normal')
  }
  desenhar(cabecalho)
  for (const linha of linhas) {
    let celulas = partir(
      colunas.map(coluna => linha[coluna]),
      'normal',
    )
    const cabeNumaPagina = TOPO + alturaDe(cabecalho) + alturaDe(celulas) <= PE
    // A row that fits on a fresh page moves there whole. A taller one starts here, provided that
    // at least one line still fits.
    if (y + alturaDe(cabeNumaPagina ? celulas : [['']]) > PE) mudarDePagina()
    // A que é mais alta do que a página continua na seguinte.
    while (celulas.some(({ length }) => length) && y + alturaDe(celulas) > PE) {
      // Below a one-line heading y is 19.1, so floor((200 - 19.1 - 1.5) / 3.6) = 49 lines fit. The
      // minimum of 1 makes each pass consume something, so the loop ends.
      const cabem = Math.max(1, Math.floor((PE - y - ENTRE_LINHAS) / ALTURA_DO_TEXTO))
      desenhar(celulas.map(celula => celula.slice(0, cabem)))
      celulas = celulas.map(celula => celula.slice(cabem))
      mudarDePagina()
    }
    desenhar(celulas)
  }
  baixar(new Uint8Array(pdf.output('arraybuffer')), nome.endsWith('.pdf') ? nome : `${nome}.pdf`, 'application/pdf')
  return true
}
