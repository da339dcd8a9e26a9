import { Download, Printer } from 'lucide-react'
import { exportarCsv } from '@/data/csv/csv'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { EnviarRelatorioPorEmail } from '../../demonstrativos/enviar/EnviarRelatorioPorEmail'
import { useImprimir } from '../../papeis/useImprimir'
import type { Planilha } from '../planilhas'

interface Props {
  /** O tipo do papel, que também dá o título ao e-mail. */
  relatorio: string
  recorte: readonly string[]
  montarHtml(): string
  csv(): Planilha
  sugestoes?: string
  desabilitado: boolean
}

export function BarraDoPapel({ relatorio, recorte, montarHtml, csv, sugestoes, desabilitado }: Props) {
  const imprimir = useImprimir()
  const notificar = useToast()
  const comum = { variante: 'secundario', disabled: desabilitado } as const
  function exportar() {
    const { linhas, nome } = csv()
    if (!exportarCsv(linhas, nome)) notificar('Sem linhas para exportar com este recorte.', 'error')
  }
  return (
    <div className="flex flex-wrap gap-2">
      <Botao {...comum} icone={<Printer size={16} />} onClick={() => imprimir(montarHtml())}>
        Imprimir / PDF
      </Botao>
      <Botao {...comum} icone={<Download size={16} />} onClick={exportar}>
        CSV
      </Botao>
      <EnviarRelatorioPorEmail {...{ relatorio, recorte }} html={montarHtml} para={sugestoes} disabled={desabilitado} />
    </div>
  )
}
