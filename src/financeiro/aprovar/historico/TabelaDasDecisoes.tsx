/*
 * Table of approval decisions, one row per record, with the main fact of each cell on top and its
 * details in small print below. It shows the rows it is given; filtering and the initial
 * newest-first order are done by the caller. Labels and formats come from `decisoes`, shared with
 * the CSV and the printed report.
 */
import type { ReactNode } from 'react'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { useNomeDaEmpresa } from '../useNomeDaEmpresa'
import { dataEHoraDaDecisao, EIXOS, formatarEspera, valorDaDecisao } from './decisoes'
import type { DecisaoDeAprovacao, Desfecho } from './tipos'

/**
 * Partial on purpose of the type: `cancelado` and `saiu` have no entry, so their badge receives an
 * undefined tone.
 */
const TONS: Partial<Record<Desfecho['decisao'], Tom>> = {
  aprovado: 'ok',
  nivel1: 'aCaminho',
  recusado: 'grave',
  devolvido: 'atencao',
}

/**
 * Empty, null or false details are dropped before joining, which lets callers write `campo &&
 * texto` without leaving a loose separator.
 */
const celula = (principal: ReactNode, ...apoios: (string | false | null | undefined)[]) => (
  <span className="block min-w-32 whitespace-normal">
    {principal}
    <span className="block text-xs font-normal text-slate-600">{apoios.filter(Boolean).join(' · ')}</span>
  </span>
)

export function TabelaDasDecisoes({ decisoes }: { decisoes: readonly DecisaoDeAprovacao[] }) {
  const nomeDaEmpresa = useNomeDaEmpresa()
  const colunas: Coluna<DecisaoDeAprovacao>[] = [
    {
      key: 'titulo',
      header: 'Pedido',
      render: d =>
        celula(
          d.titulo,
          EIXOS.tipo(d).nome,
          d.contraparte,
          nomeDaEmpresa(d.empresaId),
          d.solicitanteNome && `pediu: ${d.solicitanteNome}`,
        ),
    },
    {
      key: 'valor',
      header: 'Valor',
      align: 'right',
      sortable: true,
      // Sorting uses the number in centavos; the formatted text would put R$ 10,00 before R$ 9,00.
      accessor: d => d.valorCentavos,
      render: valorDaDecisao,
    },
    {
      key: 'decisao',
      header: 'Decisão',
      render: d =>
        celula(<Selo tom={TONS[d.decisao]}>{EIXOS.decisao(d).nome}</Selo>, d.motivo && `Motivo: ${d.motivo}`),
    },
    {
      key: 'quem',
      header: 'Quem',
      render: d =>
        celula(d.porNome || 'não identificado', d.noLugarDe && `no lugar de ${d.noLugarDe}`, EIXOS.canal(d).nome),
    },
    {
      key: 'em',
      header: 'Quando',
      sortable: true,
      // The raw instant is the sort key, since the text shown starts with the day of the month and
      // would not sort by time.
      accessor: d => d.em,
      render: d =>
        celula(
          <span className="whitespace-nowrap">{dataEHoraDaDecisao(d)}</span>,
          `na fila ${formatarEspera(d.esperaHoras)}`,
        ),
    },
  ]
  return (
    <DataTable
      noEndereco
      columns={colunas}
      data={decisoes}
      getRowId={({ id }) => id}
      emptyMessage="Nenhuma decisão neste recorte."
    />
  )
}
