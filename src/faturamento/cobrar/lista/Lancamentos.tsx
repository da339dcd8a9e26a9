/*
 * Lists the receivables with their age tiles, filters, search, export and print. The parent owns
 * the structured filters, while the search text comes from a hook used here. Invoices first pass
 * through the structured filters and then through the text search, and that final list feeds the
 * table, the CSV, the paper and the notice about items without a company. The age tiles follow a
 * separate path that ignores most filters, so they can serve as a filter themselves.
 */
import { Printer } from 'lucide-react'
import { useDeferredValue, useMemo } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { exportarCsv } from '@/data/csv/csv'
import { abrirPapel } from '@/data/papel/abrir'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { AvisoItensSemEmpresa } from '@/financeiro/entreEmpresas/AvisoItensSemEmpresa'
import { rotuloDoCentro } from '@/financeiro/plano/centrosDeCusto'
import { useCentrosDeCusto } from '@/financeiro/plano/useCentrosDeCusto'
import { usePlanoDeContas } from '@/financeiro/plano/usePlanoDeContas'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { agingNaData } from '../../central/recebiveis'
import { competenciaDaFatura } from '../../fatura/faturaNoTempo'
import { faixaEmAtraso } from '../../fatura/vencimento'
import { papelContasAReceber } from '../../papeis/papelContasAReceber'
import { BotoesDaFatura } from '../../receber/AcoesDaFatura'
import { useAcoesDaFatura } from '../../receber/useAcoesDaFatura'
import type { Fatura } from '../../tipos'
import { CobrancasAgrupadasDoCliente } from '../agrupada/CobrancasAgrupadasDoCliente'
import { linhaCsvDeContaAReceber } from '../contasAReceber'
import { useCadastrosDaCobranca } from '../useCadastrosDaCobranca'
import { ColunaDoCliente, colunaDeApoio, colunasDaFatura } from './colunas'
import {
  descreverFiltros,
  type FiltrosDoReceber,
  filtrarContasAReceber,
  SITUACOES,
  SO_AS_ABERTAS,
} from './filtrarContasAReceber'

interface Props {
  faturas: readonly Fatura[]
  filtros: FiltrosDoReceber
  /**
   * Takes the whole filter object, not a patch, so callers here spread the current filters before
   * changing a field.
   */
  setFiltros: (filtros: FiltrosDoReceber) => void
}

