/*
 * Page that exports receivables and payables as CSV, limited to the company chosen in the session.
 * Live collections are stripped of entries in the trash, cut by company once per change of data,
 * and counted on two cards. The CSV rows themselves are built only when a card's button is
 * pressed, from the same cut lists and the registries that turn ids into names.
 */
import { FileSpreadsheet } from 'lucide-react'
import { useMemo } from 'react'
import { exportarCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { recortarPorEmpresa } from '@/data/empresa/escopo'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useCollection } from '@/data/leituras/ganchos'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useEmpresa } from '@/sessao/empresa'
import { lancamentoNaLixeira } from '../lixeira/exclusaoDoLancamento'
import { useCentrosDeCusto } from '../plano/useCentrosDeCusto'
import { usePlanoDeContas } from '../plano/usePlanoDeContas'
import { linhasDasDespesas, linhasDoFaturamento } from './linhasDosRegistros'

interface Props {
  nome: string
  exportado: string
  registros: number
  /**
   * A function and not a ready list, so that the rows of a large collection are not formatted on
   * each render.
   */
  linhas: () => LinhaDeCsv[]
}

/**
 * The count shown is of records, not of CSV rows: one expense split in two parts counts as 1 here
 * and gives 2 rows in the file.
 */
function Exportacao({ nome, exportado, registros, linhas }: Props) {
  return (
    <Cartao className="flex flex-col gap-2 text-center">
      <BotaoDeExportar
        exportar={() => exportarCsv(linhas(), `Relatorio_${nome}`)}
        feito={exportado}
        vazio="Sem dados para exportar."
      >
        Exportar {nome}
      </BotaoDeExportar>
      <p className="text-sm text-slate-600 tabular-nums">{registros === 1 ? '1 registro' : `${registros} registros`}</p>
    </Cartao>
  )
}

export function RelatoriosPage() {
  const { empresaSelecionada: empresaId } = useEmpresa()
  const aReceber = useColecaoConferida('faturas')
  const aPagar = useColecaoConferida('despesas')
  const clientes = useCollection('clientes')
  const postos = useCollection('postos')
  const empresas = useCollection('empresas')
  const contratos = useCollection('contratos')
  const setores = useCentrosDeCusto()
  const plano = usePlanoDeContas()
  // The trash is filtered out before the cut, so the counts and the exported rows both leave those
  // entries out. Contracts go in as well because a bill can reach its company through its
  // contract. The dependency list has to name each input used inside, or a change of company would
  // leave the old lists on screen.
  const { faturas, despesas } = useMemo(
    () =>
      recortarPorEmpresa({
        empresaId,
        contratos: contratos.data,
        faturas: aReceber.data.filter(fatura => !lancamentoNaLixeira(fatura)),
        despesas: aPagar.data.filter(despesa => !lancamentoNaLixeira(despesa)),
      }),
    [empresaId, contratos.data, aReceber.data, aPagar.data],
  )
  // One object serves both exports, each taking the registries it needs. It is rebuilt on each
  // render, so a click uses the names of the latest render.
  const cadastros = {
    clientes: clientes.data,
    postos: postos.data,
    empresas: empresas.data,
    contratos: contratos.data,
    centros: setores.centros,
    categorias: plano.categorias,
  }
  // The wait covers the registries too, not just the two lists: exporting before the names arrive
  // would write fallbacks such as 'N/A' or 'SEDE' over data that does exist.
  return (
    <Pagina>
      <TituloDaPagina
        titulo={
          <span className="flex items-center gap-2">
            <FileSpreadsheet aria-hidden size={20} /> Central de Relatórios
          </span>
        }
        subtitulo="Exporte dados em CSV para a contabilidade e BI. O arquivo segue a empresa escolhida no topo e abre direto no Excel em português (colunas separadas por ponto e vírgula, centavos com vírgula)."
      />
      <AguardarLeitura
        leitura={estadoDasLeituras(aReceber, aPagar, clientes, postos, empresas, contratos, setores, plano)}
        oQue="os lançamentos"
      >
        <div className="grid max-w-3xl gap-4 sm:grid-cols-2">
          <Exportacao
            nome="Faturamento"
            exportado="Faturamento exportado!"
            registros={faturas.length}
            linhas={() => linhasDoFaturamento(faturas, cadastros)}
          />
          <Exportacao
            nome="Despesas"
            exportado="Despesas exportadas!"
            registros={despesas.length}
            linhas={() => linhasDasDespesas(despesas, cadastros)}
          />
        </div>
      </AguardarLeitura>
    </Pagina>
  )
}
