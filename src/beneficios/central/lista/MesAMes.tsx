/*
 * Builds the month-by-month table of benefit orders and exports the same rows as CSV. The first
 * and last months among the orders accepted by pedidoVivo set the span, mesesDosPedidos turns the
 * order list into one row per month, and those rows feed both the table and the export. The
 * columns are fixed at module level, so a cell can use only the month row it receives.
 */
import { mesBr } from '@/data/calendario/textos'
import { exportarCsv } from '@/data/csv/csv'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { corDoTexto, Selo } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { BENEFICIOS, pedidoVivo, ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'
import { type MesDosPedidos, mesesDosPedidos, mesNoCsv } from './mesesDosPedidos'

const valor = (header: string, de: (mes: MesDosPedidos) => number): Coluna<MesDosPedidos> => ({
  key: header,
  header,
  align: 'right',
  // Zero becomes a dash, so a benefit or order type with nothing in that month reads as absent
  // rather than as a zero amount.
  render: mes => (de(mes) ? formatarCentavos(de(mes)) : '—'),
})

function Variacao({ variacao }: Pick<MesDosPedidos, 'variacao'>) {
  if (!variacao) return <span className={corDoTexto.neutro}>sem base</span>
  const { texto, diferencaCentavos: diferenca } = variacao
  return (
    <div className={corDoTexto[diferenca ? (diferenca > 0 ? 'atencao' : 'ok') : 'neutro']}>
      {texto}
      {diferenca !== 0 && <p className="text-xs">{comSinal(diferenca)}</p>}
    </div>
  )
}

const COLUNAS: Coluna<MesDosPedidos>[] = [
  {
    key: 'mes',
    header: 'Competência',
    render: ({ competencia, emAndamento, emAndamentoCentavos }) => (
      <>
        {mesBr(competencia)}{' '}
        {emAndamento > 0 && (
          <Selo title={`Previsto: ${formatarCentavos(emAndamentoCentavos)} — soma quando for aprovado`}>
            {emAndamento} em andamento
          </Selo>
        )}
      </>
    ),
  },
  ...BENEFICIOS.map(um => valor(ROTULOS_DOS_BENEFICIOS[um], mes => mes.porBeneficio[um].totalCentavos)),
  valor('Pedido do mês', mes => mes.mensalCentavos),
  valor('Avulsos', mes => mes.avulsoCentavos),
  {
    key: 'total',
    header: 'Total',
    align: 'right',
    // The dash depends on the month having orders, not on the amount, so orders that add up to
    // zero still show a formatted zero.
    render: mes => (mes.pedidos ? <b>{formatarCentavos(mes.totalCentavos)}</b> : '—'),
  },
  { key: 'pessoas', header: 'Pessoas', align: 'right', render: mes => (mes.pedidos ? mes.pessoas : '—') },
  { key: 'variacao', header: 'Variação', align: 'right', render: mes => <Variacao variacao={mes.variacao} /> },
]

export function MesAMes({ pedidos }: { pedidos: readonly CabecalhoDoPedido[] }) {
  // Months are year-first text, so the plain sort is chronological: 2024-12 comes before 2025-01.
  const comPedido = pedidos
    .filter(pedidoVivo)
    .map(({ competencia }) => competencia)
    .sort()
  const primeiro = comPedido[0]
  const ultimo = comPedido.at(-1)
  // The span comes from the filtered orders, but mesesDosPedidos receives the whole list. With no
  // live order both ends are undefined and the table gets an empty list.
  const meses = primeiro && ultimo ? mesesDosPedidos(pedidos, primeiro, ultimo) : []
  const exportar = () => exportarCsv(meses.map(mesNoCsv), `pedidos-de-beneficio-mes-a-mes-${primeiro}-a-${ultimo}.csv`)
  return (
    <>
      <div className="flex flex-wrap items-center justify-between gap-2 text-sm text-slate-600">
        Só somam os pedidos aprovados.
        <BotaoDeExportar exportar={exportar} />
      </div>
      <DataTable
        columns={COLUNAS}
        data={meses}
        getRowId={mes => mes.competencia}
        classeDaLinha={mes => !mes.pedidos && 'text-slate-500'}
        emptyMessage="Nenhum pedido neste filtro."
      />
    </>
  )
}