export function Lancamentos({ faturas, filtros, setFiltros }: Props) {
  const notificar = useToast()
  const { clientes, empresas, hoje, nomeDoCliente } = useCadastrosDaCobranca()
  const marca = useMarcaDoFinanceiro()
  // The row buttons come from acoesDe, while janelas is rendered once after the table rather than
  // inside the rows.
  const { acoesDe, janelas } = useAcoesDaFatura()
  const { nomeDaCategoria } = usePlanoDeContas()
  const { centros } = useCentrosDeCusto()
  const [{ busca }, buscar] = useFiltrosDaTela({ busca: '' })
  // Typing updates the box at once, while the list is filtered by a value React may let lag
  // behind. The CSV and the paper use this deferred value too, so they match the rows on screen
  // rather than the latest keystroke.
  const buscada = useDeferredValue(busca)
  const { clienteId, mes } = filtros
  // Kept apart from the text search so that typing does not repeat the filtering and sorting of
  // all the invoices.
  const filtradas = useMemo(() => filtrarContasAReceber(faturas, filtros, hoje), [faturas, filtros, hoje])
  const visiveis = useMemo(
    () => filtradas.filter(f => textoCasa(buscada, f.numero, f.descricao, nomeDoCliente(f.clienteId))),
    [filtradas, buscada, nomeDoCliente],
  )
  // Starts again from all the invoices and keeps only the client and month, with the situation
  // fixed to open. If the tiles used the filtered list, picking one age would empty the others. As
  // it is, with 300,00 in one range and 500,00 in another, choosing the first still leaves 500,00
  // on the second tile. The text search does not change these totals either.
  const { idades } = useMemo(
    () => agingNaData(filtrarContasAReceber(faturas, { ...SO_AS_ABERTAS, clienteId, mes }, hoje), hoje),
    [faturas, clienteId, mes, hoje],
  )
  // One option for each distinct month found in the invoices, newest first. Invoices without a
  // month are dropped, since an empty id would mean "no filter". Plain text sorting works because
  // the year comes first: 2025-02 lands above 2024-12 after the reverse.
  const meses = useMemo(
    () =>
      [...new Set(faturas.map(competenciaDaFatura))]
        .filter(Boolean)
        .sort()
        .reverse()
        .map(id => ({ id, nome: mesBr(id) })),
    [faturas],
  )
  // Gives undefined when the invoice has no company or its company is not in the list; the client
  // column then receives an empty series and leaves it out.
  const empresaDe = (id: string | undefined) => empresas.find(empresa => empresa.id === id)
  const filtro = (campo: 'situacao' | 'clienteId' | 'mes') => ({
    valor: filtros[campo],
    // Changing a dropdown also clears the age range and the single invoice opened by link. If
    // faturaId stayed, the list would remain stuck on at most that one invoice whatever was
    // chosen. The computed key comes last so that the new value wins over the spread one.
    aoMudar: (valor: string) => setFiltros({ ...filtros, faixa: '', faturaId: '', [campo]: valor }),
  })

  function exportarContasAReceber() {
    // Exports the whole filtered list, not just the 25 rows of the table's current page. Each line
    // is built with the same day used by the filters.
    const linhas = visiveis.map(fatura => linhaCsvDeContaAReceber(fatura, nomeDoCliente(fatura.clienteId), hoje))
    // A falsy result from exportarCsv is reported to the user as an empty list, so the success
    // message appears only after a truthy one.
    if (exportarCsv(linhas, `Contas_a_Receber_${hoje}`)) notificar('Lista exportada!')
    else notificar('Nada para exportar neste filtro.', 'error')
  }

  function imprimirContasAReceber() {
    // The paper gets the rows after the search, but the ages come from the tiles, which ignore the
    // search and the situation. Its age totals can therefore exceed the sum of the rows printed.
    // The described filters use the deferred search text, the same one that selected the rows.
    const html = papelContasAReceber({
      hoje,
      faturas: visiveis,
      nomeDoCliente: fatura => nomeDoCliente(fatura.clienteId),
      aging: idades.map(({ rotulo, centavos }) => ({ rotulo, valorCentavos: centavos })),
      filtros: descreverFiltros(filtros, nomeDoCliente, buscada),
      marca,
    })
    // The result is the text of an error to show, or something falsy when there is nothing to
    // report.
    const erro = abrirPapel(html, 'o relatório')
    if (erro) notificar(erro, 'error')
  }

  // The category and cost centre columns enter only if at least one visible invoice has text for
  // them. The test relies on colunaDeApoio turning missing text into an empty string, which counts
  // as false. The set of columns can therefore change as the user filters, and the test has to run
  // on the visible rows.
  const colunas: Coluna<Fatura>[] = [
    {
      key: 'cliente',
      header: 'Cliente',
      sortable: true,
      // Sorting uses the name as plain text, since the cell itself is a React element that cannot
      // be compared.
      accessor: f => nomeDoCliente(f.clienteId),
      render: f => (
        <ColunaDoCliente
          f={f}
          nome={nomeDoCliente(f.clienteId)}
          serie={String(empresaDe(f.empresaId)?.fiscal?.serieDps ?? '')}
        />
      ),
    },
    // Vazias, só tirariam lugar do cliente.
    ...[
      colunaDeApoio('categoria', 'Categoria', f => f.categoriaId && nomeDaCategoria(f.categoriaId)),
      colunaDeApoio('centro', 'Centro de custo', f => f.centroCustoId && rotuloDoCentro(f.centroCustoId, centros)),
    ].filter(({ accessor }) => visiveis.some(f => accessor?.(f))),
    ...colunasDaFatura(hoje),
    { key: 'acoes', header: 'Ações', align: 'right', render: f => <BotoesDaFatura naLista {...acoesDe(f)} /> },
  ]

  return (
    <>
      <AntesDaLista titulo="Por idade do atraso">
        <Indicadores
          itens={idades.map(({ id, rotulo, centavos, faturas: quantas }) => ({
            id,
            rotulo,
            valor: formatarCentavos(centavos),
            apoio: pluralizar(quantas, 'fatura', 'faturas'),
            tom: centavos && faixaEmAtraso(id) ? 'grave' : undefined,
            ativo: filtros.faixa === id,
            // Clicking the active tile clears the range; clicking another one replaces it. The
            // situation is forced to open because the range filter accepts only open invoices, so
            // a range combined with "pagas" would give an empty list. Removing the range leaves
            // the situation at open rather than restoring the earlier choice.
            aoClicar: () =>
              setFiltros({ ...filtros, faturaId: '', situacao: 'abertas', faixa: filtros.faixa === id ? '' : id }),
          }))}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => buscar({ busca: texto })}
            placeholder="Número, cliente ou descrição"
          />
        }
        filtros={[
          {
            rotulo: 'Situação',
            todos: 'Todas as situações',
            ordenar: false,
            opcoes: SITUACOES,
            ...filtro('situacao'),
          },
          { rotulo: 'Cliente', opcoes: clientes, ...filtro('clienteId') },
          { rotulo: 'Mês', ordenar: false, opcoes: meses, ...filtro('mes') },
        ]}
        mostrando={visiveis.length}
        total={faturas.length}
        nomeDoItem={['fatura', 'faturas']}
        extraAtivo={!!filtros.faixa || !!filtros.faturaId}
        aoLimpar={() => setFiltros({ ...SO_AS_ABERTAS, situacao: '' })}
        acoes={
          <MenuDeAcoes
            rotulo="Exportar"
            icone={<Printer aria-hidden size={16} />}
            itens={[
              { id: 'imprimir', rotulo: 'Imprimir', aoClicar: imprimirContasAReceber },
              { id: 'csv', rotulo: 'Exportar CSV', aoClicar: exportarContasAReceber },
            ]}
          />
        }
      />
      <AvisoItensSemEmpresa itens={visiveis} oque="faturas" />
      {clienteId && <CobrancasAgrupadasDoCliente clienteId={clienteId} />}
      <DataTable
        noEndereco
        columns={colunas}
        data={visiveis}
        getRowId={({ id }) => id}
        pageSize={25}
        emptyMessage="Nenhuma fatura neste filtro."
      />
      {janelas}
    </>
  )
}
