/*
 * Builds a three-page contract in the browser and opens it in the signature field editor. The PDF
 * is generated once on mount and kept as bytes in state, while the placed fields live in a second
 * state that the editor reads and updates through props.
 */
import { useEffect, useState } from 'react'
import type { PessoaDoPosicionamento } from '@/assinaturas/campos/distribuirLinhas'
import { EditorDeCampos } from '@/assinaturas/campos/EditorDeCampos'
import type { CampoDeAssinatura } from '@/assinaturas/tipos'
import { Cartao } from '@/data/ui/pagina/Cartao'

const PESSOAS: PessoaDoPosicionamento[] = [
  { id: 'ana', nome: 'Ana Beatriz Moura' },
  { id: 'rui', nome: 'Rui Carvalho' },
  { id: 'lia', nome: 'Lia Prado', papel: 'testemunha' },
]

const TEXTO =
  'As partes ajustam a prestação de serviços de vigilância patrimonial nos postos indicados em anexo, pelo prazo de doze meses, nas condições a seguir. '

/**
 * The pages are portrait, landscape and portrait, so field placement can be tried on mixed page
 * sizes. jsPDF is imported on demand. Coordinates are millimetres from the top left corner.
 */
async function contratoDeExemplo(): Promise<ArrayBuffer> {
  const { jsPDF } = await import('jspdf')
  const pdf = new jsPDF({ unit: 'mm', format: 'a4' })
  // The size is set before the arguments are evaluated, so the text is wrapped with the metrics of
  // size 11. A width of 170 from x = 20 ends at 190, leaving 20 mm on the right of a 210 mm page.
  const paragrafos = (y: number) => pdf.setFontSize(11).text(pdf.splitTextToSize(TEXTO.repeat(6), 170), 20, y)
  pdf.setFontSize(15).text('Contrato de prestação de serviços', 20, 25)
  paragrafos(40)
  pdf.text('Visto: ____________________', 130, 275)
  pdf.addPage('a4', 'landscape')
  pdf.setFontSize(13).text('Anexo: postos atendidos', 20, 25)
  pdf.addPage('a4', 'portrait')
  paragrafos(25)
  // Two rows of two signature lines. as const keeps each entry a tuple, so x and y are typed as
  // numbers and rotulo as a string.
  for (const [x, y, rotulo] of [
    [20, 150, 'Ana B. Moura'],
    [115, 150, 'Contratada'],
    [20, 190, 'Testemunha 1'],
    [115, 190, 'Testemunha 2'],
  ] as const) {
    pdf.text('_'.repeat(34), x, y)
    // The label sits 5 mm under its line: for the first entry the line is at y = 150 and the name
    // at 155.
    pdf.text(rotulo, x, y + 5)
  }
  return pdf.output('arraybuffer')
}

export function SecaoDeCamposNoPdf() {
  // Stays null until the contract is ready, so the editor must accept null on its first render.
  const [dados, setDados] = useState<ArrayBuffer | null>(null)
  const [campos, setCampos] = useState<CampoDeAssinatura[]>([])
  useEffect(() => {
    void contratoDeExemplo().then(setDados)
  }, [])
  return (
    <Cartao>
      <EditorDeCampos dados={dados} documentoId="contrato" pessoas={PESSOAS} campos={campos} aoMudar={setCampos} />
    </Cartao>
  )
}
