/*
 * Offers print, CSV and e-mail for a report through one shared row of buttons. It receives
 * functions instead of finished content, so a page or spreadsheet is built when asked for, from
 * the data of the latest render.
 */
import { Printer } from 'lucide-react'
import { exportarCsv } from '@/data/csv/csv'
import { useImprimir } from '@/data/papel/useImprimir'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { EnviarRelatorioPorEmail } from '../../demonstrativos/enviar/EnviarRelatorioPorEmail'
import type { Planilha } from '../planilhas'

interface Props {
  /** O tipo do papel, que também dá o título ao e-mail. */
  relatorio: string
  recorte: readonly string[]
  montarHtml(): string
  csv(): Planilha
  /**
   * Recipient offered in the e-mail form; it may be absent.
   */
  sugestoes?: string
  /**
   * Blocks all three buttons together. Callers rely on it, since their callbacks may assume a
   * result that does not exist yet.
   */
  desabilitado: boolean
}

export function BarraDoPapel({ relatorio, recorte, montarHtml, csv, sugestoes, desabilitado }: Props) {
  const imprimir = useImprimir()
  const comum = { variante: 'secundario', disabled: desabilitado } as const
  function exportar() {
    const { linhas, nome } = csv()
    return exportarCsv(linhas, nome)
  }
  return (
    <div className="flex flex-wrap gap-2">
      <Botao {...comum} icone={<Printer size={16} />} onClick={() => imprimir(montarHtml())}>
        Imprimir / PDF
      </Botao>
      <BotaoDeExportar disabled={desabilitado} exportar={exportar} vazio="Sem linhas para exportar com este recorte.">
        CSV
      </BotaoDeExportar>
      <EnviarRelatorioPorEmail
        relatorio={relatorio}
        recorte={recorte}
        html={montarHtml}
        para={sugestoes}
        disabled={desabilitado}
      />
    </div>
  )
}
