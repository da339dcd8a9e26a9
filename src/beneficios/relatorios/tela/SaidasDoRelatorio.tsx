/*
 * Offers the ready report as CSV, spreadsheet or printed page, one button for each. The three
 * handlers take the report as an argument, so they run with a loaded one and never have to deal
 * with null. Problems reach the person as toasts.
 */
import { Download, Printer, Sheet } from 'lucide-react'
import { exportarCsv } from '@/data/csv/csv'
import { abrirPapel } from '@/data/papel/abrir'
import { montarPapel } from '@/data/papel/documentoLayout'
import { baixarPlanilha } from '@/data/planilha/baixarPlanilha'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { papelDosBeneficios } from '../papel'
import { doCatalogo } from '../relatoriosBeneficio'
import { colunasDaPlanilha, linhasDaPlanilha, linhasDoCsv } from '../saidas'
import type { FiltrosDoRelatorio, RelatorioDeBeneficio } from '../tipos'

const NADA = 'Nada para exportar neste filtro.'
/**
 * Excel refuses sheet names longer than 31 characters.
 */
const LETRAS_DA_ABA = 31

interface Props {
  /** Nulo enquanto a leitura não termina: pela metade, nada sai. */
  relatorio: RelatorioDeBeneficio | null
  filtros: FiltrosDoRelatorio
  recorte: string
}

export function SaidasDoRelatorio({ relatorio, filtros, recorte }: Props) {
  const notify = useToast()
  const marca = useMarcaDoFinanceiro(filtros.empresa)
  // For a report with id `x` from 2026-04 to 2026-06 this gives `beneficios-x-2026-04-a-2026-06`;
  // the spreadsheet adds its own extension.
  const arquivo = `beneficios-${relatorio?.id}-${filtros.de}-a-${filtros.ate}`

  function imprimir(pronto: RelatorioDeBeneficio) {
    const papel = papelDosBeneficios(pronto, { marca, recorte, agora: Date.now() })
    // `abrirPapel` reports a problem through its return value, so the result must be checked here
    // rather than caught.
    const problema = abrirPapel(montarPapel(papel), 'o relatório')
    if (problema) notify(problema, 'error')
  }

  function planilha(pronto: RelatorioDeBeneficio) {
    // Stops before the download, so a filter with no rows gives a message instead of an empty
    // workbook.
    if (!pronto.linhas.length) return notify(NADA, 'error')
    const aba = doCatalogo(pronto.id).nome.slice(0, LETRAS_DA_ABA)
    // The workbook is built asynchronously; the `catch` turns a rejection into a toast that points
    // to CSV as the way out.
    baixarPlanilha(linhasDaPlanilha(pronto), `${arquivo}.xlsx`, aba, colunasDaPlanilha(pronto)).catch((erro: Error) =>
      notify(`Não consegui montar a planilha: ${erro.message}. Tente o CSV.`, 'error'),
    )
  }

  // A falsy result from `exportarCsv` is taken as having had nothing to write.
  const csv = (pronto: RelatorioDeBeneficio) => exportarCsv(linhasDoCsv(pronto), arquivo) || notify(NADA, 'error')

  const saidas = [
    ['CSV', Download, csv, 'secundario'],
    ['Planilha', Sheet, planilha, 'secundario'],
    ['Imprimir', Printer, imprimir, 'primario'],
  ] as const
  // `disabled` already blocks the click; the check in `onClick` also narrows the type, as the
  // handlers don't accept null.
  return saidas.map(([rotulo, Icone, sair, variante]) => (
    <Botao
      key={rotulo}
      variante={variante}
      icone={<Icone aria-hidden size={16} />}
      disabled={!relatorio}
      onClick={() => relatorio && sair(relatorio)}
    >
      {rotulo}
    </Botao>
  ))
}
