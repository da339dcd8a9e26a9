import { baixar } from './entrega'

const MARGEM = 10
const LARGURA = 277
const TOPO = 14
const PE = 200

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
  const escrever = (valores: readonly unknown[], peso: 'bold' | 'normal') => {
    pdf.setFont('helvetica', peso)
    const celulas = valores.map((valor): string[] => pdf.splitTextToSize(desenhavel(valor), largura - 2))
    const altura = Math.max(...celulas.map(({ length }) => length)) * 3.6 + 1.5
    if (y + altura > PE) {
      pdf.addPage()
      y = TOPO
      escrever(colunas, 'bold')
      pdf.setFont('helvetica', peso)
    }
    for (const [i, celula] of celulas.entries()) pdf.text(celula, MARGEM + i * largura, y)
    y += altura
  }
  escrever(colunas, 'bold')
  for (const linha of linhas)
    escrever(
      colunas.map(coluna => linha[coluna]),
      'normal',
    )
  baixar(new Uint8Array(pdf.output('arraybuffer')), nome.endsWith('.pdf') ? nome : `${nome}.pdf`, 'application/pdf')
  return true
}
