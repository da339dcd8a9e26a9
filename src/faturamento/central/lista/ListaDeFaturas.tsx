/*
 * Draws the invoices as a sortable table, where opening a row opens the invoice through `central`.
 * Columns separate the value used for sorting from the text shown, so money and dates are ordered
 * by their raw values and only then formatted. The rows arrive already filtered and in their
 * default order. The page is shortened while a search is being typed, to keep each key cheap. When
 * there are no rows, the message depends on whether the hub has no invoices or the filters let
 * none through.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import type { useMarcados } from '@/data/ui/listas/useMarcados'
import { competenciaDaFatura } from '../../fatura/faturaNoTempo'
import type { Fatura } from '../../tipos'
import { dinheiroNaLista } from '../totaisDaLista'
import type { Central } from '../useCentral'
import { SelosDaFatura } from './SelosDaFatura'

/**
 * Shows the client over a second line. Both are truncated, so the full text is repeated in the
 * tooltip.
 */
function CelulaDoCliente({ fatura, nomes }: { fatura: Fatura; nomes: Central['nomes'] }) {
  const cliente = nomes.cliente(fatura.clienteId) ?? '—'
  // The invoice's own description wins, then the contract's name, then "Avulsa" when there is no
  // contract. The contract lookup may find nothing, hence the empty fallback in the tooltip.
  const descricao = fatura.descricao || (fatura.contratoId ? nomes.contrato(fatura.contratoId) : 'Avulsa')
  return (
    <div title={`${cliente} — ${descricao ?? ''}`} className="max-w-sm min-w-0">
      <div className="truncate">{cliente}</div>
      <div className="truncate text-xs font-normal text-slate-600">{descricao}</div>
    </div>
  )
}

/**
 * Builds a money column for any field returned by `dinheiroNaLista`; the type of `campo` stops a
 * column from naming a field that does not exist there.
 */
const emDinheiro = (hoje: Dia, campo: keyof ReturnType<typeof dinheiroNaLista>, header: string): Coluna<Fatura> => ({
  key: campo,
  header,
  align: 'right',
  sortable: true,
  // Sorts by the number of centavos. As formatted text, an amount of 1000000 could come before one
  // of 90000.
  accessor: fatura => dinheiroNaLista(fatura, hoje)[campo],
  render: fatura => formatarCentavos(dinheiroNaLista(fatura, hoje)[campo]),
})

/** Enquanto se digita, só se desenham as que cabem na tela. */
const LINHAS_A_VISTA = 10

interface Props {
  central: Central
  faturas: readonly Fatura[]
  marcadas: ReturnType<typeof useMarcados>
  /**
   * True while the trimmed search box differs from the address. The table then draws pages of ten
   * rows; otherwise `undefined` leaves the page size to `DataTable`.
   */
  digitando: boolean
}

export function ListaDeFaturas({ central, faturas, marcadas, digitando }: Props) {
  const { nomes, hoje } = central
  const colunas: Coluna<Fatura>[] = [
    {
      key: 'cliente',
      header: 'Cliente',
      sortable: true,
      cede: { peso: 1, minimoPx: 200 },
      accessor: fatura => nomes.cliente(fatura.clienteId),
      // The label names the invoice and the client, so that each box can be told apart by a screen
      // reader. An invoice without a number is called "prevista".
      marca: fatura => (
        <CaixaDaLinha
          rotulo={`Escolher a fatura ${fatura.numero || 'prevista'} de ${nomes.cliente(fatura.clienteId) ?? '—'}`}
          {...marcadas.marca(fatura.id)}
        />
      ),
      render: fatura => <CelulaDoCliente fatura={fatura} nomes={nomes} />,
    },
    {
      key: 'numero',
      header: 'Nº',
      sortable: true,
      // Sorting uses the number as stored; the dash for a missing one exists only on screen.
      accessor: ({ numero }) => numero,
      render: ({ numero }) => numero || '—',
    },
    {
      key: 'competencia',
      header: 'Competência',
      sortable: true,
      accessor: competenciaDaFatura,
      // When there is no month to write, the cell shows a dash and not a blank.
      render: fatura => mesBr(competenciaDaFatura(fatura)) || '—',
    },
    {
      key: 'vencimento',
      header: 'Vencimento',
      sortable: true,
      accessor: ({ dataVencimento }) => dataVencimento,
      render: ({ dataVencimento }) => diaBr(dataVencimento) || '—',
    },
    emDinheiro(hoje, 'brutoCentavos', 'Bruto'),
    { ...emDinheiro(hoje, 'liquidoCentavos', 'Líquido'), ocultarNoCartao: true },
    emDinheiro(hoje, 'saldoCentavos', 'Saldo'),
    { key: 'situacao', header: 'Situação', render: fatura => <SelosDaFatura fatura={fatura} central={central} /> },
  ]
  return (
    <DataTable
      noEndereco
      columns={colunas}
      data={faturas}
      pageSize={digitando ? LINHAS_A_VISTA : undefined}
      getRowId={({ id }) => id}
      aoAbrir={({ id }) => central.abrirFatura(id)}
      emptyMessage={
        central.faturas.length
          ? 'Nenhuma fatura passa nestes filtros.'
          : 'Nenhuma fatura ainda. Emita as dos contratos em "A faturar", ou lance uma avulsa.'
      }
    />
  )
}
