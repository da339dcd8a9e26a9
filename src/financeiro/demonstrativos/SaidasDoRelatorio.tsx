import { Printer } from 'lucide-react'
import { exportarCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { useImprimir } from '@/data/papel/useImprimir'
import { Botao } from '@/data/ui/pagina/Botao'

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

interface Planilha {
  linhas: LinhaDeCsv[]
  nome: string
  colunas?: string[]
}

export const exportarPlanilha = ({ linhas, nome, colunas }: Planilha): boolean => exportarCsv(linhas, nome, { colunas })

export const SEM_DADOS_NO_PERIODO = 'Sem dados no período.'
