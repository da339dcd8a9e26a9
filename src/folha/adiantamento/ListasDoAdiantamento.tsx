/*
 * Shows an adiantamento as two tables, those who receive and those left out with the reason. It
 * only displays the lists it is given and computes nothing.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import type { ForaDoAdiantamento, LinhaDoAdiantamento, PlanoDoAdiantamento } from './tipos'

const QUEM_RECEBE: Coluna<LinhaDoAdiantamento>[] = [
  { key: 'funcionarioNome', accessor: l => l.funcionarioNome, header: 'Quem recebe', sortable: true },
  {
    key: 'baseCentavos',
    // The accessor keeps the number and render makes the text. Sorting by text would put 1.000,00
    // before 900,00.
    accessor: l => l.baseCentavos,
    header: 'Base',
    align: 'right',
    sortable: true,
    render: l => formatarCentavos(l.baseCentavos),
  },
  {
    key: 'pct',
    accessor: l => l.pct,
    header: 'Percentual',
    align: 'right',
    sortable: true,
    render: l => percentualEmTexto(l.pct),
  },
  {
    key: 'centavos',
    accessor: l => l.centavos,
    header: 'Adiantamento',
    align: 'right',
    sortable: true,
    render: l => <b>{formatarCentavos(l.centavos)}</b>,
  },
]

const QUEM_FICA_FORA: Coluna<ForaDoAdiantamento>[] = [
  { key: 'funcionarioNome', accessor: l => l.funcionarioNome, header: 'Quem fica de fora' },
  { key: 'motivo', header: 'Por quê', render: ({ motivo }) => <span className="whitespace-normal">{motivo}</span> },
]

/**
 * Both lists have funcionarioId, so one function identifies the rows of either; a person must not
 * appear twice in the same list.
 */
const idDe = ({ funcionarioId }: { funcionarioId: string }) => funcionarioId

/**
 * The first table is drawn even with no rows, so that its message explains why. The second appears
 * only when somebody was left out.
 */
export const ListasDoAdiantamento = ({ linhas, fora }: Pick<PlanoDoAdiantamento, 'linhas' | 'fora'>) => (
  <>
    <DataTable
      columns={QUEM_RECEBE}
      data={linhas}
      getRowId={idDe}
      emptyMessage="Ninguém recebe adiantamento nesta empresa neste mês. O percentual de cada pessoa fica na ficha, na aba do contrato."
    />
    {fora.length > 0 && <DataTable columns={QUEM_FICA_FORA} data={fora} getRowId={idDe} pageSize={10} />}
  </>
)
