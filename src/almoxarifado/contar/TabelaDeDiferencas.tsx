/*
 * Lists count lines with expected, counted and difference, plus the money value for those allowed
 * to see it. The parent decides which lines come in; this code formats them and asks the given
 * cost function for the value of each difference.
 */
import { juntarClasses } from '@/data/texto/basico'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { dinheiroDoAlmox } from '../itens/textosDoItem'
import { formatarQuantidade } from '../saldos/quantidades'
import { chaveDaLinha } from '../saldos/saldo'
import type { LinhaDaContagem } from '../tiposDoMaterial'
import { type CustoDoItem, valorDaDiferenca } from './contagens'
import { comSinal } from './papelDasDivergencias'

interface Props extends Pick<CadastroDoAlmox, 'itensPorId'> {
  linhas: readonly LinhaDaContagem[]
  veValores: boolean
  custoDoItem: CustoDoItem
}

/**
 * Green for a surplus, red for a shortage and grey for no difference.
 */
const corDaDiferenca = (delta: number): string => {
  if (delta === 0) return 'text-slate-500'
  return delta > 0 ? 'text-emerald-700' : 'text-red-700'
}

export function TabelaDeDiferencas({ linhas, itensPorId, veValores, custoDoItem }: Props) {
  // Three answers are kept apart: a dash when there is no difference, 'sem custo' when there is
  // one but its cost is unknown, and the amount otherwise. Testing for null rather than falsiness
  // lets an amount of 0 appear as money.
  const valor = (linha: LinhaDaContagem) => {
    if (!linha.delta) return '—'
    const centavos = valorDaDiferenca(linha, custoDoItem)
    if (centavos === null) return 'sem custo'
    return <span className={centavos < 0 ? 'text-red-700' : undefined}>{dinheiroDoAlmox(centavos)}</span>
  }
  // Without permission the last entry is `false`, and it is filtered out before reaching the
  // table, so the column is absent rather than blank.
  const colunas: (Coluna<LinhaDaContagem> | false)[] = [
    {
      key: 'item',
      header: 'Item',
      cede: { peso: 1, minimoPx: 160 },
      // The item may be missing from the register; the name then comes from the line, or falls
      // back to 'Item'.
      render({ itemId, nome }) {
        const item = itensPorId.get(itemId)
        return (
          <span className="flex min-w-0 items-center gap-2">
            <MiniaturaDoItem item={item} tamanho={36} />
            <span className="min-w-0">
              <ComApoio apoio={[item?.codigo]}>{nome || item?.nome || 'Item'}</ComApoio>
            </span>
          </span>
        )
      },
    },
    { key: 'tamanho', header: 'Tamanho', render: ({ tamanho }) => tamanho || '—' },
    {
      key: 'esperado',
      header: 'Esperado',
      align: 'right',
      sortable: true,
      // Sorting goes by the number itself; as formatted text, 10 could come before 9.
      accessor: ({ esperado }) => esperado,
      render: ({ esperado }) => formatarQuantidade(esperado),
    },
    {
      key: 'contado',
      header: 'Contado',
      align: 'right',
      sortable: true,
      accessor: ({ contado }) => contado,
      render: ({ contado }) => formatarQuantidade(contado),
    },
    {
      key: 'diferenca',
      header: 'Diferença',
      align: 'right',
      sortable: true,
      accessor: ({ delta }) => delta,
      // A line without `delta` is drawn as zero, in grey. The sort above still receives the raw
      // value.
      render: ({ delta = 0 }) => (
        <span className={juntarClasses('font-medium', corDaDiferenca(delta))}>{comSinal(delta)}</span>
      ),
    },
    veValores && { key: 'valor', header: 'Valor', align: 'right', render: valor },
  ]
  // Rows are identified by the line key instead of the item id, since one item can have several
  // lines, one for each size.
  return (
    <DataTable
      data={linhas}
      columns={colunas.filter(coluna => coluna !== false)}
      getRowId={chaveDaLinha}
      pageSize={50}
      emptyMessage="Nenhuma diferença."
    />
  )
}
