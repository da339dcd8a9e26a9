import { Download } from 'lucide-react'
import { hoje } from '@/data/calendario/fuso'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { BOM_UTF8 } from '@/data/csv/csv'
import { Botao } from '@/data/ui/pagina/Botao'

export const BaixarPlanilha = ({ nome, csv, vazia }: { nome: string; csv: () => string; vazia: boolean }) => (
  <Botao
    variante="secundario"
    disabled={vazia}
    icone={<Download aria-hidden size={16} />}
    onClick={() => baixarArquivoDeTexto(BOM_UTF8 + csv(), `esocial-${nome}-${hoje()}.csv`, 'text/csv')}
  >
    Baixar CSV
  </Botao>
)
