/*
 * Summarises what came in this month and what is still owed. The same invoices go through two
 * calculations, ageing as of today and receipts from the first of the month until today. The tiles
 * at the top and the two tables below read those shared results, so a tile and its table rest on
 * the same rows. Opening a row of the debt table hands the client's id to the parent, which
 * decides what to do with it.
 */
import { useMemo } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { DataTable } from '@/data/ui/listas/DataTable'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { agingNaData, type IdadeDoCliente } from '../../central/recebiveis'
import { recebimentosDoPeriodo } from '../../central/registrosDoPeriodo'
import { somaDoCampo } from '../../emitir/totais'
import type { Fatura } from '../../tipos'
import { useCadastrosDaCobranca } from '../useCadastrosDaCobranca'

/**
 * Zero and missing both become a dash, which keeps the age grid readable. The tiles at the top
 * call formatarCentavos directly, so a zero there is still written as an amount.
 */
const emReais = (centavos: number | undefined) => (centavos ? formatarCentavos(centavos) : '—')

export function RecebimentosEAtraso({
  faturas,
  aoEscolher,
}: {
  faturas: readonly Fatura[]
  /**
   * Called with the id of the client whose row was opened in the debt table; the receipts table
   * has no such action.
   */
  aoEscolher: (clienteId: string) => void
}) {
  const { hoje, nomeDoCliente } = useCadastrosDaCobranca()
  // Invoices without a readable due date are kept apart in semData, outside totalCentavos, and so
  // the "A receber" tile adds the two. With 1.000,00 dated and 200,00 undated it shows 1.200,00
  // and notes the 200,00 underneath. The debt table's empty message makes the same distinction, so
  // that it does not claim nobody owes when undated invoices remain.
  const aging = useMemo(() => agingNaData(faturas, hoje), [faturas, hoje])
  // The period opens on day 01 of the current month: on 2025-03-10 it runs from 2025-03-01 to
  // 2025-03-10. The resulting lines feed both the two receipt tiles and the table at the bottom.
  const { linhas } = useMemo(() => recebimentosDoPeriodo(faturas, `${hoje.slice(0, 7)}-01`, hoje), [faturas, hoje])
  return (
    <>
      <Indicadores
        itens={[
          { rotulo: 'Recebido no mês', valor: formatarCentavos(somaDoCampo(linhas, 'totalCentavos')), tom: 'ok' },
          { rotulo: 'Juros e multa no mês', valor: formatarCentavos(somaDoCampo(linhas, 'encargosCentavos')) },
          {
            rotulo: 'A receber',
            valor: formatarCentavos(aging.totalCentavos + aging.semData.centavos),
            apoio: aging.semData.faturas > 0 && `${formatarCentavos(aging.semData.centavos)} sem vencimento legível`,
          },
          {
            rotulo: 'Vencido',
            valor: formatarCentavos(aging.vencidoCentavos),
            tom: aging.vencidoCentavos ? 'grave' : undefined,
          },
        ]}
      />
      <CartaoTitulo>Quem deve, e há quanto tempo</CartaoTitulo>
      <DataTable<IdadeDoCliente>
        data={aging.porCliente}
        getRowId={({ clienteId }) => clienteId}
        aoAbrir={({ clienteId }) => aoEscolher(clienteId)}
        emptyMessage={aging.semData.faturas ? 'Só se deve o que está sem vencimento.' : 'Ninguém deve nada.'}
        columns={[
          {
            key: 'cliente',
            header: 'Cliente',
            cede: { peso: 1, minimoPx: 160 },
            render: ({ clienteId }) => nomeDoCliente(clienteId),
          },
          ...aging.faixas.map(({ id, rotulo }) => ({
            key: id,
            header: rotulo,
            align: 'right' as const,
            // There is one column for each range the ageing returns, so a new range appears here
            // without further change. A client with nothing in a range yields undefined or zero,
            // and both become a dash.
            render: ({ faixas }: IdadeDoCliente) => emReais(faixas[id]),
          })),
          { key: 'total', header: 'Total', align: 'right', render: ({ totalCentavos }) => emReais(totalCentavos) },
        ]}
      />
      <CartaoTitulo>O que entrou neste mês</CartaoTitulo>
      <DataTable
        data={linhas}
        getRowId={({ chave }) => chave}
        emptyMessage="Nenhum recebimento neste mês."
        columns={[
          { key: 'cliente', header: 'Cliente', render: ({ clienteId }) => nomeDoCliente(clienteId) },
          { key: 'fatura', header: 'Fatura', render: ({ numero }) => numero },
          { key: 'em', header: 'Dia', render: ({ em }) => diaBr(em) },
          { key: 'forma', header: 'Forma', render: ({ forma }) => forma },
          {
            key: 'encargos',
            header: 'Juros e multa',
            align: 'right',
            // A receipt without interest or fine shows a dash here, while the tile above still
            // adds up the same field over all the lines.
            render: linha => emReais(linha.encargosCentavos),
          },
          { key: 'total', header: 'Recebido', align: 'right', render: linha => emReais(linha.totalCentavos) },
        ]}
      />
    </>
  )
}
