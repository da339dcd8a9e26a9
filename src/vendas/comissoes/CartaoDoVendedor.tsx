/*
 * Shows one salesperson's commission for a month: the total, the items behind it, and the state of
 * the matching expense in accounts payable. Everything comes from `comissao`; the card keeps no
 * state and makes no request, leaving the launch to the parent's `aoLancar`. The items feed one
 * table, which draws them either through the columns or through the compact card layout, both
 * relying on the same formatters.
 */
import { Receipt } from 'lucide-react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import type { ComissaoDoMes, ItemDeComissao } from './tipos'

interface Props {
  comissao: ComissaoDoMes
  /**
   * Turns the contract id into readable text, and is used by both the column and the compact card
   * so the two agree.
   */
  rotuloDoContrato: (contratoId: string) => string
  /**
   * The parent raises it while the launch is in progress; it disables the button, which prevents a
   * second click, and makes the icon pulse.
   */
  lancando: boolean
  /** Sem ele, a pessoa só consulta. */
  aoLancar?: () => void
}

/**
 * Commission items are given an id from their position in the list, as text. It identifies a row
 * only within the current list and must not be stored or used to find an item later.
 */
type Linha = ItemDeComissao & { id: string }

/**
 * Negative amounts turn red, and the text never wraps, so the sign and currency stay beside the
 * number.
 */
const Valor = ({ centavos }: { centavos: number }) => (
  <span className={centavos < 0 ? 'whitespace-nowrap text-red-700' : 'whitespace-nowrap'}>
    {formatarCentavos(centavos)}
  </span>
)

/**
 * A function rather than a constant because the contract column needs the label lookup received by
 * the card.
 */
const colunas = (rotuloDoContrato: Props['rotuloDoContrato']): Coluna<Linha>[] => [
  { key: 'origem', header: 'Origem', accessor: ({ texto }) => texto, cede: { peso: 2, minimoPx: 140 } },
  {
    key: 'contrato',
    header: 'Contrato',
    // The column's value is the label, not the id, so whatever the table does with it works on the
    // text people see.
    accessor: ({ contratoId }) => rotuloDoContrato(contratoId),
    cede: { peso: 3, minimoPx: 140 },
  },
  {
    key: 'base',
    header: 'Base',
    align: 'right',
    // The accessor hands over the raw number of cents and `render` only changes its appearance.
    // Returning formatted text here would make the value compare as text, where "9" comes after
    // "10".
    accessor: ({ baseCentavos }) => baseCentavos,
    render: ({ baseCentavos }) => formatarCentavos(baseCentavos),
  },
  {
    key: 'pct',
    header: '%',
    align: 'right',
    accessor: ({ percentualPct }) => percentualPct,
    render: ({ percentualPct }) => percentualEmTexto(percentualPct),
  },
  {
    key: 'comissao',
    header: 'Comissão',
    align: 'right',
    // Uses `Valor` instead of plain formatting so that a negative item shows in red, like the
    // total in the header.
    accessor: ({ valorCentavos }) => valorCentavos,
    render: ({ valorCentavos }) => <Valor centavos={valorCentavos} />,
  },
]

/**
 * The button needs both `aoLancar` and an empty `presa`; a fixed expense hides it even from
 * someone allowed to launch. `lancada` changes only its look and wording, since the first launch
 * and the update call the same function.
 */
export function CartaoDoVendedor({ comissao, rotuloDoContrato, lancando, aoLancar }: Props) {
  // `presa` is not a flag but a piece of sentence, placed right after "A despesa", so its text
  // must read on from there. `lancadoCentavos` is the amount still in accounts payable, and the
  // advice beside it depends on the total: above zero asks for an update, zero or less asks for
  // the entry to be deleted.
  const { vendedorNome, totalCentavos, itens, lancada, lancadoCentavos, presa } = comissao
  return (
    <Cartao>
      <div className="mb-3 flex flex-wrap items-center gap-x-4 gap-y-2">
        <h2 className="flex min-w-0 flex-1 items-center gap-2 font-semibold text-slate-900">
          {vendedorNome}
          {lancada && <Selo tom="ok">já lançada</Selo>}
        </h2>
        <p className="text-lg font-semibold tabular-nums">
          <Valor centavos={totalCentavos} />
        </p>
        {aoLancar && !presa && (
          <Botao
            variante={lancada ? 'secundario' : 'primario'}
            icone={<Receipt aria-hidden size={16} className={lancando ? 'animate-pulse' : undefined} />}
            disabled={lancando}
            title={
              lancada
                ? 'Já existe a despesa deste mês — clicar atualiza o valor no MESMO lançamento'
                : 'Cria a despesa no Contas a Pagar'
            }
            onClick={aoLancar}
          >
            {lancada ? 'Atualizar lançamento' : 'Lançar no Contas a Pagar'}
          </Botao>
        )}
      </div>
      {presa && (
        <p className="mb-3 text-sm text-slate-600">
          A despesa {presa}, e o valor não muda mais: o que vier depois entra no mês seguinte.
        </p>
      )}
      {lancadoCentavos && (
        <Aviso className="mb-3">
          O Contas a Pagar ainda tem {formatarCentavos(lancadoCentavos)}.{' '}
          {totalCentavos > 0
            ? 'Atualize o lançamento antes que seja pago.'
            : 'Nada mais se deve deste mês: exclua o lançamento lá, antes que seja pago.'}
        </Aviso>
      )}
      <DataTable
        columns={colunas(rotuloDoContrato)}
        data={itens.map((item, i) => ({ ...item, id: String(i) }))}
        getRowId={({ id }) => id}
        cartao={({ texto, contratoId, baseCentavos, percentualPct, valorCentavos }) => (
          <div className="flex items-start justify-between gap-3">
            <div className="min-w-0">
              <ComApoio
                apoio={[
                  rotuloDoContrato(contratoId),
                  `${percentualEmTexto(percentualPct)} de ${formatarCentavos(baseCentavos)}`,
                ]}
              >
                {texto}
              </ComApoio>
            </div>
            <Valor centavos={valorCentavos} />
          </div>
        )}
        emptyMessage="Nada mais rende comissão neste mês."
      />
    </Cartao>
  )
}
