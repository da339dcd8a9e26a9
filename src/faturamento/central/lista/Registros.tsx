/*
 * Shows what happened in a period, entry by entry: receipts in one view, credit notes and
 * cancellations in the other. Each view passes the invoices and the dates to a function that
 * returns totals and lines, and draws indicators above a table. The table is shared: it supplies
 * the columns common to both and opens the invoice behind a line. Amounts stay in centavos until
 * the moment they are drawn.
 */
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ListaDeBarras } from '@/data/ui/graficos/barras'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { Fatura } from '../../tipos'
import { creditosECancelamentos, recebimentosDoPeriodo } from '../registrosDoPeriodo'
import type { Central } from '../useCentral'

/**
 * `faturas` must come without the period filter already applied. The dates here are for the
 * entries, and an invoice from outside the period may have an entry inside it.
 */
type Props = Periodo & { central: Central; faturas: readonly Fatura[] }
/**
 * What the shared table needs from any line. `chave` identifies the entry and `faturaId` the
 * invoice, so two entries of the same invoice can be separate rows.
 */
type Registro = { chave: string; faturaId: string; clienteId: string; numero: string; em: string }

/**
 * The type parameter lets each view add columns that read its own fields, such as `forma` or
 * `motivo`, while the first three columns rely only on `Registro`.
 */
function TabelaDoRegistro<L extends Registro>(props: {
  central: Central
  linhas: L[]
  colunas: Coluna<L>[]
  vazia: string
}) {
  const { nomes, abrirFatura } = props.central
  return (
    <DataTable
      noEndereco
      data={props.linhas}
      getRowId={({ chave }) => chave}
      aoAbrir={({ faturaId }) => abrirFatura(faturaId)}
      emptyMessage={props.vazia}
      columns={[
        { key: 'cliente', header: 'Cliente', render: ({ clienteId }) => nomes.cliente(clienteId) ?? '—' },
        { key: 'numero', header: 'Fatura', render: ({ numero }) => numero || '—' },
        { key: 'em', header: 'Dia', render: ({ em }) => diaBr(em) },
        ...props.colunas,
      ]}
    />
  )
}

/**
 * The bars and the table come from the same `recebido`, so they describe the same receipts. The
 * bars are left out when there are none, and the table then explains the empty period.
 */
export function RecebimentosDoPeriodo({ central, faturas, de, ate }: Props) {
  const { data: contas } = useCollection('contas_financeiras')
  // Recomputed only when the invoices or the dates change, and not when the accounts arrive, since
  // those only supply names.
  const recebido = useMemo(() => recebimentosDoPeriodo(faturas, de, ate), [faturas, de, ate])
  // Tells two cases apart: an entry with no account says so, while an id that is not among the
  // loaded accounts, or an account without a nickname, shows a dash.
  const nomeDaConta = (id: string) =>
    id ? contas.find(conta => conta.id === id)?.apelido || '—' : 'Sem conta informada'
  // Draws one card for either grouping. The naming function is the difference: a payment form is
  // already its own label, and an account id has to be looked up. The amount sets the bar and the
  // number of receipts goes below as support.
  const barras = (titulo: string, grupos: typeof recebido.porForma, nomeDe: (chave: string) => string) => (
    <Cartao>
      <CartaoTitulo>{titulo}</CartaoTitulo>
      <ListaDeBarras
        formatar={formatarCentavos}
        linhas={grupos.map(({ chave, totalCentavos, quantidade }) => ({
          rotulo: nomeDe(chave),
          valor: totalCentavos,
          apoio: pluralizar(quantidade, 'recebimento', 'recebimentos'),
        }))}
      />
    </Cartao>
  )
  return (
    <>
      <Indicadores
        itens={[
          { rotulo: 'Recebido', valor: formatarCentavos(recebido.totalCentavos) },
          { rotulo: 'Principal', valor: formatarCentavos(recebido.principalCentavos) },
          { rotulo: 'Juros e multa', valor: formatarCentavos(recebido.encargosCentavos) },
          { rotulo: 'Recebimentos', valor: recebido.quantidade },
        ]}
      />
      {recebido.quantidade > 0 && (
        <div className="grid grid-cols-1 gap-4 md:grid-cols-2">
          {barras('Por forma de pagamento', recebido.porForma, forma => forma)}
          {barras('Por conta', recebido.porConta, nomeDaConta)}
        </div>
      )}
      <TabelaDoRegistro
        central={central}
        linhas={recebido.linhas}
        vazia="Nenhum recebimento neste período."
        colunas={[
          { key: 'forma', header: 'Forma', render: ({ forma }) => forma },
          { key: 'conta', header: 'Conta', render: ({ contaId }) => nomeDaConta(contaId) },
          { key: 'valor', header: 'Valor', align: 'right', render: linha => formatarCentavos(linha.totalCentavos) },
        ]}
      />
    </>
  )
}

/**
 * Follows the same path as the receipts, but both kinds of entry share one table, and the first
 * added column tells them apart.
 */
export function CreditosECancelamentos({ central, faturas, de, ate }: Props) {
  // Credits and cancellations are totalled separately, so the two indicators are never a single
  // mixed sum.
  const registro = useMemo(() => creditosECancelamentos(faturas, de, ate), [faturas, de, ate])
  return (
    <>
      <Indicadores
        itens={[
          { rotulo: 'Notas de crédito', valor: formatarCentavos(registro.creditosCentavos) },
          { rotulo: 'Faturas canceladas', valor: formatarCentavos(registro.canceladoCentavos) },
        ]}
      />
      <TabelaDoRegistro
        central={central}
        linhas={registro.linhas}
        vazia="Nenhuma nota de crédito nem cancelamento neste período."
        colunas={[
          {
            key: 'tipo',
            header: 'O quê',
            // Anything that is not a credit is shown as a cancellation, so a third kind of entry
            // would need its own case here.
            render: ({ tipo }) => (tipo === 'credito' ? 'Nota de crédito' : 'Cancelamento'),
          },
          {
            key: 'motivo',
            header: 'Motivo',
            // Lets the reason wrap onto several lines, as it is free text and may be long.
            render: ({ motivo }) => <span className="whitespace-normal">{motivo}</span>,
          },
          { key: 'por', header: 'Quem', render: ({ por }) => por || '—' },
          { key: 'valor', header: 'Valor', align: 'right', render: ({ centavos }) => formatarCentavos(centavos) },
        ]}
      />
    </>
  )
}
