/*
 * Export button whose CSV text is built when the export callback runs, with the BOM put first and
 * today's date in the name.
 */
import { hoje } from '@/data/calendario/fuso'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { BOM_UTF8 } from '@/data/csv/csv'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'

export const BaixarPlanilha = ({ nome, csv, vazia }: { nome: string; csv: () => string; vazia: boolean }) => (
  <BotaoDeExportar
    disabled={vazia}
    exportar={() => baixarArquivoDeTexto(BOM_UTF8 + csv(), `esocial-${nome}-${hoje()}.csv`, 'text/csv')}
  />
)
