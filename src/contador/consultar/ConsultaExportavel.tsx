/*
 * Offers a query table as CSV, Excel or PDF. The three share one row conversion and differ in how
 * they write amounts; a failed download ends in an error toast.
 */
import { centavosParaCsv, exportarCsv } from '@/data/csv/csv'
import { baixarTabelaEmPdf } from '@/data/pdf/baixarTabelaEmPdf'
import { baixarPlanilha } from '@/data/planilha/baixarPlanilha'
import type { Celula } from '@/data/planilha/celula'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { useArea } from '../entrar/area'
import type { TabelaDaConsulta } from './consultas'

export function ConsultaExportavel({ titulo, linhas, nome }: TabelaDaConsulta & { nome: string }) {
  const { empresaNome } = useArea()
  const notify = useToast()
  // Any number in a row is treated as an amount in centavos, while text passes unchanged. A plain
  // count would have to arrive as text.
  const com = (quantia: (centavos: number) => Celula) =>
    linhas.map(linha =>
      Object.fromEntries(Object.entries(linha).map(([campo, v]) => [campo, typeof v === 'number' ? quantia(v) : v])),
    )
  // Rows are converted on click, not on render. The async CSV entry also turns a thrown error into
  // a rejection for the shared catch.
  const saidas = {
    CSV: async () => exportarCsv(com(centavosParaCsv), nome),
    // Excel gets a number in reais, so 12345 becomes 123.45 and can be summed.
    Excel: () =>
      baixarPlanilha(
        com(centavos => centavos / 100),
        nome,
        'Consulta',
      ),
    PDF: () => baixarTabelaEmPdf(titulo, empresaNome, com(formatarCentavos), nome),
  }
  return (
    <div className="flex gap-2">
      {Object.entries(saidas).map(([formato, baixar]) => (
        <Botao key={formato} variante="escritorio" onClick={() => baixar().catch(erro => notify(erro, 'error'))}>
          {formato}
        </Botao>
      ))}
    </div>
  )
}
