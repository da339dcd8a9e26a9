/*
 * Lists measurements in a table with their progress, status, measured value and row actions. It
 * keeps no data of its own: opening, duplicating and deleting are passed to the callbacks of the
 * parent. A measurement without valores is treated as still being counted, both in the progress
 * text and in the value cell.
 */
import { CopyPlus, Trash2 } from 'lucide-react'
import { proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { entradasPorContar } from '../entradasDepois'
import type { Medicao } from '../tipos'

/**
 * Being a Record over the status type, this stops compiling if a status is added without a tone.
 */
const TONS: Record<Medicao['status'], Tom> = { Aberta: 'atencao', Fechada: 'info', Faturada: 'ok' }

/**
 * Joins the parts that apply and drops the falsy ones. An attestation hides an earlier divergence.
 * With 58 of 60 shifts covered, an attestation and later clock entries, it gives '58 de 60 turnos
 * cobertos · atestada pelo cliente · o ponto mudou depois'.
 */
function andamento(medicao: Medicao): string {
  const { valores, postos, atesto } = medicao
  const turnos = valores
    ? `${valores.turnosCobertos} de ${valores.turnosPrevistos} turnos cobertos`
    : `${pluralizar(postos.length, 'posto', 'postos')} · em apuração`
  return [
    turnos,
    atesto?.atestadoEm ? 'atestada pelo cliente' : atesto?.divergencia && 'divergência apontada',
    entradasPorContar(medicao).length > 0 && 'o ponto mudou depois',
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * Passed directly as the column's render function, so it receives the whole row and may return
 * plain text.
 */
function ValorMedido({ valores }: Medicao) {
  if (!valores) return '—'
  // Both deductions appear as one figure below the net value: 15000 and 5000 cents show as a
  // single 20000. A sum of zero leaves the line out.
  const desconto = valores.descontoPostoCentavos + valores.glosaImrCentavos
  return (
    <div className="tabular-nums">
      {formatarCentavos(valores.liquidoCentavos)}
      {desconto > 0 && <p className="text-xs text-red-700">− {formatarCentavos(desconto)}</p>}
    </div>
  )
}

interface Props {
  medicoes: readonly Medicao[]
  /**
   * May return undefined, and then the line under the client's name stays blank.
   */
  numeroDoContrato: (id: string) => string | undefined
  /**
   * Id of the measurement being duplicated; only its button is disabled, and a value matching no
   * row leaves them all enabled.
   */
  duplicando: string
  aoAbrir: (medicao: Medicao) => void
  aoDuplicar: (medicao: Medicao) => void
  aoExcluir: (medicao: Medicao) => void
}

export function TabelaDeMedicoes({ medicoes, numeroDoContrato, duplicando, aoAbrir, aoDuplicar, aoExcluir }: Props) {
  const colunas: Coluna<Medicao>[] = [
    {
      key: 'cliente',
      header: 'Cliente',
      sortable: true,
      accessor: ({ clienteNome }) => clienteNome,
      render: ({ clienteNome, contratoId }) => (
        <div>
          <p>{clienteNome || 'sem cliente'}</p>
          <p className="text-xs text-slate-500">{numeroDoContrato(contratoId)}</p>
        </div>
      ),
    },
    {
      key: 'mes',
      header: 'Competência',
      sortable: true,
      // The raw year-month text orders chronologically, which the formatted month in the cell
      // would not guarantee.
      accessor: uma => uma.competencia,
      render: uma => mesBr(uma.competencia),
    },
    { key: 'andamento', header: 'Apuração', accessor: andamento },
    { key: 'status', header: 'Situação', render: ({ status }) => <Selo tom={TONS[status]}>{status}</Selo> },
    {
      key: 'valor',
      header: 'Valor medido',
      align: 'right',
      sortable: true,
      // A measurement without valores counts as 0 here, although its cell shows a dash.
      accessor: ({ valores }) => valores?.liquidoCentavos ?? 0,
      render: ValorMedido,
    },
    {
      key: 'acoes',
      header: <span className="sr-only">Ações</span>,
      align: 'right',
      // Deleting is offered only while the status is 'Aberta', whereas duplicating is offered in
      // any status and names the following month in its title.
      render: medicao => (
        <div className="flex justify-end">
          {medicao.status === 'Aberta' && (
            <BotaoIcone title="Excluir a medição aberta" onClick={() => aoExcluir(medicao)}>
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
          )}
          <BotaoIcone
            title={`Duplicar para ${mesBr(proximaCompetencia(medicao.competencia))}: mesmos postos e indicadores, apuração zerada`}
            disabled={duplicando === medicao.id}
            onClick={() => aoDuplicar(medicao)}
          >
            <CopyPlus aria-hidden size={16} />
          </BotaoIcone>
        </div>
      ),
    },
  ]
  return (
    <DataTable
      noEndereco
      columns={colunas}
      data={medicoes}
      getRowId={({ id }) => id}
      aoAbrir={aoAbrir}
      emptyMessage="Nenhuma medição com estes filtros."
    />
  )
}
