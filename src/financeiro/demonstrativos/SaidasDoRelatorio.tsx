import { Download, Printer } from 'lucide-react'
import { exportarCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { useImprimir } from '../papeis/useImprimir'

interface PropsDeImprimir {
  html: () => string
  disabled?: boolean
}

export function BotaoDeImprimir({ html, disabled }: PropsDeImprimir) {
  const imprimir = useImprimir()
  return (
    <Botao variante="secundario" icone={<Printer size={16} />} disabled={disabled} onClick={() => imprimir(html())}>
      Imprimir
    </Botao>
  )
}

interface PropsDeExportar {
  planilha: () => { linhas: LinhaDeCsv[]; nome: string; colunas?: string[] }
  feito: string
  vazio?: string
  disabled?: boolean
}

export function BotaoDeExportar({ planilha, feito, vazio = 'Sem dados no período.', disabled }: PropsDeExportar) {
  const notificar = useToast()
  function exportar() {
    const { linhas, nome, colunas } = planilha()
    if (exportarCsv(linhas, nome, { colunas })) notificar(feito)
    else notificar(vazio, 'error')
  }
  return (
    <Botao variante="secundario" icone={<Download size={16} />} disabled={disabled} onClick={exportar}>
      Exportar CSV
    </Botao>
  )
}
